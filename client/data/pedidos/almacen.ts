/*
 * Stores order snapshots in IndexedDB as generations and keeps a pointer in sync_metadata to the
 * one that readers use. A snapshot passes through three calls in turn: openProvisionalGeneration
 * records what the manifest promises, importOrdersChunk fills in the rows piece by piece, and
 * activateGeneration checks the total and moves the pointer. Activation also resets the checkpoint
 * to the snapshot's feed position, from which confirmCheckpoint and the checkpoint readers go on.
 * A generation's status, provisional, active or superseded, decides which of these steps may touch
 * it. The discard and purge functions at the end clear away what is no longer read.
 */
import { unwrap } from "idb";
import { keyText, upperKey } from "#domain/pedidos/aliasCliente";
import { aliasRecordsOf, deriveHeaderKeys } from "./claves";
import {
  localFirstMetadataKey,
  PEDIDOS,
  SCHEMA_VERSION,
  type SnapshotManifestV2,
  type SyncCheckpoint,
  validateCheckpoint,
  validateScopeHash,
} from "./contrato";
import { PacedWriter } from "./escritura";
import { ALIASES, GENERATION_STORES, HEADERS, LINES, ORDER_STORES, primaryStoreOf } from "./esquema";
import { readActiveCheckpoint } from "./generacion";
import { isHuella } from "./huella";
import type {
  GenerationKey,
  OrderHeader,
  OrderLine,
  OrderLineRecord,
  StoredOrderHeader,
  SyncGeneration,
} from "./registros";
import { answer, inTransaction, prefixRange } from "./transaccion";

/**
 * Generations of the device's order copy. One is filled beside the one that is read, and takes its place in a
 * single step when it is whole.
 */

const now = () => new Date().toISOString();

/**
 * Follows the pointer to its generation. Both reads share one transaction, so an activation can't
 * fall between them. The answer is null without a pointer, and also when the record it names is
 * gone or isn't active.
 */
export async function readActiveGeneration(
  scopeHash: string,
  domain: string,
): Promise<SyncGeneration | null> {
  const key = localFirstMetadataKey(scopeHash, domain);
  return inTransaction(["sync_metadata", "sync_generations"], "readonly", async (transaction) => {
    const pointer = await transaction.objectStore("sync_metadata").get(key);
    if (!pointer) return null;
    const generations = transaction.objectStore("sync_generations");
    const generation = await generations.get([scopeHash, domain, pointer.generationId]);
    return generation?.status === "active" ? generation : null;
  });
}

/**
 * Reads the checkpoint by scope and domain alone, without looking at the pointer or at the
 * generation's status; readCurrentCheckpoint goes through both.
 */
export async function readCheckpoint(scopeHash: string, domain: string): Promise<SyncCheckpoint | null> {
  // The returned key is unused: the call serves only as a check of the arguments before the
  // database is asked.
  localFirstMetadataKey(scopeHash, domain);
  const checkpoint = await inTransaction(["sync_checkpoints"], "readonly", (transaction) =>
    transaction.objectStore("sync_checkpoints").get([scopeHash, domain]),
  );
  if (!checkpoint) return null;
  // The expected generation is taken from the checkpoint itself, so this doesn't tie it to any
  // particular generation.
  validateCheckpoint(checkpoint, scopeHash, domain, checkpoint.generationId);
  return checkpoint;
}

/** The checkpoint of the active generation; null while there is none. */
export async function readCurrentCheckpoint(scopeHash: string): Promise<SyncCheckpoint | null> {
  const key = localFirstMetadataKey(scopeHash, PEDIDOS);
  const stores = ["sync_metadata", "sync_generations", "sync_checkpoints"] as const;
  // Pointer and checkpoint are read in the same transaction, so they belong to the same moment
  // even while another page activates a generation.
  const checkpoint = await inTransaction(stores, "readonly", async (transaction) => {
    const pointer = await transaction.objectStore("sync_metadata").get(key);
    return pointer ? readActiveCheckpoint(transaction, scopeHash, pointer.generationId) : null;
  });
  if (checkpoint) validateCheckpoint(checkpoint, scopeHash, PEDIDOS, checkpoint.generationId);
  return checkpoint;
}

