import type { Actor } from "../../identity/actor";
import { type Change, keepingFields, requireActor, type WriteContext, type WriteGuard } from "../change";

/** Calendar entries: those of a visit come with it in one batch, the others have permissions of their own. */
export const actividades: WriteGuard = (change, context) => {
  const actor = requireActor(context);
  const { before, after } = change;
  if (!belongsToVisit(change, context)) requireOwnRight(actor, change);
  if (!after || before) return after && keepingFields(after, before, ["createdById", "createdByNombre"]);
  return { ...after, createdById: actor.userId, createdByNombre: actor.nombre };
};

/** The guard of the visit has decided, or will, whether the batch stands. */
function belongsToVisit({ before, after }: Change, { batch }: WriteContext): boolean {
  const visitaId = after?.visitaId;
  if (!visitaId || (before && before.visitaId !== visitaId)) return false;
  return batch.some(({ collection, id, type }) => {
    return collection === "clientes_visitas" && id === visitaId && type !== "delete";
  });
}

function requireOwnRight(actor: Actor, { before, after, changed }: Change): void {
  const onlyFinished = [...changed].every((field) => field === "completada" || field === "resultado");
  if (!before) actor.require(["crm:actividades_crear"]);
  else if (!after) actor.require(["crm:actividades_eliminar"]);
  else if (!onlyFinished) actor.require(["crm:actividades_editar"]);
  else actor.require(["crm:actividades_editar", "crm:actividades_finalizar"]);
}
