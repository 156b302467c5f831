/*
 * Tests how a device follows the stream of order changes, both in a single catch-up and through
 * the manager that stays subscribed. OrdersServer plays the remote side in memory: change moves
 * its documents, events and status forward together, and the tests then damage, prune or delay the
 * stream. The device side is the real local storage on a fake IndexedDB, and most outcomes are
 * judged by comparing its orders with the server's, or by counting snapshots and status requests.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import { announceReturn } from "../../base/network";
import { confirmCheckpoint, readActiveGeneration, readCheckpoint } from "./almacen";
import type { LocalFirstScope, SyncEventV2 } from "./contrato";
import { type OrderStreamStatus, type OrdersFeedSource, validateOrderStreamStatus } from "./corriente";
import { loadOrders, newCopy } from "./ejemplos";
import { catchUpOrdersFeedV2 } from "./feed";
import { createOrdersFeedManager } from "./gestorFeed";
import { queryOrders } from "./lecturas";
import { indexRange } from "./rangos";

let scope: LocalFirstScope;
let scopeHash: string;
let server: OrdersServer;

beforeEach(async () => {
  // A new person for each test gives an empty copy in the shared database, so nothing has to be
  // cleared in between.
  ({ scope, scopeHash } = await newCopy());
  server = new OrdersServer();
});

interface Listener {
  /**
   * Fixed when listening begins: each tell sends again what comes after it, including events
   * already delivered.
   */
  after: number;
  onEvents: (events: unknown[], fromServer: boolean) => void;
  onError: (error: Error) => void;
}

/** A server of orders in a few lines: documents, the stream of their changes, and snapshots of both. */
class OrdersServer implements OrdersFeedSource {
  /**
   * An empty stream has its first available number one above its last.
   */
  status: OrderStreamStatus = { streamId: "p-1", firstAvailableSequence: 1, lastSequence: 0 };
  readonly orders = new Map<string, Fields>();
  events: SyncEventV2[] = [];
  readonly listeners = new Set<Listener>();
  /**
   * Also names the generations: the first snapshot becomes g-1.
   */
  snapshots = 0;
  /**
   * Counts the status requests that got an answer; an unreachable server throws before this rises.
   */
  asked = 0;
  isReachable = true;
  /** Runs once, between the next answer about the stream and the reading of its events. */
  meanwhile: (() => void) | null = null;

  change(entityId: string, payload: Fields | null): void {
    // The status is replaced, not altered, so an answer given earlier keeps its old numbers.
    this.status = { ...this.status, lastSequence: this.status.lastSequence + 1 };
    const { streamId, lastSequence: sequence } = this.status;
    const base = {
      schemaVersion: 2,
      environment: "production",
      tenantId: "default",
      domain: "pedidos",
      audience: { type: "global" },
      eventId: `${streamId}:${sequence}`,
      entityId,
      position: { streamId, sequence },
      sourceVersion: { seconds: sequence, nanoseconds: 0 },
    } as const;
    if (payload) this.orders.set(entityId, payload);
    else this.orders.delete(entityId);
    this.events.push(payload ? { ...base, operation: "upsert", payload } : { ...base, operation: "delete" });
  }

  tell({ fromServer = true } = {}): void {
    for (const { after, onEvents } of this.listeners)
      onEvents(this.eventsBetween(after, Infinity), fromServer);
  }

  /**
   * Raises the first available number and removes the events below it, so the status stays
   * truthful.
   */
  prune(first: number): void {
    this.status = { ...this.status, firstAvailableSequence: first };
    this.events = this.events.filter(({ position }) => position.sequence >= first);
  }

  /**
   * Begins a new stream with numbers far above the old ones: after 3 changes the last is 1003, and
   * the next change gets 1004.
   */
  startOver(): void {
    const sequence = this.status.lastSequence + 1000;
    this.events = [];
    this.status = { streamId: "p-2", firstAvailableSequence: sequence + 1, lastSequence: sequence };
  }

  /**
   * One answer holds at most 200 events, so 450 changes take three: 200, 200 and 50.
   */
  private eventsBetween(after: number, upTo: number): SyncEventV2[] {
    return this.events
      .filter(({ position }) => position.sequence > after && position.sequence <= upTo)
      .slice(0, 200);
  }

  async readStatus() {
    if (!this.isReachable) throw new Error("unreachable");
    this.asked += 1;
    // The status is taken before `meanwhile` runs, so the device receives an answer that is
    // already out of date.
    const { status, meanwhile } = this;
    this.meanwhile = null;
    meanwhile?.();
    return status;
  }

