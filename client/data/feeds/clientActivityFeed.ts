/*
 * Gives subscribers the records of a few clients from a device store indexed by client, and
 * filters the whole list in memory once that database has failed. Subscribers with the same
 * project, user and cache key share one source. When its records are loaded or changed, the source
 * emits a new revision number, and each subscriber then queries its own clients again and sorts
 * the result. A source opened for the first time takes over what the device already holds of the
 * collection. The database flag and the revision counter belong to the whole page, not to one
 * subscription.
 */
import type { DocumentRecord } from "#domain/documents";
import { SYNC_FEED_COLLECTIONS } from "#domain/feeds";
import { InFlight } from "../../base/inFlight";
import { backendAuth, backendProjectId, serverNow, waitForAuthReady } from "../backendSession";
import { blockListAt } from "../dispositivo/blockList";
import {
  type ActivityRecord,
  applyClientActivityChanges,
  isOfClients,
  normalizeClientKey,
  readClientActivityCheckpoint,
  readClientActivityRecords,
  replaceClientActivitySource,
} from "../dispositivo/clientActivityStore";
import { scopedStorageKey } from "../dispositivo/scopedStorage";
import { CopiaHistorica } from "../historico/copia";
import type { CachedFeedDefinition, FeedRecord } from "./cachedFeeds";
import type { ChangeRecord } from "./changes";
import { completeUntil, readCheckpoint } from "./checkpoint";
import { type LocalStore, openLocalCollection } from "./localCollection";
import { subscribeSharedSource } from "./sharedSource";

/**
 * The records of a few clients, current at every moment. The source lies on the device indexed by client; every
 * change of it makes the subscribers ask again.
 */
const KEEP_ALIVE_MS = 300_000;

const queries = new InFlight<ActivityRecord[]>();
/**
 * Counts across all sources and never starts again, so a reopened source can't repeat a query key
 * that stood for older data.
 */
let lastRevision = 0;
/** Cleared when the device's database is missing, full or broken: this page then looks through the whole list. */
let hasDatabase = true;

type OnRecords = (records: FeedRecord[]) => void;
type OnError = (error: unknown) => void;

/** `subscribeList`: the same collection as one list in memory. */
export function createIndexedClientFeed(
  definition: CachedFeedDefinition,
  onData: OnRecords,
  onError: OnError | undefined,
  clientKeys: readonly string[],
  subscribeList: (onData: OnRecords, onError?: OnError) => () => void,
): () => void {
  let stop: () => void = () => undefined;
  let open = true;
  let looksThroughList = false;
  // Runs at most once per subscription, however many errors arrive, and ends the indexed
  // subscription before the list takes its place.
  const lookThroughList = () => {
    if (!open || looksThroughList) return;
    looksThroughList = true;
    stop();
    const wanted = new Set(clientKeys.map(normalizeClientKey));
    stop = subscribeList(
      (records) => onData(records.filter((record) => isOfClients(record, wanted))),
      onError,
    );
  };
  // inDatabase clears the flag before it rethrows, so a database failure leads to the list here
  // instead of reaching the caller.
  const report = (error: unknown) => {
    if (hasDatabase) onError?.(error);
    else lookThroughList();
  };
  const start = async () => {
    if (!backendAuth.currentUser) await waitForAuthReady();
    const user = backendAuth.currentUser;
    if (!user) throw new Error("La sesión no está disponible para consultar el historial local.");
    // The subscriber may have left during the wait for the session. A subscription opened now
    // would never be stopped, because the returned function has already run.
    if (!open) return;
    if (hasDatabase) stop = follow(definition, user.uid, clientKeys, onData, report);
    else lookThroughList();
  };
  start().catch((error: unknown) => {
    if (open) onError?.(error);
  });
  return () => {
    open = false;
    stop();
  };
}

function follow(
  definition: CachedFeedDefinition,
  userId: string,
  clientKeys: readonly string[],
  onData: OnRecords,
  onError: OnError,
): () => void {
  const source = [backendProjectId, userId, scopedStorageKey(definition.cacheKey)].join(":");
  // Sorted on a copy, so that C2, C1 and C1, C2 share one query.
  const sortedKeys = JSON.stringify([...clientKeys].sort());
  let wanted = 0;
  const answer = async (revision: number) => {
    wanted = revision;
    const query = () => inDatabase(readClientActivityRecords(source, clientKeys));
    const records = await queries.share(`${source}:${revision}:${sortedKeys}`, query);
    const sorted = await definition.order.arrange(records);
    // Answers can finish out of order: if revision 8 arrives while 7 is still being read, the
    // records of 7 are dropped.
    if (revision === wanted) onData(sorted);
  };
  const stop = subscribeSharedSource<number>(
    {
      key: `indexed-client-feed:${source}`,
      initialData: 0,
      emitInitialData: false,
      keepAliveMs: KEEP_ALIVE_MS,
      start: (emit, fail) => openSource(definition, source, emit, fail),
    },
    (revision) => {
      answer(revision).catch(onError);
    },
    onError,
  );
  return () => {
    // Revisions start at 1, so no pending answer matches -1 and none is delivered after the
    // subscriber has left.
    wanted = -1;
    stop();
  };
}

