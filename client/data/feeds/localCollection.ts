import type { DocumentRecord } from "#domain/documents";
import { type FeedKey, SYNC_FEED_COLLECTIONS } from "#domain/feeds";
import { Chain } from "../../base/chain";
import { delayUntilReturn } from "../../base/network";
import { isRefusal, onRightsChange } from "../../base/refusal";
import { growingDelay } from "../../base/waiting";
import { serverNow, waitForAuthReady } from "../backendSession";
import {
  acknowledgeServerChanges,
  applyPendingMutations,
  type ConfirmedMutation,
  isHeldBy,
  readConfirmedMutations,
  subscribeConfirmedMutations,
  toConfirmedChange,
} from "../dispositivo/mutationLedger";
import type { ChangeRecord } from "./changes";
import { type FeedCheckpoint, isFeedCheckpointFresh } from "./checkpoint";
import { onDoubtfulCopies } from "./doubtfulCopies";
import { type CollectionSnapshot, loadSharedHistoricalSnapshot } from "./snapshotFile";
import { subscribeSyncEvents } from "./syncEventFeed";

/**
 * A whole collection that lives on the device: open the copy kept there, lay confirmed writes over it, certify it
 * when it is old or doubtful, follow its changes, store it. What differs between collections stands in their
 * definition.
 */
export interface LocalCollection {
  feedKey: FeedKey;
  store: LocalStore;
  /** The server's file by default. */
  loadSnapshot?: () => Promise<CollectionSnapshot | null>;
  certifyAtEveryStart?: boolean;
  /** How long a copy is trusted without being compared as a whole. */
  validForMs?: number;
  /** What the failure says when there is no file to certify the copy with. */
  uncertified: string;
  /** The change feed by default. */
  follow?: FollowChanges;
}

/** Where the records lie and who sees them. Its operations are called one after another. */
export interface LocalStore {
  /**
   * Shows what the device has, with the writes that this device has made since the copy was complete; null when it has
   * nothing. A checkpoint whose count differs from `count` is not trusted.
   */
  open(writtenSince: WrittenSince): Promise<{ count: number; checkpoint: FeedCheckpoint | null } | null>;
  /** `confirmedAt`: the records hold every change of others up to then. It is stored with them, never before. */
  replace(records: DocumentRecord[], confirmedAt: number): Promise<void>;
  apply(changes: ChangeRecord[], confirmedAt: number): Promise<void>;
  /** The records are still complete at a later moment. */
  confirm(confirmedAt: number): Promise<void>;
  close(): void;
}

/** What this device has written and a copy that is complete up to `confirmedAt` may lack. */
type WrittenSince = (confirmedAt: number) => ChangeRecord[];

export type FollowChanges = (
  sinceMillis: number,
  listener: {
    /** With these changes the copy holds everything up to `confirmedAtMillis`. */
    onChanges: (changes: ChangeRecord[], confirmedAtMillis: number) => void;
    onError: (error: unknown) => void;
    onReady: (confirmedAtMillis: number) => void;
  },
) => () => void;

const CERTIFY_AGAIN = { first: 2000, max: 60_000 };

/** Keeps the copy right until it is stopped. After a failure the copy serves on and the work goes on by itself. */
export function openLocalCollection(
  definition: LocalCollection,
  onFailure: (error: unknown) => void,
): () => void {
  const { feedKey, store } = definition;
  const collection = SYNC_FEED_COLLECTIONS[feedKey];
  const steps = new Chain();
  let open = true;
  /** Single writes say nothing before there is a whole copy to change; the ledger lays them over it then. */
  let opened = false;
  /** Only what the server has sent moves it, never a write of this device: others may have written before that. */
  let confirmedAt = 0;
  let stopFollowing: () => void = () => undefined;

  const inTurn = (step: () => Promise<void>): Promise<void> =>
    steps.run(async () => {
      if (open) await step();
    });

  const takeOver = (changes: ChangeRecord[]) => {
    if (!opened || changes.length === 0) return;
    // As it is now: with what comes next it moves on, and that isn't stored yet.
    const until = confirmedAt;
    inTurn(() => store.apply(changes, until)).catch(onFailure);
  };

  const certify = async () => {
    const load = definition.loadSnapshot ?? (() => loadSharedHistoricalSnapshot(collection));
    const snapshot = await load();
    if (!snapshot) throw new Error(definition.uncertified);
    await inTurn(async () => {
      const { documents, checkpointMillis } = snapshot;
      confirmedAt = checkpointMillis;
      opened = true;
      await store.replace(
        await applyPendingMutations(collection, documents, checkpointMillis),
        checkpointMillis,
      );
    });
  };

  /** Without network the copy on the device serves on, and is certified as soon as the server can be reached. */
  const certifyInTheEnd = async () => {
    for (let failures = 0; open; failures += 1) {
      try {
        await certify();
        return;
      } catch (error) {
        if (open) onFailure(error);
        if (isRefusal(error)) await new Promise<void>(onRightsChange);
        else await delayUntilReturn(growingDelay(failures, CERTIFY_AGAIN));
      }
    }
  };

  const follow = () => {
    if (!open) return;
    stopFollowing();
    stopFollowing = (definition.follow ?? followFeed(feedKey))(confirmedAt, {
      onChanges: (changes, confirmedAtMillis) => {
        // It may go back: what comes again first can show for a moment what was changed or deleted since.
        confirmedAt = confirmedAtMillis;
        takeOver(acknowledgeServerChanges(collection, changes));
      },
      onError: onFailure,
      onReady: (confirmedAtMillis) => {
        confirmedAt = Math.max(confirmedAt, confirmedAtMillis);
        const until = confirmedAt;
        inTurn(() => store.confirm(until)).catch(onFailure);
      },
    });
  };

  const start = async () => {
    let trusted = false;
    await inTurn(async () => {
      const written = await readConfirmedMutations(collection);
      const stored = await store.open((since) =>
        written.filter((mutation) => !isHeldBy(since, mutation)).map(toPartialChange),
      );
      opened = stored !== null;
      const checkpoint = stored?.checkpoint ?? null;
      trusted = isFeedCheckpointFresh(checkpoint, stored?.count ?? 0, serverNow(), definition.validForMs);
      if (trusted) confirmedAt = checkpoint?.confirmedAt ?? 0;
    });
    await waitForAuthReady();
    if (!trusted || definition.certifyAtEveryStart) await certifyInTheEnd();
    follow();
  };

  const stopWatching = onDoubtfulCopies(() => void certifyInTheEnd().then(follow));
  const stopLedger = subscribeConfirmedMutations(collection, (mutation) =>
    takeOver([toPartialChange(mutation)]),
  );
  start().catch(onFailure);
  return () => {
    open = false;
    stopWatching();
    stopLedger();
    stopFollowing();
    store.close();
  };
}

function followFeed(key: FeedKey): FollowChanges {
  return (sinceMillis, { onChanges, onError, onReady }) =>
    subscribeSyncEvents([key], (_key, ...heard) => onChanges(...heard), onError, { sinceMillis, onReady });
}

function toPartialChange(mutation: ConfirmedMutation): ChangeRecord {
  return { ...toConfirmedChange(mutation), merge: mutation.merge };
}
