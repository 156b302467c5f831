/*
 * Tests live queries from both ends: most tests go through real WebSockets to a test server, the
 * last two hand `serveLive` a made-up socket whose unread bytes they set themselves. A page sends
 * listen, unlisten, identify or ping, and gets snapshots, failures and pongs back. The tests share
 * one server and its store, so documents written by one are there for the next: the first expects
 * "ofertas" to be empty and has to run before others write there.
 */
import { EventEmitter, once } from "node:events";
import { expect, onTestFinished, test } from "vitest";
import WebSocket from "ws";
import type { LiveRequest } from "#domain/protocol";
import { DIA_MS } from "#domain/tiempo";
import { serverTime } from "../serverClock";
import { forThisFile } from "../testing/forThisFile";
import { moveServerClock } from "../testing/moveServerClock";
import { openTestPage } from "../testing/testPage";
import { startTestServer } from "../testing/testServer";
import { serveLive } from "./live";

const server = await forThisFile(startTestServer);
const admin = await server.addPerson({ permissions: ["admin:full_access"] });

const open = async (path: string) => {
  const socket = new WebSocket(`${server.url.replace("http", "ws")}/__/talvo/${path}`);
  // `once` rejects if "error" comes first, so a refused connection makes `open` fail; the test of
  // the unknown company relies on it.
  await once(socket, "open");
  return socket;
};

test("a page hears of each change by its order in the result", async () => {
  const page = await openTestPage(server, admin.token);
  const query = { collection: "ofertas", orderBy: { field: "nombre", direction: "asc" as const } };
  expect(await page.listen(query)).toMatchObject({ type: "snapshot", reset: true, changes: [] });
  const next = () => page.next((message) => message.type === "snapshot");
  const set = (id: string, nombre: string) =>
    server.host().store.commit(async (tx) => tx.set("ofertas", id, { nombre }));
  // The wait begins before the commit, so it doesn't matter how fast the snapshot comes.
  let change = next();
  await set("b", "Beta");
  expect(await change).toMatchObject({
    reset: false,
    changes: [{ type: "added", index: 0, document: { id: "b" } }],
  });
  change = next();
  // "Alfa" sorts before "Beta" though it was added later, so its index is 0 again; by order of
  // arrival it would be 1.
  await set("a", "Alfa");
  expect(await change).toMatchObject({ changes: [{ type: "added", index: 0, document: { id: "a" } }] });
  page.send({ type: "unlisten", listener: 1 });
  const ping = () => {
    // Takes whatever message comes next, not just a pong: a snapshot for "c" would turn up here
    // and fail the last expectation.
    const answer = page.next(() => true);
    page.send({ type: "ping" });
    return answer;
  };
  // Messages are answered one after another: by then it has stopped listening.
  await ping();
  await set("c", "Ceta");
  expect(await ping()).toMatchObject({ type: "pong" });
  page.close();
});

test("after a clock that ran ahead, pages are told the present time, and still hear of each change", async () => {
  // The clock is shared with the other tests, so it is put back even if this one fails halfway.
  onTestFinished(() => moveServerClock(0));
  const { store } = server.host();
  const set = (nombre: string) => store.commit(async (tx) => tx.set("ofertas", "reloj", { nombre }));
  moveServerClock(2 * DIA_MS);
  await set("De pasado mañana");
  moveServerClock(0);

  const page = await openTestPage(server, admin.token);
  // The first snapshot after listening is a whole result with `reset`; this one waits for the
  // single change that follows it.
  const later = page.next((message) => message.type === "snapshot" && !message.reset);
  const first = await page.listen({ collection: "ofertas" });
  await set("De hoy");
  for (const message of [first, await later]) {
    // At least one change must be in it: an empty list would mean that the write under the present
    // clock was missed.
    expect(message).toMatchObject({ type: "snapshot", changes: expect.arrayContaining([expect.anything()]) });
    // The document was first written 2 * DIA_MS ahead. A message that passed on that time would
    // miss the limit of one DIA_MS.
    expect(Math.abs(message.time - serverTime())).toBeLessThan(DIA_MS);
  }
  page.close();
});

