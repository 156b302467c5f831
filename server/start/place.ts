import { stat } from "node:fs/promises";
import { join } from "node:path";
import type { Database } from "../database/database";
import { hasTable } from "../database/migrations";
import { dataFolderIn } from "../database/postgresData";
import type { Settings } from "../settings";
import { StartFailure } from "./startFailure";

type Place = Pick<Settings, "dataDir" | "databaseUrl" | "file">;

/** Where the companies are, for people. Never the address of a database, which holds its password. */
export function placeOf({ dataDir, databaseUrl }: Place): string {
  return databaseUrl ? "DATABASE_URL" : `"${dataDir}"`;
}

/** Asked before the database is opened, which would make the folder. */
export async function requireData(settings: Place): Promise<void> {
  if (settings.databaseUrl) return;
  await stat(dataFolderIn(join(settings.dataDir, "postgres"))).catch((error) => {
    // A folder that this user may not read isn't an empty one.
    throw error.code === "ENOENT" ? nothingIn(settings) : error;
  });
}

/** A `DATABASE_URL` can lead to the wrong database, and a folder may be left from a start that was cut off. */
export async function requireCompany({ pool }: Database, settings: Place): Promise<void> {
  if (!(await hasTable(pool, "production.documents"))) throw nothingIn(settings);
}

/** A command that looks elsewhere than the server must not find an empty installation and be content. */
function nothingIn(settings: Place): StartFailure {
  return new StartFailure(
    `En ${placeOf(settings)} no hay datos de Talvo One. ` +
      `Escribe el DATA_DIR o la DATABASE_URL del servidor en "${settings.file}".`,
  );
}
