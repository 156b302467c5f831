import { type DocumentRecord, Timestamp } from "#domain/documents";
import type { BackendQuery } from "../../backend";
import { Chain } from "../../base/chain";
import { askAgain } from "../../base/refusal";
import { growingDelay } from "../../base/waiting";
import { backendDb, confirmedNow } from "../backendSession";
import { recordDataMetric } from "../metrics/dataMetrics";
import { pageClock } from "../metrics/startupMetrics";
import { OVERLAP_MS } from "./checkpoint";
import { type KpiImpact, parseKpiImpact } from "./kpiImpact";
import { type ResolvedSyncChange, readSyncEvent, resolveSyncEvents, type SyncEvent } from "./syncEvents";

export interface TimedImpact {
  occurredAtMillis: number;
  impact: KpiImpact;
}

interface ChannelOwner {
  isWanted: () => boolean;
  onBatch: (changes: ResolvedSyncChange[], impacts: TimedImpact[]) => void;
  onFailure: (error: unknown) => void;
}

const RETRY_DELAY = { first: 1000, max: 60_000 };
/** A phone that slept may have lost what came shortly before: it reads the last minutes again. */
const CATCH_UP_OVERLAP_MS = 600_000;
/**
 * So many events are asked for at once, more where they come quickly. On a slow network each piece arrives before the
 * connection is given up, and a lost one undoes only the last piece, which is asked for in smaller ones.
 */
const PIECE = { first: 50, max: 800, quickMs: 1000 };

interface Batch {
  events: SyncEvent[];
  /** With these events everything up to then was heard. */
  confirmedAt: number;
  /** The last event of a piece, behind which there may be more. */
  last?: DocumentRecord;
}

/** The one listener to the change events of a collection, from a moment on. */
export class SyncEventChannel {
  /** Whether a batch was processed since the last failure. */
  ready = false;
  /** The copy of whoever follows this channel is complete up to here. */
  confirmedAtMillis = 0;
  private lastProcessedMillis: number;
  private piece = PIECE.first;
  private readonly startedAt = pageClock();
  private readonly processing = new Chain();
  /** Grows whenever the listener is opened or closed: what an earlier one still brings is void. */
  private generation = 0;
  private failures = 0;
  private stopRetry: (() => void) | null = null;
  private recovery: Promise<void> | null = null;
  private stopListening: () => void = () => undefined;
  /** The last change of each document since the threshold. */
  private readonly latest = new Map<string, ResolvedSyncChange>();

  constructor(
    readonly collection: string,
    readonly thresholdMillis: number,
    private readonly owner: ChannelOwner,
  ) {
    this.lastProcessedMillis = thresholdMillis;
    this.open();
    recordDataMetric({ source: "feed", operation: "listener-start", domain: collection });
  }

  close(): void {
    this.halt();
    this.generation += 1;
    const durationMs = pageClock() - this.startedAt;
    recordDataMetric({ source: "feed", operation: "listener-stop", domain: this.collection, durationMs });
  }

  /** What has been delivered so far: whoever joins now was not there. */
  get delivered(): ResolvedSyncChange[] {
    return [...this.latest.values()];
  }

  /** Reads the last minutes once more. `atOnce`: without waiting for the batches that are still being processed. */
  async catchUp(atOnce: boolean): Promise<void> {
    if (this.recovery || !this.owner.isWanted()) {
      await this.recovery;
      return;
    }
    this.recovery = this.readAgain(atOnce).finally(() => {
      this.recovery = null;
    });
    await this.recovery;
  }

  private async readAgain(atOnce: boolean): Promise<void> {
    const { generation } = this;
    if (!atOnce) await this.processing.settled();
    if (generation !== this.generation) return;
    const wasRetrying = this.stopRetry !== null;
    const since = Math.max(this.thresholdMillis, this.lastProcessedMillis - CATCH_UP_OVERLAP_MS);
    const startedAt = pageClock();
    const metric = { source: "feed", operation: "catch-up", domain: this.collection };
    const events: DocumentRecord[] = [];
    let confirmedAt: number;
    try {
      confirmedAt = await confirmedNow();
      for (let last: DocumentRecord | undefined, more = true; more; last = events.at(-1)) {
        const next = { limit: PIECE.max, ...(last && { startAfter: last }) };
        const piece = await backendDb.query({ ...this.eventsSince(since), ...next });
        events.push(...piece);
        more = piece.length === PIECE.max;
      }
    } catch (error) {
      recordDataMetric({ ...metric, status: "failed", durationMs: pageClock() - startedAt });
      throw error;
    }
    await this.process(generation, { events: events.map(readSyncEvent), confirmedAt });
    recordDataMetric({ ...metric, records: events.length, durationMs: pageClock() - startedAt });
    if (wasRetrying && generation === this.generation) this.open();
  }

