/*
 * Carries out the writes that a page sends directly, in one transaction. The request is first
 * looked up among the remembered ones, then the versions the page has read are compared, then the
 * JSON is turned into stored values and applied, and last the request is remembered. Whether
 * people about to be deleted still have orders is checked before all that, outside the
 * transaction.
 */
import {
  decodeValue,
  type Json,
  removeField,
  serverTime,
  Timestamp,
  versionOf,
  type WriteFields,
  type WriteValue,
} from "#domain/documents";
import type { Operations } from "#domain/protocol";
import { aMilisegundos } from "#domain/tiempo";
import type { DirectWrite } from "../access/change";
import { applyDirectWrites } from "../access/directWrites";
import { requireReadable, requireVisible } from "../access/reading";
import { DIRECT_WRITE, findRequest, needOfRequest, rememberRequest } from "../documents/rememberedRequests";
import type { AnyNeed, DocumentStore, Transaction } from "../documents/transaction";
import type { Caller } from "../identity/readCaller";
import type { ProjectHost } from "../project";
import { notSignedIn, Refusal } from "../refusal";

type WriteRequest = Operations["write"]["request"];

/** The writes of a page: once for each request id, and only while what it has read still stands. */
export async function writeDirectly(
  { store, settings }: ProjectHost,
  caller: Caller,
  { requestId, writes, expected }: WriteRequest,
): Promise<{ moment: number }> {
  const { account } = caller;
  if (!account) throw notSignedIn();
  const key = { funcion: DIRECT_WRITE, requestId, actorId: account.uid };
  // Asked only for callers who hold this permission, so the refusal tells nobody else whether a
  // person has orders.
  if (caller.actor?.holds("usuarios:eliminar")) await requireWithoutOrders(store, writes);
  const documents = [...writes, ...(expected ?? [])];
  // The commit is told beforehand of each record that is written or compared, besides the
  // remembered request.
  const needs: AnyNeed[] = documents.map(({ collection, id }) => ({ collection, ids: [id] }));
  return store.commit(
    async (tx) => {
      // Must come before the comparison of versions: the first run has itself changed the records,
      // so a repeat would be refused as "aborted" instead of getting its answer.
      const done = await findRequest(tx, key);
      if (done) return { moment: aMilisegundos(done.createdAt) };
      await requireUnchanged(tx, caller, expected ?? []);
      const batch = writes.map(readWrite);
      await applyDirectWrites({ caller, tx, batch, loginDomain: settings.page.loginDomain });
      // In the same transaction as the writes, so that a request is never remembered without its
      // effect.
      rememberRequest(tx, key);
      return { moment: tx.moment };
    },
    [needOfRequest(key), ...needs],
  );
}

/** Before the transaction, because looking through all orders would hold everybody up. */
async function requireWithoutOrders(store: DocumentStore, writes: WriteRequest["writes"]): Promise<void> {
  const leaving = writes.filter(({ type, collection }) => type === "delete" && collection === "usuarios");
  for (const { id } of leaving) {
    for (const field of ["entregadorAsignadoId", "vendedorId"] as const) {
      const filters = [{ field, operator: "==", value: id } as const];
      // An order can name a person in either field, and a single one is enough to refuse.
      if ((await store.query({ collection: "pedidos", filters, limit: 1 })).length === 0) continue;
      throw new Refusal(
        "failed-precondition",
        "Hay pedidos a nombre de esta persona. Desactívala en lugar de eliminarla.",
      );
    }
  }
}

/** Only of what the caller may read: else the answer would tell him what is there. */
async function requireUnchanged(
  tx: Transaction,
  caller: Caller,
  expected: WriteRequest["expected"] & object,
): Promise<void> {
  for (const { collection, id, version } of expected) {
    // Comes before the record is fetched, so a forbidden collection is refused the same way
    // whether the id exists or not. `requireVisible` then judges by the content of the record.
    const test = requireReadable(caller, collection, { id, filters: [] });
    const document = await tx.get(collection, id);
    if (document) requireVisible(caller, test, [{ id, data: document }]);
    // A page that found no record sends null, which fails as soon as there is one.
    if ((document && versionOf(document)) !== version) {
      throw new Refusal("aborted", "El registro cambió mientras tanto. Intenta de nuevo.");
    }
  }
}

function readWrite(write: WriteRequest["writes"][number]): DirectWrite {
  return write.type === "delete" ? write : { ...write, data: readFields(write.data) };
}

function readFields(json: { [field: string]: Json }): WriteFields {
  return Object.fromEntries(Object.entries(json).map(([field, value]) => [field, readValue(value)]));
}

/** As stored values, with the two that only the server can fill in. */
function readValue(json: Json): WriteValue {
  if (typeof json !== "object" || json === null) return json;
  if (Array.isArray(json)) return json.map(readValue);
  // Both markers are recognized before decoding, and at any depth, since lists and plain objects
  // lead back here.
  if (json.__snapshotType === serverTime.kind) return serverTime;
  if (json.__snapshotType === removeField.kind) return removeField;
  // Only a decoded timestamp is kept. Any other object is walked field by field, so
  // {"a":{"b":marker}} gets its marker replaced too.
  const value = decodeValue(json);
  return value instanceof Timestamp ? value : readFields(json);
}
