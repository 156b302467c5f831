import type { WebSocket } from "ws";
import type { LiveChange, LiveMessage, Query } from "#domain/protocol";
import { readingOf, requireReadable } from "../access/reading";
import { type Caller, NOBODY } from "../identity/readCaller";
import type { ProjectHost } from "../project";
import { Refusal } from "../refusal";
import { serverTime } from "../serverClock";
import { takeRound } from "./asking";
import { failureOf } from "./failures";
import { PerReader } from "./perReader";
import { liveRequestSchema, querySchema, type ReceivedLiveRequest, readSent } from "./schemas";
import { askerOf } from "./senders";
import { countUnread, leavesUnread, MOST_UNREAD_BYTES } from "./unread";

/** One page's connection for all its live queries. */
export interface LiveConnection {
  /** Called every second: ends what the caller may no longer see, and resumes what had to wait. */
  check(): Promise<void>;
  close(): void;
}

interface Listener {
  query: Query;
  /** Null while the page has to catch up first. */
  stop: (() => void) | null;
}

/**
 * Every change is held against all listeners, and everybody waits for that. The office's page keeps up to 41 of them, and some
 * people use one name on many devices; a page without a session follows two.
 */
const MOST_LISTENERS = 1000;
const MOST_OF_STRANGERS = 10;
const listening = new PerReader();
/** The office's page sends 44 when it opens. */
const MOST_WAITING_REQUESTS = 500;
/** The short answers to messages never pile up like this for somebody who reads them. */
const MOST_UNREAD_ANSWERS_BYTES = 64 * 1024;

/** What is used of a WebSocket. */
export type LiveSocket = Pick<WebSocket, "readyState" | "OPEN" | "bufferedAmount" | "close"> & {
  send(text: string): void;
  on(event: "message", listener: (data: unknown) => void): unknown;
  on(event: "close", listener: () => void): unknown;
};

