import { type FeedKey, SYNC_FEED_COLLECTIONS } from "#domain/feeds";
import { confirmedNow } from "../backendSession";
import { setFeedListenerCount } from "../metrics/dataMetrics";
import type { ChangeRecord } from "./changes";
import { OVERLAP_MS } from "./checkpoint";
import type { KpiImpact } from "./kpiImpact";
import { SyncEventChannel, type TimedImpact } from "./syncEventChannel";
import type { ResolvedSyncChange } from "./syncEvents";

/**
 * Tells every local copy what has changed on the server since a moment. However many copies follow a collection,
 * there is one listener to its change events.
 */
export interface SyncEventOptions {
  /** The copy holds every change up to then; the present moment when it is missing or 0. */
  sinceMillis?: number;
  sinceMillisByKey?: Partial<Record<FeedKey, number>>;
  /** Once, when all keys are being followed: the copies are complete up to `confirmedAtMillis`. */
  onReady?: (confirmedAtMillis: number) => void;
  onKpiImpacts?: (impacts: KpiImpact[]) => void;
}

/** With these changes a copy holds everything up to `confirmedAtMillis`. */
type OnChanges = (key: FeedKey, changes: ChangeRecord[], confirmedAtMillis: number) => void;

interface Subscriber {
  thresholds: ReadonlyMap<FeedKey, number>;
  /** The time of the last change that he was told of each document. A listener that begins anew tells older ones again. */
  heard: Map<string, number>;
  onChanges: OnChanges;
  onError: (error: unknown) => void;
  onKpiImpacts: SyncEventOptions["onKpiImpacts"];
  /** Cleared once it was called. */
  onReady: SyncEventOptions["onReady"];
}

const RECONCILE_AFTER_MS = 25;
/** A screen that closes and opens again keeps its listener. */
const STOP_AFTER_MS = 3000;
const CATCH_UPS_AT_ONCE = 2;

const subscribers = new Set<Subscriber>();
const channels = new Map<string, SyncEventChannel>();
const stops = new Map<string, ReturnType<typeof setTimeout>>();
let reconciliation: ReturnType<typeof setTimeout> | undefined;
let catchingUp: Promise<void> | null = null;

export function subscribeSyncEvents(
  keys: readonly FeedKey[],
  onChanges: OnChanges,
  onError: (error: unknown) => void,
  { sinceMillis, ...options }: SyncEventOptions = {},
): () => void {
  if (keys.length === 0) return () => undefined;
  const isTold = sinceMillis || keys.every((key) => options.sinceMillisByKey?.[key] !== undefined);
  if (isTold) return follow(keys, onChanges, onError, { ...options, sinceMillis: sinceMillis ?? 0 });
  // "From now on" by a clock that runs ahead would leave out all changes until then: the server tells the time first.
  let stop: (() => void) | null = () => undefined;
  confirmedNow().then((now) => {
    if (stop) stop = follow(keys, onChanges, onError, { ...options, sinceMillis: now });
  }, onError);
  return () => {
    stop?.();
    stop = null;
  };
}

function follow(
  keys: readonly FeedKey[],
  onChanges: OnChanges,
  onError: (error: unknown) => void,
  { sinceMillis, sinceMillisByKey = {}, onReady, onKpiImpacts }: SyncEventOptions & { sinceMillis: number },
): () => void {
  const thresholdOf = (key: FeedKey) => Math.max(0, (sinceMillisByKey[key] ?? sinceMillis) - OVERLAP_MS);
  const subscriber: Subscriber = {
    thresholds: new Map(keys.map((key) => [key, thresholdOf(key)])),
    heard: new Map(),
    onChanges,
    onError,
    onReady,
    onKpiImpacts,
  };
  subscribers.add(subscriber);
  scheduleReconciliation();
  queueMicrotask(() => join(subscriber));
  return () => {
    if (subscribers.delete(subscriber)) scheduleReconciliation();
  };
}

/**
 * Reads the last minutes of every followed collection again: phones stop the listeners of pages in the background.
 * `preserveInitialConcurrency`: all at once, without waiting for what is still being processed.
 */
export function catchUpSyncFeeds({ preserveInitialConcurrency = false } = {}): Promise<void> {
  catchingUp ??= catchUpAll(preserveInitialConcurrency).finally(() => {
    catchingUp = null;
  });
  return catchingUp;
}

async function catchUpAll(atOnce: boolean): Promise<void> {
  const waiting = [...channels.values()];
  const failures: unknown[] = [];
  const work = async () => {
    for (let channel = waiting.shift(); channel; channel = waiting.shift()) {
      await channel.catchUp(atOnce).catch((error: unknown) => failures.push(error));
    }
  };
  await Promise.all(Array.from({ length: atOnce ? waiting.length : CATCH_UPS_AT_ONCE }, work));
  if (failures.length > 0) throw failures[0];
}

