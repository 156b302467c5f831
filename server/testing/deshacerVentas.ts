/*
 * Takes back what was sold and then measures what remains. deshacerVentas works in rounds: it
 * lists what can still be undone, tries each step, and begins again with a new list, since one
 * step may make room for another. restosDeVentas is meant for afterwards, and adds up goods,
 * accounts and client balances from the stored movements. Both answer with lines of text, and an
 * empty list means that nothing is left.
 */
import { randomUUID } from "node:crypto";
import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import { sumarPor } from "#domain/kpi/sumas";
import { aNumero } from "#domain/numero";
import { comoPedido } from "#domain/pedidos/pedido";
import { Libros } from "../demo/relaciones/libros";
import { comoResulto } from "./comoResulto";
import type { Distribuidora } from "./distribuidora";

/** More rounds than anything has steps that must be undone before it. */
const VUELTAS = 8;

/**
 * The office takes back all that was sold: routes, payments and orders, those first that refer to others. Answers what it
 * can't take back, each with the reason that it is told: nothing may stay as it is for ever.
 */
export async function deshacerVentas(empresa: Distribuidora): Promise<string[]> {
  let quedan: string[] = [];
  for (let vuelta = 0; vuelta < VUELTAS; vuelta++) {
    // Refusals of earlier rounds are forgotten, because their steps are tried again. What is
    // returned are those of the last round.
    quedan = [];
    const pasos = await porDeshacer(empresa);
    if (pasos.length === 0) return [];
    // One at a time and in the order of the list: later steps count on the earlier ones being
    // done.
    for (const [que, hacer] of pasos) {
      const resultado = await comoResulto(hacer());
      if (resultado !== "hecho") quedan.push(`${que}: ${resultado}`);
    }
  }
  return quedan;
}

type Paso = [que: string, hacer: () => Promise<unknown>];

/**
 * Reads the current state and lists the steps: pending reports, open routes, valid payments, and
 * then orders. Nothing runs until the caller invokes a step, so the requests are built from the
 * state before the round.
 */
async function porDeshacer(empresa: Distribuidora): Promise<Paso[]> {
  const { store, admin, mover } = empresa;
  const pedir = (nombre: string, solicitud: object) => empresa.call(admin, nombre, solicitud);
  const libros = new Libros(store);
  const motivo = "Nada de esto se vendió";
  const pedidos = (await libros.documentos("pedidos")).map(({ id, data }) => comoPedido(id, data));
  const reportes = (await libros.todos("cartera_reportes")).filter(({ estado }) => estado === "PENDIENTE");
  const rutas = (await libros.todos("manifiestos_entrega")).filter(({ estado }) => estado !== "FINALIZADO");
  const abonos = (await libros.todos("cartera_abonos")).filter(({ anulado }) => !anulado);
  const vigentes = pedidos.filter(({ estado }) => estado !== "ANULADO");
  // Orders that refer to another go before those they refer to, so that an original isn't annulled
  // while its returns still stand.
  const documentos = vigentes.filter(({ pedidoOrigenId }) => pedidoOrigenId);
  const ventas = vigentes.filter(({ pedidoOrigenId }) => !pedidoOrigenId);
  return [
    ...reportes.map(({ id }): Paso => {
      return [`Reporte ${id}`, () => pedir("resolverReporteCobro", { id, accion: "RECHAZAR", motivo })];
    }),
    ...rutas.map(({ id: manifiestoId, estado }): Paso => {
      const porVisitar = pedidos.filter((uno) => uno.manifiestoId === manifiestoId && !pedidoGestionado(uno));
      const pedidosQuitados = porVisitar.map(({ id }) => id);
      const quitar = { requestId: randomUUID(), manifiestoId, pedidosQuitados };
      return [
        `Ruta ${manifiestoId}`,
        () => {
          // A route that is only assigned is deleted whole. Any other first loses the orders not
          // yet dealt with. This step does one thing per round, so such a route is edited in the
          // first round and finished in the next.
          if (estado === "ASIGNADO") return pedir("eliminarManifiestoSeguro", { manifiestoId });
          if (pedidosQuitados.length > 0) return pedir("editarManifiestoSeguro", quitar);
          return pedir("finalizarManifiestoSeguro", { manifiestoId });
        },
      ];
    }),
    ...abonos.map(({ id }): Paso => [`Abono ${id}`, () => pedir("anularAbonoCliente", { id, motivo })]),
    ...[...documentos, ...ventas].map(({ id, estado }): Paso => {
      return [`Pedido ${id} (${estado})`, () => mover(id, "ANULADO")];
    }),
  ];
}

/** What is left of sales that were all taken back: goods, money, credit and balances must be as if there had been none. */
export async function restosDeVentas({ store }: Distribuidora): Promise<string[]> {
  const libros = new Libros(store);
  const vendidas = (await libros.todos("historial_cambios_inventario")).filter(
    ({ origen }) => origen === "PEDIDO" || origen === "ENTREGA",
  );
  // Adds up per product and warehouse: 3 units out and 3 back in give 0.
  const mercancia = sumarPor(
    vendidas,
    ({ sku, bodegaId }) => `${sku} en ${bodegaId}`,
    ({ unidades }) => aNumero(unidades),
  );
  // Enters each movement twice, added to one account and taken from the other. A sale and its
  // reversal then cancel out in both.
  const traslados = (await libros.todos("tesoreria_movimientos")).flatMap(
    ({ cuentaDebe, cuentaHaber, importe }) => [
      { cuenta: cuentaDebe, importe },
      { cuenta: cuentaHaber, importe: -importe },
    ],
  );
  const dinero = sumarPor(
    traslados,
    ({ cuenta }) => `Cuenta ${cuenta}`,
    ({ importe }) => importe,
  );
  // Advances that belong to no order were not part of a sale, so they rightly outlast it.
  const anticipos = (await libros.todos("saldos_favor_movimientos")).filter(
    ({ tipo, anulado, pedidoId }) => tipo === "ANTICIPO" && !anulado && !pedidoId,
  );
  const acreditado = sumarPor(
    anticipos,
    ({ clienteId }) => clienteId,
    ({ delta }) => delta,
  );
  // Credit in use must be back at 0. From the balance the advances are subtracted first: 20,000
  // available against an advance of 20,000 leaves 0.
  const deClientes = (await libros.todos("clientes")).flatMap(
    ({ id, creditoComprometido, saldoFavorDisponible }): [string, number][] => [
      [`Crédito en uso de ${id}`, aNumero(creditoComprometido)],
      [`Saldo a favor de ${id}`, aNumero(saldoFavorDisponible) - (acreditado.get(id) ?? 0)],
    ],
  );
  // Sums of decimal amounts may miss zero by a tiny fraction. Anything below a tenth of a cent
  // counts as nothing; a whole cent is still reported.
  return [...mercancia, ...dinero, ...deClientes].flatMap(([que, queda]) =>
    Math.abs(queda) < 0.001 ? [] : [`${que}: ${queda}`],
  );
}
