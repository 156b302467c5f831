/*
 * Corrects a route after it was given out: its kilometres, its rates or the orders it carries, in
 * any combination within one call. Each correction reads the route anew and sets its own
 * precondition. The two that touch the pay work on a closed route too, until the pay stands in the
 * expenses, while orders can be taken only off an open one. Each ends by telling the delivery
 * person, unless the figure he would read is unchanged.
 */
import { z } from "zod";
import { formatCop } from "#domain/dinero";
import { MAX_KM_RUTA, MAX_PEDIDOS_RUTA } from "#domain/entregas/limites";
import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import {
  esquemaDeTarifas,
  esRutaViajera,
  pagoConTarifasDeHoy,
  pagoPorOtraDistancia,
} from "#domain/entregas/tarifa";
import { enCifras } from "#domain/numero";
import { Refusal } from "../../refusal";
import { dejarSinRuta } from "../../steps/cambioDeEstado";
import {
  avisarCambioDeRuta,
  exigirRutaAbierta,
  leerManifiesto,
  type Manifiesto,
} from "../../steps/manifiestos";
import { leerPedidos } from "../../steps/pedidos";
import { type Call, defineFunction } from "../function";

/**
 * Also the answer to a request that asks for no change at all.
 */
const ELIGE = "Elige los pedidos que salen de la ruta.";
const KILOMETROS = "Revisa los kilómetros de la ruta.";

/** What the office puts right on a route that somebody else drives, or has driven. */
export const editarManifiestoSeguro = defineFunction({
  name: "editarManifiestoSeguro",
  permission: ["entregas:editar"],
  permissionMessage: "No tienes permiso para cambiar rutas de entrega.",
  payload: z
    .object({
      requestId: z.string(),
      manifiestoId: z.string(),
      pedidosQuitados: z.array(z.string(), ELIGE).min(1, ELIGE).max(MAX_PEDIDOS_RUTA, ELIGE).optional(),
      kmRuta: z.number(KILOMETROS).min(0, KILOMETROS).max(MAX_KM_RUTA, KILOMETROS).optional(),
      tarifasDeHoy: z.literal(true).optional(),
    })
    .refine(
      ({ pedidosQuitados, kmRuta, tarifasDeHoy }) => pedidosQuitados || kmRuta !== undefined || tarifasDeHoy,
      ELIGE,
    ),
  // pedidosQuitados is optional, and a correction of the pay alone names no orders; the empty
  // default keeps the list valid.
  needs: ({ manifiestoId, pedidosQuitados = [] }) => [
    { collection: "manifiestos_entrega", ids: [manifiestoId] },
    { collection: "pedidos", ids: pedidosQuitados },
  ],
  async run(call, { manifiestoId, pedidosQuitados, kmRuta, tarifasDeHoy }) {
    // Compared with undefined because 0 km is a valid correction, which a plain truth test would
    // skip.
    if (kmRuta !== undefined) await corregirKilometros(call, manifiestoId, kmRuta);
    if (tarifasDeHoy) await corregirTarifas(call, manifiestoId);
    if (pedidosQuitados) await quitarPedidos(call, manifiestoId, pedidosQuitados);
    return { updatedAtMs: call.moment, repetido: false };
  },
});

/** Each kilometre is paid. A zero too many is often seen only when the pay is, and the route has closed by then. */
async function corregirKilometros(call: Call, manifiestoId: string, kmRuta: number): Promise<void> {
  // Asks for unregistered pay rather than for an open route, so that a closed one can still be put
  // right.
  const ruta = await exigirPagoSinRegistrar(call, manifiestoId);
  if (!esRutaViajera(ruta)) throw new Refusal("failed-precondition", "Esta ruta no se paga por kilómetros.");
  // The same distance again writes nothing and sends no second notice.
  if (ruta.kmRuta === kmRuta) return;
  call.update("manifiestos_entrega", manifiestoId, pagoPorOtraDistancia(ruta, kmRuta));
  avisarCambioDeRuta(call, ruta, `ahora se paga por ${enCifras(kmRuta)} km.`);
}

/** The rates were wrong when the route was given out, or there were none. */
async function corregirTarifas(call: Call, manifiestoId: string): Promise<void> {
  const ruta = await exigirPagoSinRegistrar(call, manifiestoId);
  // The result is empty for a route whose pay can't be worked out again from what it holds; it is
  // then refused and left as it was.
  const pago = pagoConTarifasDeHoy(ruta, await call.get("configuracion", esquemaDeTarifas(ruta)));
  if (!pago) {
    throw new Refusal(
      "failed-precondition",
      "Esta ruta es de antes, y no dice por qué se pagó lo que se pagó.",
    );
  }
  call.update("manifiestos_entrega", manifiestoId, pago);
  // The new rates are stored even if they come to the same sum, but then there is nothing to tell:
  // 33,000 before and 33,000 after stays silent.
  if (pago.tarifaBase === ruta.tarifaBase) return;
  avisarCambioDeRuta(call, ruta, `ahora se paga con ${formatCop(pago.tarifaBase)}.`);
}

/**
 * Hands back the route it has checked, so that callers compute from the same copy. Once
 * gastosPagados is set, a change here would leave the expense with another sum than the route.
 */
async function exigirPagoSinRegistrar(call: Call, manifiestoId: string): Promise<Manifiesto> {
  const ruta = await leerManifiesto(call, manifiestoId);
  if (!ruta) throw new Refusal("not-found", "No encontramos este manifiesto.");
  if (!ruta.gastosPagados) return ruta;
  throw new Refusal("failed-precondition", "El pago de esta ruta ya se registró en los gastos.");
}

/** Takes orders off an open route, so that another may have them. What has an outcome already stays with who brought it. */
async function quitarPedidos(
  call: Call,
  manifiestoId: string,
  pedidosQuitados: readonly string[],
): Promise<void> {
  const manifiesto = await exigirRutaAbierta(call, manifiestoId);
  const { pedidosIds = [], numeroManifiesto = "" } = manifiesto;
  const fuera = new Set(pedidosQuitados);
  // Reads just the orders that are both asked for and on the route, which is what the count below
  // relies on.
  const quitados = await leerPedidos(
    call,
    pedidosIds.filter((id) => fuera.has(id)),
  );
  // The Set counts a repeated id once. Asked for A, A and B on a route that has only A, one order
  // is found against two wanted, and none is taken off.
  if (quitados.length < fuera.size) {
    throw new Refusal("failed-precondition", "Uno de estos pedidos ya no está en la ruta.");
  }
  // One order with an outcome refuses the whole request, before the first write.
  const visitado = quitados.find(pedidoGestionado);
  if (visitado) {
    const factura = visitado.facturaNum || visitado.id;
    throw new Refusal("failed-precondition", `El pedido ${factura} ya fue gestionado.`);
  }
  call.update("manifiestos_entrega", manifiestoId, {
    pedidosIds: pedidosIds.filter((id) => !fuera.has(id)),
  });
  await dejarSinRuta(call, quitados, `Sale de la ruta ${numeroManifiesto}`);
  // Two orders of one client name him once, and orders without a client name share the word
  // "Cliente".
  const clientes = new Set(quitados.map(({ clienteNombre }) => clienteNombre || "Cliente"));
  avisarCambioDeRuta(call, manifiesto, `ya no llevas los pedidos de ${[...clientes].join(", ")}.`);
}
