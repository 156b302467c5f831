import { gestionDeActividad } from "#domain/cartera/gestiones";
import type { GestionCobranza } from "#domain/cartera/registros";
import { type Fields, sameValue } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { aMilisegundos, diaEnBogota, horaEnBogota } from "#domain/tiempo";
import type { CrmActividad } from "#domain/visitas/registros";
import { passOn } from "../../documents/passOn";
import type { Actor } from "../../identity/actor";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { avisarActividad } from "../../steps/actividades";
import { exigirFotosPropias } from "../../steps/fotos";
import { anotarEnHistorial } from "../../steps/historialCredito";
import { retirarAvisos } from "../../steps/notificar";
import { esSolicitudPropia, solicitudDeVisita } from "../../steps/solicitudDeVisita";
import { type Change, keepingFields, requireActor, type WriteContext, type WriteGuard } from "../change";

/** Calendar entries: those of a visit come with it in one batch, the others have permissions of their own. */
export const actividades: WriteGuard = async (change, context) => {
  const actor = requireActor(context);
  const { id, before, after } = change;
  const deVisita = belongsToVisit(change, context);
  if (!deVisita) requireOwnRight(actor, change);
  if (!after) {
    await retirarAvisos(context.tx, id);
    return null;
  }
  exigirFotosPropias(before, after);
  if (deVisita) {
    const visitaId = aTexto(after.visitaId);
    // It follows its visit in the batch, which has been looked at by now.
    const visita = await context.tx.get("clientes_visitas", visitaId);
    if (!visita) throw new Refusal("permission-denied", NO_PERMISSION);
    if (esSolicitudPropia(actor, visita)) {
      if (visita.crmActividadId !== id) throw new Refusal("permission-denied", NO_PERMISSION);
      return (await solicitudDeVisita(context.tx, actor, visitaId, visita)).actividad;
    }
  }
  const author = { createdById: actor.userId, createdByNombre: actor.nombre };
  const kept = before ? keepingFields(after, before, Object.keys(author)) : { ...after, ...author };
  // A visit tells its people itself.
  if (deVisita || after.visitaId) return kept;
  const stored = { ...kept, ...plannedTime(change) };
  if (before) await followCollectionAction({ ...change, after: stored }, context, actor);
  if (after.completada === true) await retirarAvisos(context.tx, id);
  avisarActividad(context.tx, comoRegistro<CrmActividad>(id, stored), {
    autor: actor.userId,
    antesDe: before && aTexto(before.owner_id),
  });
  return stored;
};

/** Day and time are one moment; the time of day is also kept as people read it. */
function plannedTime({ after, changed }: Change): Fields {
  if (!changed.has("fecha") && !changed.has("horario")) return {};
  const moment = aMilisegundos(after?.fecha);
  if (moment <= 0) throw new Refusal("invalid-argument", "Elige el día y la hora de la actividad.");
  return { horario: horaEnBogota(moment) };
}

/** Whoever follows up on a debt says so in his calendar; the office reads it in receivables. */
async function followCollectionAction(
  { id, after, changed }: Change,
  { tx }: WriteContext,
  actor: Actor,
): Promise<void> {
  const gestionId = gestionDeActividad(id);
  const stored = gestionId && changed.size > 0 ? await tx.get("cartera_gestiones", gestionId) : null;
  if (!stored) return;
  const gestion = comoRegistro<GestionCobranza>(gestionId, stored);
  const { clienteId, pedidoId } = gestion;
  const moment = aMilisegundos(after?.fecha);
  const now: Partial<GestionCobranza> = {
    ...(changed.has("completada") && { estado: after?.completada === true ? "RESUELTO" : "PENDIENTE" }),
    ...(changed.has("fecha") && { proximaFecha: diaEnBogota(moment), proximaHora: horaEnBogota(moment) }),
  };
  if (!sameValue({ ...gestion, ...now }, gestion)) {
    tx.update("cartera_gestiones", gestionId, { ...now, version: gestion.version + 1 });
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

const FINISHED = ["completada", "resultado"];
const FINISHED_OR_MOVED = [...FINISHED, "fecha", "horario"];

function requireOwnRight(actor: Actor, { before, after, changed }: Change): void {
  const only = (fields: readonly string[]) => [...changed].every((field) => fields.includes(field));
  const onlyFinished = only(FINISHED);
  if (!before) actor.require(["crm:actividades_crear"]);
  else if (!after) actor.require(["crm:actividades_eliminar"]);
  // What somebody was given to do he may do, whatever his role. A visit is finished as a visit.
  else if (before.owner_id === actor.userId && !before.visitaId && only(FINISHED_OR_MOVED)) return;
  else if (!onlyFinished) actor.require(["crm:actividades_editar"]);
  else actor.require(["crm:actividades_editar", "crm:actividades_finalizar"]);
}
