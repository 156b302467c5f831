import { open } from "node:fs/promises";
import { pipeline } from "node:stream/promises";
import { createGunzip } from "node:zlib";
import type { Client } from "pg";
import { from as copyFrom } from "pg-copy-streams";
import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import { runMigrations } from "../database/migrations";
import { arrangeTables } from "../documents/schema";
import { StartFailure } from "../start/startFailure";
import { type BackupHeader, BackupReader, headerSchema, rowCountSchema, sectionSchema } from "./format";
import { COMPANIES, COMPANY_MIGRATIONS, columnList, isInUse, keptTables } from "./tables";

const PIECE_BYTES = 1_000_000;

/**
 * Puts the companies of a backup in the place of what a first start has made. All or nothing: a file that is damaged or
 * cut off changes nothing. Answers when the backup was taken.
 */
export async function recoverBackup(database: Database, file: string): Promise<string> {
  const source = await open(file).catch((cause) => {
    throw new StartFailure(`No se puede leer "${file}".`, { cause });
  });
  const session = await database.connect();
  const text = createGunzip({ chunkSize: PIECE_BYTES });
  // Whoever reads the text meets the failure. He begins at once: one that nobody waits for would end the program.
  pipeline(source.createReadStream({ highWaterMark: PIECE_BYTES }), text).catch(() => undefined);
  try {
    const reader = new BackupReader(text);
    const { momento, empresas } = await readHeader(reader, file);
    await session.query("BEGIN");
    await refuseInUse(session);
    for (const { empresa, migraciones } of empresas) await makeTables(session, empresa, migraciones);
    await fillTables(session, reader)
      // What is behind the last line proves that every byte before it was right.
      .then(() => reader.end())
      .catch((cause) => {
        throw new StartFailure(`"${file}" está incompleto o dañado. No se cambió nada.`, { cause });
      });
    await session.query("COMMIT");
    return momento;
  } finally {
    text.destroy();
    await session.end();
  }
}

async function readHeader(reader: BackupReader, file: string): Promise<BackupHeader> {
  const first = await reader.line().catch(() => null);
  const header = headerSchema.safeParse(first);
  if (!header.success) throw new StartFailure(`"${file}" no es un respaldo que esta versión pueda leer.`);
  const known = new Set(COMPANY_MIGRATIONS.map(({ name }) => name));
  if (header.data.empresas.some(({ migraciones }) => migraciones.some((name) => !known.has(name)))) {
    throw new StartFailure(
      "El respaldo es de una versión más nueva de Talvo One. Recupéralo con esa versión.",
    );
  }
  return header.data;
}

/** Nobody works with the companies, and the main one has nothing that would be missed. */
async function refuseInUse(session: Client): Promise<void> {
  for (const company of COMPANIES) {
    // Each server holds it shared, for as long as it runs. Held here, none begins before the companies are whole.
    const { rows } = await session.query<{ free: boolean }>(
      "SELECT pg_try_advisory_xact_lock(hashtext('talvo journal'), hashtext($1)) AS free",
      [company],
    );
    if (!rows[0]?.free)
      throw new StartFailure("Talvo One está en marcha. Detenlo antes de recuperar un respaldo.");
  }
  if (await isInUse(session)) {
    throw new StartFailure(
      "Aquí ya hay una empresa con productos o pedidos. Recupera el respaldo en otra carpeta (DATA_DIR) o base de datos.",
    );
  }
}

/** As they were when the backup was taken, and empty. The next start brings them up to date. */
async function makeTables(session: Client, company: Project, names: readonly string[]): Promise<void> {
  await session.query(`DROP SCHEMA IF EXISTS ${company} CASCADE`);
  const migrations = COMPANY_MIGRATIONS.filter(({ name }) => names.includes(name));
  await runMigrations(session, company, migrations);
  await arrangeTables(session);
  const tables = (await keptTables(session, company)).map(({ name }) => session.escapeIdentifier(name));
  await session.query(`TRUNCATE ${tables.join(", ")}`);
}

async function fillTables(session: Client, reader: BackupReader): Promise<void> {
  for (;;) {
    const section = sectionSchema.parse(await reader.line());
    if ("completo" in section) return;
    const { empresa, tabla, columnas } = section;
    const table = `${empresa}.${session.escapeIdentifier(tabla)}`;
    const rows = session.query(copyFrom(`COPY ${table} (${columnList(session, columnas)}) FROM STDIN`));
    await pipeline(reader.rows(), rows);
    const { filas } = rowCountSchema.parse(await reader.line());
    if (rows.rowCount !== filas) throw new Error(`${table} has ${rows.rowCount} rows in place of ${filas}.`);
  }
}
