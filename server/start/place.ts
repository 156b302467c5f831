import { join } from "node:path";
import { dataFolderIn } from "../database/postgresData";
import { exists } from "../database/postgresProgram";
import type { Settings } from "../settings";
import { StartFailure } from "./startFailure";

type Place = Pick<Settings, "dataDir" | "databaseUrl">;

/** Where the companies are, for people. Never the address of a database, which holds its password. */
export function placeOf({ dataDir, databaseUrl }: Place): string {
  return databaseUrl ? "DATABASE_URL" : `"${dataDir}"`;
}

/** A command that was given other settings than the server must not find an empty installation and be content. */
export function nothingIn(place: string): StartFailure {
  return new StartFailure(
    `En ${place} no hay datos de Talvo One. Da a este comando el DATA_DIR o la DATABASE_URL del servidor.`,
  );
}

export async function requireData(settings: Place): Promise<void> {
  if (settings.databaseUrl || (await exists(dataFolderIn(join(settings.dataDir, "postgres"))))) return;
  throw nothingIn(placeOf(settings));
}
