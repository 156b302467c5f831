import type { Coleccion } from "#domain/colecciones";
import { serverTime, type WriteFields } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos, type ValorTiempo } from "#domain/tiempo";
import type { CierreDeVisita, NoVenta, VisitaCerrada } from "#domain/visitas/funciones";
import { type ProgramacionVisita, programarVisita } from "#domain/visitas/programacion";
import type { VisitaCliente } from "#domain/visitas/registros";
import {
  crearSolicitudVisita,
  exigirMismaSolicitud,
  idActividadDeSolicitud,
  type SolicitudVisita,
} from "#domain/visitas/solicitud";
import { backendDb } from "../data";
import { callServer } from "./callServer";
import { failureCode } from "./failures";
import { mirror, nowAsText } from "./mirror";

const VISITS = "clientes_visitas";
const ACTIVITIES = "crm_actividades";

export async function completarVisitaMercaderista(cierre: CierreDeVisita): Promise<VisitaCerrada> {
  const cerrada = await callServer("completarVisitaMercaderista", cierre);
  const { visita, comentario, clienteActualizado } = cerrada;
  await mirrorStored(VISITS, visita);
  await mirrorStored("clientes_comentarios", comentario);
  if (clienteActualizado.ultimo_visita) await mirrorStored("clientes", clienteActualizado);
  return cerrada;
}

/** A visit on which the client bought nothing. */
export async function registrarNoVenta(noVenta: NoVenta): Promise<VisitaCliente & { id: string }> {
  const { visita } = await callServer("registrarNoVentaMercaderista", noVenta);
  await mirrorStored(VISITS, visita);
  return visita;
}

/** The answer of a repeated request is as old as the record: what came later must stay in force. */
function mirrorStored(
  collection: Coleccion,
  registro: { id: string; updatedAt?: ValorTiempo },
): Promise<void> {
  return mirror(collection, registro.id, registro, { versionMillis: aMilisegundos(registro.updatedAt) });
}

export interface ProgramacionDeVisita extends ProgramacionVisita {
  /** Changes this visit and its calendar entry instead of planning a new one. */
  existingVisitId?: string;
  existingActivityId?: string;
  /** The id of a new visit. The same one sent again makes no second: its answer may have been lost. */
  newVisitId?: string;
  /** It was sent before in other words: where they have arrived, these replace them. */
  corrige?: boolean;
  /** The visit was asked for on the client's record: it is no longer open there. */
  clearClientScheduleFields?: boolean;
}

const SOLICITUD_VACIA = {
  mercaderista_visita_fecha: "",
  mercaderista_visita_horario: "",
  mercaderista_visita_motivo: "",
};

export async function scheduleMerchandiserVisit(
  programacion: ProgramacionDeVisita,
): Promise<{ visitId: string; activityId: string }> {
  const { existingVisitId, newVisitId } = programacion;
  const existingActivityId =
    programacion.existingActivityId || (existingVisitId && (await actividadDeVisita(existingVisitId)));
  const { clearClientScheduleFields, cliente } = programacion;
  const stored = existingVisitId ? await backendDb.get(VISITS, existingVisitId) : null;
  const existente = stored ? comoRegistro<VisitaCliente>(existingVisitId ?? "", stored) : undefined;
  const visitId = existingVisitId || newVisitId || backendDb.newId();
  const activityId = existingActivityId || backendDb.newId();
  const { visita, actividad } = programarVisita(visitId, programacion, existente);
  const { actorId = null } = programacion;
  const clienteId = clearClientScheduleFields ? cliente.codigo : undefined;

  const guardar = backendDb.write((batch) => {
    const write = (collection: string, id: string, exists: boolean, data: WriteFields) => {
      if (exists) batch.update(collection, id, { ...data, updatedAt: serverTime });
      else batch.create(collection, id, { ...data, createdAt: serverTime, updatedAt: serverTime });
    };
    write(VISITS, visitId, Boolean(existingVisitId), visita);
    const creador = { createdById: actorId, createdByNombre: visita.usuario };
    write(ACTIVITIES, activityId, Boolean(existingActivityId), {
      ...actividad,
      ...(existingActivityId ? {} : creador),
    });
    if (clienteId) batch.update("clientes", clienteId, { ...SOLICITUD_VACIA, updatedAt: serverTime });
  });
  const versionMillis = await guardar.catch((error: unknown) => {
    if (newVisitId && !existingVisitId && failureCode(error) === "already-exists") return 0;
    throw error;
  });
  if (versionMillis === 0) {
    // It was planned the first time: what is stored comes by itself.
    if (!programacion.corrige) return { visitId, activityId };
    return scheduleMerchandiserVisit({ ...programacion, existingVisitId: visitId });
  }

  const updatedAt = nowAsText();
  const mostrada = {
    ...visita,
    id: visitId,
    updatedAt,
    ...(existingVisitId ? {} : { createdAt: updatedAt }),
  };
  await mirror(VISITS, visitId, mostrada, { merge: Boolean(existingVisitId), versionMillis });
  if (clienteId) await mirror("clientes", clienteId, SOLICITUD_VACIA, { versionMillis });
  return { visitId, activityId };
}

/** Visits that were planned in the office don't name their calendar entry; the entry names its visit. */
async function actividadDeVisita(visitaId: string): Promise<string | undefined> {
  const [actividad] = await backendDb.query({
    collection: ACTIVITIES,
    filters: [{ field: "visitaId", operator: "==", value: visitaId }],
    limit: 1,
  });
  return actividad?.id;
}

/** Asks for a merchandiser's visit. The same request sent again answers the visit that it has made, or corrects it. */
export async function requestMerchandiserVisit(
  solicitud: SolicitudVisita,
): Promise<VisitaCliente & { id: string }> {
  const { visita, actividad } = crearSolicitudVisita(solicitud);
  const { requestId: id } = solicitud;
  const guardada = await backendDb.transaction(async (transaction) => {
    const stored = await transaction.get(VISITS, id);
    if (stored) {
      const existente = comoRegistro<VisitaCliente>(id, stored);
      exigirMismaSolicitud(existente, solicitud);
      if (!solicitud.corrige) return existente;
    }
    const times = { createdAt: serverTime, updatedAt: serverTime };
    transaction.set(VISITS, id, { ...visita, ...times });
    transaction.set(ACTIVITIES, idActividadDeSolicitud(id), { ...actividad, ...times });
    const now = nowAsText();
    return { ...visita, id, createdAt: now, updatedAt: now };
  });
  await mirror(VISITS, id, guardada);
  return guardada;
}
