/*
 * Tests that commits take effect exactly once while PostgreSQL, its sessions and a server process
 * are killed. The test process has its own store on the database; a second process, built from the
 * payment server, works on the same data folder and is asked over a message channel. Clients write
 * without pause, accidents happen among them, and at the end the stored documents are compared
 * with what was confirmed.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { build } from "vite";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Database, openDatabase } from "../database/database";
import { readPostmasterFile } from "../database/postmasterFile";
import { END_WITH_PARENT, makeFolder, removeFolder } from "../testing/folder";
import { pay } from "../testing/paymentServer";
import { patiently } from "./databaseFailure";
import { openStore, type ProjectStore } from "./store";

// No collections of the company: the store keeps whatever it is given.
const PAGOS: string = "pagos";
const CONTADORES: string = "contadores";
const CUENTAS: string = "cuentas";

/** Inside the repository, where it finds the installed packages. */
const BUILT = ".cache/payment-server";

/**
 * Shared by all tests, which leave their documents behind: later counts must allow for earlier
 * payments.
 */
let dataDir: string;
let database: Database;
let store: ProjectStore;
let server: KillableServer;

beforeAll(async () => {
  dataDir = await makeFolder("crash");
  database = await openDatabase({ dataDir });
  store = await openStore(database, "production");
  server = new KillableServer(dataDir);
  // The child process is plain Node and runs the built file, so this must be done before the
  // server first starts.
  await build({
    configFile: false,
    publicDir: false,
    logLevel: "error",
    build: { ssr: "server/testing/paymentServer.ts", outDir: BUILT, emptyOutDir: true, target: "node20" },
  });
});
// From the outside in: those who use the database end before it stops, and its folder goes last.
afterAll(async () => {
  await server.kill();
  await store.close();
  await database.stop();
  await removeFolder(dataDir);
});

test("a request sent 100 times at once has one effect and 100 equal answers", async () => {
  // Half of the requests go through a second store, so the single effect can't rest on what one
  // store remembers.
  const other = await openStore(database, "production");
  const answers = await Promise.all(
    Array.from({ length: 100 }, (_, index) => pay(index % 2 === 0 ? store : other, "the-same")),
  );
  await other.close();
  expect(new Set(answers.map(({ number }) => number)).size).toBe(1);
  expect(await store.count(PAGOS)).toBe(1);
});

test("a transaction takes effect once, also when its session is lost while it is stored", async () => {
  let stopped = false;
  // Counted only after a commit has returned. A lost commit would leave the stored value below
  // this number, one done twice would lift it above.
  let confirmed = 0;
  const count = async (client: number) => {
    while (!stopped) {
      await store.commit(async (transaction) => {
        const counter = await transaction.get(CONTADORES, "uno");
        transaction.merge(CONTADORES, "uno", { value: Number(counter?.value ?? 0) + 1, client });
      });
      confirmed += 1;
    }
  };
  const clients = [1, 2, 3, 4].map(count);
  for (let round = 0; round < 20; round++) {
    // Pauses of 20 to 170 ms let the cuts fall into different phases of a commit.
    await wait(20 + Math.random() * 150);
    // Rounds 5 and 15 kill the whole database, the other eighteen only its sessions.
    await (round % 10 === 5 ? killPostgres() : cutConnections());
  }
  // Each client still finishes the commit it is in, so the value may be compared only after all
  // have ended.
  stopped = true;
  await Promise.all(clients);
  expect(await store.get(CONTADORES, "uno")).toMatchObject({ value: confirmed });
});

