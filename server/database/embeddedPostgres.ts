import { type ChildProcess, spawn } from "node:child_process";
import { randomBytes } from "node:crypto";
import { chmod, chown, mkdir, open, readFile, rename, rm, stat, truncate, writeFile } from "node:fs/promises";
import { createServer } from "node:net";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { findPostgresProgram, type PostgresProgram } from "./postgresProgram";
import { isPostgresAlive, type Postmaster, readPostmasterFile } from "./postmasterFile";
import { findServiceAccount, type ServiceAccount } from "./serviceAccount";

const USER = "talvo";
const START_LIMIT_MS = 60_000;
const LOG_LIMIT_BYTES = 10_000_000;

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
}

/**
 * The PostgreSQL that comes with the installed packages, run as a process of its own. It outlives a killed server:
 * the next one finds it running and goes on with it. When it dies itself, it is started again.
 */
export class EmbeddedPostgres {
  readonly #folder: string;
  readonly #durable: boolean;
  readonly #program: PostgresProgram;
  readonly #account: ServiceAccount | null;
  readonly #password: string;
  #stopping = false;
  #starting: Promise<PostgresAddress> | null = null;
  #watch: NodeJS.Timeout | null = null;

  private constructor(
    options: EmbeddedPostgresOptions,
    program: PostgresProgram,
    account: ServiceAccount | null,
    password: string,
  ) {
    this.#folder = options.folder;
    this.#durable = options.durable ?? true;
    this.#program = program;
    this.#account = account;
    this.#password = password;
  }

