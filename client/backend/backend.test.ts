/*
 * Runs the client backend in Node against an HTTP and WebSocket server on the loopback address,
 * and checks what a page does when answers are lost, refused or late. An HTTP call goes through
 * `answer`, which records it in `requests` and lets the `reply` of the running test decide what
 * comes back. Live messages land in `heard`, and a listen request is answered with the current
 * `documents`. Tests steer both sides through shared variables that `beforeEach` puts back, so
 * they can't run side by side. `page` opens a backend with short waits, and two pages in one test
 * share the same storage, as after a reload.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import WebSocket, { WebSocketServer } from "ws";
import { type Json, Timestamp } from "#domain/documents";
import type { LiveChange, LiveMessage, LiveRequest } from "#domain/protocol";
import { tryNetworkNow } from "../base/network";
import type { ConnectionTimes } from "./connection";
import { createBackend, type QuerySnapshot } from "./index";

/**
 * A counterpart that says what each test tells it to, and falls silent on command: a real server can't be brought
 * to lose an answer at the wished moment. What the real one answers is tested with the feeds.
 */
type Reply = { result: Json } | { error: { code: string; message: string } } | "silence" | "hang up";
/**
 * Asked once for each HTTP request, after that request was recorded. A test may swap it halfway,
 * and the next request then meets the new one.
 */
let reply: (operation: string, body: Record<string, Json>, request: IncomingMessage) => Reply;
let requests: { operation: string; body: Record<string, Json> }[];
let server: Server;
let live: WebSocketServer;
let sockets: WebSocket[];
let heard: LiveRequest[];
/**
 * While false, pings go unanswered though the socket stays open, which is how a dead connection
 * looks from the page.
 */
let answersPings: boolean;
/**
 * Milliseconds added to the device's time in whatever the counterpart sends; a negative value
 * makes the device's clock run ahead.
 */
let serverAhead = 0;
/** Pages of a test that has ended must not go on connecting. */
const listening: (() => void)[] = [];
/** What every listener gets at once, and after each reconnection. */
let documents: { id: string; data: { [field: string]: Json } }[];

/**
 * In Node an "error" event that nobody listens to is thrown. The connection sets no `onerror`, so
 * without this handler a refused attempt would bring down the test run instead of leading to a
 * retry.
 */
class PageSocket extends WebSocket {
  constructor(address: string) {
    super(address);
    this.on("error", () => undefined); // A browser reports a failed connection by closing it.
  }
}

beforeAll(async () => {
  // `LiveConnection` looks up the global `WebSocket` when it connects, so replacing it here,
  // before a page opens, is enough.
  Object.assign(globalThis, { WebSocket: PageSocket });
  server = createServer((request, response) => void answer(request, response));
  live = new WebSocketServer({ server });
  live.on("connection", (socket) => {
    sockets.push(socket);
    socket.on("message", (data) => {
      const request: LiveRequest = JSON.parse(String(data));
      heard.push(request);
      if (request.type === "ping" && answersPings) tell(socket, { type: "pong", time: serverTime() });
      if (request.type === "listen") {
        // Built when the request arrives: a test that changes `documents` before a reconnection
        // decides what the next snapshot holds.
        const changes = documents.map((document, index) => ({ type: "added" as const, document, index }));
        tell(socket, {
          type: "snapshot",
          listener: request.listener,
          time: serverTime(),
          until: serverTime(),
          reset: true,
          changes,
        });
      }
    });
  });
  // Port 0 lets the system choose a free one; `page` reads it back from `server.address()`.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
});

afterAll(async () => {
  live.close();
  // `close` calls back once the connections have ended, and a request that was met with silence
  // still holds its own open.
  server.closeAllConnections();
  await new Promise((resolve) => server.close(resolve));
});

beforeEach(() => {
  // Fresh for each test: a session or clock kept by one would otherwise be found by the pages of
  // the next.
  vi.stubGlobal("localStorage", memoryStorage());
  vi.stubGlobal("sessionStorage", memoryStorage());
  reply = () => ({ result: {} });
  requests = [];
  sockets = [];
  heard = [];
  documents = [];
  answersPings = true;
  serverAhead = 0;
});

afterEach(() => {
  // `splice(0)` empties the list while handing it over, so no listener is stopped again after a
  // later test.
  for (const stop of listening.splice(0)) stop();
});