/**
 * Can be called again with the same manifest: a matching provisional record is left untouched,
 * with its count of stored chunks, so an interrupted import can go on. The same id with other
 * contents, or one that is no longer provisional, throws.
 */
export async function openProvisionalGeneration(
  scopeHash: string,
  manifest: SnapshotManifestV2,
  primaryStore: string,
): Promise<void> {
  const { domain, generationId, count, sha256, feedPosition } = manifest;
  localFirstMetadataKey(scopeHash, domain);
  // A count of 0 and a sequence of 0 are both valid, since an empty snapshot or an unused feed may
  // start there. The store named by the caller must be the one that the domain maps to, because
  // activation counts its records there.
  if (
    manifest.schemaVersion !== SCHEMA_VERSION ||
    primaryStoreOf(domain) !== primaryStore ||
    !generationId ||
    !isSequence(count) ||
    !isHuella(sha256) ||
    !feedPosition?.streamId ||
    !isSequence(feedPosition.sequence)
  ) {
    throw new Error("Generación local v2 inválida.");
  }
  await inTransaction(["sync_generations"], "readwrite", async (transaction) => {
    const generations = transaction.objectStore("sync_generations");
    const existing = await generations.get([scopeHash, domain, generationId]);
    if (!existing) {
      // No storedChunks is written yet; later reads take its absence as 0.
      await generations.add({
        scopeHash,
        domain,
        generationId,
        status: "provisional",
        primaryStore,
        expectedCount: count,
        expectedSha256: sha256,
        feedPosition,
        createdAt: now(),
      });
      return;
    }
    const isSame =
      existing.status === "provisional" &&
      existing.primaryStore === primaryStore &&
      matchesManifest(existing, manifest);
    if (!isSame) throw new Error("La generación existente no coincide con el manifest.");
  });
}

/**
 * Accepts 0, 1 and so on up to the largest safe integer; -1, 1.5, NaN and "3" fail. Beyond that
 * limit neighbouring numbers can no longer be told apart, which would break comparisons of
 * sequences.
 */
function isSequence(value: unknown): boolean {
  return typeof value === "number" && Number.isSafeInteger(value) && value >= 0;
}

/**
 * Compares only what the manifest promises: count, checksum and feed position. Scope, domain, id
 * and status are left to the caller.
 */
export function matchesManifest(generation: SyncGeneration, manifest: SnapshotManifestV2): boolean {
  return (
    generation.expectedCount === manifest.count &&
    generation.expectedSha256 === manifest.sha256 &&
    generation.feedPosition.streamId === manifest.feedPosition.streamId &&
    generation.feedPosition.sequence === manifest.feedPosition.sequence
  );
}

/** How much of a snapshot an earlier import has stored before it was interrupted. */
export async function countStoredChunks(scopeHash: string, generationId: string): Promise<number> {
  const generation = await inTransaction(["sync_generations"], "readonly", (transaction) =>
    transaction.objectStore("sync_generations").get([scopeHash, PEDIDOS, generationId]),
  );
  // The result is also the index of the next chunk to import: 3 means that chunks 0, 1 and 2 are
  // in. It is 0 for an unknown generation too.
  return generation?.storedChunks ?? 0;
}

/**
 * Writes one piece of a snapshot into a provisional generation. A line's order must be in the same piece. With its
 * place in the snapshot, an import that is interrupted can go on after it.
 */