export function serveLive(
  host: ProjectHost,
  socket: LiveSocket,
  address: string,
  log: (error: unknown) => void,
): LiveConnection {
  const listeners = new Map<number, Listener>();
  let token: string | null = null;
  let caller: Caller = NOBODY;
  let asker = askerOf(host, caller, address, socket);
  const unread = () => socket.bufferedAmount;
  let stopCounting = count();
  let waiting = 0;
  let work: Promise<void> = Promise.resolve();

  function count(): () => void {
    const stops = [countUnread(asker.reader, unread), listening.count(asker.reader, () => listeners.size)];
    return () => {
      for (const stop of stops) stop();
    };
  }

  function send(message: LiveMessage): void {
    if (socket.readyState === socket.OPEN) socket.send(JSON.stringify(message));
  }

  function end(listener: number): void {
    listeners.get(listener)?.stop?.();
    listeners.delete(listener);
  }

  function fail(listener: number, error: unknown): void {
    end(listener);
    send({ type: "failure", listener, time: serverTime(), error: failureOf(error, log) });
  }

  function start(listener: number, query: Query): void {
    const state: Listener = { query, stop: null };
    listeners.set(listener, state);
    const isCurrent = () => listeners.get(listener) === state;
    const stop = host.live.listen(
      query,
      ({ until, reset, changes }) => {
        if (!isCurrent() || socket.readyState !== socket.OPEN) return;
        // Whole results follow each other closely when a page opens: they stop well before the memory is full.
        if (leavesUnread(asker.reader, reset ? MOST_UNREAD_BYTES / 4 : MOST_UNREAD_BYTES)) {
          state.stop?.();
          state.stop = null;
          return;
        }
        // Never `until`: after a clock that ran ahead it lies in the future, and pages tell the day by `time`.
        socket.send(
          `{"type":"snapshot","listener":${listener},"time":${serverTime()},"until":${until},"reset":${reset},"changes":${textOf(changes)}}`,
        );
      },
      (error) => {
        if (isCurrent()) fail(listener, error);
      },
      asker.line,
    );
    if (isCurrent()) state.stop = stop;
    else stop();
  }

  function requireLive({ collection, filters }: Query): void {
    const test = requireReadable(caller, collection, readingOf(filters));
    // Its answer would have to be looked through at every change: such readings are made once.
    if (test) throw new Refusal("permission-denied", "No tienes permiso para consultar esta información.");
  }

  /** What the caller may have changed since the last look at it: what he lost ends. */
  async function readCallerAnew(): Promise<void> {
    const before = caller;
    await readCaller();
    if (caller !== before) requireAgain();
  }

  async function readCaller(): Promise<void> {
    caller = await host.callers.of(token, address);
    // A token that is nobody's never will be somebody's: it isn't looked up again every second.
    if (!caller.account) token = null;
    const present = askerOf(host, caller, address, socket);
    if (present.line === asker.line || socket.readyState !== socket.OPEN) return;
    asker = present;
    stopCounting();
    stopCounting = count();
  }

  function requireAgain(): void {
    for (const [listener, { query }] of listeners) {
      try {
        requireLive(query);
      } catch (error) {
        fail(listener, error);
      }
    }
  }

  async function answer(request: ReceivedLiveRequest): Promise<void> {
    switch (request.type) {
      case "ping":
        return send({ type: "pong", time: serverTime() });
      case "identify":
        token = request.token;
        await readCaller();
        return requireAgain();
      case "unlisten":
        return end(request.listener);
      case "listen":
        try {
          end(request.listener);
          const most = caller.account ? MOST_LISTENERS : MOST_OF_STRANGERS;
          if (listening.isMoreThan(most - 1, asker.reader)) {
            throw new Refusal("resource-exhausted", "Hay demasiadas consultas abiertas. Recarga la página.");
          }
          const query = querySchema.safeParse(request.query).data;
          if (!query) throw new Refusal("invalid-argument", "La consulta no es válida.");
          try {
            requireLive(query);
          } catch {
            // A right that was just given holds at once: the page asks for its new role as soon as it hears of it.
            await readCallerAnew();
            requireLive(query);
          }
          start(request.listener, query);
        } catch (error) {
          fail(request.listener, error);
        }
    }
  }

  /** Strangers get short answers only. To a person a large result may be on its way, so that he may have more left to read. */
  function readsNothing(): boolean {
    return unread() > MOST_UNREAD_ANSWERS_BYTES && (!caller.account || leavesUnread(asker.reader));
  }

  function inTurn(step: () => Promise<void>): Promise<void> {
    work = work.then(step).catch((error: unknown) => {
      // Writes into the log what nobody foresaw; an outage stands there already.
      failureOf(error, log);
      // What was asked is lost with the failure; the page connects anew and asks again.
      socket.close(1011);
    });
    return work;
  }

  function close(): void {
    for (const { stop } of listeners.values()) stop?.();
    listeners.clear();
    stopCounting();
  }

  socket.on("message", (data) => {
    if (socket.readyState !== socket.OPEN) return;
    const request = readRequest(String(data));
    if (!request || waiting >= MOST_WAITING_REQUESTS || readsNothing()) return socket.close(1008);
    waiting += 1;
    void inTurn(async () => {
      await takeRound(asker.line);
      waiting -= 1;
      if (socket.readyState === socket.OPEN) await answer(request);
    });
  });
  socket.on("close", close);

  return {
    check: () =>
      inTurn(async () => {
        await readCallerAnew();
        if (leavesUnread(asker.reader, MOST_UNREAD_BYTES / 4)) return;
        for (const [listener, { query, stop }] of listeners) if (!stop) start(listener, query);
      }),
    close,
  };
}

function readRequest(text: string): ReceivedLiveRequest | null {
  try {
    return readSent(liveRequestSchema, JSON.parse(text));
  } catch {
    return null;
  }
}

/** Listeners of equal queries get the same changes: they are written out once. */
const texts = new WeakMap<readonly LiveChange[], string>();

function textOf(changes: readonly LiveChange[]): string {
  let text = texts.get(changes);
  if (text === undefined) {
    text = JSON.stringify(changes);
    texts.set(changes, text);
  }
  return text;
}
