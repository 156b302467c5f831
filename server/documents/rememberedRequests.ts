import { createHash } from "node:crypto";
import { encodeValue, type Fields, Timestamp, type WriteFields } from "#domain/documents";
import { DOCUMENT_ID, type Query } from "#domain/protocol";
import { Refusal } from "../refusal";
import type { DocumentStore, Need, Reader, Transaction } from "./transaction";

/** Every request that was carried out: when its answer was lost it comes again, and must have no second effect. */
const REQUESTS = "solicitudes_servidor";
const LONGEST_ID = 200;

export interface RequestKey {
  /** The function called, or `DIRECT_WRITE`. */
  funcion: string;
  requestId: string;
  actorId: string;
}

/** What pages write themselves, in place of a function's name. */
export const DIRECT_WRITE = "escritura";

/** What `findRequest` reads. */
export function needOfRequest(key: RequestKey): Need {
  return { collection: REQUESTS, ids: [documentId(key)] };
}

/** What is remembered of a request; null when it is new. Refuses somebody else's. */
export async function findRequest(tx: Transaction, key: RequestKey): Promise<Fields | null> {
  const stored = await tx.get(REQUESTS, documentId(key));
  if (!stored || stored.actorId === key.actorId) return stored;
  throw new Refusal("permission-denied", "La solicitud pertenece a otro usuario.");
}

/** What is remembered of one's own request; null for one that is unknown or somebody else's. */
export async function findOwnRequest(reader: Reader, key: RequestKey): Promise<Fields | null> {
  const stored = await reader.get(REQUESTS, documentId(key));
  return stored?.actorId === key.actorId ? stored : null;
}

/** The same of several requests to one function, in one go; those that are unknown or somebody else's are left out. */
export async function findOwnRequests(
  reader: Reader,
  { funcion, actorId }: Omit<RequestKey, "requestId">,
  requestIds: readonly string[],
): Promise<Fields[]> {
  const ids = requestIds.map((requestId) => documentId({ funcion, requestId, actorId }));
  const stored = await reader.getMany(REQUESTS, ids);
  return [...stored.values()].filter((request) => request.actorId === actorId);
}

/** In the transaction of what the request asked for: both are stored or neither. */
export function rememberRequest(tx: Transaction, key: RequestKey, answer: WriteFields = {}): void {
  tx.create(REQUESTS, documentId(key), { ...answer, ...key });
}

function documentId({ funcion, requestId }: RequestKey): string {
  const id = `${funcion}:${requestId}`;
  return id.length <= LONGEST_ID ? id : `${funcion}:${createHash("sha256").update(requestId).digest("hex")}`;
}

const AT_ONCE = 500;

/**
 * Pages ask again for their own writes as long as they are open, and there are many of them. Requests to functions are
 * kept for good: a device may hold one for months.
 */
export async function forgetDirectWrites(store: DocumentStore, before: number): Promise<void> {
  let startAfter: Query["startAfter"];
  do {
    const old = await store.query({
      collection: REQUESTS,
      filters: [
        { field: DOCUMENT_ID, operator: ">=", value: `${DIRECT_WRITE}:` },
        // ";" follows ":".
        { field: DOCUMENT_ID, operator: "<", value: `${DIRECT_WRITE};` },
        { field: "createdAt", operator: "<", value: encodeValue(Timestamp.fromMillis(before)) },
      ],
      limit: AT_ONCE,
      startAfter,
    });
    const last = old.at(-1)?.id;
    startAfter = last === undefined ? undefined : { id: last, value: last };
    if (last !== undefined) {
      await store.commit(async (tx) => {
        for (const { id } of old) tx.delete(REQUESTS, id);
      });
    }
  } while (startAfter);
}
