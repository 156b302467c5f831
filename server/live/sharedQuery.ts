import { setTimeout as wait } from "node:timers/promises";
import type { LiveChange, Query } from "#domain/protocol";
import type { ChangedDocument, CommittedTransaction } from "../documents/changeEvents";
import type { PlacedResult } from "../documents/store";
import { pauseAfter, type Turn, type Turns } from "../turns";
import type { LiveSnapshot } from "./liveQueries";
import { LiveResult } from "./liveResult";

export interface Listener {
  /** In whose line he waits when the result has to be read for him. */
  person: string;
  onSnapshot: (snapshot: LiveSnapshot) => void;
  onFailure: (failure: Error) => void;
}

/** What a transaction changed that may concern this query. */
export interface Concern {
  transaction: CommittedTransaction;
  changes: readonly ChangedDocument[];
}

export interface SharedQueryContext {
  /** Reads the result; every transaction that it shows has then been passed to `take`. */
  read: (query: Query) => Promise<PlacedResult>;
  /** Told before and after the members of the result are unknown. */
  setReading: (query: SharedQuery, reading: boolean) => void;
  /** Told of every change of the result, before the listeners are. */
  noteMembers: (query: SharedQuery, changes: readonly LiveChange[]) => void;
  /** Each person's readings wait for each other, and nobody else does. */
  turns: Turns;
}

/**
 * One query with all who listen to it: its result is worked out once. It is read for a listener when his turn has come:
 * the turn is his and not the query's, or one person's line would hold up all who ask the same.
 */
export class SharedQuery {
  readonly query: Query;
  readonly #context: SharedQueryContext;
  readonly #listeners = new Set<Listener>();
  /** They wait for the whole result, which is not kept: it has to be read for them. */
  #newcomers = new Set<Listener>();
  #result: LiveResult | null = null;
  /** The result has to be read anew, for those who know it already too. */
  #stale = true;
  /** Transactions were missed since the reading began: what it finds may lack them. */
  #missed = false;
  #reading: Promise<number> | null = null;
  #backlog: Concern[] = [];
  readonly #turns = new Map<Listener, Turn>();

  constructor(query: Query, context: SharedQueryContext) {
    this.query = query;
    this.#context = context;
  }

  get isAbandoned(): boolean {
    return this.#listeners.size === 0 && this.#newcomers.size === 0;
  }

  get memberIds(): Iterable<string> {
    return this.#result?.ids ?? [];
  }

  join(listener: Listener): void {
    this.#newcomers.add(listener);
    void this.#serve(listener);
  }

  leave(listener: Listener): void {
    this.#newcomers.delete(listener);
    this.#listeners.delete(listener);
    // What is being read for him lasts as long as without him.
    if (this.#turns.get(listener)?.hasBegun()) return;
    this.#turns.get(listener)?.end();
    this.#turns.delete(listener);
  }

  take(concern: Concern): void {
    if (this.#reading) this.#backlog.push(concern);
    else this.#apply(concern);
  }

  /** Transactions were missed. */
  renew(): void {
    this.#missed = true;
    this.#readAnew();
  }

  #apply({ transaction, changes }: Concern): void {
    if (this.#stale || !this.#result) return;
    const applied = this.#result.apply(changes, transaction.position);
    if (applied) this.#report(applied, transaction.moment);
    else this.#readAnew();
  }

  #readAnew(): void {
    this.#stale = true;
    for (const listener of this.#listeners) void this.#serve(listener);
  }

  /** Takes a turn of the listener, and gives it back unused when others were served meanwhile and he with them. */
  async #serve(listener: Listener): Promise<void> {
    if (this.#turns.has(listener)) return;
    const turn = this.#context.turns.ask(listener.person);
    this.#turns.set(listener, turn);
    await turn.begins;
    let pause = 0;
    while (this.#isBehind(listener)) {
      this.#reading ??= this.#read();
      pause = await this.#reading;
    }
    this.#turns.delete(listener);
    if (pause > 0) await wait(pause);
    turn.end();
  }

  #isBehind(listener: Listener): boolean {
    return this.#newcomers.has(listener) || (this.#stale && this.#listeners.has(listener));
  }

  /** One at a time; what happens meanwhile waits and follows the result. Answers how long to pause. */
  async #read(): Promise<number> {
    this.#missed = false;
    this.#context.setReading(this, true);
    // Who comes while the result is being read may know of later transactions: he waits for the next one.
    const served = [...this.#newcomers];
    const began = performance.now();
    try {
      const result = await this.#context.read(this.query);
      if (this.#missed) this.#discard();
      else this.#settle(result, served);
      return pauseAfter(result.documents.length, performance.now() - began);
    } catch (error) {
      this.#fail(error instanceof Error ? error : new Error(String(error)));
      return 0;
    }
  }

  #discard(): void {
    this.#backlog = [];
    this.#endReading();
  }

  #endReading(): void {
    this.#reading = null;
    this.#context.setReading(this, false);
  }

  #settle(result: PlacedResult, served: readonly Listener[]): void {
    if (this.isAbandoned) return;
    const backlog = this.#backlog;
    this.#backlog = [];
    const later = backlog.findIndex(({ transaction }) => transaction.position > result.position);
    const inside = later < 0 ? backlog : backlog.slice(0, later);
    // Those who listen already get every transaction on its own, unless the result had to be read for them.
    for (const concern of inside) this.#apply(concern);
    if (this.#stale) this.#replace(result);
    this.#greet(served, result);
    this.#endReading();
    for (const concern of backlog.slice(inside.length)) this.take(concern);
  }

  #replace({ documents, moment }: PlacedResult): void {
    this.#result ??= new LiveResult(this.query);
    this.#stale = false;
    this.#report(this.#result.replace(documents), moment);
  }

  #greet(served: readonly Listener[], { documents, moment }: PlacedResult): void {
    const changes = documents.map(({ id, data }, index) => ({
      type: "added" as const,
      document: { id, data },
      index,
    }));
    for (const listener of served) {
      if (!this.#newcomers.delete(listener)) continue;
      this.#listeners.add(listener);
      tell(listener, { until: moment, reset: true, changes });
    }
  }

  #report(changes: readonly LiveChange[], until: number): void {
    if (changes.length === 0) return;
    this.#context.noteMembers(this, changes);
    for (const listener of [...this.#listeners]) tell(listener, { until, reset: false, changes });
  }

  #fail(failure: Error): void {
    const ended = [...this.#listeners, ...this.#newcomers];
    this.#listeners.clear();
    this.#newcomers.clear();
    this.#backlog = [];
    this.#endReading();
    this.#stale = true;
    for (const listener of ended) listener.onFailure(failure);
  }
}

/** A listener that fails must not keep the others from their news. */
function tell(listener: Listener, snapshot: LiveSnapshot): void {
  try {
    listener.onSnapshot(snapshot);
  } catch (error) {
    console.error("A listener could not take a snapshot.", error);
  }
}