  async readEvents(after: number, upTo: number) {
    return this.eventsBetween(after, upTo);
  }

  async restoreSnapshot(..._asked: Parameters<OrdersFeedSource["restoreSnapshot"]>) {
    this.snapshots += 1;
    // The documents and the sequence are taken at the same moment, so the snapshot matches its
    // position. loadOrders gives the orders version 0, and any later event is newer.
    const { lastSequence } = this.status;
    await loadOrders(
      scopeHash,
      `g-${this.snapshots}`,
      Object.fromEntries(this.orders),
      lastSequence,
      this.status.streamId,
    );
  }

  watchEvents(after: number, onEvents: Listener["onEvents"], onError: Listener["onError"]) {
    const listener = { after, onEvents, onError };
    this.listeners.add(listener);
    // The first delivery waits for a microtask, so that the caller already holds the function that
    // stops listening; whoever has left by then hears nothing.
    queueMicrotask(() => {
      if (this.listeners.has(listener)) onEvents(this.eventsBetween(after, Infinity), true);
    });
    return () => this.listeners.delete(listener);
  }
}

async function deviceOrders(): Promise<Map<string, Fields>> {
  const generationId = (await readActiveGeneration(scopeHash, "pedidos"))?.generationId ?? "";
  const range = indexRange(scopeHash, generationId, []);
  // The limit lies well above the 50 different orders that the largest test creates.
  const headers = await queryOrders(scopeHash, generationId, { index: "by_date", range, limit: 1000 });
  return new Map(headers.map(({ id, data }) => [id, data]));
}

const catchUp = () => catchUpOrdersFeedV2(scope, true, server);

test("the device reads what it misses, page by page, and a snapshot only when it must", async () => {
  expect(await catchUp()).toBe(0);
  expect(await readCheckpoint(scopeHash, "pedidos")).toMatchObject({ serverConfirmedAt: expect.any(String) });
  for (let change = 0; change < 450; change++)
    server.change(`P${change % 50}`, { fecha: "2026-01-01", change });
  // Removes nothing, since the stream still begins at 1. The device can read all 450 events, and
  // the one snapshot counted below is that of its first, empty start.
  server.prune(1);
  expect(await catchUp()).toBe(450);
  expect(await deviceOrders()).toEqual(server.orders);
  expect(server.snapshots).toBe(1);

  server.change("P1", null);
  server.change("P2", { fecha: "2026-01-02" });
  // The device stands at 450 and needs 451, but the stream now begins at 452, so only a second
  // snapshot can help.
  server.prune(452);
  expect(await catchUp()).toBe(452);
  expect(await deviceOrders()).toEqual(server.orders);
  expect(server.snapshots).toBe(2);
});

test("events deleted while the device reads them are replaced by a snapshot", async () => {
  await catchUp();
  server.change("P1", { fecha: "2026-01-01" });
  server.change("P2", { fecha: "2026-01-01" });
  // The device is told that events 1 and 2 are available, and both vanish before it reads them.
  server.meanwhile = () => server.prune(3);
  expect(await catchUp()).toBe(2);
  expect(server.snapshots).toBe(2);
  expect(await deviceOrders()).toEqual(server.orders);
});

test.each<[string, () => void, string]>([
  ["with a gap", () => server.events.splice(1, 1), "Hueco o desorden en el feed v2 de Pedidos."],
  ["that ends early", () => server.events.splice(0), "falta una secuencia aún declarada disponible."],
])("a stream %s is not followed", async (_what, damage, message) => {
  await catchUp();
  for (const id of ["A", "B", "C"]) server.change(id, { fecha: "2026-01-01" });
  // The events are damaged but the status still promises 1 to 3. That contradiction must be
  // reported, not covered up with a snapshot.
  damage();
  await expect(catchUp()).rejects.toThrow(message);
  // Even with the gap after event 1, that event is not applied: the page is refused as a whole.
  expect(await deviceOrders()).toEqual(new Map());
});