const serverTime = () => Date.now() + serverAhead;
const tell = (socket: WebSocket | undefined, message: LiveMessage) => socket?.send(JSON.stringify(message));

async function answer(request: IncomingMessage, response: ServerResponse) {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  // What follows the project in the path, still percent-encoded: a file's operation includes its
  // whole path.
  const operation = request.url?.split("/production/")[1] ?? "";
  const text = Buffer.concat(chunks).toString();
  // An upload's bytes are no JSON object and are recorded as an empty body.
  const body = text.startsWith("{") ? JSON.parse(text) : {};
  requests.push({ operation, body });
  const said = reply(operation, body, request);
  // The response stays open without a word, so only the patience of the caller can end the wait.
  if (said === "silence") return;
  if (said === "hang up") return void request.socket.destroy();
  response.statusCode = "error" in said ? 400 : 200;
  // The time goes along with refusals too; the tests of the clock at the end depend on that.
  response.end(JSON.stringify({ time: serverTime(), ...said }));
}

function memoryStorage() {
  const entries = new Map<string, string>();
  return {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, value: string) => void entries.set(key, value),
    removeItem: (key: string) => void entries.delete(key),
  };
}

/**
 * With these times a silent connection is asked after 60 ms and given up 150 ms later. `idleMs: 0`
 * closes it right after its last listener has gone. A test overrides single values through
 * `times`.
 */
function page(times: Partial<ConnectionTimes> = {}) {
  const { port } = server.address() as AddressInfo;
  const backend = createBackend({
    project: "production",
    origin: `http://127.0.0.1:${port}`,
    patience: { readMs: 400, writeMs: 3000 },
    connectionTimes: { silenceMs: 60, answerMs: 150, retry: { first: 10, max: 50 }, idleMs: 0, ...times },
  });
  // Wraps `listen` so that `afterEach` can stop what a test leaves running, even when it fails
  // halfway.
  const { listen } = backend.documents;
  backend.documents.listen = (...args) => {
    const stop = listen(...args);
    listening.push(stop);
    return stop;
  };
  return backend;
}

/** Collects the snapshots of a listener and waits for the one that matters. */
function recorder() {
  const snapshots: QuerySnapshot[] = [];
  return {
    snapshots,
    record: (snapshot: QuerySnapshot) => void snapshots.push(snapshot),
    // Counts from the beginning, not from the call: `until(2)` returns at once if two snapshots
    // are already there.
    until: (count: number) => expect.poll(() => snapshots.length).toBeGreaterThanOrEqual(count),
  };
}

/**
 * Speaks to the newest socket and to listener 1, the first that a page registers. `reset: false`
 * makes the changes build on the result the listener already has.
 */
const send = (changes: LiveChange[]) =>
  tell(sockets.at(-1), {
    type: "snapshot",
    listener: 1,
    time: serverTime(),
    until: serverTime(),
    reset: false,
    changes,
  });

// The first attempt loses its connection, the second is told "unavailable", the third gets moment
// 7. One distinct `requestId` among three requests is what lets a server tell a repetition from a
// second write.
test("a write whose answer is lost is sent again under its own id, until it is answered", async () => {
  const replies: Reply[] = [
    "hang up",
    { error: { code: "unavailable", message: "" } },
    { result: { moment: 7 } },
  ];
  reply = () => replies.shift() ?? "silence";
  const moment = await page().documents.write((batch) =>
    batch.set("roles", "r1", { nombre: "Caja", descripcion: undefined }),
  );
  expect(moment).toBe(7);
  expect(requests).toHaveLength(3);
  expect(new Set(requests.map(({ body }) => body.requestId)).size).toBe(1);
  // The undefined `descripcion` is left out of what is sent.
  expect(requests[0]?.body.writes).toEqual([
    { type: "set", collection: "roles", id: "r1", data: { nombre: "Caja" } },
  ]);
});

test("what nobody answers fails as unavailable, a refusal at once with the server's sentence", async () => {
  const { documents: store } = page();
  reply = () => "hang up";
  await expect(store.get("roles", "r1")).rejects.toMatchObject({ code: "unavailable" });
  reply = () => ({ error: { code: "permission-denied", message: "No puedes." } });
  // The read before may have been tried several times; emptied, the list shows that the refused
  // write went out once.
  requests = [];
  await expect(store.write((batch) => batch.delete("roles", "r1"))).rejects.toMatchObject({
    code: "permission-denied",
    message: "No puedes.",
  });
  expect(requests).toHaveLength(1);
});

