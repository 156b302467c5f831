/*
 * Checks how followers of change events share listeners, what each of them hears, and how the feed
 * recovers after failures, lost connections and missed events. A mocked backend records listeners
 * and reads; the tests play the server by emitting snapshots, failing or losing a listener, and
 * setting `backend.answer`. `follow` subscribes and turns what arrives into short strings. The
 * clock is fake and starts at `NOW`, so thresholds and pauses can be compared exactly.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { type DocumentRecord, type Fields, Timestamp } from "#domain/documents";
import { aMilisegundos } from "#domain/tiempo";
import type { BackendFailure, BackendQuery, QuerySnapshot } from "../../backend";
import type { PlainDocuments } from "../../testing/plainDocuments";

const NOW = 1_800_000_000_000;

/** The listeners and reads that the feed asks for, answered by hand: what matters here is their number and time. */
const backend = vi.hoisted(() => ({
  listeners: [] as {
    query: BackendQuery;
    emit: (snapshot: QuerySnapshot) => void;
    fail: (failure: BackendFailure) => void;
    lose: () => void;
    open: boolean;
  }[],
  reads: [] as BackendQuery[],
  answer: (_query: BackendQuery): DocumentRecord[] => [],
}));

vi.mock("../backendSession", () => {
  const backendDb: Pick<PlainDocuments, "listen" | "query"> = {
    listen: (query, emit, fail = () => undefined, { onLost: lose = () => undefined } = {}) => {
      const listener = { query, emit, fail, lose, open: true };
      backend.listeners.push(listener);
      return () => {
        listener.open = false;
      };
    },
    query: async (query) => {
      backend.reads.push(query);
      return backend.answer(query);
    },
  };
  return { backendDb, serverNow: () => Date.now(), confirmedNow: async () => Date.now() };
});

let feed: typeof import("./syncEventFeed");

beforeEach(async () => {
  vi.useFakeTimers({ now: NOW });
  // A fresh import gives each test a feed without state from the one before. `backend` is hoisted
  // and survives the reset, so it is emptied by hand.
  vi.resetModules();
  backend.listeners.length = 0;
  backend.reads.length = 0;
  backend.answer = () => [];
  feed = await import("./syncEventFeed");
});

/**
 * Without `document` in `rest` the event just names what changed: the feed then has to read the
 * content or, for `rutas`, fail.
 */
function event(collection: string, documentId: string, at: number, rest: Fields = {}): DocumentRecord {
  const data = {
    collection,
    documentId,
    operation: "updated",
    occurredAt: Timestamp.fromMillis(at),
    ...rest,
  };
  return { id: `${documentId}:${at}`, data };
}

/**
 * `completeUntil` is the fake clock's time, which is why the tests find the moment of the emission
 * in `onReady`.
 */
function snapshot(events: DocumentRecord[], fromCache = false): QuerySnapshot {
  const changes = events.map((document) => ({ type: "added" as const, document }));
  return { documents: events, changes, fromCache, hasPendingWrites: false, completeUntil: Date.now() };
}

async function emit(events: DocumentRecord[], listener = backend.listeners.at(-1)) {
  listener?.emit(snapshot(events));
  await vi.advanceTimersByTimeAsync(0);
}

function follow(keys: Parameters<typeof feed.subscribeSyncEvents>[0], sinceMillis: number) {
  const heard: string[] = [];
  const ready: number[] = [];
  const errors: unknown[] = [];
  const stop = feed.subscribeSyncEvents(
    keys,
    (key, changes) =>
      heard.push(...changes.map(({ id, type, data }) => `${key} ${id} ${type} ${data.n ?? ""}`)),
    (error) => errors.push(error),
    { sinceMillis, onReady: (confirmedAt) => ready.push(confirmedAt) },
  );
  return { heard, ready, errors, stop };
}

/**
 * The second filter is the lower bound of `occurredAt`, so this tells how far back each open
 * listener reaches.
 */
const thresholds = () =>
  backend.listeners.filter(({ open }) => open).map(({ query }) => aMilisegundos(query.filters?.[1]?.value));

test("copies share one listener that reaches back far enough, and each hears all of its own time, also a late one", async () => {
  const late = follow(["visitas"], NOW);
  const early = follow(["visitas"], NOW - 3_600_000);
  await vi.advanceTimersByTimeAsync(25);
  expect(thresholds()).toEqual([NOW - 3_605_000]);
  await emit([
    event("clientes_visitas", "a", NOW - 1_000_000, { document: { n: 1 } }),
    event("clientes_visitas", "b", NOW - 4000, { document: { n: 2 } }),
    event("clientes_visitas", "c", NOW, { operation: "deleted" }),
  ]);
  // The late copy starts at NOW, less 5000 ms of overlap: `b` at NOW - 4000 is inside, `a` at NOW
  // - 1,000,000 isn't.
  expect(late.heard).toEqual(["visitas b modified 2", "visitas c removed "]);
  expect(early.heard).toEqual(["visitas a modified 1", ...late.heard]);
  expect([late.ready, early.ready]).toEqual([[NOW + 25], [NOW + 25]]);

  // Nothing is emitted for the third copy: it gets what was delivered already, together with the
  // moment confirmed then.
  const third = follow(["visitas"], NOW);
  await vi.advanceTimersByTimeAsync(0);
  expect(third.ready).toEqual([NOW + 25]);
  expect(third.heard).toEqual(late.heard);
});

