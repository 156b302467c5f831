import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { Client, type ClientConfig, Pool } from "pg";
import { EmbeddedPostgres, type PostgresAddress } from "./embeddedPostgres";
import { followDatabaseClock, orderedDatabaseUrl } from "./namedDatabase";

const STUCK_MS = 1000;
const LOOK_EVERY_MS = 20;

export interface DatabaseOptions {
  /** Folder of the embedded PostgreSQL; not used with `databaseUrl`. */
  dataDir: string;
  databaseUrl?: string | null;
  /** False only for tests. */
  durable?: boolean;
}

/** The PostgreSQL that everything is kept in. */
export interface Database {
  /** For reads and for statements on their own. */
  readonly pool: Pool;
  /** A session of one's own, to be ended by the caller. */
  connect(config?: ClientConfig): Promise<Client>;
  /**
   * Says that the system is being stopped. The embedded PostgreSQL may have got the same signal: should it end before us, it
   * isn't started again.
   */
  mayEnd(): void;
  /** Closes the sessions. The embedded PostgreSQL ends with its last user, be it another server or a command. */
  stop(): Promise<void>;
}

export async function openDatabase(options: DatabaseOptions): Promise<Database> {
  if (options.databaseUrl) return openNamed(options.databaseUrl);
  const postgres = await EmbeddedPostgres.open({
    folder: join(options.dataDir, "postgres"),
    durable: options.durable,
  });
  // Under this name its sessions are told from those of others.
  const address: ClientConfig = { application_name: `talvo ${randomUUID()}` };
  const database = connectTo(address, async () => {
    if (!(await isUsedByOthers(address))) await postgres.stop();
  });
  const moveTo = (place: PostgresAddress) => {
    Object.assign(address, place);
    Object.assign(database.pool.options, place);
  };
  moveTo(await postgres.start(moveTo));
  const mayEnd = () => postgres.release();
  return {
    ...database,
    mayEnd,
    async stop() {
      mayEnd();
      await database.stop();
    },
  };
}

async function openNamed(databaseUrl: string): Promise<Database> {
  const database = connectTo(
    { connectionString: await orderedDatabaseUrl(databaseUrl) },
    async () => undefined,
  );
  const stopClock = await followDatabaseClock(database.pool);
  return {
    ...database,
    async stop() {
      stopClock();
      await database.stop();
    },
  };
}

/**
 * Whether another server or command has a session. One that has no name yet is just signing in: another server's gets its
 * name in a moment. One that stays without was given up here while the system was starting, and doesn't count: the database
 * would run on for nobody.
 */
async function isUsedByOthers(address: ClientConfig): Promise<boolean> {
  const client = new Client(address);
  client.on("error", () => undefined);
  try {
    await client.connect();
    for (const end = performance.now() + STUCK_MS; ; await wait(LOOK_EVERY_MS)) {
      const { rows } = await client.query<{ name: string }>(
        `SELECT DISTINCT application_name AS name FROM pg_stat_activity
         WHERE backend_type = 'client backend' AND application_name <> $1`,
        [address.application_name],
      );
      if (rows.some(({ name }) => name !== "")) return true;
      if (rows.length === 0 || performance.now() > end) return false;
    }
  } catch {
    // It does not answer: what is left of it can be ended.
    return false;
  } finally {
    await client.end().catch(() => undefined);
  }
}

function connectTo(address: ClientConfig, stop: () => Promise<void>): Database {
  // To open a session takes ten times as long as to ask something: on a busy server, seconds. Those in use stay open.
  const pool = new Pool({
    ...address,
    min: 8,
    max: 20,
    idleTimeoutMillis: 60_000,
    connectionTimeoutMillis: 20_000,
  });
  // Without a listener the loss of an idle session would end the process.
  pool.on("error", () => undefined);
  return {
    pool,
    mayEnd: () => undefined,
    async connect(config) {
      const client = new Client({ ...address, ...config });
      client.on("error", () => undefined);
      await client.connect();
      return client;
    },
    async stop() {
      // A session that is stuck in something ends with the database, or with this process.
      await Promise.race([pool.end(), wait(STUCK_MS)]);
      await stop();
    },
  };
}
