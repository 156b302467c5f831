import type { Coleccion } from "#domain/colecciones";
import { backendDb, recordLocalMutation } from "../data";

/** Shows what the server has confirmed in every copy on this device, before its change event arrives. */
export function mirror(
  collection: Coleccion,
  id: string,
  data: object,
  options: { merge?: boolean; versionMillis?: number } = {},
): Promise<void> {
  return recordLocalMutation({ collection, id, type: "upsert", data, ...options });
}

export function mirrorRemoval(collection: Coleccion, id: string, versionMillis: number): Promise<void> {
  return recordLocalMutation({ collection, id, type: "removed", versionMillis });
}

/** Deletes a document here and on the server. */
export async function deleteDocument(collection: Coleccion, id: string): Promise<void> {
  await mirrorRemoval(collection, id, await backendDb.write((batch) => batch.delete(collection, id)));
}

/** For what nobody has to wait for: the server has done its part, and the change event brings the rest. */
export function inBackground(work: Promise<unknown>, failureText: string): void {
  work.catch((error: unknown) => console.warn(failureText, error));
}

/** The present moment as records on this device hold it until the server's own time arrives. */
export function nowAsText(): string {
  return new Date().toISOString();
}
