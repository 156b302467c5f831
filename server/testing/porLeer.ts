import type { FilterOf } from "#domain/colecciones";
import type { DocumentStore } from "../documents/transaction";

/** The notices that wait to be read: of one person, about one thing, or both. */
export async function porLeer(store: DocumentStore, { userId, refId }: { userId?: string; refId?: string }) {
  const filters: FilterOf<"crm_notificaciones">[] = [{ field: "read", operator: "==", value: false }];
  if (userId !== undefined) filters.push({ field: "userId", operator: "==", value: userId });
  if (refId !== undefined) filters.push({ field: "refId", operator: "==", value: refId });
  const avisos = await store.query({ collection: "crm_notificaciones", filters });
  return avisos.map(({ data }) => data);
}