  private eventsSince(millis: number): BackendQuery {
    return {
      collection: "erp_sync_events",
      filters: [
        { field: "collection", operator: "==", value: this.collection },
        { field: "occurredAt", operator: ">=", value: Timestamp.fromMillis(Math.max(0, millis)) },
      ],
      orderBy: { field: "occurredAt" },
    };
  }

  /**
   * Listens from the last moment up to which everything was heard, or goes on after the last event of a full piece:
   * behind it the listener hears of nothing.
   */
  private open(after?: DocumentRecord): void {
    this.halt();
    this.generation += 1;
    const { generation, piece } = this;
    const openedAt = pageClock();
    const since = after
      ? readSyncEvent(after).occurredAtMillis
      : Math.max(this.thresholdMillis, this.confirmedAtMillis - OVERLAP_MS);
    this.stopListening = backendDb.listen(
      { ...this.eventsSince(since), limit: piece, ...(after && { startAfter: after }) },
      ({ documents, changes, fromCache, completeUntil }) => {
        if (fromCache) return;
        const added = changes.filter(({ type }) => type === "added");
        const last = documents.length >= piece ? documents.at(-1) : undefined;
        if (last) {
          const quick = pageClock() - openedAt < PIECE.quickMs;
          this.piece = quick ? Math.min(PIECE.max, piece * 2) : PIECE.first;
        }
        void this.process(generation, {
          events: added.map(({ document }) => readSyncEvent(document)),
          // Others of the same moment may follow.
          confirmedAt: last ? readSyncEvent(last).occurredAtMillis - 1 : completeUntil,
          ...(last && { last }),
        });
      },
      (error) => this.fail(generation, error),
      { onLost: () => this.askForLess(generation, piece, after) },
    );
  }

  /** A piece that takes longer than a connection lasts would never come. */
  private askForLess(generation: number, piece: number, after?: DocumentRecord): void {
    if (piece === PIECE.first) return;
    void this.processing.run(async () => {
      if (generation !== this.generation) return;
      this.piece = PIECE.first;
      this.open(after);
    });
  }

  private halt(): void {
    this.stopRetry?.();
    this.stopRetry = null;
    this.stopListening();
    this.stopListening = () => undefined;
  }

  private process(generation: number, { events, confirmedAt, last }: Batch): Promise<void> {
    const startedAt = pageClock();
    return this.processing.run(async () => {
      if (generation !== this.generation) return;
      try {
        const news = latestOfEachDocument(events).filter((event) => !this.isOvertaken(event));
        const changes = await resolveSyncEvents(news);
        if (generation !== this.generation) return;
        this.count(events.length, news.length, pageClock() - startedAt);
        this.failures = 0;
        this.ready ||= !last;
        this.confirmedAtMillis = Math.max(this.confirmedAtMillis, confirmedAt);
        this.owner.onBatch(changes, impactsOf(news));
        for (const change of changes) {
          this.latest.set(change.change.id, change);
          this.lastProcessedMillis = Math.max(this.lastProcessedMillis, change.occurredAtMillis);
        }
        if (last && generation === this.generation) this.open(last);
      } catch (error) {
        this.fail(generation, error);
      }
    });
  }

  /** What comes again was delivered already, or is older than what was. */
  private isOvertaken({ documentId, occurredAtMillis }: SyncEvent): boolean {
    return occurredAtMillis <= (this.latest.get(documentId)?.occurredAtMillis ?? 0);
  }

  private fail(generation: number, error: unknown): void {
    if (generation !== this.generation) return;
    this.ready = false;
    recordDataMetric({
      source: "feed",
      operation: "listener-error",
      domain: this.collection,
      status: "failed",
    });
    // What the failed listener still brings would come after a gap.
    this.halt();
    this.generation += 1;
    this.owner.onFailure(error);
    if (!this.owner.isWanted()) return;
    this.stopRetry = askAgain(error, growingDelay(this.failures, RETRY_DELAY), () => {
      this.stopRetry = null;
      if (this.owner.isWanted()) this.open();
    });
    this.failures += 1;
  }

  private count(received: number, kept: number, durationMs: number): void {
    const metric = { source: "feed", domain: this.collection };
    recordDataMetric({ ...metric, operation: "batch", records: received, durationMs });
    if (kept < received) recordDataMetric({ ...metric, operation: "coalesced", records: received - kept });
  }
}

/** The last event of each document, in the place of its first. */
function latestOfEachDocument(events: readonly SyncEvent[]): SyncEvent[] {
  const latest = new Map<string, SyncEvent>();
  for (const event of events) if (event.documentId !== "") latest.set(event.documentId, event);
  return [...latest.values()];
}

function impactsOf(events: readonly SyncEvent[]): TimedImpact[] {
  return events.flatMap(({ kpiImpact, occurredAtMillis }) => {
    const impact = parseKpiImpact(kpiImpact);
    return impact ? [{ occurredAtMillis, impact }] : [];
  });
}