export async function importOrdersChunk(
  scopeHash: string,
  generationId: string,
  headers: readonly OrderHeader[],
  lines: readonly OrderLine[],
  index?: number,
): Promise<void> {
  localFirstMetadataKey(scopeHash, PEDIDOS);
  if (!generationId?.trim()) throw new Error("Generación de Pedidos inválida.");
  const key: GenerationKey = { scopeHash, domain: PEDIDOS, generationId };
  // The whole piece is checked before the transaction opens, so a bad header or line leaves
  // nothing half written. Ids are compared in their keyText form, whereas a line's orderId is
  // looked up as it stands and must already have that form.
  const ids = new Set<string>();
  for (const header of headers) {
    const id = keyText(header.id);
    if (id === "") throw new Error("Encabezado de Pedido sin ID.");
    if (ids.has(id)) throw new Error("Encabezado de Pedido duplicado en fragmento.");
    ids.add(id);
  }
  for (const line of lines) {
    if (keyText(line.id) === "") throw new Error("Línea de Pedido sin ID.");
    if (!ids.has(line.orderId)) throw new Error("Línea de Pedido sin encabezado válido.");
  }

  // Rows and chunk counter are written in one transaction, so the counter can't run ahead of the
  // rows it stands for.
  await inTransaction(["sync_generations", ...ORDER_STORES], "readwrite", async (transaction) => {
    const generations = transaction.objectStore("sync_generations");
    const generation = await generations.get([scopeHash, PEDIDOS, generationId]);
    if (generation?.status !== "provisional") {
      throw new Error("La generación no está abierta para importar.");
    }
    // Another page may be importing the same, and stand elsewhere: only what follows on counts.
    if (index === (generation.storedChunks ?? 0)) {
      // With 2 chunks stored, index 2 raises the counter to 3. Index 5, or none, leaves it at 2,
      // though the rows below are written all the same; a repeated chunk overwrites its own
      // records by key.
      await generations.put({ ...generation, storedChunks: index + 1 });
    }
    const writer = new PacedWriter();
    // The unwrapped stores return plain requests instead of a promise for each record.
    const headerStore = unwrap(transaction.objectStore(HEADERS));
    const lineStore = unwrap(transaction.objectStore(LINES));
    const aliasStore = unwrap(transaction.objectStore(ALIASES));
    // Maps order id to date. Headers must be stored first, because each line takes its date from
    // here.
    const days = new Map<string, string>();
    for (const header of headers) {
      // The id is stored in the same form that the lines were checked against.
      const order = storedHeader(key, { ...header, id: keyText(header.id) });
      days.set(order.id, order.date);
      writer.put(headerStore, order);
      for (const alias of aliasRecordsOf(order)) writer.put(aliasStore, alias);
      await writer.breathe();
    }
    for (const line of lines) {
      writer.put(lineStore, storedLine(key, line, days.get(line.orderId) ?? ""));
      await writer.breathe();
    }
  });
}

/**
 * The order of the spreads matters: derived keys replace fields of the same name in the header,
 * and the generation key replaces both, so incoming data can't place a record in another
 * generation.
 */
export function storedHeader(key: GenerationKey, header: OrderHeader): StoredOrderHeader {
  return { ...header, ...deriveHeaderKeys(header), ...key };
}

/**
 * The date comes from the line's order, not from the line, so the caller has to supply it.
 */
export function storedLine(key: GenerationKey, line: OrderLine, date: string): OrderLineRecord {
  return { ...line, ...key, date, skuKey: upperKey(line.sku) };
}

