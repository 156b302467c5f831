import { Client, type Pool } from "pg";
import { setServerClock } from "../serverClock";
import { StartFailure } from "../start/startFailure";

const CLOCK_EVERY_MS = 60_000;

/**
 * The address to use for a database of one's own. Texts must order by code point there, as they do in the application;
 * where they follow the rules of a language, a database beside it is used, and made when it is missing.
 */
export async function orderedDatabaseUrl(databaseUrl: string): Promise<string> {
  const client = new Client({ connectionString: databaseUrl });
  await client.connect();
  try {
    const { rows } = await client.query<{ name: string; ordered: boolean }>(
      `SELECT current_database() AS name, current_setting('server_encoding') = 'UTF8'
         AND 'B' < 'a' AND 'z' < 'ñ' AND 'a-c' < 'ab' AS ordered`,
    );
    const [database] = rows;
    if (!database || database.ordered) return databaseUrl;
    const name = `${database.name}_talvo`;
    await ensureDatabase(client, name);
    console.log(
      `La base de datos "${database.name}" ordena los textos de otro modo: se usa "${name}" a su lado.`,
    );
    const url = new URL(databaseUrl);
    url.pathname = `/${encodeURIComponent(name)}`;
    return url.href;
  } finally {
    await client.end();
  }
}

async function ensureDatabase(client: Client, name: string): Promise<void> {
  const exists = () => client.query("SELECT FROM pg_database WHERE datname = $1", [name]);
  if ((await exists()).rowCount !== 0) return;
  const create = `CREATE DATABASE ${client.escapeIdentifier(name)} TEMPLATE template0 ENCODING 'UTF8' LOCALE 'C'`;
  try {
    await client.query(create);
  } catch (cause) {
    // Another copy of the server may have made it at the same moment.
    if ((await exists()).rowCount !== 0) return;
    throw new StartFailure(
      `La base de datos debe ordenar los textos por su código. Crea una para DATABASE_URL con: ${create}`,
      { cause },
    );
  }
}

/** Keeps this machine's idea of the time in step with the database's. Answers how to stop. */
export async function followDatabaseClock(pool: Pool): Promise<() => void> {
  const measure = async () => {
    let best = { delay: Number.POSITIVE_INFINITY, ahead: 0 };
    for (let i = 0; i < 5; i++) {
      const sent = Date.now();
      const { rows } = await pool.query<{ time: number }>(
        "SELECT (extract(epoch FROM clock_timestamp()) * 1000)::float8 AS time",
      );
      const delay = Date.now() - sent;
      if (delay < best.delay) best = { delay, ahead: Number(rows[0]?.time) - sent - delay / 2 };
    }
    // A difference within the inaccuracy of the measure is none.
    setServerClock(Math.abs(best.ahead) > best.delay / 2 + 2 ? best.ahead : 0);
  };
  await measure();
  // While the database is away the last measure stays good.
  const timer = setInterval(() => measure().catch(() => undefined), CLOCK_EVERY_MS).unref();
  return () => clearInterval(timer);
}