test.each([
  [{ streamId: "p-1", firstAvailableSequence: 1, lastSequence: 0 }, true],
  [{ streamId: "p-1", firstAvailableSequence: 3, lastSequence: 1 }, false],
  [{ streamId: "p-1", firstAvailableSequence: 0, lastSequence: 1 }, false],
  [{ streamId: "", firstAvailableSequence: 1, lastSequence: 1 }, false],
])("the state %j of a stream is sound: %s", (status, isSound) => {
  const check = () => validateOrderStreamStatus(status);
  // The first case is the empty stream, where 1 is just one above 0. With 3 and 1 the gap is too
  // wide, a stream can't begin at 0, and it needs an id.
  if (isSound) expect(check).not.toThrow();
  else expect(check).toThrow("Estado del feed v2 de Pedidos inválido.");
});

/** Follows the orders as the application does, and keeps what it hears. */
async function follow() {
  const manager = createOrdersFeedManager(server);
  const heard: [number, string][] = [];
  const errors: unknown[] = [];
  const onReady = (revision: number, generationId: string) => heard.push([revision, generationId]);
  const subscribe = () => manager.subscribe(scope, true, onReady, (error) => errors.push(error));
  const leave = await subscribe();
  // Waits for the last announced revision, because changes are applied some time after the server
  // tells them.
  const until = (revision: number) => expect.poll(() => heard.at(-1)?.[0]).toBe(revision);
  return { manager, heard, errors, leave, subscribe, until };
}

test("live changes arrive in order, and each state is announced once", async () => {
  const { manager, heard, until, subscribe } = await follow();
  await until(0);
  server.change("A", { fecha: "2026-01-01" });
  server.tell();
  await until(1);
  // Sends change 1 a second time; it must not be announced again.
  server.tell();
  server.change("B", { fecha: "2026-01-02" });
  server.change("A", null);
  server.tell();
  await until(3);
  // B and the deletion of A come in one delivery, so the announcements go from 1 straight to 3.
  expect(heard).toEqual([0, 1, 3].map((revision) => [revision, "g-1"]));
  expect(await deviceOrders()).toEqual(server.orders);
  await subscribe();
  // A later subscriber learns the current state at once, without a new change.
  expect(heard.at(-1)).toEqual([3, "g-1"]);
  // The same scope can't be followed with a different grant while it is in use.
  await expect(manager.subscribe(scope, false, vi.fn(), vi.fn())).rejects.toThrow(
    "Concesión de Pedidos v2 cambió para el mismo scope.",
  );
  manager.close();
  expect(server.listeners.size).toBe(0);
});

test("what comes from memory is applied, but heard of only when the server confirms it", async () => {
  const { manager, heard, until } = await follow();
  await until(0);
  server.change("A", { fecha: "2026-01-01" });
  server.tell({ fromServer: false });
  // The order is stored although nobody has been told: `heard` still holds just the start at 0.
  await expect.poll(async () => (await deviceOrders()).size).toBe(1);
  expect(heard).toHaveLength(1);
  // The same event comes again, now from the server. It brings no new data, yet this confirmation
  // is what releases revision 1.
  server.tell();
  await until(1);
  manager.close();
});

test("a gap in what comes live is closed by asking the server for its state", async () => {
  const { manager, until } = await follow();
  await until(0);
  const { asked } = server;
  for (const id of ["A", "B", "C"]) server.change(id, { fecha: "2026-01-01" });
  const [first] = server.events;
  // Delivers 2 and 3 without 1, so the device can't continue from 0 and has to ask.
  for (const { onEvents } of server.listeners) onEvents(server.events.slice(1), true);
  await until(3);
  expect(first && server.asked).toBe(asked + 1);

  // The stream starts over: what is listened to lies beyond the old numbers.
  server.startOver();
  // This change gets number 1004 in stream p-2, while the device stands at 3 in p-1.
  server.change("D", { fecha: "2026-02-01" });
  server.tell();
  await until(server.status.lastSequence);
  expect(await deviceOrders()).toEqual(server.orders);
  manager.close();
});

test("a recent confirmation spares the question, an old one does not", async () => {
  const first = await follow();
  await first.until(0);
  await first.manager.revoke(scope);
  const { asked } = server;
  const second = await follow();
  await second.until(0);
  // The first manager has just confirmed the copy, so the second starts without a status request.
  expect(server.asked).toBe(asked);
  await second.manager.revoke(scope);

  // Only the date is set back, by eight days, so the confirmation written next looks old once real
  // time returns.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() - 8 * 86_400_000 });
  await confirmCheckpoint(scopeHash, "pedidos", "g-1", 0);
  vi.useRealTimers();
  const third = await follow();
  await third.until(0);
  expect(server.asked).toBe(asked + 1);
  third.manager.close();
});