// The first read sees 1, and its commit is aborted while the value moves to 2. The second read
// sees 2 with an `updatedAt` of 2 seconds, which is version 2000 in milliseconds, so the commit is
// accepted and the result is 2 + 10 = 12. The function given to `transaction` therefore runs twice
// and must bear it.
test("a transaction reads again when what it read has changed, and tells the version that it saw", async () => {
  let value = 1;
  reply = (operation, body): Reply => {
    if (operation === "get") {
      const updatedAt = { __snapshotType: "timestamp", seconds: value, nanoseconds: 0 };
      return { result: { document: { id: "n", data: { value, updatedAt } } } };
    }
    const expected = JSON.stringify(body.expected);
    value += 1; // Somebody else was quicker the first time.
    return expected.includes('"version":2000')
      ? { result: { moment: 9 } }
      : { error: { code: "aborted", message: "" } };
  };
  const result = await page().documents.transaction(async (transaction) => {
    const data = await transaction.get("configuracion", "n");
    transaction.update("configuracion", "n", { value: Number(data?.value) + 10 });
    return Number(data?.value) + 10;
  });
  expect(result).toBe(12);
});

test("a listener gets the whole ordered result and what changed, and once more after a lost connection", async () => {
  documents = [{ id: "b", data: { n: 2 } }];
  const { snapshots, record, until } = recorder();
  // The same query without metadata changes. It has a listener number of its own, so `send`
  // doesn't reach it.
  const plain = recorder();
  const { documents: store } = page();
  const stop = store.listen({ collection: "roles" }, record, undefined, { includeMetadataChanges: true });
  store.listen({ collection: "roles" }, plain.record);
  await until(1);
  send([
    { type: "added", document: { id: "a", data: { n: 1 } }, index: 0 },
    { type: "removed", id: "b" },
    { type: "added", document: { id: "c", data: { at: { seconds: 5, nanoseconds: 0 } } }, index: 1 },
  ]);
  await until(2);
  // The result follows the given indexes, a removed document comes with its last known data, and
  // an object of seconds and nanoseconds arrives as a `Timestamp`.
  expect(snapshots[1]).toMatchObject({
    documents: [
      { id: "a", data: { n: 1 } },
      { id: "c", data: { at: new Timestamp(5, 0) } },
    ],
    changes: [
      { type: "added", document: { id: "a", data: { n: 1 } } },
      { type: "removed", document: { id: "b", data: { n: 2 } } },
      { type: "added", document: { id: "c", data: { at: new Timestamp(5, 0) } } },
    ],
    fromCache: false,
    hasPendingWrites: false,
  });

  documents = [
    { id: "a", data: { n: 1 } },
    { id: "d", data: {} },
  ];
  // Cuts the connection without a closing handshake. The third snapshot then reports the loss, the
  // fourth the rebuilt result.
  sockets.at(-1)?.terminate();
  await until(4);
  expect(snapshots[2]).toMatchObject({ fromCache: true, changes: [] });
  expect(snapshots[3]?.fromCache).toBe(false);
  // The server sends a and d as added after a `reset`, but the page compares with the a and c it
  // had: a is unchanged and isn't mentioned.
  expect(snapshots[3]?.changes.map(({ type, document: { id } }) => `${type} ${id}`)).toEqual([
    "removed c",
    "added d",
  ]);
  await plain.until(2);
  // Without metadata changes the loss itself isn't reported: one snapshot from the start, one
  // after the return.
  expect(plain.snapshots.map(({ fromCache }) => fromCache)).toEqual([false, false]);

  stop();
  sockets.at(-1)?.terminate();
  // The third snapshot of the other listener proves that the reconnection took place, so the count
  // of four means that the stopped one really stays quiet.
  await plain.until(3);
  expect(snapshots).toHaveLength(4);
});

test("a connection that died without closing is noticed and replaced", async () => {
  const { until, record } = recorder();
  page().documents.listen({ collection: "roles" }, record);
  await until(1);
  answersPings = false;
  await expect.poll(() => sockets.length).toBeGreaterThan(1);
  // Otherwise the replacement would be given up for lack of a pong as well.
  answersPings = true;
  await until(2);
});

