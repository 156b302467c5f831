import { type ChildProcess, spawn } from "node:child_process";
import { open, statfs, truncate } from "node:fs/promises";
import { createServer } from "node:net";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { diskFull, StartFailure } from "../start/startFailure";
import {
  dataFolderIn,
  ensurePostgresData,
  nameForItself,
  POSTGRES_USER,
  type PostgresData,
} from "./postgresData";
import { findPostgresProgram, type PostgresProgram } from "./postgresProgram";
import { isPostgresAlive, type Postmaster, readPostmasterFile } from "./postmasterFile";
import { findServiceAccount, type ServiceAccount } from "./serviceAccount";

const START_LIMIT_MS = 60_000;
const LOG_LIMIT_BYTES = 10_000_000;
const LEAST_SPACE_BYTES = 100_000;
const LOOK_EVERY_MS = 100;
const LONGEST_PAUSE_MS = 2000;

const SETTINGS = {
  listen_addresses: "127.0.0.1",
  unix_socket_directories: "",
  max_connections: 200,
  shared_buffers: "256MB",
  max_wal_size: "2GB",
  wal_level: "minimal",
  max_wal_senders: 0,
  timezone: "UTC",
  log_timezone: "UTC",
  log_min_messages: "warning",
  log_checkpoints: "off",
  jit: "off",
  // Parallel queries need shared memory that small containers don't have.
  max_parallel_workers_per_gather: 0,
};

const CARELESS = { fsync: "off", synchronous_commit: "off", full_page_writes: "off" };

export interface PostgresAddress {
  host: string;
  port: number;
  user: string;
  password: string;
  database: string;
}

export interface EmbeddedPostgresOptions {
  /** Holds the data, the password and the log. */
  folder: string;
  /** False only for tests: a crash of the machine may then lose or damage data. */
  durable?: boolean;
  /** Only for tests: in place of the one that comes with the packages. */
  program?: PostgresProgram;
}

/**
 * The PostgreSQL that comes with the installed packages, run as a process of its own. It outlives a killed server:
 * the next one finds it running and goes on with it. When it dies itself, it is started again.
 */
export class EmbeddedPostgres {
  readonly #data: PostgresData;
  readonly #durable: boolean;
  readonly #program: PostgresProgram;
  readonly #account: ServiceAccount | null;
  #stopping = false;
  /** Once it has run it is tried for as long as the server is there: a full disk may be noticed the next morning. */
  #hasRun = false;
  #starting: Promise<PostgresAddress> | null = null;
  #watch: NodeJS.Timeout | null = null;

  private constructor(
    data: PostgresData,
    durable: boolean,
    program: PostgresProgram,
    account: ServiceAccount | null,
  ) {
    this.#data = data;
    this.#durable = durable;
    this.#program = program;
    this.#account = account;
  }

  /** Makes the data folder when there is none yet. */
  static async open({
    folder,
    durable = true,
    program: chosen,
  }: EmbeddedPostgresOptions): Promise<EmbeddedPostgres> {
    const account = await findServiceAccount(dataFolderIn(folder));
    const program = chosen ?? (await findPostgresProgram(account));
    return new EmbeddedPostgres(
      await ensurePostgresData(folder, program, account),
      durable,
      program,
      account,
    );
  }

