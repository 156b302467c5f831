import type { Failure, LiveChange, LiveMessage, LiveRequest, Query } from "#domain/protocol";
import { announceReturn, onNetworkReturn } from "../base/network";
import { growingDelay } from "../base/waiting";
import type { ServerClock } from "./clock";
import type { Unsubscribe } from "./types";

export interface LiveListener {
  query: Query;
  /** `reset`: the changes build the whole result anew. */
  onChanges(changes: readonly LiveChange[], message: { reset: boolean; until: number }): void;
  /** The connection is gone, or the server can't read just now; it comes back by itself with a `reset`. */
  onLost(): void;
  /** The server has ended this listener. */
  onFailure(failure: Failure): void;
}

export interface ConnectionTimes {
  /** A connection that is silent for so long is asked for a sign of life, */
  silenceMs: number;
  /** and is dead when none comes within so long. */
  answerMs: number;
  /** Waits between attempts to connect. */
  retry: { first: number; max: number };
  /** Without listeners the connection is kept for so long: screens come and go. */
  idleMs: number;
}

export const CONNECTION_TIMES: ConnectionTimes = {
  silenceMs: 20_000,
  answerMs: 8000,
  retry: { first: 500, max: 15_000 },
  idleMs: 30_000,
};

/** The one WebSocket of the page. It exists while somebody listens, and is replaced whenever it dies. */
export class LiveConnection {
  private readonly listeners = new Map<number, LiveListener>();
  private lastListener = 0;
  /** How often in a row the server could not read for a listener. */
  private readonly outages = new Map<number, number>();
  private socket: WebSocket | null = null;
  /** Counts the attempts to connect: what an earlier one still reports is void. */
  private attempt = 0;
  /** Since the server answered last: more than none says that it was away. */
  private failures = 0;
  /** Since then, or since the network seemed to return: the waits grow with them. */
  private failuresSinceHint = 0;
  private nextAttempt: ReturnType<typeof setTimeout> | undefined;
  private heartbeat: ReturnType<typeof setTimeout> | undefined;
  private idle: ReturnType<typeof setTimeout> | undefined;
  private askedAt = 0;

  constructor(
    private readonly address: string,
    private readonly clock: ServerClock,
    private readonly token: () => Promise<string | null>,
    private readonly times: ConnectionTimes = CONNECTION_TIMES,
  ) {
    onNetworkReturn(() => this.check());
    // Going offline is only a hint: the server may well stand on this very machine.
    if (typeof window !== "undefined") window.addEventListener("offline", () => this.check());
  }

  listen(listener: LiveListener): Unsubscribe {
    this.lastListener += 1;
    const number = this.lastListener;
    this.listeners.set(number, listener);
    clearTimeout(this.idle);
    if (this.socket) this.send({ type: "listen", listener: number, query: listener.query });
    else if (this.nextAttempt === undefined) this.connect();
    return () => {
      this.outages.delete(number);
      if (!this.listeners.delete(number)) return;
      this.send({ type: "unlisten", listener: number });
      if (this.listeners.size === 0) this.idle = setTimeout(() => this.close(), this.times.idleMs);
    };
  }

  /** After signing in or out: everybody listens anew, with the rights of the new session. */
  restart(): void {
    if (this.listeners.size === 0) this.close();
    else this.reconnect(0);
  }

  /**
   * Connects at once when the connection is lost, and makes sure of it when it seems to stand. Phones report their network
   * a moment before it works: should this attempt fail, the next ones follow as closely as the first ones did.
   */
  private check(): void {
    this.failuresSinceHint = 0;
    if (this.nextAttempt !== undefined) this.connect();
    else if (this.socket?.readyState === WebSocket.OPEN) this.ask();
  }

  private connect(): void {
    clearTimeout(this.nextAttempt);
    this.nextAttempt = undefined;
    this.attempt += 1;
    const { attempt } = this;
    void this.token().then((token) => {
      if (attempt === this.attempt && this.listeners.size > 0) this.open(attempt, token);
    });
  }

  private open(attempt: number, token: string | null): void {
    const socket = new WebSocket(this.address);
    const current = () => attempt === this.attempt;
    this.socket = socket;
    socket.onopen = () => {
      if (!current()) return;
      this.send({ type: "identify", token });
      this.ask();
      for (const [number, { query }] of this.listeners)
        this.send({ type: "listen", listener: number, query });
    };
    socket.onmessage = ({ data }) => {
      if (current()) this.receive(JSON.parse(String(data)));
    };
    socket.onclose = () => {
      if (current()) this.lost();
    };
    this.expectAnswer();
  }

  private receive(message: LiveMessage): void {
    const wasAway = this.failures > 0;
    this.forgetFailures();
    this.awaitSilence();
    const isPong = message.type === "pong";
    // Nobody asked for other messages; but a connection on which one could take longer is given up.
    const waited = isPong ? performance.now() - this.askedAt : this.times.silenceMs + this.times.answerMs;
    this.clock.heard(message.time, waited);
    // With the clock right: what waited for the network says on which day it was.
    if (wasAway) announceReturn();
    if (isPong) return;
    const listener = this.listeners.get(message.listener);
    if (!listener) return;
    if (message.type === "snapshot") {
      this.outages.delete(message.listener);
      listener.onChanges(message.changes, message);
    } else if (message.error.code === "unavailable") {
      listener.onLost();
      this.listenLater(message.listener);
    } else {
      this.listeners.delete(message.listener);
      listener.onFailure(message.error);
    }
  }

  /** The server stands but its database is away. A connection that is made meanwhile asks for everybody by itself. */
  private listenLater(number: number): void {
    const { attempt } = this;
    const outages = this.outages.get(number) ?? 0;
    this.outages.set(number, outages + 1);
    setTimeout(
      () => {
        const listener = this.listeners.get(number);
        if (listener && attempt === this.attempt) {
          this.send({ type: "listen", listener: number, query: listener.query });
        }
      },
      spread(growingDelay(outages, this.times.retry)),
    );
  }

  private awaitSilence(): void {
    clearTimeout(this.heartbeat);
    this.heartbeat = setTimeout(() => this.ask(), this.times.silenceMs);
  }

  private ask(): void {
    this.askedAt = performance.now();
    this.send({ type: "ping" });
    this.expectAnswer();
  }

  private expectAnswer(): void {
    clearTimeout(this.heartbeat);
    this.heartbeat = setTimeout(() => this.lost(), this.times.answerMs);
  }

  private lost(): void {
    const wait = growingDelay(this.failuresSinceHint, this.times.retry);
    this.failures += 1;
    this.failuresSinceHint += 1;
    this.reconnect(spread(wait));
  }

  private reconnect(wait: number): void {
    this.drop();
    // Before anybody is told: who then asks for something else waits for this attempt.
    this.nextAttempt = setTimeout(() => this.connect(), wait);
    for (const listener of [...this.listeners.values()]) listener.onLost();
  }

  private close(): void {
    this.drop();
    this.forgetFailures();
  }

  private forgetFailures(): void {
    this.failures = 0;
    this.failuresSinceHint = 0;
  }

  private drop(): void {
    this.attempt += 1;
    clearTimeout(this.heartbeat);
    clearTimeout(this.idle);
    clearTimeout(this.nextAttempt);
    this.nextAttempt = undefined;
    this.socket?.close();
    this.socket = null;
  }

  private send(request: LiveRequest): void {
    if (this.socket?.readyState === WebSocket.OPEN) this.socket.send(JSON.stringify(request));
  }
}

/** After a restart of the server all devices would come in the same instant. */
function spread(wait: number): number {
  return wait * (0.75 + Math.random() / 2);
}
