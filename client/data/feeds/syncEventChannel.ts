import { type DocumentRecord, Timestamp } from "#domain/documents";
import type { BackendQuery } from "../../backend";
import { backendDb, serverNow } from "../backendSession";
import { Chain } from "../base/chain";
import { growingDelay } from "../base/waiting";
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
/** A listener gets everything again after each lost connection: one that has heard much listens from a later moment. */
const HEARD_ENOUGH = 200;
const LISTEN_LATER_MS = 60_000;

/** The one listener to the change events of a collection, from a moment on. */
export class SyncEventChannel {
  /** Whether a batch was processed since the last failure. */
  ready = false;
  /** The copy of whoever follows this channel is complete up to here. */
  confirmedAtMillis = 0;
  private lastProcessedMillis: number;
  private listeningSince: number;
  /** Events of the present listener. */
  private heard = 0;
  private readonly startedAt = pageClock();
  private readonly processing = new Chain();
  /** Grows whenever the listener is opened or closed: what an earlier one still brings is void. */
  private generation = 0;
  private failures = 0;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;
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
    this.listeningSince = thresholdMillis;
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
    const wasRetrying = this.retryTimer !== undefined;
    const since = Math.max(this.thresholdMillis, this.lastProcessedMillis - CATCH_UP_OVERLAP_MS);
    const startedAt = pageClock();
    const metric = { source: "feed", operation: "catch-up", domain: this.collection };
    const confirmedAt = serverNow();
    let events: DocumentRecord[];
    try {
      events = await backendDb.query(this.eventsSince(since));
    } catch (error) {
      recordDataMetric({ ...metric, status: "failed", durationMs: pageClock() - startedAt });
      throw error;
    }
    await this.process(generation, events.map(readSyncEvent), confirmedAt);
    recordDataMetric({ ...metric, records: events.length, durationMs: pageClock() - startedAt });
    const retrying = wasRetrying || this.retryTimer !== undefined;
    if (retrying && generation === this.generation) this.open();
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

  private open(): void {
    this.halt();
    this.generation += 1;
    this.heard = 0;
    const { generation } = this;
    this.stopListening = backendDb.listen(
      this.eventsSince(this.listeningSince),
      ({ changes, fromCache }) => {
        if (fromCache) return;
        const added = changes.filter(({ type }) => type === "added");
        void this.process(
          generation,
          added.map(({ document }) => readSyncEvent(document)),
          serverNow(),
        );
      },
      (error) => this.fail(generation, error),
    );
  }

  private halt(): void {
    clearTimeout(this.retryTimer);
    this.retryTimer = undefined;
    this.stopListening();
    this.stopListening = () => undefined;
  }

  /** `confirmedAt`: the batch holds every change up to then. */
  private process(generation: number, events: SyncEvent[], confirmedAt: number): Promise<void> {
    const startedAt = pageClock();
    return this.processing.run(async () => {
      if (generation !== this.generation) return;
      try {
        const news = latestOfEachDocument(events).filter((event) => !this.isOvertaken(event));
        const changes = await resolveSyncEvents(news);
        if (generation !== this.generation) return;
        this.count(events.length, news.length, pageClock() - startedAt);
        this.failures = 0;
        this.ready = true;
        this.confirmedAtMillis = Math.max(this.confirmedAtMillis, confirmedAt);
        this.owner.onBatch(changes, impactsOf(news));
        for (const change of changes) {
          this.latest.set(change.change.id, change);
          this.lastProcessedMillis = Math.max(this.lastProcessedMillis, change.occurredAtMillis);
        }
        this.heard += events.length;
        this.listenLater();
      } catch (error) {
        this.fail(generation, error);
      }
    });
  }

  private listenLater(): void {
    const later = this.lastProcessedMillis - OVERLAP_MS;
    if (this.heard < HEARD_ENOUGH || later < this.listeningSince + LISTEN_LATER_MS) return;
    // What failed is still to come from the moment at which this listener began.
    if (this.retryTimer !== undefined) return;
    this.listeningSince = later;
    this.open();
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
    this.owner.onFailure(error);
    if (this.retryTimer !== undefined || !this.owner.isWanted()) return;
    this.retryTimer = setTimeout(
      () => {
        this.retryTimer = undefined;
        if (this.owner.isWanted()) this.open();
      },
      growingDelay(this.failures, RETRY_DELAY),
    );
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
