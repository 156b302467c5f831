/*
 * Reads and changes the notifications of a user in the database. Both the live feed and the
 * history ask for the newest by creation date, up to a fixed limit, and turn the documents into
 * records sorted once more on the device. Changes go out as batches; the functions keep no state
 * between calls.
 */
import type { DocumentRecord } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos } from "#domain/tiempo";
import type { CrmNotificacion } from "#domain/visitas/registros";
import type { BackendQuery } from "../../backend";
import { backendDb } from "../../data";

export type Notificacion = CrmNotificacion & { id: string };

const COLLECTION = "crm_notificaciones";
const LATEST = 200;
const BATCH = 450;

export function subscribeCrmNotifications(
  userId: string,
  onList: (notificaciones: Notificacion[]) => void,
  unreadOnly = false,
): () => void {
  return backendDb.listen(
    unreadOnly ? unreadOf(userId) : latestOf(userId),
    ({ documents }) => onList(newestFirst(documents.map(asNotification))),
    () => onList([]),
  );
}

export async function loadCrmNotificationHistory(userId: string): Promise<Notificacion[]> {
  return newestFirst((await backendDb.query(latestOf(userId))).map(asNotification));
}

export async function markCrmNotificationRead(id: string): Promise<void> {
  await backendDb.write((batch) => batch.update(COLLECTION, id, { read: true }));
}

export async function markAllCrmNotificationsRead(userId: string): Promise<void> {
  let unread: DocumentRecord[];
  // Each round relies on the one before: what was marked no longer matches the query, so the next
  // round gets others. A full batch may hide more, so with exactly 450 unread a second query comes
  // back empty and ends it.
  do {
    unread = await backendDb.query(unreadOf(userId, BATCH));
    if (unread.length === 0) return;
    await backendDb.write((batch) => {
      for (const { id } of unread) batch.update(COLLECTION, id, { read: true });
    });
  } while (unread.length === BATCH);
}

export async function deleteCrmNotification(id: string): Promise<void> {
  await backendDb.write((batch) => batch.delete(COLLECTION, id));
}

export function newestFirst(notificaciones: readonly Notificacion[]): Notificacion[] {
  // Sorts a copy, because `sort` works in place and the caller's list must stay as it is.
  return [...notificaciones].sort((a, b) => aMilisegundos(b.createdAt) - aMilisegundos(a.createdAt));
}

function asNotification({ id, data }: DocumentRecord): Notificacion {
  return comoRegistro<CrmNotificacion>(id, data);
}

/**
 * The feed uses the default of 200, marking all passes its batch size of 450.
 */
function unreadOf(userId: string, limit = LATEST): BackendQuery {
  return {
    collection: COLLECTION,
    filters: [
      { field: "userId", operator: "==", value: userId },
      { field: "read", operator: "==", value: false },
    ],
    // Somebody who never marks any as read has more than these: what is new must reach him all the same.
    orderBy: { field: "createdAt", direction: "desc" },
    limit,
  };
}

/**
 * Read and unread alike, so the history can also bring back what was read on other devices.
 */
function latestOf(userId: string): BackendQuery {
  return {
    collection: COLLECTION,
    filters: [{ field: "userId", operator: "==", value: userId }],
    orderBy: { field: "createdAt", direction: "desc" },
    limit: LATEST,
  };
}
