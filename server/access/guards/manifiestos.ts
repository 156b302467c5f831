import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { type Change, requireActor, type WriteContext, type WriteGuard } from "../change";

/** The figures of delivery pay, as pages send them when an order has left a route. */
const PAY_FIELDS = new Set([
  "totalPedidosRuta",
  "totalValorDeclarado",
  "tarifaBase",
  "pagoBase",
  "tarifaCantidad",
  "porcentajeRecaudo",
  "valorKm",
  "valorPunto",
  "tarifaKm",
  "tarifaPuntos",
  "puntosEntrega",
  "bonoDispersionAplicado",
  "kmRuta",
  "costoRuta",
  "gastoGasolina",
  "costoPeajes",
  "ciudadRuta",
  "costoMercancia",
  "costoAjustesNegativos",
  "costoMercanciaFinal",
  "updatedAt",
]);

export const manifiestos: WriteGuard = async (change, context) => {
  const actor = requireActor(context);
  const { before, after, sent } = change;
  if (!before || !after) throw new Refusal("permission-denied", NO_PERMISSION);
  if (sent.has("estado")) return startRoute(change, context);

  const onlyPay = [...sent].every((field) => PAY_FIELDS.has(field));
  if (!onlyPay) throw new Refusal("permission-denied", NO_PERMISSION);
  actor.require(["pedidos:cambiar_estado", "entregas:editar"]);
  if (before.estado === "FINALIZADO") {
    throw new Refusal("failed-precondition", "La ruta ya está finalizada.");
  }
  // Whatever detached the order has computed the pay already: those figures stand.
  return undefined;
};

/** Only one route of a person runs at a time: with two, the delivery panel can show neither. */
async function startRoute({ id, before, after, changed }: Change, context: WriteContext) {
  const actor = requireActor(context);
  const others = await context.tx.query({
    collection: "manifiestos_entrega",
    filters: [
      { field: "entregadorId", operator: "==", value: actor.userId },
      { field: "estado", operator: "==", value: "EN_CURSO" },
    ],
    limit: 2,
  });
  const allowed =
    [...changed].every((field) => field === "estado") &&
    before?.entregadorId === actor.userId &&
    actor.holds("entregas:registrar") &&
    before.estado === "ASIGNADO" &&
    after?.estado === "EN_CURSO" &&
    others.every((manifest) => manifest.id === id);
  if (!allowed) throw new Refusal("permission-denied", NO_PERMISSION);
  return after;
}