test("failures are tried again after growing waits, and at once when the page comes back", async () => {
  // setImmediate stays real: `until` relies on it to let pending work go on while the clock stands
  // still.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  const page = new EventTarget();
  const document = Object.assign(new EventTarget(), { visibilityState: "visible" });
  // Node has neither a window nor a document, so events and visibility are played by plain
  // EventTargets.
  vi.stubGlobal("window", Object.assign(page, { document }));
  vi.stubGlobal("document", document);
  server.isReachable = false;
  const { manager, errors, heard } = await follow();
  const until = async (condition: () => boolean) => {
    while (!condition()) await new Promise((resolve) => setImmediate(resolve));
  };
  const waits: number[] = [];
  for (let failures = 1; failures <= 6; failures++) {
    // The next wait must already be running, or there would be no timer to advance to.
    await until(() => errors.length === failures && vi.getTimerCount() === 1);
    const failedAt = Date.now();
    await vi.advanceTimersToNextTimerAsync();
    waits.push((Date.now() - failedAt) / 1000);
  }
  // The wait doubles from 5 seconds up to 40 and then stays at 60 instead of reaching 80.
  expect(waits).toEqual([5, 10, 20, 40, 60, 60]);
  await until(() => vi.getTimerCount() === 1);

  const show = (visibilityState: string) => {
    Object.assign(document, { visibilityState });
    document.dispatchEvent(new Event("visibilitychange"));
  };
  show("hidden");
  // A hidden page has no attempt pending.
  expect(vi.getTimerCount()).toBe(0);
  server.isReachable = true;
  show("visible");
  // The clock is not advanced here, so this success comes from the page being shown, not from a
  // timer.
  await until(() => heard.length === 1);
  expect(server.listeners.size).toBe(1);
  show("hidden");
  // Hiding the page also ends the live listening, not just the waits.
  expect(server.listeners.size).toBe(0);
  manager.close();
});

test("a server that answers again is asked at once, not after the wait", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  server.isReachable = false;
  const { manager, errors, heard } = await follow();
  while (errors.length === 0) await new Promise((resolve) => setImmediate(resolve));
  server.isReachable = true;
  vi.stubGlobal("WebSocket", { OPEN: 1 });
  // The faked wait never runs out, so the success below can only come from this announcement.
  announceReturn();
  vi.useRealTimers();
  await expect.poll(() => heard).toHaveLength(1);
  manager.close();
});

/** Its trial takes real time, between the waits that don't. */
async function nextLook() {
  // The timer starts an attempt, whose database work then needs real turns of the event loop; a
  // hundred of them give it time to finish.
  await vi.advanceTimersToNextTimerAsync();
  for (let turn = 0; turn < 100; turn += 1) await new Promise((resolve) => setImmediate(resolve));
}

test("whoever leaves takes his loading with him: the next person doesn't wait for it", async () => {
  let hasBegun = false;
  vi.spyOn(server, "restoreSnapshot").mockImplementation((_scope, _granted, signal) => {
    hasBegun = true;
    // This loading never ends by itself. Unless revoke aborts its signal, the promise stays open.
    return new Promise((_resolve, reject) => {
      signal?.addEventListener("abort", () => reject(signal.reason));
    });
  });
  const { manager, errors } = await follow();
  await expect.poll(() => hasBegun).toBe(true);
  await manager.revoke(scope);
  // Leaving is no failure, so the abort isn't reported to the subscriber.
  expect(errors).toEqual([]);
});

test("a device that is full is told once, and asked again when it has room", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  const restore = vi.spyOn(server, "restoreSnapshot");
  const full = new DOMException("Full.", "QuotaExceededError");
  restore.mockRejectedValue(full);
  // Every put fails as well, so whatever the manager writes to see whether there is room finds the
  // device still full.
  const put = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw full;
  });
  const { manager, errors, until } = await follow();
  while (errors.length === 0) await new Promise((resolve) => setImmediate(resolve));
  for (let minutes = 0; minutes < 20; minutes += 2) await nextLook();
  // After ten looks there is still one error and one attempt at a snapshot: while the device is
  // full, the download isn't repeated.
  expect([errors.length, restore.mock.calls.length]).toEqual([1, 1]);

  restore.mockRestore();
  put.mockRestore();
  // With both mocks gone the next look finds room, and the loading goes through to revision 0.
  await nextLook();
  vi.useRealTimers();
  await until(0);
  manager.close();
});
