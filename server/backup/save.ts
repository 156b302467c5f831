import { randomUUID } from "node:crypto";
import { open, rename, rm } from "node:fs/promises";
import { pipeline } from "node:stream/promises";
import { constants, createGzip } from "node:zlib";
import type { Client } from "pg";
import { to as copyTo } from "pg-copy-streams";
import type { Database } from "../database/database";
import { END_OF_ROWS, FORMAT, line } from "./format";
import { COMPANIES, columnList, keptTables } from "./tables";

/**
 * Writes all that the companies have, as of one moment, into a file, while everybody goes on working. The file gets its
 * name when it is complete: a full disk doesn't cost the backup of yesterday.
 */
export async function saveBackup(database: Database, file: string): Promise<void> {
  const unfinished = `${file}.${randomUUID()}`;
  const session = await database.connect();
  try {
    // Passwords and clients are in it: nobody else may read it.
    const handle = await open(unfinished, "wx", 0o600);
    await session.query("BEGIN ISOLATION LEVEL REPEATABLE READ READ ONLY");
    // Understood by every PostgreSQL, however it is set.
    await session.query("SET LOCAL datestyle TO ISO");
    const compress = createGzip({ level: constants.Z_BEST_SPEED });
    await pipeline(contents(session), compress, handle.createWriteStream({ flush: true }));
    await rename(unfinished, file);
  } catch (error) {
    await rm(unfinished, { force: true });
    throw error;
  } finally {
    await session.end();
  }
}

async function* contents(session: Client): AsyncGenerator<Buffer | string> {
  const empresas = [];
  for (const empresa of COMPANIES) {
    const { rows } = await session.query<{ there: boolean }>("SELECT to_regclass($1) IS NOT NULL AS there", [
      `${empresa}.migrations`,
    ]);
    if (!rows[0]?.there) continue;
    const done = await session.query<{ name: string }>(
      `SELECT name FROM ${empresa}.migrations ORDER BY ran_at`,
    );
    empresas.push({ empresa, migraciones: done.rows.map(({ name }) => name) });
  }
  yield line({ respaldo: FORMAT, momento: new Date().toISOString(), empresas });
  for (const { empresa } of empresas) {
    for (const { name, columns } of await keptTables(session, empresa)) {
      yield line({ empresa, tabla: name, columnas: columns });
      const table = `${empresa}.${session.escapeIdentifier(name)}`;
      const rows = session.query(
        copyTo(`COPY (SELECT ${columnList(session, columns)} FROM ${table}) TO STDOUT`),
      );
      yield* rows;
      yield END_OF_ROWS;
      yield line({ filas: rows.rowCount });
    }
  }
  yield line({ completo: true });
}