test("a network that is reported before it works is tried again as soon as if it had just gone", async () => {
  const { until, record } = recorder();
  page({ retry: { first: 20, max: 60_000 } }).documents.listen({ collection: "roles" }, record);
  await until(1);
  // Whoever was without signal for long waits long: each attempt so far has doubled the wait.
  const refuse = (socket: WebSocket) => socket.terminate();
  // Runs after the handler from `beforeAll`, so a refused socket is still counted in `sockets`.
  live.on("connection", refuse);
  sockets[0]?.terminate();
  // The first socket and seven refused ones. Doubling from 20 ms, the next wait would be about
  // 2560 ms, at least 1920 after the random spread; the limit of 1000 ms below can't be met unless
  // the hint shortens the waits.
  await expect.poll(() => sockets.length, { timeout: 5000 }).toBe(8);
  tryNetworkNow();
  await expect.poll(() => sockets.length, { interval: 5 }).toBeGreaterThan(8);
  live.off("connection", refuse);
  const returned = performance.now();
  await until(2);
  expect(performance.now() - returned).toBeLessThan(1000);
});

test("a refused listener ends alone, and the others go on", async () => {
  const { documents: store } = page();
  const failures: string[] = [];
  const others = recorder();
  store.listen(
    { collection: "roles" },
    () => undefined,
    ({ code }) => failures.push(code),
  );
  store.listen({ collection: "clientes" }, others.record);
  await others.until(1);
  tell(sockets[0], {
    type: "failure",
    listener: 1,
    time: serverTime(),
    error: { code: "permission-denied", message: "" },
  });
  // The failure must have arrived before the socket is cut, or the reconnection would ask for the
  // refused listener again.
  await expect.poll(() => failures).toEqual(["permission-denied"]);
  sockets[0]?.terminate();
  await others.until(2);
  // Two requests at the start and one after the reconnection, for the listener that is left.
  expect(heard.filter(({ type }) => type === "listen")).toHaveLength(3);
});

test("a listener outlives an outage of the server's database", async () => {
  const failures: string[] = [];
  const { snapshots, record, until } = recorder();
  const onError = ({ code }: { code: string }) => void failures.push(code);
  page().documents.listen({ collection: "roles" }, record, onError, { includeMetadataChanges: true });
  await until(1);
  // Set before the failure, since the page asks again on the same socket after a short wait.
  documents = [{ id: "a", data: {} }];
  const error = { code: "unavailable" as const, message: "" };
  tell(sockets[0], { type: "failure", listener: 1, time: serverTime(), error });
  await until(3);
  expect(snapshots.map(({ fromCache, documents: { length } }) => [fromCache, length])).toEqual([
    [false, 0],
    [true, 0],
    [false, 1],
  ]);
  expect([failures, sockets.length]).toEqual([[], 1]);
});

// The write is answered with moment 5000, yet the listener still shows the old state, now marked
// as pending. The change that follows carries an `updatedAt` of 5 seconds, the same instant, and
// the mark goes.
test("a document has a pending write until its listener shows what was written", async () => {
  documents = [{ id: "m1", data: { estado: "ASIGNADO" } }];
  const { snapshots, record, until } = recorder();
  const { documents: store } = page();
  store.listen({ collection: "manifiestos_entrega" }, record, undefined, { includeMetadataChanges: true });
  await until(1);
  reply = () => ({ result: { moment: 5000 } });
  await store.write((batch) => batch.update("manifiestos_entrega", "m1", { estado: "EN_CURSO" }));
  await until(2);
  expect(snapshots.at(-1)).toMatchObject({
    hasPendingWrites: true,
    documents: [{ data: { estado: "ASIGNADO" } }],
  });
  const data = { estado: "EN_CURSO", updatedAt: { seconds: 5, nanoseconds: 0 } };
  send([{ type: "modified", document: { id: "m1", data }, index: 0 }]);
  await until(3);
  expect(snapshots.at(-1)).toMatchObject({
    hasPendingWrites: false,
    documents: [{ data: { estado: "EN_CURSO" } }],
  });
});

