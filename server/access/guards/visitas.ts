import type { Fields } from "#domain/documents";
import { aTexto } from "#domain/texto";
import { diaEscrito, horaEscrita } from "#domain/tiempo";
import { notificar, personalDeOficina } from "../../steps/notificar";
import { esSolicitudPropia, solicitudDeVisita } from "../../steps/solicitudDeVisita";
import { requireActor, type WriteContext, type WriteGuard } from "../change";

const ACTIVITIES = "crm_actividades";

/** Visits are planned, requested, moved and called off by the pages themselves. */
export const visitas: WriteGuard = async ({ id, before, after: sent, changed }, context) => {
  const actor = requireActor(context);
  if (!sent) {
    actor.require(["visitas:eliminar"]);
    for (const activity of before ? await activitiesOf(id, context) : [])
      context.tx.delete(ACTIVITIES, activity);
    return null;
  }
  const isRequest = !before && esSolicitudPropia(actor, sent);
  const after = isRequest ? (await solicitudDeVisita(context.tx, actor, id, sent)).visita : sent;
  if (!isRequest) actor.require([before ? "visitas:editar" : "visitas:crear"]);
  if (before && changed.has("estado")) await keepActivityInStep(id, after, context);
  await announce({ id, before, after, isRequest }, context);
  return after;
};

async function keepActivityInStep(id: string, visit: Fields, context: WriteContext): Promise<void> {
  const estado = aTexto(visit.estado);
  for (const activity of await activitiesOf(id, context)) {
    context.tx.merge(ACTIVITIES, activity, { estado_visita: estado, completada: estado === "Finalizada" });
  }
}

async function activitiesOf(visitaId: string, { tx }: WriteContext): Promise<string[]> {
  const found = await tx.query({
    collection: ACTIVITIES,
    filters: [{ field: "visitaId", operator: "==", value: visitaId }],
  });
  return found.map((activity) => activity.id);
}

async function announce(
  visit: { id: string; before: Fields | null; after: Fields; isRequest: boolean },
  { tx }: WriteContext,
): Promise<void> {
  const { id, before, after, isRequest } = visit;
  const cliente = aTexto(after.clienteNombre) || aTexto(after.clienteCodigo);
  const cuando = [diaEscrito(aTexto(after.fecha)), horaEscrita(aTexto(after.hora))]
    .filter((parte) => parte !== "")
    .join(" ");
  if (isRequest) {
    notificar(tx, await personalDeOficina(tx, "visitas:crear"), {
      titulo: "Visita solicitada",
      mensaje: `${aTexto(after.usuario)} solicitó una visita a ${cliente}: ${cuando}`,
      tipo: "VISITA_SOLICITADA",
      refId: id,
    });
  }
  const merchandiser = aTexto(after.mercaderistaId);
  if (merchandiser !== "" && merchandiser !== aTexto(before?.mercaderistaId)) {
    notificar(tx, [merchandiser], {
      titulo: "Visita asignada",
      mensaje: `Tienes una visita a ${cliente}: ${cuando}`,
      tipo: "VISITA_ASIGNADA",
      refId: id,
    });
  }
}
