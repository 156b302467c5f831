import type { Fields } from "#domain/documents";
import { categoryOfRole } from "#domain/permisos/roles";
import { aTexto } from "#domain/texto";
import { diaEscrito, horaEscrita } from "#domain/tiempo";
import { PENDIENTE_DE_ASIGNACION } from "#domain/visitas/solicitud";
import type { Actor } from "../../identity/actor";
import { notificar, personalDeOficina } from "../../steps/notificar";
import { requireActor, type WriteContext, type WriteGuard } from "../change";

const ACTIVITIES = "crm_actividades";

/** Visits are planned, requested, moved and called off by the pages themselves. */
export const visitas: WriteGuard = async ({ id, before, after, changed }, context) => {
  const actor = requireActor(context);
  if (!after) {
    actor.require(["visitas:eliminar"]);
    for (const activity of before ? await activitiesOf(id, context) : [])
      context.tx.delete(ACTIVITIES, activity);
    return null;
  }
  const isRequest = !before && isOwnRequest(actor, after);
  if (!isRequest) actor.require([before ? "visitas:editar" : "visitas:crear"]);
  if (before && changed.has("estado")) await keepActivityInStep(id, after, context);
  await announce({ id, before, after, isRequest }, context);
  return after;
};

/** Sellers and merchandisers ask for a visit; somebody in the office will assign it. */
function isOwnRequest(actor: Actor, visit: Fields): boolean {
  return (
    ["vendedor", "mercaderista"].includes(categoryOfRole({ ...actor.rol, id: actor.roleId })) &&
    visit.usuarioId === actor.userId &&
    visit.estado === PENDIENTE_DE_ASIGNACION &&
    !visit.mercaderistaId
  );
}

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