test("a session outlives the page where it was asked to, and ends when the server says so", async () => {
  const ana = { token: "t-ana", uid: "u1", email: "ana@x", device: "telefono" };
  reply = () => ({ result: ana });
  const first = page();
  await first.auth.setPersistence("session");
  await first.auth.signIn("ana@x", "secreto");
  expect(localStorage.getItem("talvo_backend_session:production")).toBeNull();

  const reloaded = page();
  await reloaded.auth.ready();
  expect(reloaded.auth.currentUser).toMatchObject({ uid: "u1", email: "ana@x" });
  const seen: (string | null)[] = [];
  // The listener is told the present user on registering, hence "u1" before the null.
  reloaded.auth.onChange((user) => seen.push(user?.uid ?? null));
  // Refuses just the bearer of this token, which shows that the reloaded page sends the one it
  // found in storage.
  reply = (_operation, _body, { headers }) =>
    headers.authorization === "Bearer t-ana"
      ? { error: { code: "unauthenticated", message: "" } }
      : { result: {} };
  await expect(reloaded.auth.currentUser?.getToken(true)).rejects.toMatchObject({
    code: "auth/user-token-expired",
  });
  expect(seen).toEqual(["u1", null]);
  const again = page();
  await again.auth.ready();
  expect(again.auth.currentUser).toBeNull();
  // The server goes on knowing the browser.
  reply = () => ({ result: ana });
  await again.auth.signIn("ana@x", "secreto");
  const signIns = requests.filter(({ operation }) => operation === "signIn");
  // `again` is a new page, so the device it names must have been kept in storage when the session
  // was dropped.
  expect(signIns.map(({ body }) => body.device)).toEqual([undefined, "telefono"]);
});

test("somebody signs in where the browser lets no site keep anything", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  vi.stubGlobal("localStorage", undefined);
  vi.stubGlobal("sessionStorage", undefined);
  reply = () => ({ result: { token: "t-ana", uid: "u1", email: "ana@x", device: "d" } });
  const { auth } = page();
  await auth.setPersistence("session");
  await auth.signIn("ana@x", "secreto");
  expect(auth.currentUser?.uid).toBe("u1");
});

test.each([
  ["unauthenticated", "auth/invalid-credential"],
  ["resource-exhausted", "auth/too-many-requests"],
])("a sign-in refused as %s fails with %s", async (code, expected) => {
  reply = () => ({ error: { code, message: "No." } });
  const { auth } = page();
  await expect(auth.signIn("ana@x", "mal")).rejects.toMatchObject({ code: expected });
  expect(auth.currentUser).toBeNull();
});

test("functions and files fail under their own codes", async () => {
  const { functions, files } = page();
  reply = () => ({ error: { code: "not-found", message: "No está." } });
  await expect(functions.call("x", {})).rejects.toMatchObject({
    code: "functions/not-found",
    message: "No está.",
  });
  await expect(files.download("a/b.json")).rejects.toMatchObject({ code: "storage/object-not-found" });
  reply = () => ({ result: { address: "/__/talvo/production/files/a%20b" } });
  // Even the shortest JSON that `answer` sends is longer than 5 bytes.
  await expect(files.download("a/b.json", { maxBytes: 5 })).rejects.toMatchObject({
    code: "storage/too-large",
  });
  // The server names a path; the page puts its own origin in front.
  expect(await files.upload("fotos/a b.png", new Blob(["x"]))).toMatch(
    /^http:\/\/127\.0\.0\.1:\d+\/__\/talvo\/production\/files\/a%20b$/,
  );
  expect(requests.at(-1)?.operation).toBe("files/fotos/a%20b.png");
  reply = () => "silence";
  await expect(functions.call("x", {}, { timeoutMs: 50 })).rejects.toMatchObject({
    code: "functions/deadline-exceeded",
  });
});

test("the time is the server's, however wrong the device", async () => {
  serverAhead = -10 * 60_000;
  const backend = page();
  // The outcome of the count doesn't matter here: the time that comes with the answer sets the
  // clock.
  await backend.documents.count("roles").catch(() => undefined);
  expect(Math.abs(backend.now() - serverTime())).toBeLessThan(100);
});

test("what is called complete until now waits for the server's time, also where that comes with a refusal", async () => {
  serverAhead = -10 * 60_000;
  reply = () => ({ error: { code: "unauthenticated", message: "Inicia sesión." } });
  const backend = page();
  // Before the first answer `now` is the device's time, ten minutes ahead of the server.
  expect(backend.now()).toBeGreaterThan(serverTime() + 9 * 60_000);
  expect(await backend.confirmedNow()).toBeLessThanOrEqual(serverTime());
  await backend.confirmedNow();
  // The second call finds the clock set and asks nobody.
  expect(requests).toHaveLength(1);
});
