/*
 * Spreads a fixed number of visits over the sixty days up to today, then leaves a few planned or
 * requested for the coming days. On each day jornada only hands back events; visitar runs when
 * construirEmpresa reaches their hour, so it reads the orders already stored for that day. cerrar
 * comes after the last day. Both take their clients through esVisitable.
 */
import { CLIENTE_DE_MOSTRADOR } from "#domain/clientes/cliente";
import { primerTexto } from "#domain/texto";
import { type Dia, diasEntre, sumarDias } from "#domain/tiempo";
import type { CrearCapitulo, Suceso } from "../capitulo";
import type { Empresa } from "../empresa";
import {
  anotarVisitaDeVenta,
  type ClienteDemo,
  cancelar,
  completar,
  leerClientes,
  programar,
  solicitar,
} from "../visita";

const DIAS = 60;
/** Of 15 visits so many are the merchandiser's, and so many bring no sale. */
const DE_MERCADEO = 2;
const SIN_VENTA = 3;

/** Who was visited in the last two months, and who will be. */
export const visitas: CrearCapitulo = (empresa) => {
  const { hoy, datos } = empresa;
  return {
    jornada(dia) {
      const hace = diasEntre(dia, hoy);
      const sucesos: Suceso[] = [];
      for (let numero = 0; numero < datos.visitas; numero += 1) {
        // Each number falls on exactly one day, the highest on the oldest: with 120 visits, 0 and
        // 1 are today's and 119 belongs to 59 days ago.
        if (Math.floor((numero * DIAS) / datos.visitas) !== hace) continue;
        // After work: nobody sells any more to whom bought nothing today.
        const minuto = String(10 + (numero % 15) * 3).padStart(2, "0");
        sucesos.push({ hora: `18:${minuto}`, ocurrir: () => visitar(empresa, dia, numero) });
      }
      return sucesos;
    },
    async cerrar() {
      const clientes = (await leerClientes(empresa)).filter(esVisitable);
      for (const [i, cliente] of empresa.azar.varios(clientes, datos.visitas > 20 ? 6 : 2).entries()) {
        const fecha = sumarDias(hoy, i % 4);
        if (i % 2 === 0) await programar(empresa, cliente, fecha, `${9 + i}:00`.padStart(5, "0"));
        else await solicitar(empresa, cliente, fecha, "Revisar el estante, hay producto agotado.");
      }
    },
  };
};

async function visitar(empresa: Empresa, dia: Dia, numero: number): Promise<void> {
  const clase = numero % 15;
  const visitados = await clientesDeEseDia(empresa, dia, "clientes_visitas");
  const clientes = (await leerClientes(empresa)).filter((uno) => esVisitable(uno) && !visitados.has(uno.id));
  const compraron = await clientesDeEseDia(empresa, dia, "pedidos");
  const noVenta = clase < SIN_VENTA;
  // Keeps those who bought nothing for a visit without sale, and the day's buyers for the other
  // classes, the merchandiser's included.
  const posibles = clientes.filter(({ id }) => compraron.has(id) !== noVenta);
  const cliente = empresa.azar.uno(posibles.length > 0 && clase >= 0 ? posibles : clientes);
  if (clase >= SIN_VENTA && clase < SIN_VENTA + DE_MERCADEO) {
    const visita = await programar(empresa, cliente, dia, "15:00");
    // Only class 4 can be cancelled: 19 gives 4 in both remainders, while 18 gives 3 and is
    // completed without a draw.
    if (numero % 5 === 4 && empresa.azar.ocurre(25)) await cancelar(empresa, visita);
    else await completar(empresa, cliente, visita);
    return;
  }
  const hora = `${String(empresa.azar.entre(8, 16)).padStart(2, "0")}:${empresa.azar.entre(10, 59)}`;
  // When nobody suits, the client comes from the whole list, so one who did buy must not be noted
  // as without sale.
  await anotarVisitaDeVenta(empresa, cliente, dia, hora, { noVenta: noVenta && !compraron.has(cliente.id) });
}

function esVisitable({ es_proveedor, id, ruta }: ClienteDemo): boolean {
  return es_proveedor !== true && id !== CLIENTE_DE_MOSTRADOR && Boolean(ruta);
}

/** The clients of that day's orders or visits. */
async function clientesDeEseDia(
  { store }: Empresa,
  dia: Dia,
  collection: "pedidos" | "clientes_visitas",
): Promise<Set<string>> {
  const registros = await store.query({
    collection,
    filters: [{ field: "fecha", operator: "==", value: dia }],
  });
  return new Set(registros.map(({ data }) => primerTexto(data, ["clienteCodigo", "clienteId"])));
}