test("a page without a session follows what is everybody's, and the rest after it has signed in", async () => {
  const page = await openTestPage(server, null);
  const version = {
    collection: "appConfig",
    filters: [{ field: "__id__", operator: "==" as const, value: "syncVersion" }],
  };
  expect(await page.listen(version)).toMatchObject({ type: "snapshot" });
  // The same collection that was readable by the id "syncVersion" is refused as a whole: the
  // filter makes the difference.
  for (const collection of ["clientes", "appConfig"])
    expect(await page.listen({ collection })).toMatchObject({ error: { code: "unauthenticated" } });
  // Nothing answers this message, and nothing needs to be awaited: `serveLive` works through
  // messages in order, so the next listen already has the new caller.
  page.send({ type: "identify", token: admin.token });
  expect(await page.listen({ collection: "clientes" })).toMatchObject({ type: "snapshot" });
  page.close();
});

test("a page follows its person's new role as soon as it hears of it", async () => {
  const { store } = server.host();
  const byId = (collection: string, value: string) => ({
    collection,
    filters: [{ field: "__id__", operator: "==" as const, value }],
  });
  const person = await server.addPerson({ permissions: [] });
  const page = await openTestPage(server, person.token);
  await page.listen(byId("usuarios", person.userId));
  // The page asks at once, often before the check of every second has read the caller anew.
  // `answer` then reads him again after the first refusal. Several rounds make it unlikely that a
  // check in between did the work each time.
  for (const roleId of ["oficina_7", "oficina_8", "oficina_9"]) {
    const heard = page.next((message) => message.type === "snapshot");
    await store.commit(async (tx) => {
      tx.set("roles", roleId, { nombre: "Equipo", permissions: [] });
      tx.merge("usuarios", person.userId, { roleId });
    });
    await heard;
    expect(await page.listen(byId("roles", roleId))).toMatchObject({ type: "snapshot" });
  }
  expect(await page.listen(byId("roles", person.roleId))).toMatchObject({ type: "failure" });
  page.close();
});

test.each([
  ["no JSON", "{"],
  ["an unknown message", '{"type":"write"}'],
  ["deep nesting", `{"type":"listen","listener":1,"query":${'{"a":'.repeat(5000)}1${"}".repeat(5000)}}`],
  ["a megabyte", `{"type":"identify","token":"${"x".repeat(1e6)}"}`],
])("%s ends the connection, and the server lives on", async (_title, text) => {
  const socket = await open("production/live");
  // The server may close while the client is still sending, and an unheard "error" would be
  // thrown.
  socket.on("error", () => undefined);
  socket.send(text);
  const [code] = await once(socket, "close");
  // What `readRequest` can't read is closed with 1008. The last two texts exceed maxPayload, 16 *
  // 1024 bytes (the nested one has over 30000), so ws itself closes with 1009 before they are
  // parsed.
  expect([1008, 1009]).toContain(code);
  expect(await server.ask("session", {}, admin.token)).toMatchObject({ uid: admin.uid });
});

test("a query that can't be answered ends alone", async () => {
  const page = await openTestPage(server, admin.token);
  // Only the listener fails. The connection stays, as the last listen on the same page shows.
  const refused = { type: "failure", error: { code: "invalid-argument" } };
  expect(await page.listen({ collection: "a/b" })).toMatchObject(refused);
  const value = Array(31).fill(1);
  const filters = [{ field: "x", operator: "in" as const, value }];
  expect(await page.listen({ collection: "clientes", filters })).toMatchObject(refused);
  expect(await page.listen({ collection: "clientes" })).toMatchObject({ type: "snapshot" });
  page.close();
});