function openSource(
  definition: CachedFeedDefinition,
  source: string,
  emit: (revision: number) => void,
  fail: (error: unknown) => void,
): () => void {
  const collection = SYNC_FEED_COLLECTIONS[definition.key];
  let announced = false;
  const announce = () => {
    announced = true;
    lastRevision += 1;
    emit(lastRevision);
  };
  return openLocalCollection(
    {
      feedKey: definition.key,
      store: activityStore(definition, source, announce),
      uncertified: `No se pudo recuperar ${collection}.`,
    },
    (error) => {
      console.warn(`[ClientActivity] Se conserva la caché de ${collection}.`, error);
      // Once records have been shown, an error leaves them in place and is only logged. A lost
      // database is passed on even then, because the subscribers must change to the list.
      if (!announced || !hasDatabase) fail(error);
    },
  );
}

async function inDatabase<Result>(work: Promise<Result>): Promise<Result> {
  try {
    return await work;
  } catch (error) {
    hasDatabase = false;
    throw error;
  }
}

function activityStore(definition: CachedFeedDefinition, source: string, announce: () => void): LocalStore {
  const apply = (changes: readonly ChangeRecord[], confirmedAt: number) =>
    inDatabase(applyClientActivityChanges(source, changes, confirmedAt, false));
  const findCheckpoint = async () =>
    (await readClientActivityCheckpoint(source)) ?? (await takeOverList(definition, source));
  return {
    async open(writtenSince) {
      const checkpoint = await inDatabase(findCheckpoint());
      if (!checkpoint) return null;
      // Laid over the stored records before the first announcement, so that the first answer
      // already contains them.
      await apply(writtenSince(checkpoint.confirmedAt), 0);
      announce();
      return { count: checkpoint.count, checkpoint };
    },
    async replace(records, confirmedAt) {
      await inDatabase(replaceClientActivitySource(source, records.map(toActivity), { confirmedAt }));
      announce();
    },
    async apply(changes, confirmedAt) {
      await apply(changes, confirmedAt);
      announce();
    },
    // No announcement: the moment moves on but no record changes, so nobody needs to ask again.
    confirm: (confirmedAt) => apply([], confirmedAt),
    close: () => undefined,
  };
}

/** The first time, what other screens have kept of the same collection serves: it needn't be downloaded again. */
async function takeOverList({ key, cacheKey, checkpointKey }: CachedFeedDefinition, source: string) {
  const stored = await blockListAt(scopedStorageKey(cacheKey)).read();
  if (!stored) return key === "visitas" || key === "comentarios" ? takeOverHistory(key, source) : null;
  const { list, moment = 0 } = stored;
  const records = list.filter((record): record is ActivityRecord => {
    return typeof record === "object" && record !== null && "id" in record && typeof record.id === "string";
  });
  // The earlier moment counts, as the checkpoint may be ahead of the list: 5000 with the list and
  // 8000 in the checkpoint give 5000. A list without a moment, or a checkpoint for another number
  // of records, gives 0.
  const confirmedAt = Math.min(moment, completeUntil(readCheckpoint(checkpointKey), records.length));
  await replaceClientActivitySource(source, records, { confirmedAt });
  return readClientActivityCheckpoint(source);
}

async function takeOverHistory(key: "visitas" | "comentarios", source: string) {
  const copy = await new CopiaHistorica(key, serverNow).leer();
  if (!copy) return null;
  // A copy without a cursor is still taken over, but with 0 as its moment.
  const confirmedAt = copy.cursorMillis ?? 0;
  await replaceClientActivitySource(source, copy.documentos.map(toActivity), { confirmedAt });
  return readClientActivityCheckpoint(source);
}

function toActivity({ id, data }: DocumentRecord): ActivityRecord {
  // The id comes last, so a field called id inside the data can't replace the record's own.
  return { ...data, id };
}
