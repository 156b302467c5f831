import { gestionDeActividad } from "#domain/cartera/gestiones";
import type { GestionCobranza } from "#domain/cartera/registros";
import { comoRegistro } from "#domain/registro";
import { passOn } from "../../documents/passOn";
import type { Actor } from "../../identity/actor";
import { anotarEnHistorial } from "../../steps/credito";
import { type Change, keepingFields, requireActor, type WriteContext, type WriteGuard } from "../change";

/** Calendar entries: those of a visit come with it in one batch, the others have permissions of their own. */
export const actividades: WriteGuard = async (change, context) => {
  const actor = requireActor(context);
  const { before, after } = change;
  if (!belongsToVisit(change, context)) requireOwnRight(actor, change);
  if (before && after) await followCollectionAction(change, context, actor);
  if (!after || before) return after && keepingFields(after, before, ["createdById", "createdByNombre"]);
  return { ...after, createdById: actor.userId, createdByNombre: actor.nombre };
};

/** Whoever follows up on a debt says so in his calendar; the office reads it in receivables. */
async function followCollectionAction(
  { id, after, changed }: Change,
  { tx }: WriteContext,
  actor: Actor,
): Promise<void> {
  const gestionId = gestionDeActividad(id);
  const stored = gestionId && changed.size > 0 ? await tx.get("cartera_gestiones", gestionId) : null;
  if (!stored) return;
  const { clienteId, pedidoId, estado, version } = comoRegistro<GestionCobranza>(gestionId, stored);
  const now = after?.completada === true ? "RESUELTO" : "PENDIENTE";
  if (changed.has("completada") && estado !== now) {
    tx.update("cartera_gestiones", gestionId, { estado: now, version: version + 1 });
  }
  anotarEnHistorial({ ...passOn(tx), actor }, { clienteId, pedidoId, tipo: "GESTION_CRM", importe: 0 });
}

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
