import { aTexto } from "#domain/texto";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { requireActor, type WriteGuard } from "../change";

/** Milestones of a route, by the delivery person whose route it is. The same one may come several times. */
export const rastreo: WriteGuard = async ({ before, after }, context) => {
  const actor = requireActor(context);
  actor.require(["entregas:registrar"]);
  const manifest = after && (await context.tx.get("manifiestos_entrega", aTexto(after.manifiestoId) || "-"));
  const orders = Array.isArray(manifest?.pedidosIds) ? manifest.pedidosIds : [];
  const allowed =
    !before &&
    after?.entregadorId === actor.userId &&
    manifest?.entregadorId === actor.userId &&
    orders.includes(aTexto(after.pedidoId));
  if (!allowed) throw new Refusal("permission-denied", NO_PERMISSION);
  return after;
};
