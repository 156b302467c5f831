/*
 * Follows the open activities of one owner and changes single ones by their id. Both changes are
 * partial updates in a batch of their own, made without reading the document first, and a failed
 * write rejects to the caller.
 */
import { Timestamp } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { type Dia, type Hora, momentoEnBogota } from "#domain/tiempo";
import type { CrmActividad } from "#domain/visitas/registros";
import { backendDb } from "../data";

export type Actividad = CrmActividad & { id: string };

const COLLECTION = "crm_actividades";

/** What somebody still has to do, and every change of it. */
export function subscribeActividades(
  ownerId: string,
  onList: (actividades: Actividad[]) => void,
  onError: (error: unknown) => void,
): () => void {
  // Both filters must hold, so an activity that terminarActividad has marked completada no longer
  // matches.
  return backendDb.listen(
    {
      collection: COLLECTION,
      filters: [
        { field: "owner_id", operator: "==", value: ownerId },
        { field: "completada", operator: "==", value: false },
      ],
    },
    ({ documents }) => onList(documents.map(({ id, data }) => comoRegistro<CrmActividad>(id, data))),
    onError,
  );
}

export async function terminarActividad(id: string, resultado: string): Promise<void> {
  await backendDb.write((batch) => batch.update(COLLECTION, id, { completada: true, resultado }));
}

export async function moverActividad(id: string, dia: Dia, hora: Hora): Promise<void> {
  // fecha is worked out from the same hora that is stored as horario; one update writes both, so
  // they can't drift apart.
  const fecha = Timestamp.fromMillis(momentoEnBogota(dia, hora));
  await backendDb.write((batch) => batch.update(COLLECTION, id, { fecha, horario: hora }));
}