function scheduleReconciliation(): void {
  if (reconciliation !== undefined) return;
  reconciliation = setTimeout(() => {
    reconciliation = undefined;
    reconcileSyncEventChannels();
  }, RECONCILE_AFTER_MS);
}

function reconcileSyncEventChannels(): void {
  const wanted = new Map<string, number>();
  for (const { thresholds } of subscribers) {
    for (const [key, threshold] of thresholds) {
      const collection = SYNC_FEED_COLLECTIONS[key];
      wanted.set(collection, Math.min(threshold, wanted.get(collection) ?? threshold));
    }
  }
  for (const [collection, threshold] of wanted) openSyncEventChannel(collection, threshold);
  for (const collection of channels.keys()) if (!wanted.has(collection)) scheduleStop(collection);
  for (const subscriber of [...subscribers]) tellWhenReady(subscriber);
}

function openSyncEventChannel(collection: string, thresholdMillis: number): void {
  clearTimeout(stops.get(collection));
  stops.delete(collection);
  const current = channels.get(collection);
  if (current && current.thresholdMillis <= thresholdMillis) return;
  current?.close();
  const channel = new SyncEventChannel(collection, thresholdMillis, {
    isWanted: () => isWanted(collection),
    onBatch: (changes, impacts) => deliver(collection, changes, impacts),
    onFailure: (error) => {
      for (const subscriber of followersOf(collection)) subscriber.onError(error);
    },
  });
  channels.set(collection, channel);
  setFeedListenerCount(channels.size);
}

function scheduleStop(collection: string): void {
  if (stops.has(collection)) return;
  const stop = () => {
    stops.delete(collection);
    if (isWanted(collection)) return;
    channels.get(collection)?.close();
    channels.delete(collection);
    setFeedListenerCount(channels.size);
  };
  stops.set(collection, setTimeout(stop, STOP_AFTER_MS));
}

function followersOf(collection: string): Subscriber[] {
  return [...subscribers].filter(({ thresholds }) =>
    [...thresholds.keys()].some((key) => SYNC_FEED_COLLECTIONS[key] === collection),
  );
}

function isWanted(collection: string): boolean {
  return followersOf(collection).length > 0;
}

/** A running listener has delivered its past to others: a newcomer gets what he would otherwise never hear of. */
function join(subscriber: Subscriber): void {
  for (const [key, threshold] of subscriber.thresholds) {
    const channel = channels.get(SYNC_FEED_COLLECTIONS[key]);
    if (channel && channel.thresholdMillis <= threshold) hand(subscriber, key, threshold, channel.delivered);
  }
  tellWhenReady(subscriber);
}

function deliver(collection: string, changes: ResolvedSyncChange[], impacts: TimedImpact[]): void {
  for (const subscriber of followersOf(collection)) {
    for (const [key, threshold] of subscriber.thresholds) {
      if (SYNC_FEED_COLLECTIONS[key] !== collection) continue;
      hand(subscriber, key, threshold, changes);
      const felt = impacts.filter(({ occurredAtMillis }) => occurredAtMillis >= threshold);
      if (felt.length > 0 && subscribers.has(subscriber)) {
        subscriber.onKpiImpacts?.(felt.map(({ impact }) => impact));
      }
    }
    tellWhenReady(subscriber);
  }
}

function hand(
  subscriber: Subscriber,
  key: FeedKey,
  threshold: number,
  changes: readonly ResolvedSyncChange[],
): void {
  const collection = SYNC_FEED_COLLECTIONS[key];
  const channel = channels.get(collection);
  if (!channel || !subscribers.has(subscriber)) return;
  const wanted = changes.filter(({ occurredAtMillis, change: { id } }) => {
    const document = `${collection}:${id}`;
    if (occurredAtMillis < Math.max(threshold, subscriber.heard.get(document) ?? 0)) return false;
    subscriber.heard.set(document, occurredAtMillis);
    return true;
  });
  if (wanted.length === 0) return;
  subscriber.onChanges(
    key,
    wanted.map(({ change }) => change),
    channel.confirmedAtMillis,
  );
}

function tellWhenReady(subscriber: Subscriber): void {
  const { onReady, thresholds } = subscriber;
  if (!onReady || !subscribers.has(subscriber)) return;
  let confirmedAt = Number.POSITIVE_INFINITY;
  for (const [key, threshold] of thresholds) {
    const channel = channels.get(SYNC_FEED_COLLECTIONS[key]);
    if (!channel?.ready || channel.thresholdMillis > threshold) return;
    confirmedAt = Math.min(confirmedAt, channel.confirmedAtMillis);
  }
  subscriber.onReady = undefined;
  onReady(confirmedAt);
}
