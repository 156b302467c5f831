import type { Client } from "pg";

export interface Migration {
  /** Written into the database when it has run: never change the name or the text of one that is in use. */
  name: string;
  /** Runs with the project's schema as the only one in the search path. */
  sql: string;
}

/**
 * Runs what has not run yet in a project's schema, then `arrange`, which runs at every start. Two servers that start at
 * the same moment take turns.
 */
export async function migrate(
  client: Client,
  schema: string,
  migrations: readonly Migration[],
  arrange: (client: Client) => Promise<void> = async () => undefined,
): Promise<void> {
  await client.query("BEGIN");
  try {
    await runMigrations(client, schema, migrations);
    await arrange(client);
    await client.query("COMMIT");
  } catch (error) {
    await client.query("ROLLBACK").catch(() => undefined);
    throw error;
  }
}

/** The same inside a transaction of the caller's, whose search path is then the schema. */
export async function runMigrations(
  client: Client,
  schema: string,
  migrations: readonly Migration[],
): Promise<void> {
  await client.query("SELECT pg_advisory_xact_lock(hashtext('talvo migrations'))");
  await client.query(`CREATE SCHEMA IF NOT EXISTS ${client.escapeIdentifier(schema)}`);
  await client.query("SELECT set_config('search_path', $1, true)", [client.escapeIdentifier(schema)]);
  await client.query(
    "CREATE TABLE IF NOT EXISTS migrations (name text PRIMARY KEY, ran_at timestamptz NOT NULL DEFAULT now())",
  );
  const done = new Set(
    (await client.query<{ name: string }>("SELECT name FROM migrations")).rows.map((row) => row.name),
  );
  for (const { name, sql } of migrations) {
    if (done.has(name)) continue;
    await client.query(sql);
    await client.query("INSERT INTO migrations (name) VALUES ($1)", [name]);
  }
}

export async function hasTable(session: Pick<Client, "query">, table: string): Promise<boolean> {
  const { rows } = await session.query<{ there: boolean }>("SELECT to_regclass($1) IS NOT NULL AS there", [
    table,
  ]);
  return rows[0]?.there ?? false;
}
