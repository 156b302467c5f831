import { join } from "node:path";
import { Client, type ClientConfig, Pool } from "pg";
import { EmbeddedPostgres } from "./embeddedPostgres";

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
  /** Closes the sessions; the embedded PostgreSQL ends too. */
  stop(): Promise<void>;
}

export async function openDatabase(options: DatabaseOptions): Promise<Database> {
  if (options.databaseUrl) return connectTo({ connectionString: options.databaseUrl }, async () => undefined);
  const postgres = await EmbeddedPostgres.open({
    folder: join(options.dataDir, "postgres"),
    durable: options.durable,
  });
  return connectTo(await postgres.start(), () => postgres.stop());
}

function connectTo(address: ClientConfig, stop: () => Promise<void>): Database {
  const pool = new Pool({ ...address, max: 20 });
  // Without a listener the loss of an idle session would end the process.
  pool.on("error", () => undefined);
  return {
    pool,
    async connect(config) {
      const client = new Client({ ...address, ...config });
      client.on("error", () => undefined);
      await client.connect();
      return client;
    },
    async stop() {
      await pool.end();
      await stop();
    },
  };
}
