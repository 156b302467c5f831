/*
 * Runs real PostgreSQL servers through openDatabase and checks how they start, are shared, come
 * back after a crash and end. Before a test a fresh data folder is made; what `open` starts is
 * noted in `opened`, so that afterEach can stop it before the folder is removed. Whether the
 * embedded server runs, and under which process number and port, is read from its postmaster file
 * in that folder. The last test works on a named database instead, at the address that the test
 * setup provides.
 */
import { execFile } from "node:child_process";
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { readFile, rename, stat, writeFile } from "node:fs/promises";
import { connect, createServer, type Server } from "node:net";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { promisify } from "node:util";
import { afterEach, beforeEach, expect, inject, test, vi } from "vitest";
import { makeFolder, removeFolder } from "../testing/folder";
import { type Database, openDatabase } from "./database";
import { isPostgresAlive, readPostmasterFile } from "./postmasterFile";

let dataDir: string;
let opened: Database[];

beforeEach(async () => {
  dataDir = await makeFolder("database");
  opened = [];
});
afterEach(async () => {
  for (const database of opened) await database.stop();
  await removeFolder(dataDir);
});

async function open(): Promise<Database> {
  const database = await openDatabase({ dataDir });
  opened.push(database);
  return database;
}

/**
 * Takes the database off the list first: afterEach would otherwise stop it a second time, and a
 * pool refuses to be ended twice.
 */
async function close(database: Database): Promise<void> {
  opened = opened.filter((other) => other !== database);
  await database.stop();
}

const postmaster = () => readPostmasterFile(join(dataDir, "postgres", "data"));

test("what was stored is there after the next start", async () => {
  const first = await open();
  await first.pool.query("CREATE TABLE things AS SELECT 'kept' AS name");
  await close(first);
  expect(await postmaster()).toBeNull();

  const next = await open();
  expect((await next.pool.query("SELECT name FROM things")).rows).toEqual([{ name: "kept" }]);
});

test("servers that start at the same moment share one database, which ends with the last of them", async () => {
  const [one, other] = await Promise.all([open(), open()]);
  if (!one || !other) throw new Error("Two servers are needed.");
  await one.pool.query("CREATE TABLE things AS SELECT 'shared' AS name");
  // A pool connects only when it is asked something, and this one hasn't been yet. The open
  // session is what `one` finds under another name when it stops, so it leaves the server running.
  const session = await other.connect();
  // Read while the server runs, since the file is gone once it has ended.
  const pid = (await postmaster())?.pid ?? 0;
  await close(one);
  expect((await other.pool.query("SELECT name FROM things")).rows).toEqual([{ name: "shared" }]);
  await session.end();
  await close(other);
  expect(await isPostgresAlive(pid)).toBe(false);
});

test("it ends although somebody began to sign in and never went on", async () => {
  const database = await open();
  const { pid = 0, port = 0 } = (await postmaster()) ?? {};
  const socket = connect(port, "127.0.0.1");
  socket.on("error", () => undefined);
  const hello = Buffer.from("\0\0\0\0\0\x03\0\0user\0talvo\0\0");
  // The length counts its own four bytes: 4 for itself, 4 for the protocol version, 5 for "user",
  // 6 for "talvo" and 1 for the end make 20.
  hello.writeInt32BE(hello.length);
  socket.write(hello);
  // It asks for the password.
  await once(socket, "data");
  // A session that is still signing in has no application name. If it is listed, `isUsedByOthers`
  // looks again for 1000 ms and then no longer counts it.
  await close(database);
  expect(await isPostgresAlive(pid)).toBe(false);
  socket.destroy();
});

test("it starts although its port is taken and its old process number belongs to another program", async () => {
  await close(await open());
  const data = join(dataDir, "postgres", "data");
  const taken: Server = createServer();
  await new Promise<void>((resolve) => taken.listen(0, "127.0.0.1", resolve));
  const address = taken.address();
  const port = typeof address === "object" ? address?.port : 0;
  // What a machine leaves behind that lost its power. The number is that of this test.
  await writeFile(
    join(data, "postmaster.pid"),
    `${process.pid}\n${data}\n1\n${port}\n\n127.0.0.1\n\nready\n`,
  );

  const database = await open();
  expect((await database.pool.query("SELECT 1 AS one")).rows).toEqual([{ one: 1 }]);
  taken.close();
});

