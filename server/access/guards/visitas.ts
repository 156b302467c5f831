import type { Cliente } from "#domain/clientes/cliente";
import type { Fields } from "#domain/documents";
import { puedeRecibir } from "#domain/identidad/encargos";
import type { Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { diaEscrito, horaEscrita } from "#domain/tiempo";
import { quienAsigna } from "#domain/visitas/programacion";
import type { VisitaCliente } from "#domain/visitas/registros";
import {
  esNoVenta,
  estaPorHacer,
  esVisitaCancelada,
  isVisitCompleted,
  situacionDeVisita,
  validateVisitDateTime,
} from "#domain/visitas/visita";
import type { Actor } from "../../identity/actor";
import { Refusal } from "../../refusal";
import { exigirFotosPropias } from "../../steps/fotos";
import { notificar, personalCon, retirarAvisos } from "../../steps/notificar";
import { clienteDeVisita, esSolicitudPropia, solicitudDeVisita } from "../../steps/solicitudDeVisita";
import { actividadesDeVisita, dejarVisita, informesDeVisita } from "../../steps/visitas";
import {
  type Change,
  gone,
  isEdit,
  keepingFields,
  requireActor,
  type WriteContext,
  type WriteGuard,
} from "../change";

/** What came of a visit; a page that writes it would have somebody been where he wasn't. */
const REPORT = [
  "isNoVenta",
  "noSale",
  "motivoNoVenta",
  "completedById",
  "completedByNombre",
  "fechaCompletada",
  "fueDe",
];

/** Visits are planned, requested, moved and called off by the pages themselves. What came of them the server notes. */
export const visitas: WriteGuard = async (change, context) => {
  const sent = withoutReport(change);
  const actor = requireActor(context);
  const { id, before, changed } = sent;
  // Whoever asked for it may correct it until somebody is sent: the first answer may have been lost.
  const isRequest = [before ?? sent.after, sent.after].every((visit) => esSolicitudPropia(actor, visit));
  if (!sent.after) actor.require(["visitas:eliminar"]);
  else if (!isRequest) actor.require([isEdit(sent) ? "visitas:editar" : "visitas:crear"]);
  if (!before && sent.mustExist) throw gone();
  requireUnfinished(sent);
  if (sent.after) exigirFotosPropias(before, sent.after);
  if (!isRequest) await requirePlannable(sent, context);
  await forgetLastVisit(sent, context);

  const after =
    isRequest && sent.after
      ? (await solicitudDeVisita(context.tx, actor, id, sent.after)).visita
      : signedBy(actor, sent);
  if (!after) {
    if (before) await forget(id, context);
  } else if (before && changed.has("estado")) await keepActivityInStep(id, after, context);
  if (isRequest || whatWasTold(id, before) !== whatWasTold(id, after)) await retirarAvisos(context.tx, id);
  if (isRequest && after) await announceRequest(id, after, actor, context);
  await announceAssignment({ ...sent, after }, actor, context);
  return after;
};

function withoutReport(change: Change): Change {
  const { before, after, changed } = change;
  if (!after) return change;
  const report = esNoVenta({ tipo: aTexto(after.tipo) }) ? [...REPORT, "tipo"] : REPORT;
  const planned = [...changed].filter((field) => !report.includes(field));
  return { ...change, after: keepingFields(after, before, report), changed: new Set(planned) };
}

const ASSIGNER = ["usuario", "usuarioId", "asignadoPorId", "asignadoPorNombre"];

/** Whoever is sent somewhere reads who sends him: that is never the page's to say. */
function signedBy({ userId, nombre }: Actor, { id, before, after, changed }: Change): Fields | null {
  if (!after) return null;
  const stored = before ? comoRegistro<VisitaCliente>(id, before) : undefined;
  const assigns = !before || ASSIGNER.some((field) => changed.has(field));
  const loses = changed.has("mercaderistaId") && stored?.mercaderistaId;
  return {
    ...after,
    ...(loses && { fueDe: [...(stored.fueDe ?? []), loses] }),
    ...(assigns && quienAsigna(stored, { id: userId, nombre })),
    updatedById: userId,
    updatedByNombre: nombre,
  };
}

/** What a page plans must be possible; of an older visit only what it changes. */
async function requirePlannable({ id, before, after, changed }: Change, { tx }: WriteContext): Promise<void> {
  if (!after) return;
  const isCalledOff = (visit: Fields) => esVisitaCancelada(comoRegistro<VisitaCliente>(id, visit));
  if (before && isCalledOff(before) && !isCalledOff(after)) {
    throw new Refusal("failed-precondition", "La visita fue cancelada. Programa otra.");
  }
  if (!before || changed.has("clienteCodigo")) await clienteDeVisita(tx, after);
  const mercaderistaId = aTexto(after.mercaderistaId);
  if (mercaderistaId !== "" && changed.has("mercaderistaId")) {
    const person = await tx.get("usuarios", mercaderistaId);
    if (!person || !puedeRecibir(comoRegistro<Usuario>(mercaderistaId, person), "VISITAS")) {
      throw new Refusal("failed-precondition", "Esta persona no puede hacer visitas. Elige a otra.");
    }
  }
  if (changed.has("fecha") || changed.has("hora")) {
    validateVisitDateTime(aTexto(after.fecha), aTexto(after.hora) || "00:00");
  }
}

/** Nobody is sent to a client who is gone. */
export async function callOffVisits(clienteCodigo: string, context: WriteContext): Promise<void> {
  const actor = requireActor(context);
  const visits = await context.tx.query({
    collection: "clientes_visitas",
    filters: [{ field: "clienteCodigo", operator: "==", value: clienteCodigo }],
  });
  for (const { id, data: before } of visits) {
    if (!estaPorHacer(comoRegistro<VisitaCliente>(id, before))) continue;
    const after = {
      ...before,
      estado: "Cancelada",
      updatedById: actor.userId,
      updatedByNombre: actor.nombre,
    };
    context.tx.set("clientes_visitas", id, after);
    await keepActivityInStep(id, after, context);
    await retirarAvisos(context.tx, id);
    await announceAssignment({ id, before, after }, actor, context);
  }
}

const CALLED_OFF = ["estado", "updatedById", "updatedByNombre"];

/** A page that was opened before the visit was made must not write over its report. */
function requireUnfinished({ id, before, after, changed }: Change): void {
  const visit = before && comoRegistro<VisitaCliente>(id, before);
  if (!visit || !after || changed.size === 0 || !isVisitCompleted(visit)) return;
  const isCalledOff =
    esVisitaCancelada(comoRegistro<VisitaCliente>(id, after)) &&
    [...changed].every((field) => CALLED_OFF.includes(field));
  // What was entered for the wrong shop never took place there.
  if (esNoVenta(visit) && isCalledOff) return;
  const who = visit.completedByNombre ? ` por ${visit.completedByNombre}` : "";
  throw new Refusal("failed-precondition", `La visita ya fue hecha${who}. Actualiza la lista.`);
}

/** A visit that never took place leaves the client due when he was before. */
async function forgetLastVisit({ id, before, after }: Change, { tx }: WriteContext): Promise<void> {
  const visit = before && comoRegistro<VisitaCliente>(id, before);
  const stands = after && isVisitCompleted(comoRegistro<VisitaCliente>(id, after));
  if (!visit || stands || !isVisitCompleted(visit)) return;
  const { clienteCodigo = "", fecha } = visit;
  const client = clienteCodigo ? await tx.get("clientes", clienteCodigo) : null;
  if (!client || client.ultimo_visita !== fecha) return;
  const others = await tx.query({
    collection: "clientes_visitas",
    filters: [{ field: "clienteCodigo", operator: "==", value: clienteCodigo }],
  });
  const days = others
    .map((other) => comoRegistro<VisitaCliente>(other.id, other.data))
    .filter((other) => other.id !== id && isVisitCompleted(other))
    .map((other) => other.fecha ?? "");
  const { visitaPrevia = "" } = comoRegistro<Cliente>(clienteCodigo, client);
  tx.update("clientes", clienteCodigo, { ultimo_visita: [visitaPrevia, ...days].sort().at(-1) ?? "" });
}

async function keepActivityInStep(id: string, visit: Fields, context: WriteContext): Promise<void> {
  const estado = aTexto(visit.estado);
  for (const activity of await actividadesDeVisita(context.tx, id)) {
    context.tx.merge("crm_actividades", activity, {
      estado_visita: estado,
      completada: estado === "Finalizada",
    });
  }
}

/** What was reported of a visit that never took place was seen in another shop: nobody should read it in this one's log. */
async function forget(id: string, { tx }: WriteContext): Promise<void> {
  for (const activity of await actividadesDeVisita(tx, id)) tx.delete("crm_actividades", activity);
  for (const report of await informesDeVisita(tx, id)) tx.delete("clientes_comentarios", report.id);
}

/** Only who can assign it: for anybody else it would lead to a visit that he can do nothing with. */
async function announceRequest(id: string, visit: Fields, actor: Actor, { tx }: WriteContext): Promise<void> {
  notificar(tx, await personalCon(tx, ["visitas:editar"], actor.userId), {
    titulo: "Visita solicitada",
    mensaje: `${aTexto(visit.usuario)} solicitó una visita a ${clientOf(visit)}: ${whenOf(visit)}`,
    tipo: "VISITA_SOLICITADA",
    refId: id,
  });
}

/** Who gets a visit, whose visit is moved, and who loses one. */
async function announceAssignment(
  { id, before, after }: Pick<Change, "id" | "before" | "after">,
  actor: Actor,
  { tx }: WriteContext,
): Promise<void> {
  const [previous, present] = [before, after].map((visit) => visit && plannedFor(id, visit));
  const tell = (who: string | null | undefined, titulo: string, mensaje: string, lost = false) => {
    if (!who || who === actor.userId) return;
    notificar(tx, [who], {
      titulo,
      mensaje,
      tipo: lost ? "VISITA_RETIRADA" : "VISITA_ASIGNADA",
      refId: id,
    });
  };
  if (after && present && present !== previous) {
    // Whoever gets a visit back needn't read any more that he has lost it.
    await retirarAvisos(tx, id, ({ userId, tipo }) => userId === present && tipo === "VISITA_RETIRADA");
    tell(present, "Visita asignada", `Tienes una visita a ${clientOf(after)}: ${whenOf(after)}`);
  } else if (before && after && present && whenOf(before) !== whenOf(after)) {
    tell(present, "Visita movida", `La visita a ${clientOf(after)} es ahora: ${whenOf(after)}`);
  }
  if (previous && previous !== present) await dejarVisita(tx, previous, id);
  const isMade = after && isVisitCompleted(comoRegistro<VisitaCliente>(id, after));
  if (before && previous && previous !== present && !isMade) {
    const reason = present ? "La hace otra persona." : "Fue cancelada.";
    tell(previous, "Visita retirada", `Ya no tienes la visita a ${clientOf(before)}. ${reason}`, true);
  }
}

/** What the people of a visit know about it: while it is the same, nothing that they were told is out of date. */
function whatWasTold(id: string, visit: Fields | null): string {
  const situation = visit && situacionDeVisita(comoRegistro<VisitaCliente>(id, visit));
  return situation === "PROGRAMADA"
    ? `${plannedFor(id, visit ?? {})} ${whenOf(visit ?? {})}`
    : `${situation}`;
}

/** Who is to make a visit that is still ahead. */
function plannedFor(id: string, visit: Fields): string {
  const { mercaderistaId = "" } = comoRegistro<VisitaCliente>(id, visit);
  return situacionDeVisita(comoRegistro<VisitaCliente>(id, visit)) === "PROGRAMADA" ? mercaderistaId : "";
}

function clientOf(visit: Fields): string {
  return aTexto(visit.clienteNombre) || aTexto(visit.clienteCodigo);
}

function whenOf(visit: Fields): string {
  return [diaEscrito(aTexto(visit.fecha)), horaEscrita(aTexto(visit.hora))]
    .filter((part) => part !== "")
    .join(" ");
}
