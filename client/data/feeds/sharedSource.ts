import { notify } from "../../base/notify";
import { askAgain } from "../../base/refusal";
import { growingDelay } from "../../base/waiting";

/**
 * One running source per key for all screens: a newcomer gets the last value at once, the source outlives its last
 * subscriber for a while, and a source that fails starts again while somebody listens.
 */
export interface SharedSourceDescriptor<Data> {
  /** Everything that makes the data distinct, joined by colons: project, user, collection. */
  key: string;
  /**
   * Values and failures are reported after `start` has returned. `onCopy` is for what the device holds from before: it is
   * shown like a value, but a source that shows it at each start has not got on, and its pauses grow.
   */
  start: (
    onValue: (data: Data) => void,
    onFailure: (error: unknown) => void,
    onCopy: (data: Data) => void,
  ) => () => void;
  initialData: Data;
  /** Whether `initialData` counts as a value from the start. */
  emitInitialData?: boolean;
  keepAliveMs?: number;
}

interface Subscriber<Data> {
  onData: (data: Data) => void;
  onError: ((error: unknown) => void) | undefined;
}

const KEEP_ALIVE_MS = 60_000;
const RETRY_DELAY = { first: 1000, max: 30_000 };

const sources = new Map<string, SharedSource<unknown>>();

export function subscribeSharedSource<Data>(
  descriptor: SharedSourceDescriptor<Data>,
  onData: (data: Data) => void,
  onError?: (error: unknown) => void,
): () => void {
  const key = descriptor.key.trim();
  if (key === "") throw new Error("La fuente compartida requiere una llave estable.");
  // A key names one kind of data: whoever uses it has built it from the same parts.
  const known = sources.get(key) as SharedSource<Data> | undefined;
  const source = known ?? new SharedSource(descriptor, () => sources.delete(key));
  if (!known) sources.set(key, source as SharedSource<unknown>);
  return source.subscribe({ onData, onError });
}

/** When a session ends: a source that was kept for the next screen would go on asking without a right to an answer. */
export function endIdleSources(): void {
  for (const source of [...sources.values()]) source.release();
}

class SharedSource<Data> {
  private readonly subscribers = new Set<Subscriber<Data>>();
  private readonly keepAliveMs: number;
  private data: Data;
  private hasData: boolean;
  private stop: (() => void) | null = null;
  /** Counts the starts: what a stopped run still reports is void. */
  private run = 0;
  private retries = 0;
  private stopWaiting: (() => void) | null = null;
  private releaseTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly descriptor: SharedSourceDescriptor<Data>,
    private readonly forget: () => void,
  ) {
    this.data = descriptor.initialData;
    this.hasData = descriptor.emitInitialData !== false;
    this.keepAliveMs = Math.max(0, descriptor.keepAliveMs ?? KEEP_ALIVE_MS);
  }

  subscribe(subscriber: Subscriber<Data>): () => void {
    clearTimeout(this.releaseTimer);
    this.releaseTimer = undefined;
    this.subscribers.add(subscriber);
    if (this.hasData) subscriber.onData(this.data);
    this.start();
    return () => {
      if (!this.subscribers.delete(subscriber) || this.subscribers.size > 0) return;
      if (this.keepAliveMs === 0) this.release();
      else this.releaseTimer = setTimeout(() => this.release(), this.keepAliveMs);
    };
  }

  private start(): void {
    if (this.stop) return;
    this.stopWaiting?.();
    this.run += 1;
    const { run } = this;
    try {
      const stop = this.descriptor.start(
        (data) => {
          if (run !== this.run) return;
          this.retries = 0;
          this.show(data);
        },
        (error) => {
          if (run === this.run) this.fail(error);
        },
        (data) => {
          if (run === this.run) this.show(data);
        },
      );
      if (run === this.run) this.stop = stop;
      else stop(); // It failed before it had started.
    } catch (error) {
      this.fail(error);
    }
  }

  private show(data: Data): void {
    this.data = data;
    this.hasData = true;
    for (const { onData } of [...this.subscribers]) notify(() => onData(data));
  }

  private fail(error: unknown): void {
    this.halt();
    for (const { onError } of [...this.subscribers]) notify(() => onError?.(error));
    if (this.subscribers.size === 0 || this.stopWaiting || this.stop) return;
    const giveUp = askAgain(error, growingDelay(this.retries, RETRY_DELAY), () => this.start());
    this.stopWaiting = () => {
      this.stopWaiting = null;
      giveUp();
    };
    this.retries += 1;
  }

  private halt(): void {
    this.run += 1;
    const { stop } = this;
    this.stop = null;
    stop?.();
  }

  /** Nothing happens while anybody listens. */
  release(): void {
    if (this.subscribers.size > 0) return;
    this.stopWaiting?.();
    clearTimeout(this.releaseTimer);
    this.halt();
    this.forget();
  }
}