  /** Makes the data folder when there is none yet. */
  static async open(options: EmbeddedPostgresOptions): Promise<EmbeddedPostgres> {
    const [program, account] = await Promise.all([findPostgresProgram(), findServiceAccount()]);
    await mkdir(options.folder, { recursive: true, mode: 0o700 });
    if (account) await chown(options.folder, account.uid, account.gid);
    const password = await readOrMakePassword(join(options.folder, "password"));
    const postgres = new EmbeddedPostgres(options, program, account, password);
    if (!(await exists(postgres.#dataFolder))) await postgres.#createData();
    return postgres;
  }

  get #dataFolder(): string {
    return join(this.#folder, "data");
  }

  /** Starts it, or finds it running. Calls while it starts share one start. */
  start(): Promise<PostgresAddress> {
    this.#starting ??= this.#start().finally(() => {
      this.#starting = null;
    });
    return this.#starting;
  }

  /** Ends it in order. Sessions that are still open are closed. */
  async stop(): Promise<void> {
    this.#stopping = true;
    if (this.#watch) clearTimeout(this.#watch);
    await this.#starting?.catch(() => undefined);
    const running = await this.#findRunning();
    if (!running) return;
    process.kill(running.pid, "SIGINT");
    while (await isPostgresAlive(running.pid)) await wait(10);
  }

  async #start(): Promise<PostgresAddress> {
    const limit = Date.now() + START_LIMIT_MS;
    let child: ChildProcess | null = null;
    let port = (await readPostmasterFile(this.#dataFolder))?.port ?? 0;
    while (Date.now() < limit && !this.#stopping) {
      const running = await this.#findRunning();
      if (running?.ready) {
        this.#restartWhenItDies(running.pid);
        return {
          host: "127.0.0.1",
          port: running.port,
          user: USER,
          password: this.#password,
          database: "postgres",
        };
      }
      if (!running && (!child || child.exitCode !== null || child.signalCode !== null)) {
        // A start that failed may have lost its port to another program, or sessions of a killed one still run.
        if (child) await wait(100);
        port = await findFreePort(child ? 0 : port);
        child = await this.#spawn(port);
      }
      await wait(10);
    }
    throw new Error(`The embedded PostgreSQL did not start. Its log: ${join(this.#folder, "postgres.log")}`);
  }

  async #findRunning(): Promise<Postmaster | null> {
    const postmaster = await readPostmasterFile(this.#dataFolder);
    return postmaster && (await isPostgresAlive(postmaster.pid)) ? postmaster : null;
  }

  #restartWhenItDies(pid: number): void {
    if (this.#watch) clearTimeout(this.#watch);
    const look = async () => {
      if (this.#stopping) return;
      if (await isPostgresAlive(pid)) {
        this.#watch = setTimeout(look, 200).unref();
      } else {
        this.start().catch((error) =>
          console.error("The embedded PostgreSQL could not be started again.", error),
        );
      }
    };
    this.#watch = setTimeout(look, 200).unref();
  }

  async #spawn(port: number): Promise<ChildProcess> {
    const logFile = join(this.#folder, "postgres.log");
    const log = await open(logFile, "a", 0o600);
    if ((await log.stat()).size > LOG_LIMIT_BYTES) await truncate(logFile);
    const settings = {
      port,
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
      ...(!this.#durable && { fsync: "off", synchronous_commit: "off", full_page_writes: "off" }),
    };
    const stale = await readPostmasterFile(this.#dataFolder);
    const child = spawn(
      this.#program.postgres,
      [
        "-D",
        this.#nameForItself(this.#dataFolder),
        ...Object.entries(settings).flatMap(([name, value]) => ["-c", `${name}=${value}`]),
      ],
      {
        cwd: this.#dataFolder,
        ...this.#account,
        // In a session of its own, so that Ctrl+C reaches the server alone, which then ends it in order.
        detached: true,
        stdio: ["ignore", log.fd, log.fd],
        // The number in a file left behind may belong to another program by now; this tells PostgreSQL to ignore it.
        env: { ...process.env, ...(stale && { PG_GRANDPARENT_PID: String(stale.pid) }) },
      },
    );
    child.unref();
    child.on("error", (error) => console.error("The embedded PostgreSQL could not be run.", error));
    await log.close();
    return child;
  }

  /** In a folder beside it, renamed when complete: a start that was cut off leaves no half-made data. */
  async #createData(): Promise<void> {
    const unfinished = join(this.#folder, "data.new");
    const passwordFile = join(this.#folder, "password.new");
    await rm(unfinished, { recursive: true, force: true });
    await mkdir(unfinished, { mode: 0o700 });
    await writeFile(passwordFile, this.#password, { mode: 0o600 });
    if (this.#account) {
      for (const path of [unfinished, passwordFile]) await chown(path, this.#account.uid, this.#account.gid);
    }
    // Texts order by code point, as they do in the application.
    const options = ["--encoding=UTF8", "--locale=C", `--username=${USER}`, "--auth=scram-sha-256"];
    const here = this.#nameForItself(unfinished);
    await new Promise<void>((resolve, reject) => {
      const child = spawn(
        this.#program.initdb,
        ["-D", here, `--pwfile=${here}/../password.new`, ...options],
        {
          cwd: unfinished,
          ...this.#account,
          stdio: ["ignore", "ignore", "pipe"],
        },
      );
      let complaint = "";
      child.stderr.on("data", (chunk) => {
        complaint += chunk;
      });
      child.on("error", reject);
      child.on("close", (code) =>
        code === 0 ? resolve() : reject(new Error(`The database folder could not be made: ${complaint}`)),
      );
    }).finally(() => rm(passwordFile, { force: true }));
    await rename(unfinished, this.#dataFolder);
  }

  /**
   * The folder a process is started in, as it names it itself. Another account may not be allowed to pass through
   * the folders above (the home folder of root), but it may always use the one it is in.
   */
  #nameForItself(folder: string): string {
    return this.#account && process.platform === "linux" ? "/proc/self/cwd" : folder;
  }
}

async function readOrMakePassword(file: string): Promise<string> {
  try {
    await writeFile(file, randomBytes(24).toString("base64url"), { mode: 0o600, flag: "wx" });
  } catch (error) {
    if (!(error instanceof Error && "code" in error && error.code === "EEXIST")) throw error;
    await chmod(file, 0o600);
  }
  return readFile(file, "utf8");
}

async function exists(path: string): Promise<boolean> {
  return stat(path).then(
    () => true,
    () => false,
  );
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