/** Makes a whole generation the one that is read; the one before it stays stored, superseded, until it is purged. */
export async function activateGeneration(
  scopeHash: string,
  domain: string,
  generationId: string,
  sha256: string,
): Promise<void> {
  const key = localFirstMetadataKey(scopeHash, domain);
  const stores = [
    "sync_metadata",
    "sync_generations",
    "sync_checkpoints",
    "sync_events_applied",
    ...GENERATION_STORES,
  ] as const;
  // All three checks come before the first write, so a refused activation changes nothing.
  // Pointer, statuses and checkpoint then change together.
  await inTransaction(stores, "readwrite", async (transaction) => {
    const generations = transaction.objectStore("sync_generations");
    const generation = await generations.get([scopeHash, domain, generationId]);
    if (generation?.status !== "provisional") throw new Error("Generación provisional inexistente.");
    if (generation.expectedSha256 !== sha256) throw new Error("Checksum de generación no coincide.");
    const primaryStore = primaryStoreOf(domain);
    const range = prefixRange(scopeHash, domain, generationId);
    // A domain without a primary store counts as 0 and passes only if 0 records were expected.
    const count = primaryStore ? await transaction.objectStore(primaryStore).count(range) : 0;
    if (count !== generation.expectedCount) throw new Error("Conteo de generación no coincide.");

    const pointers = transaction.objectStore("sync_metadata");
    const pointer = await pointers.get(key);
    const previous = pointer && (await generations.get([scopeHash, domain, pointer.generationId]));
    if (previous) await generations.put({ ...previous, status: "superseded" });
    await generations.put({ ...generation, status: "active", activatedAt: now() });
    await pointers.put({ key, scopeHash, domain, generationId });
    // Replaces the scope's single checkpoint for this domain. Changes after the snapshot's
    // position are still to come, and an earlier serverConfirmedAt doesn't carry over.
    await transaction.objectStore("sync_checkpoints").put({
      securityScopeHash: scopeHash,
      scopeHash,
      domain,
      generationId,
      position: generation.feedPosition,
      committedAt: now(),
    });
    // Event keys hold scope, domain and event id but no generation. Left in place, changes applied
    // to the previous generation would be read by listOrderChanges as changes to this one.
    await transaction.objectStore("sync_events_applied").delete(prefixRange(scopeHash, domain));
  });
}

/** Removes an import that did not become whole. */
export async function discardProvisionalGeneration(
  scopeHash: string,
  domain: string,
  generationId: string,
): Promise<void> {
  localFirstMetadataKey(scopeHash, domain);
  const stores = ["sync_generations", ...GENERATION_STORES, ALIASES] as const;
  await inTransaction(stores, "readwrite", async (transaction) => {
    const generations = transaction.objectStore("sync_generations");
    const generation = await generations.get([scopeHash, domain, generationId]);
    // Discarding twice is harmless: a missing generation counts as done.
    if (!generation) return;
    if (generation.status !== "provisional") {
      throw new Error("La generación no tiene el estado requerido para descartarla.");
    }
    const range = prefixRange(scopeHash, domain, generationId);
    // One range serves all these stores, as their keys begin with scope, domain and generation. It
    // covers the generation's own record as well.
    await Promise.all([...stores.map((store) => transaction.objectStore(store).delete(range))]);
  });
}

/** Notes that the server has nothing beyond the checkpoint; without effect when the copy has moved on. */
export async function confirmCheckpoint(
  scopeHash: string,
  domain: string,
  generationId: string,
  sequence: number,
): Promise<void> {
  localFirstMetadataKey(scopeHash, domain);
  await inTransaction(["sync_checkpoints"], "readwrite", async (transaction) => {
    const checkpoints = transaction.objectStore("sync_checkpoints");
    const checkpoint = await checkpoints.get([scopeHash, domain]);
    // A missing checkpoint ends here too. If the server confirms sequence 40 while the copy
    // already stands at 42, nothing is written.
    if (checkpoint?.generationId !== generationId || checkpoint.position.sequence !== sequence) return;
    await checkpoints.put({ ...checkpoint, serverConfirmedAt: now() });
  });
}

/** Removes everything that the device holds for this copy. */
export async function purgeLocalScope(scopeHash: string): Promise<void> {
  validateScopeHash(scopeHash);
  const stores = [
    "sync_metadata",
    "sync_generations",
    "sync_checkpoints",
    "sync_events_applied",
    ...GENERATION_STORES,
    ALIASES,
    "view_state",
    "pending_local_mutations",
  ] as const;
  await inTransaction(stores, "readwrite", async (transaction) => {
    // sync_metadata is keyed by a string, "scope:domain", rather than by an array, so it needs a
    // range of its own below.
    const byPrefix = stores.filter((store) => store !== "sync_metadata");
    const pointers = transaction.objectStore("sync_metadata");
    await Promise.all([
      ...byPrefix.map((store) => transaction.objectStore(store).delete(prefixRange(scopeHash))),
      pointers.delete(IDBKeyRange.bound(`${scopeHash}:`, `${scopeHash}:\uffff`)),
    ]);
  });
}

