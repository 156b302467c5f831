import { onServerReturn } from "../../base/network";
import { growingDelay } from "../../base/waiting";
import { isStorageFull, onRoomAgain } from "../dispositivo/room";
import { readActiveGeneration, readCurrentCheckpoint } from "./almacen";
import { computeSecurityScopeHash, type LocalFirstScope, PEDIDOS } from "./contrato";
import { MAX_EVENTS, type OrdersFeedSource, ordersFeedSourceV2 } from "./corriente";
import { applyLiveBatch, catchUpOrdersFeedV2, isServerConfirmationFresh, type LiveBatch } from "./feed";
import { ReaderLeftError } from "./importar";

/** Keeps the device's orders current as long as somebody wants them and the page is in sight. */

interface OrdersFeedConsumer {
  /** The orders now stand at this revision of this generation, and the server has confirmed it. */
  onReady: (revision: number, generationId: string) => void;
  onError: (error: unknown) => void;
}

const RETRY = { first: 5000, max: 60_000 };

const isPageVisible = () => typeof document === "undefined" || document.visibilityState !== "hidden";

export interface OrdersFeedManager {
  /** Answers how to leave. */
  subscribe(
    scope: LocalFirstScope,
    grantedGlobalAccess: boolean,
    onReady: OrdersFeedConsumer["onReady"],
    onError: OrdersFeedConsumer["onError"],
  ): Promise<() => void>;
  /** Ends a copy's feed. Completes when nothing writes to the copy any more, so that it can be purged. */
  revoke(scope: LocalFirstScope): Promise<void>;
  close(): void;
}

export function createOrdersFeedManager(source: OrdersFeedSource = ordersFeedSourceV2): OrdersFeedManager {
  const feeds = new Map<string, ScopeFeed>();
  const onPageChange = () => {
    for (const feed of feeds.values()) {
      if (isPageVisible()) feed.kick();
      else feed.rest();
    }
  };
  const page = typeof window === "undefined" ? null : window;
  page?.document.addEventListener("visibilitychange", onPageChange);
  page?.addEventListener("online", onPageChange);
  const forgetServer = onServerReturn(onPageChange);

  return {
    async subscribe(scope, grantedGlobalAccess, onReady, onError) {
      const scopeHash = await computeSecurityScopeHash(scope);
      const feed = feeds.get(scopeHash) ?? new ScopeFeed(scope, scopeHash, grantedGlobalAccess, source);
      if (feed.grantedGlobalAccess !== grantedGlobalAccess) {
        throw new Error("Concesión de Pedidos v2 cambió para el mismo scope.");
      }
      feeds.set(scopeHash, feed);
      const consumer = { onReady, onError };
      feed.join(consumer);
      return () => {
        feed.leave(consumer);
        if (feed.isUnused && feeds.get(scopeHash) === feed) feeds.delete(scopeHash);
      };
    },
    async revoke(scope) {
      const scopeHash = await computeSecurityScopeHash(scope);
      const feed = feeds.get(scopeHash);
      feeds.delete(scopeHash);
      await feed?.close();
    },
    close() {
      for (const feed of feeds.values()) void feed.close();
      feeds.clear();
      page?.document.removeEventListener("visibilitychange", onPageChange);
      page?.removeEventListener("online", onPageChange);
      forgetServer();
    },
  };
}

/**
 * The feed of one copy. It does one thing at a time: a full step (fresh enough? else catch up; then listen), or the
 * newest batch that the listener has brought. So batches reach the store in the order of the stream.
 */
class ScopeFeed {
  private readonly consumers = new Set<OrdersFeedConsumer>();
  private live: { stop: () => void } | null = null;
  private batch: LiveBatch | null = null;
  private owesFullStep = false;
  private mustAskStatus = false;
  private announced: { revision: number; generationId: string } | null = null;
  private running: Promise<void> | null = null;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;
  private failures = 0;
  /** Set while the device is full: each attempt would load everything again, and in vain. */
  private stopWaitingForRoom: (() => void) | null = null;
  private readonly loading = new AbortController();

  constructor(
    private readonly scope: LocalFirstScope,
    private readonly scopeHash: string,
    readonly grantedGlobalAccess: boolean,
    private readonly source: OrdersFeedSource,
  ) {}

  get isUnused(): boolean {
    return this.consumers.size === 0;
  }

  join(consumer: OrdersFeedConsumer): void {
    this.consumers.add(consumer);
    if (this.announced) consumer.onReady(this.announced.revision, this.announced.generationId);
    this.kick();
  }

