import type { Database } from "../database/database";

/** Does nothing while another copy of the server is at it. Answers whether it was free. */
export async function runAlone(database: Database, name: string, run: () => Promise<void>): Promise<boolean> {
  const session = await database.connect();
  try {
    const { rows } = await session.query<{ free: boolean }>(
      "SELECT pg_try_advisory_lock(hashtext('talvo job'), hashtext($1)) AS free",
      [name],
    );
    const free = rows[0]?.free === true;
    if (free) await run();
    return free;
  } finally {
    // The lock ends with the session.
    await session.end();
  }
}
