import { randomUUID } from "node:crypto";
import { rmSync } from "node:fs";
import { open, rename } from "node:fs/promises";
import { pipeline } from "node:stream/promises";
import { constants, createGzip } from "node:zlib";
import type { Client } from "pg";
import { to as copyTo } from "pg-copy-streams";
import type { Database } from "../database/database";
import { hasTable } from "../database/migrations";
import { StartFailure } from "../start/startFailure";
import { END_OF_ROWS, FORMAT, line } from "./format";
import { COMPANIES, columnList, keptTables } from "./tables";

/**
 * Writes all that the companies have, as of one moment, into a file, while everybody goes on working. The file gets its
 * name when it is complete: a full disk doesn't cost the backup of yesterday. Answers how many orders the company has.
 */
export async function saveBackup(database: Database, file: string): Promise<number> {
  const unfinished = `${file}.${randomUUID()}`;
  const removeUnfinished = () => rmSync(unfinished, { force: true });
  const session = await database.connect();
  let begun = false;
  try {
    await session.query("BEGIN ISOLATION LEVEL REPEATABLE READ READ ONLY");
    // Understood by every PostgreSQL, however it is set.
    await session.query("SET LOCAL datestyle TO ISO");
    const pedidos = await countOrders(session);
    // Passwords and clients are in it: nobody else may read it.
    const handle = await open(unfinished, "wx", 0o600);
    begun = true;
    // Whoever is cut off leaves no half file beside the whole ones.
    process.once("exit", removeUnfinished);
    const compress = createGzip({ level: constants.Z_BEST_SPEED });
    await pipeline(contents(session), compress, handle.createWriteStream({ flush: true }));
    await rename(unfinished, file);
    return pedidos;
  } catch (error) {
    if (begun) removeUnfinished();
    throw writeFailure(error, file) ?? error;
  } finally {
    process.off("exit", removeUnfinished);
    await session.end();
  }
}

async function countOrders(session: Client): Promise<number> {
  const { rows } = await session.query<{ orders: number }>(
    "SELECT count(*)::float8 AS orders FROM production.documents WHERE collection = 'pedidos'",
  );
  return rows[0]?.orders ?? 0;
}

const WHY_NOT_WRITTEN: Readonly<Record<string, string>> = {
  ENOENT: "esa carpeta no existe",
  ENOTDIR: "esa carpeta no existe",
  EISDIR: "es una carpeta",
  ENOSPC: "el disco está lleno",
  EDQUOT: "el disco está lleno",
  EACCES: "este usuario no puede escribir ahí",
  EPERM: "este usuario no puede escribir ahí",
  EROFS: "este usuario no puede escribir ahí",
};

/** A backup that isn't written is noticed months later, unless the night's message says at once what to do. */
function writeFailure(error: unknown, file: string): StartFailure | null {
  const { code = "" }: NodeJS.ErrnoException = error instanceof Error ? error : new Error();
  const why = WHY_NOT_WRITTEN[code];
  return why ? new StartFailure(`No se guardó "${file}": ${why}.`, { cause: error }) : null;
}

async function* contents(session: Client): AsyncGenerator<Buffer | string> {
  const empresas = [];
  for (const empresa of COMPANIES) {
    if (!(await hasTable(session, `${empresa}.migrations`))) continue;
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