test("who has followed for long hears nothing older again when another copy reaches further back", async () => {
  const list = follow(["visitas"], NOW - 60_000);
  await vi.advanceTimersByTimeAsync(25);
  const first = event("clientes_visitas", "a", NOW - 50_000, { document: { n: 1 } });
  const second = event("clientes_visitas", "a", NOW - 40_000, { document: { n: 2 } });
  await emit([first, second]);
  const old = follow(["visitas"], NOW - 3_600_000);
  await vi.advanceTimersByTimeAsync(25);
  // The listener that reaches further back brings the older event again. It is news to the new
  // copy, while the list has already heard of the change at NOW - 40,000.
  await emit([first]);
  expect([list.heard, old.heard]).toEqual([["visitas a modified 2"], ["visitas a modified 1"]]);
});

test("several events of a document are one change; what an event lacks is read ten at a time", async () => {
  const { heard } = follow(["visitas"], NOW);
  await vi.advanceTimersByTimeAsync(25);
  // The ids asked for are in the first filter. `d3` is left out, like a document that no longer
  // exists, and must end as removed.
  backend.answer = ({ filters }) => {
    const ids = filters?.[0]?.value;
    return Array.isArray(ids)
      ? ids.flatMap((id) => (id === "d3" ? [] : [{ id: String(id), data: { n: "leído" } }]))
      : [];
  };
  const twelve = Array.from({ length: 12 }, (_, index) => event("clientes_visitas", `d${index}`, NOW));
  await emit([
    event("clientes_visitas", "x", NOW, { document: { n: 1 } }),
    ...twelve,
    event("clientes_visitas", "x", NOW + 1, { document: { n: 2 } }),
  ]);
  // `x` keeps the place of its first event with the content of its last. The 14 events concern 13
  // documents, and the 12 without content are read as 10 and 2.
  expect(heard.slice(0, 2)).toEqual(["visitas x modified 2", "visitas d0 modified leído"]);
  expect(heard).toContain("visitas d3 removed ");
  expect(heard).toHaveLength(13);
  expect(backend.reads.map(({ filters }) => filters?.[0]?.value)).toMatchObject([
    { length: 10 },
    { length: 2 },
  ]);
});

test("a failing listener comes back after growing delays, also when an event can't be processed", async () => {
  const { errors, heard } = follow(["rutasLegacy"], NOW);
  await vi.advanceTimersByTimeAsync(25);
  // An event of this collection without its document can't be resolved, which counts as a failure
  // of the listener. No batch succeeds in between, so the pauses double.
  for (const wait of [1000, 2000, 4000]) {
    const count = backend.listeners.length;
    await emit([event("rutas", "r", NOW)]);
    await vi.advanceTimersByTimeAsync(wait - 1);
    expect(backend.listeners).toHaveLength(count);
    await vi.advanceTimersByTimeAsync(1);
    expect(backend.listeners).toHaveLength(count + 1);
  }
  expect(String(errors[0])).toContain(
    "El evento de rutas no incluye su documento; se requiere recuperar la instantánea.",
  );
  await emit([event("rutas", "r", NOW, { document: { n: 1 } })]);
  expect(heard).toEqual(["rutasLegacy r modified 1"]);
  // The batch that went through has reset the count of failures, so the pause is 1000 again. The
  // first listener, three retries and this one make 5.
  backend.listeners.at(-1)?.fail(Object.assign(new Error("x"), { code: "unavailable" }));
  await vi.advanceTimersByTimeAsync(1000);
  expect(backend.listeners).toHaveLength(5);
});

test("a screen that closes and opens again within three seconds keeps its listener", async () => {
  const first = follow(["gastos"], NOW);
  await vi.advanceTimersByTimeAsync(25);
  first.stop();
  await vi.advanceTimersByTimeAsync(2900);
  const second = follow(["gastos"], NOW);
  await vi.advanceTimersByTimeAsync(5000);
  expect(backend.listeners).toMatchObject([{ open: true }]);
  second.stop();
  await vi.advanceTimersByTimeAsync(3100);
  expect(backend.listeners).toMatchObject([{ open: false }]);
  // A closed listener may still bring something; it must reach nobody.
  await emit([event("gastos_generales", "g", NOW, { document: {} })]);
  expect([first.heard, second.heard]).toEqual([[], []]);
});