  /**
   * Starts it, or finds it running. Whenever it had to be started again, `onRestart` tells where it is now: its port
   * may have been taken meanwhile.
   */
  start(onRestart: (address: PostgresAddress) => void = () => undefined): Promise<PostgresAddress> {
    this.#starting ??= this.#start(onRestart).finally(() => {
      this.#starting = null;
    });
    return this.#starting;
  }

  /** Leaves it as it is, for others to use, and starts it no more. */
  release(): void {
    this.#stopping = true;
    if (this.#watch) clearTimeout(this.#watch);
  }

  /** Ends it in order. Sessions that are still open are closed. */
  async stop(): Promise<void> {
    this.release();
    await this.#starting?.catch(() => undefined);
    const running = await this.#findRunning();
    if (!running) return;
    process.kill(running.pid, "SIGINT");
    while (await isPostgresAlive(running.pid)) await wait(10);
  }

  async #start(onRestart: (address: PostgresAddress) => void): Promise<PostgresAddress> {
    const limit = performance.now() + START_LIMIT_MS;
    const { dataFolder, folder, password } = this.#data;
    let child: ChildProcess | null = null;
    let failures = 0;
    while ((this.#hasRun || performance.now() < limit) && !this.#stopping) {
      const running = await this.#findRunning();
      if (running?.ready) {
        this.#hasRun = true;
        this.#startAgainWhenItDies(running.pid, onRestart);
        return { host: "127.0.0.1", port: running.port, user: POSTGRES_USER, password, database: "postgres" };
      }
      if (!running && (!child || child.exitCode !== null || child.signalCode !== null)) {
        if (child) {
          if (!this.#hasRun) await requireSpace(folder);
          // The sessions of one that was killed may need a moment to end.
          failures += 1;
          await wait(Math.min(100 * failures, LONGEST_PAUSE_MS));
        }
        const last = await readPostmasterFile(dataFolder);
        child = await this.#spawn(await findFreePort(last?.port ?? 0));
      }
      await wait(10);
    }
    throw new StartFailure(
      `La base de datos no arrancó. La causa está en "${join(folder, "postgres.log")}".`,
    );
  }

  async #findRunning(): Promise<Postmaster | null> {
    const postmaster = await readPostmasterFile(this.#data.dataFolder);
    return postmaster && (await isPostgresAlive(postmaster.pid)) ? postmaster : null;
  }

  #startAgainWhenItDies(pid: number, onRestart: (address: PostgresAddress) => void): void {
    const look = async () => {
      if (this.#stopping) return;
      if (await isPostgresAlive(pid)) {
        this.#watch = setTimeout(look, LOOK_EVERY_MS).unref();
        return;
      }
      console.error("The embedded PostgreSQL has ended and is started again.");
      this.start(onRestart).then(onRestart, (error) => {
        if (!this.#stopping) console.error(error);
      });
    };
    this.#watch = setTimeout(look, LOOK_EVERY_MS).unref();
  }

  async #spawn(port: number): Promise<ChildProcess> {
    const { folder, dataFolder } = this.#data;
    const logFile = join(folder, "postgres.log");
    const log = await open(logFile, "a", 0o600);
    // Made by root's command, it is still the log of whoever starts the database next.
    if (this.#account) await log.chown(this.#account.uid, this.#account.gid);
    if ((await log.stat()).size > LOG_LIMIT_BYTES) await truncate(logFile);
    const settings = { port, ...SETTINGS, ...(!this.#durable && CARELESS) };
    const options = Object.entries(settings).flatMap(([name, value]) => ["-c", `${name}=${value}`]);
    const child = spawn(
      this.#program.postgres,
      ["-D", nameForItself(dataFolder, this.#account), ...options],
      {
        cwd: dataFolder,
        ...this.#account,
        // In a session of its own, so that Ctrl+C reaches the server alone, which then ends it in order.
        detached: true,
        stdio: ["ignore", log.fd, log.fd],
        env: { PATH: process.env.PATH, LC_ALL: "C", ...(await ignoringStranger(dataFolder)) },
      },
    );
    child.unref();
    child.on("error", (error) => console.error("The embedded PostgreSQL could not be run.", error));
    await log.close();
    return child;
  }
}

/**
 * PostgreSQL does not start while the process lives that its data folder names. After a restart of the machine that
 * number may belong to any program; under this name PostgreSQL takes it for its own starter and goes on.
 */
async function ignoringStranger(dataFolder: string): Promise<Record<string, string>> {
  const last = await readPostmasterFile(dataFolder);
  return last && !(await isPostgresAlive(last.pid)) ? { PG_GRANDPARENT_PID: String(last.pid) } : {};
}

async function requireSpace(folder: string): Promise<void> {
  const { bavail, bsize } = await statfs(folder);
  if (bavail * bsize < LEAST_SPACE_BYTES) throw diskFull(folder);
}

/** The wished port when it is free, else another one. */
async function findFreePort(wished: number): Promise<number> {
  const tryPort = (port: number) =>
    new Promise<number | null>((resolve) => {
      const server = createServer();
      server.on("error", () => resolve(null));
      server.listen(port, "127.0.0.1", () => {
        const address = server.address();
        server.close(() => resolve(address && typeof address === "object" ? address.port : null));
      });
    });
  return (await tryPort(wished)) ?? (await tryPort(0)) ?? 0;
}