test("it is started again when it dies, and its users go on", async () => {
  const database = await open();
  await database.pool.query("CREATE TABLE things AS SELECT 'kept' AS name");
  process.kill((await postmaster())?.pid ?? 0, "SIGKILL");
  // Queries may fail until the server is back, so the poll repeats them. A new port reaches the
  // pool through its options, which `moveTo` changes in place.
  await expect
    .poll(() => database.pool.query("SELECT name FROM things").then(({ rows }) => rows))
    .toEqual([{ name: "kept" }]);
});

test("it isn't started again for a server that is stopping: whoever stops that may end both at once", async () => {
  const logged = vi.spyOn(console, "error");
  const database = await open();
  const { pid = 0 } = (await postmaster()) ?? {};
  // Stuck in something: for a moment the server waits for it.
  const session = await database.pool.connect();
  // The dying server cuts this session off, and a client in use that has no listener would throw
  // its error into the test run.
  session.on("error", () => undefined);
  process.kill(pid, "SIGINT");
  await close(database);
  expect(logged).not.toHaveBeenCalled();
  expect(await postmaster()).toBeNull();
  // Destroys the client instead of handing it back to a pool that has ended.
  session.release(true);
});

test("it is started again also when nothing lets it start for longer than anybody waits", async () => {
  const database = await open();
  const needed = join(dataDir, "postgres", "data", "PG_VERSION");
  // PostgreSQL refuses to start on a data folder without this file.
  await rename(needed, `${needed}-away`);
  process.kill((await postmaster())?.pid ?? 0, "SIGKILL");
  await expect.poll(() => database.pool.query("SELECT 1").catch(() => "away")).toBe("away");
  await wait(500);
  // The real clock is kept before it is replaced; the replacement would otherwise call itself
  // without end.
  const { now } = performance;
  // The clock leaps ahead by an hour, so a deadline measured with it has passed without the test
  // waiting for it.
  const later = vi.spyOn(performance, "now").mockImplementation(() => now.call(performance) + 3_600_000);
  await wait(500);
  await rename(`${needed}-away`, needed);
  await expect
    .poll(() => database.pool.query("SELECT 1 AS one").then(({ rows }) => rows), { timeout: 20_000 })
    .toEqual([{ one: 1 }]);
  later.mockRestore();
});

test.runIf(process.getuid?.() === 0)(
  "a command of root leaves the data to the account that serves",
  async () => {
    const folder = join(dataDir, "postgres");
    await close(await open());
    const server = { uid: 54_321, gid: 54_321 };
    await promisify(execFile)("chown", ["-R", `${server.uid}:${server.gid}`, folder]);

    const database = await open();
    await database.pool.query("CREATE TABLE things AS SELECT 'kept' AS name");
    // Makes the server write its changed pages out, so files are also written by the running
    // process before the owners are compared.
    await database.pool.query("CHECKPOINT");
    for (const path of [folder, join(folder, "data"), join(folder, "postgres.log")]) {
      expect(await stat(path)).toMatchObject(server);
    }
  },
);

test("others on the machine can't sign in to it", async () => {
  const database = await open();
  await expect(database.connect({ password: "guess" })).rejects.toThrow("password authentication failed");
  await expect(readFile(join(dataDir, "postgres", "data", "pg_hba.conf"), "utf8")).resolves.not.toMatch(
    /^(local|host).*trust/m,
  );
});

test("a database of one's own that orders texts by a language gets one beside it that does not", async () => {
  const name = `language_${randomUUID().replaceAll("-", "")}`;
  const shared = await openDatabase({ dataDir: "", databaseUrl: inject("postgresUrl") });
  // Only template0 may be copied with a locale that differs from its own.
  await shared.pool.query(`CREATE DATABASE ${name} TEMPLATE template0 LOCALE_PROVIDER icu ICU_LOCALE 'es'`);
  const databaseUrl = inject("postgresUrl").replace(/\/\w+$/, `/${name}`);
  // The first start has to make the database beside it, the second finds it there.
  for (const _start of ["first", "second"]) {
    const database = await openDatabase({ dataDir: "", databaseUrl });
    // By bytes "B" (66) comes before "a" (97); by the rules of Spanish it comes after, and the
    // answer would be false.
    const { rows } = await database.pool.query("SELECT 'B' < 'a' AS ordered");
    expect(rows).toEqual([{ ordered: true }]);
    // A database can't be dropped while sessions are open in it.
    await database.stop();
  }
  await shared.pool.query(`DROP DATABASE ${name}`);
  await shared.pool.query(`DROP DATABASE ${name}_talvo`);
  await shared.stop();
});