test("a catch-up reads the last minutes, and what was overtaken meanwhile doesn't come back", async () => {
  const { heard } = follow(["gastos"], NOW - 3_600_000);
  await vi.advanceTimersByTimeAsync(25);
  await emit([event("gastos_generales", "g", NOW, { document: { n: 1 } })]);
  // The newer change of `g` arrives while the read is under way and is processed first, so the
  // older `g` from the read is dropped as overtaken and just `h` is news.
  backend.answer = () => {
    backend.listeners[0]?.emit(snapshot([event("gastos_generales", "g", NOW + 50, { document: { n: 2 } })]));
    return [
      event("gastos_generales", "g", NOW, { document: { n: 1 } }),
      event("gastos_generales", "h", NOW, { document: { n: 9 } }),
    ];
  };
  await feed.catchUpSyncFeeds();
  expect(heard).toEqual(["gastos g modified 1", "gastos g modified 2", "gastos h modified 9"]);
  // The last processed event is of NOW, and the catch-up goes 600,000 ms back from there, which is
  // still later than the listener's threshold.
  expect(backend.reads[0]?.filters?.[1]?.value).toEqual(Timestamp.fromMillis(NOW - 600_000));
  backend.answer = () => {
    throw new Error("sin red");
  };
  await expect(feed.catchUpSyncFeeds()).rejects.toThrow("sin red");
});

test("what was missed comes in pieces: each is kept, and a lost connection goes on after the last", async () => {
  const missed = Array.from({ length: 130 }, (_, n) =>
    event("clientes_visitas", `v${n}`, NOW - 300_000 + n * 1000, { document: { n } }),
  );
  const confirmed: number[] = [];
  const ready: number[] = [];
  feed.subscribeSyncEvents(
    ["visitas"],
    (_key, _changes, confirmedAt) => confirmed.push(NOW - confirmedAt),
    () => undefined,
    { sinceMillis: NOW - 400_000, onReady: () => ready.push(confirmed.length) },
  );
  await vi.advanceTimersByTimeAsync(25);
  /** As the server answers the present question. */
  const answer = async () => {
    // On a slow network.
    await vi.advanceTimersByTimeAsync(1500);
    const listener = backend.listeners.at(-1);
    const { limit = 0, startAfter, filters } = listener?.query ?? {};
    const since = aMilisegundos(filters?.[1]?.value);
    // Goes on behind `startAfter` when there is one, otherwise from the first event at or after
    // the lower bound.
    const from = startAfter
      ? missed.findIndex(({ id }) => id === startAfter.id) + 1
      : missed.findIndex(({ data }) => aMilisegundos(data.occurredAt) >= since);
    await emit(missed.slice(from, from + limit), listener);
  };
  await answer();
  await answer();
  // Answers that take 1500 ms keep the piece at 50 events. The first piece ends with the event at
  // NOW - 251,000 and confirms up to 1 ms before it; the second ends 50 seconds later. Both are
  // full, so more may follow and nobody is ready yet.
  expect(confirmed).toEqual([251_001, 201_001]);
  expect(ready).toEqual([]);

  backend.listeners.at(-1)?.fail(Object.assign(new Error("x"), { code: "unavailable" }));
  await vi.advanceTimersByTimeAsync(1000);
  // The retry opens from the last confirmed moment less the overlap, so the two pieces already
  // heard aren't read again from the beginning.
  expect(thresholds()).toEqual([NOW - 201_001 - 5000]);
  await answer();
  // From there 36 events remain, fewer than the 50 asked for, so this third batch completes what
  // was missed. It is delivered before `onReady` is called, hence 3.
  expect(ready).toEqual([3]);
  expect(backend.listeners.filter(({ open }) => open)).toHaveLength(1);
});

test("a piece that was lost on its way is asked for in smaller ones, from where it began", async () => {
  follow(["visitas"], NOW);
  await vi.advanceTimersByTimeAsync(25);
  const first = Array.from({ length: 50 }, (_, n) =>
    event("clientes_visitas", `v${n}`, NOW + n, { document: {} }),
  );
  await emit(first);
  const asked = () =>
    backend.listeners.filter(({ open }) => open).map(({ query }) => [query.limit, query.startAfter?.id]);
  // A full piece that came within a second doubles the next one, from 50 to 100, which starts
  // behind the last event.
  expect(asked()).toEqual([[100, first.at(-1)?.id]]);
  backend.listeners.at(-1)?.lose();
  await vi.advanceTimersByTimeAsync(0);
  expect(asked()).toEqual([[50, first.at(-1)?.id]]);
  // A server that can't read just now isn't asked again at once.
  const { length } = backend.listeners;
  backend.listeners.at(-1)?.lose();
  await vi.advanceTimersByTimeAsync(0);
  // This listener already asks for the smallest piece, so losing it opens no other.
  expect(backend.listeners).toHaveLength(length);
});

test("a refused listener asks again only with other rights", async () => {
  const { errors } = follow(["gastos"], NOW);
  await vi.advanceTimersByTimeAsync(25);
  backend.listeners[0]?.fail(Object.assign(new Error("x"), { code: "permission-denied" }));
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect([errors.length, backend.listeners.length]).toEqual([1, 1]);
  // Imported here because the modules were reset: a static import would give another instance,
  // whose announcement this feed wouldn't hear.
  const { announceRightsChange } = await import("../../base/refusal");
  announceRightsChange();
  expect(backend.listeners).toHaveLength(2);
});