test("a person follows so much over all his connections, a stranger little, and whoever sits beside him goes on", async () => {
  const [greedy, colleague] = [await server.addPerson(), await server.addPerson()];
  const version = { field: "__id__", operator: "==" as const, value: "syncVersion" };
  // With 150 requests each, a connection stays below the 500 that may wait, so it is not closed
  // for asking too fast.
  const following = async (token: string | null, connections: number) => {
    const pages = await Promise.all(Array.from({ length: connections }, () => openTestPage(server, token)));
    const asked = pages.flatMap((page) =>
      Array.from({ length: 150 }, () => page.listen({ collection: "appConfig", filters: [version] })),
    );
    const answers = await Promise.all(asked);
    return { pages, got: answers.filter(({ type }) => type === "snapshot").length };
  };
  const his = await following(greedy.token, 8);
  // Eight connections ask for 8 * 150 = 1200; MOST_LISTENERS counts over all of them and stops at
  // 1000.
  expect(his.got).toBe(1000);
  const strange = await following(null, 2);
  // Two connections with 10 each: strangers are counted by connection, though both come from the
  // same address.
  expect(strange.got).toBe(20);
  const others = await following(colleague.token, 1);
  expect(others.got).toBe(150);
  // What he no longer follows makes room.
  his.pages[0]?.send({ type: "unlisten", listener: 1 });
  expect(await his.pages[0]?.listen({ collection: "appConfig", filters: [version] })).toMatchObject({
    type: "snapshot",
  });
  for (const page of [...his.pages, ...strange.pages, ...others.pages]) page.close();
});

test("there is no connection to an unknown company", async () => {
  await expect(open("staging/live")).rejects.toThrow("404");
});

/** A connection whose page reads as fast as the test says. */
function connect() {
  const sent: string[] = [];
  const closedWith: number[] = [];
  const wire = {
    readyState: 1 as const,
    OPEN: 1 as const,
    bufferedAmount: 0,
    send: (text: string) => sent.push(text),
    close: (code: number) => closedWith.push(code),
  };
  // The properties lie on the emitter itself, so a test can change `bufferedAmount` or `send`
  // later and `serveLive` sees it at its next use.
  const socket = Object.assign(new EventEmitter(), wire);
  const connection = serveLive(server.host(), socket, "127.0.0.1", (error) => expect(error).toBeNull());
  const say = (message: LiveRequest) => socket.emit("message", JSON.stringify(message));
  return { sent, closedWith, socket, connection, say };
}

test("a stranger who doesn't read why he is refused is disconnected, and not the one beside him", async () => {
  const [deaf, beside] = [connect(), connect()];
  const { send } = deaf.socket;
  // Each answer adds to what is unread and nothing takes it away, as with a page that never reads.
  deaf.socket.send = (text) => {
    deaf.socket.bufferedAmount += text.length;
    return send(text);
  };
  while (deaf.closedWith.length === 0) {
    const { length } = deaf.sent;
    for (const { say } of [deaf, beside])
      say({ type: "listen", listener: 1, query: { collection: "clientes" } });
    await expect
      .poll(() => deaf.sent.length > length || deaf.closedWith.length > 0, { interval: 1 })
      .toBe(true);
  }
  expect(deaf.closedWith).toEqual([1008]);
  // The limit for short answers is 64 * 1024 = 65536 bytes, checked at each message, so the total
  // ends only slightly above it.
  expect(deaf.socket.bufferedAmount).toBeLessThan(100_000);
  // In the last round the deaf one is closed in place of an answer, while the one beside him still
  // gets his.
  await expect.poll(() => beside.sent.length).toBe(deaf.sent.length + 1);
  expect(beside.closedWith).toEqual([]);
  for (const { connection } of [deaf, beside]) connection.close();
});

test("a page that reads slowly gets the present result later, not every change in between", async () => {
  const { sent, socket, connection, say } = connect();
  const until = async (count: number) => {
    while (sent.length < count) await new Promise((resolve) => setTimeout(resolve, 5));
  };
  const set = (round: number) =>
    server.host().store.commit(async (tx) => tx.set("devoluciones", "d", { round }));

  say({ type: "identify", token: admin.token });
  say({ type: "listen", listener: 1, query: { collection: "devoluciones" } });
  await until(1);
  // So much unread makes the listener stop at the next change; its query is kept, with `stop`
  // null.
  socket.bufferedAmount = 100e6;
  for (let round = 1; round <= 20; round++) await set(round);
  // A check also waits for the steps queued before it. This one finds the page still behind and
  // must not resume the listener.
  await connection.check();
  expect(sent).toHaveLength(1);
  socket.bufferedAmount = 0;
  await connection.check();
  await until(2);
  // Resuming reads the result afresh: one whole snapshot with round 20 stands for the twenty
  // changes.
  expect(JSON.parse(sent[1] ?? "")).toMatchObject({
    reset: true,
    changes: [{ type: "added", document: { data: { round: 20 } } }],
  });
  connection.close();
});