test("whatever is killed under load, no confirmed payment is lost and none is booked twice", async () => {
  await server.start();
  const accidents = [
    () => server.kill(),
    killPostgres,
    cutConnections,
    async () => Promise.all([server.kill(), killPostgres()]),
  ];
  // The payments of earlier tests, to be subtracted below.
  const before = await store.count(PAGOS);
  const confirmed = new Map<string, number>();
  let stopped = false;
  // A client sends its next request only when the last one is answered, so at most sixteen are
  // open at an accident.
  const clients = Array.from({ length: 16 }, async (_, client) => {
    for (let request = 0; !stopped; request++) {
      const requestId = `c${client}-${request}`;
      confirmed.set(requestId, await server.askUntilAnswered(requestId));
    }
  });
  for (let round = 0; round < 12; round++) {
    // However slow the machine is, each accident meets a server at work.
    const enough = confirmed.size + 10;
    while (confirmed.size < enough) await wait(10);
    await wait(Math.random() * 200);
    // Twelve rounds over four accidents: each happens three times.
    await accidents[round % accidents.length]?.();
    if (!server.isRunning) await server.start();
  }
  await wait(200);
  stopped = true;
  await Promise.all(clients);
  await server.kill();

  const payments = await store.query({ collection: PAGOS });
  // The number is part of the id: "pago-17" gives 17. Two payments for one request would fall
  // together here and make the map smaller than the list.
  const numbers = new Map(payments.map(({ id, data }) => [data.requestId, Number(id.slice("pago-".length))]));
  // One payment for each request, with the number that was answered; no payment that nobody asked for.
  expect(numbers.size).toBe(payments.length);
  expect(payments.length - before).toBe(confirmed.size);
  for (const [requestId, number] of confirmed) expect(numbers.get(requestId), requestId).toBe(number);
  expect(await store.get(CUENTAS, "caja")).toMatchObject({ payments: payments.length });
  // Each payment changed one order: the stream tells of all of them without a gap.
  const events = await store.queryRaw({
    collection: "erp_sync_events_v2",
    orderBy: { field: "position.sequence", direction: "asc" },
  });
  const told = events.map(({ data }) => [data.position, data.payload]);
  const stream = await store.get("sistema_sync", "pedidos_v2_stream");
  const first = Number(stream?.firstAvailableSequence);
  // If the stream began at 500, the third event must have sequence 502 and total 3. A gap, a
  // repetition or a wrong order breaks the match.
  expect(told).toMatchObject(payments.map((_, index) => [{ sequence: first + index }, { total: index + 1 }]));
  expect(stream?.lastSequence).toBe(first + payments.length - 1);
});

/**
 * SIGKILL leaves the database no time to shut down in order. It isn't awaited until the database
 * is back.
 */
async function killPostgres(): Promise<void> {
  const postmaster = await readPostmasterFile(join(dataDir, "postgres", "data"));
  if (postmaster) process.kill(postmaster.pid, "SIGKILL");
}

/** All sessions but our own, in the midst of whatever they do. */
async function cutConnections(): Promise<void> {
  // Our own session is spared, or the statement would cut itself off before it could answer.
  const cut = `SELECT pg_terminate_backend(pid) FROM pg_stat_activity
    WHERE backend_type = 'client backend' AND pid <> pg_backend_pid()`;
  await patiently(() => database.pool.query(cut));
}

/**
 * Payments asked of a child process that may die at any time. The map of waiting requests outlives
 * the process, so a request begun with one can be answered by the next.
 */
class KillableServer {
  readonly #dataDir: string;
  readonly #waiting = new Map<string, (answer: { number?: number }) => void>();
  #process: ChildProcess | null = null;

  constructor(dataDir: string) {
    this.#dataDir = dataDir;
  }

  get isRunning(): boolean {
    return this.#process !== null;
  }

  async start(): Promise<void> {
    const program = `(await import("./${BUILT}/paymentServer.js")).servePayments(${JSON.stringify(this.#dataDir)})`;
    const child = spawn(
      process.execPath,
      ["--import", END_WITH_PARENT, "--input-type=module", "--eval", program],
      {
        stdio: ["ignore", "ignore", "inherit", "ipc"],
      },
    );
    // The first message only says that the server is ready. The process is set after it, so until
    // then requests get an empty answer and are tried again.
    await new Promise<void>((resolve) => child.once("message", () => resolve()));
    child.on("message", ({ requestId, answer }: { requestId: string; answer: { number?: number } }) =>
      this.#waiting.get(requestId)?.(answer),
    );
    this.#process = child;
  }

  /**
   * The process is forgotten first, so that no request is sent to it any more; then everyone
   * waiting is released with an empty answer.
   */
  async kill(): Promise<void> {
    const child = this.#process;
    this.#process = null;
    child?.kill("SIGKILL");
    // Whoever waits for an answer never gets it.
    for (const answer of this.#waiting.values()) answer({});
  }

  /** As a device does: the same id again, until there is an answer. */
  async askUntilAnswered(requestId: string): Promise<number> {
    for (;;) {
      const answer = await new Promise<{ number?: number }>((resolve) => {
        // Registered before it is sent, so that the answer finds someone waiting.
        this.#waiting.set(requestId, resolve);
        if (this.#process) this.#process.send(requestId);
        else resolve({});
      });
      this.#waiting.delete(requestId);
      if (answer.number !== undefined) return answer.number;
      await wait(20);
    }
  }
}
