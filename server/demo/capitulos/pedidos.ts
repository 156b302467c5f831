/*
 * Plays the sellers' orders. The whole agenda of clients per day is planned once, when the chapter
 * is created; each day then spreads its clients over the working hours, and the order itself is
 * made when its event runs, with the stock of that moment. Recent orders may be left waiting,
 * while older ones may afterwards be enlarged or cancelled.
 */
import { getWarehouseStock } from "#domain/inventario/existencias";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { aMilisegundos, diasEntre } from "#domain/tiempo";
import { horaDe, planearPedidos } from "../calendario";
import type { CrearCapitulo } from "../capitulo";
import type { Empresa } from "../empresa";
import { cambiarEstado, elegirLineas, hacerPedido, leerPedido } from "../pedido";

/**
 * The client on credit gets it for at most this many attempts, all of them FIADO_HASTA days ago or
 * earlier.
 */
const FIADOS = 51;
const FIADO_HASTA = 140;

const NOTAS = [
  "Entregar antes del mediodía.",
  "Preguntar por la administradora.",
  "Traer cambio de $ 50.000.",
  "Timbrar, el local abre a las 9.",
  "Facturar a nombre del negocio.",
];
const ANULACIONES = ["Pedido duplicado", "El cliente desistió", "El cliente pidió aplazarlo y no confirmó"];

/** What the sellers sell, and what the office does with it before it leaves. */
export const pedidos: CrearCapitulo = (empresa) => {
  const { azar, hoy } = empresa;
  const agenda = planearPedidos(empresa.datos, hoy, azar);
  const diario = empresa.datos.clientes.find(([, , , , , , ritmo]) => ritmo === "diario")?.[0];
  let aCredito = 0;
  /** Who buys nearly every day buys on credit for a while, and pays at the door all the same. */
  const fia = (codigo: string, hace: number) => {
    // Counts as it answers, so it must be asked once per order. That happens when the event runs,
    // which makes the count follow the order of events.
    if (codigo !== diario || hace < FIADO_HASTA || aCredito >= FIADOS) return false;
    aCredito += 1;
    return true;
  };
  return {
    jornada(dia) {
      const codigos = agenda.get(dia) ?? [];
      const hace = diasEntre(dia, hoy);
      // Shares 540 minutes from 7:40 among the day's orders. Twelve orders get 45 each, so the
      // third falls between 9:10 and 9:53. Chance stays below the step, which keeps the orders in
      // sequence, and the lower bounds cover empty and very full days.
      const paso = Math.floor(540 / Math.max(1, codigos.length));
      return codigos.map((codigo, i) => ({
        hora: horaDe(7 * 60 + 40 + i * paso + azar.entre(0, Math.max(0, paso - 2))),
        ocurrir: () => atender(empresa, codigo, { hace, creditoUsar: fia(codigo, hace) }),
      }));
    },
  };
};

async function atender(
  empresa: Empresa,
  codigo: string,
  { hace, creditoUsar }: { hace: number; creditoUsar: boolean },
): Promise<void> {
  const { azar } = empresa;
  const items = await elegirLineas(empresa, codigo, azar.entre(3, 9));
  // Nothing to sell means no order at all, although a turn on credit has been used by then.
  if (items.length === 0) return;
  const cliente = await empresa.store.get("clientes", codigo);
  const notas = azar.ocurre(12) ? azar.uno(NOTAS) : "";
  // Orders that wait for something are young: old ones were decided long ago.
  const espera = (hace === 0 || (hace > 3 && hace <= 14)) && azar.ocurre(12);
  const estado = espera ? azar.uno(["PENDIENTE", "REVISION", "EN ESPERA"]) : "FACTURADO";
  const pedidoId = await hacerPedido(empresa, codigo, items, {
    notas,
    estado,
    creditoUsar,
    formaDePago: String(cliente?.forma_de_pago_id ?? ""),
  });
  // Waiting orders and those of the last three days stay as they were made. The others are
  // enlarged or cancelled, never both.
  if (espera || hace <= 3) return;
  if (azar.ocurre(3)) await agregarUnidades(empresa, pedidoId);
  else if (azar.ocurre(7)) await cambiarEstado(empresa, pedidoId, "ANULADO", azar.uno(ANULACIONES));
}

/** The client calls back: he wants more of the first product that there still is. */
async function agregarUnidades(empresa: Empresa, pedidoId: string): Promise<void> {
  const { items = [], vendedorId = "", updatedAt, num_ediciones } = await leerPedido(empresa, pedidoId);
  const productos = await empresa.store.getMany(
    "productos",
    items.map(({ sku }) => sku),
  );
  const hay = ({ sku }: LineaPedido) => getWarehouseStock(productos.get(sku) ?? {}) >= 1;
  const posicion = items.findIndex(hay);
  if (posicion < 0) return;
  // One unit more on the chosen line, with units, quantity and subtotal kept in step: 4 at 2,500
  // become 5 and 12,500. The total is summed again from all lines.
  const cambiados = items.map((linea, i) => {
    const unidades = i === posicion ? linea.unidades + 1 : linea.unidades;
    return { ...linea, unidades, qty: unidades, subtotal: linea.precio * unidades };
  });
  // Sends the time and edit count read above, so the edit is tied to the version it was computed
  // from.
  await empresa.llamar(vendedorId, "editarPedidoSeguro", {
    pedidoId,
    patch: { items: cambiados, total: cambiados.reduce((suma, { subtotal }) => suma + subtotal, 0) },
    opciones: { expectedUpdatedAtMs: aMilisegundos(updatedAt), expectedNumEdiciones: num_ediciones },
  });
}