  leave(consumer: OrdersFeedConsumer): void {
    this.consumers.delete(consumer);
    if (this.isUnused) this.stop();
  }

  /** Starts a full step unless the feed is listening already. */
  kick(): void {
    if (!this.mayWork || this.live || this.stopWaitingForRoom) return;
    this.owesFullStep = true;
    this.run();
  }

  /** Nothing runs while the page is out of sight. */
  rest(): void {
    this.stopListening();
    clearTimeout(this.retryTimer);
    this.retryTimer = undefined;
  }

  async close(): Promise<void> {
    this.consumers.clear();
    this.owesFullStep = false;
    this.mustAskStatus = false;
    this.stop();
    await this.running;
  }

  /** For good. Whoever signs in next must not wait until all orders of this person are loaded, nor load them for him. */
  private stop(): void {
    this.rest();
    this.stopWaitingForRoom?.();
    this.stopWaitingForRoom = null;
    this.loading.abort(new ReaderLeftError());
  }

  private get mayWork(): boolean {
    return !this.isUnused && isPageVisible();
  }

  private get hasWork(): boolean {
    return this.owesFullStep || this.batch !== null;
  }

  private run(): void {
    if (this.running || !this.mayWork || !this.hasWork) return;
    this.running = this.work().finally(() => {
      this.running = null;
      this.run();
    });
  }

  private async work(): Promise<void> {
    try {
      while (this.hasWork && this.mayWork) {
        const revision = this.owesFullStep ? await this.fullStep() : await this.liveStep();
        if (revision !== null) await this.announce(revision);
      }
    } catch (error) {
      this.fail(error);
    }
  }

  private async fullStep(): Promise<number> {
    this.owesFullStep = false;
    this.stopListening();
    const mustAskStatus = this.mustAskStatus;
    this.mustAskStatus = false;
    const checkpoint = await readCurrentCheckpoint(this.scopeHash);
    const isFresh = !mustAskStatus && isServerConfirmationFresh(checkpoint?.serverConfirmedAt);
    const revision =
      checkpoint && isFresh
        ? checkpoint.position.sequence
        : await catchUpOrdersFeedV2(this.scope, this.grantedGlobalAccess, this.source, this.loading.signal);
    this.listen(revision);
    return revision;
  }

  private async liveStep(): Promise<number | null> {
    const { batch } = this;
    this.batch = null;
    if (!batch) return null;
    const revision = await applyLiveBatch(this.scope, this.scopeHash, this.grantedGlobalAccess, batch);
    if (revision === null && batch.fromServer) {
      this.owesFullStep = true;
      this.mustAskStatus = true;
    }
    // The listener reports a window of so many events after its start: a full one shows nothing newer.
    if (revision !== null && batch.events.length >= MAX_EVENTS) this.listen(revision);
    return revision;
  }

  private async announce(revision: number): Promise<void> {
    clearTimeout(this.retryTimer);
    this.retryTimer = undefined;
    this.failures = 0;
    const generation = await readActiveGeneration(this.scopeHash, PEDIDOS);
    if (!generation) throw new Error("Generación activa de Pedidos V2 no disponible.");
    const { generationId } = generation;
    if (this.announced?.revision === revision && this.announced.generationId === generationId) return;
    this.announced = { revision, generationId };
    for (const consumer of this.consumers) consumer.onReady(revision, generationId);
  }

  private listen(after: number): void {
    this.stopListening();
    if (!this.mayWork) return;
    const live = { stop: () => {} };
    this.live = live;
    live.stop = this.source.watchEvents(
      after,
      (events, fromServer) => {
        if (this.live !== live) return;
        this.batch = { events, fromServer };
        this.run();
      },
      (error) => {
        if (this.live === live) this.fail(error);
      },
    );
  }

  private stopListening(): void {
    this.live?.stop();
    this.live = null;
    this.batch = null;
  }

  private fail(error: unknown): void {
    this.stopListening();
    for (const consumer of this.consumers) consumer.onError(error);
    if (isStorageFull(error) && !this.isUnused) {
      this.stopWaitingForRoom ??= onRoomAgain(this.failures, () => {
        this.stopWaitingForRoom = null;
        this.kick();
      });
      this.failures += 1;
      return;
    }
    if (this.retryTimer !== undefined || !this.mayWork) return;
    this.retryTimer = setTimeout(
      () => {
        this.retryTimer = undefined;
        this.kick();
      },
      growingDelay(this.failures, RETRY),
    );
    this.failures += 1;
  }
}

/** The one feed of this page. */
export const ordersFeedManager: OrdersFeedManager = createOrdersFeedManager();