/** So many records a transaction: screens read the same stores meanwhile. */
const RECORDS_AT_ONCE = 1000;

/**
 * Removes what earlier imports of a copy have left: the orders that a later one has replaced, and those of imports that
 * were given up. Nobody reads them, and each is as large as the copy in use. Answers how many there were.
 */
export async function purgeEarlierImports(scopeHash: string): Promise<number> {
  const range = prefixRange(scopeHash, PEDIDOS);
  const generations = await inTransaction(["sync_generations"], "readonly", (transaction) =>
    transaction.objectStore("sync_generations").getAll(range),
  );
  // One that was begun after the copy in use goes on where it stood.
  const latest = generations.reduce<SyncGeneration | null>(
    (found, one) =>
      one.status === "superseded" || (found && found.createdAt >= one.createdAt) ? found : one,
    null,
  );
  // Of the active and provisional generations, the one created last is spared, and the active one
  // in any case. With a superseded one from day 1, an active one from day 5 and a provisional one
  // from day 6, only the first goes; a provisional one from day 3 would go as well.
  const earlier = generations.filter((one) => one.status !== "active" && one !== latest);
  for (const { generationId } of earlier) {
    // The generation goes last, or nobody would know of the rest when the page is closed meanwhile.
    for (const store of [...ORDER_STORES, "sync_generations"] as const) {
      await deleteInParts(store, prefixRange(scopeHash, PEDIDOS, generationId));
    }
  }
  return earlier.length;
}

async function deleteInParts(
  name: (typeof ORDER_STORES)[number] | "sync_generations",
  range: IDBKeyRange,
): Promise<void> {
  // Each round deletes the first block of keys in its own transaction, so the range can keep its
  // lower bound. 2500 records take rounds of 1000, 1000 and 500, and the short one ends the loop;
  // with exactly 2000, a third round finds no keys and deletes nothing.
  let last: IDBValidKey | undefined;
  do {
    last = await inTransaction([name], "readwrite", async (transaction) => {
      const store = unwrap(transaction.objectStore(name));
      const keys = await answer(store.getAllKeys(range, RECORDS_AT_ONCE));
      const end = keys.at(-1);
      if (end !== undefined) await answer(store.delete(IDBKeyRange.bound(range.lower, end)));
      return keys.length < RECORDS_AT_ONCE ? undefined : end;
    });
  } while (last !== undefined);
}

/**
 * Removes the copies of others who have worked on this device and haven't for so long: each is as large as one's own.
 * Answers how many there were.
 */
export async function purgeOtherScopes(ownScopeHash: string, unusedForMs: number): Promise<number> {
  const lastUse = new Map<string, number>();
  const note = (scopeHash: string, ...moments: (string | undefined)[]) => {
    // A missing or unreadable moment counts as 0, so a scope without any valid one appears unused
    // since 1970.
    const latest = Math.max(0, ...moments.map((moment) => Date.parse(moment ?? "") || 0));
    lastUse.set(scopeHash, Math.max(latest, lastUse.get(scopeHash) ?? 0));
  };
  await inTransaction(["sync_generations", "sync_checkpoints"], "readonly", async (transaction) => {
    const [generations, checkpoints] = await Promise.all([
      transaction.objectStore("sync_generations").getAll(),
      transaction.objectStore("sync_checkpoints").getAll(),
    ]);
    for (const { scopeHash, createdAt, activatedAt } of generations) note(scopeHash, createdAt, activatedAt);
    for (const { scopeHash, committedAt, serverConfirmedAt } of checkpoints)
      note(scopeHash, committedAt, serverConfirmedAt);
  });
  // One's own scope stays however old it is. For the others, the latest creation, activation,
  // commit or server confirmation counts as the last use.
  const unused = [...lastUse].filter(
    ([scopeHash, moment]) => scopeHash !== ownScopeHash && Date.now() - moment >= unusedForMs,
  );
  // Scopes are removed one after another, each in its own transaction; a failure stops the rest
  // but doesn't bring back those already removed.
  for (const [scopeHash] of unused) await purgeLocalScope(scopeHash);
  return unused.length;
}
