import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { rutaEnCurso } from "../../steps/manifiestos";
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
  const { before, after, sent, mustExist } = change;
  if (!before && mustExist) {
    throw new Refusal("not-found", "Esta ruta ya no existe. Revisa las rutas de tu lista.");
  }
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

/**
 * Only one route of a person runs at a time: with two, the delivery panel can show neither. His other phone or the
 * office may have been quicker than this page: then he is told what happened.
 */
async function startRoute({ before, after, changed }: Change, context: WriteContext) {
  const actor = requireActor(context);
  const onlyStarts = after?.estado === "EN_CURSO" && [...changed].every((field) => field === "estado");
  if (!onlyStarts || !actor.holds("entregas:registrar")) {
    throw new Refusal("permission-denied", NO_PERMISSION);
  }
  if (before?.entregadorId !== actor.userId) {
    throw new Refusal("permission-denied", "Esta ruta es de otro entregador. Revisa las rutas de tu lista.");
  }
  if (before.estado === "EN_CURSO") return undefined;
  if (before.estado !== "ASIGNADO") throw new Refusal("failed-precondition", "La ruta ya está finalizada.");
  const running = await rutaEnCurso(context.tx, actor.userId);
  if (running) {
    throw new Refusal(
      "failed-precondition",
      `Ya tienes en curso la ruta ${running.numeroManifiesto ?? running.id}. Termínala antes de iniciar otra.`,
    );
  }
  return after;
}
