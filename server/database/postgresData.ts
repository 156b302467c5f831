import { execFile, spawn } from "node:child_process";
import { randomBytes, randomUUID } from "node:crypto";
import { chown, link, mkdir, readdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { StartFailure } from "../start/startFailure";
import { exists, type PostgresProgram } from "./postgresProgram";
import type { ServiceAccount } from "./serviceAccount";

export const POSTGRES_USER = "talvo";

export interface PostgresData {
  /** Holds the data, the password and the log. */
  folder: string;
  dataFolder: string;
  password: string;
}

export const dataFolderIn = (folder: string) => join(folder, "data");

/** The data folder of the embedded PostgreSQL with its password, made when there is none yet. */
export async function ensurePostgresData(
  folder: string,
  program: PostgresProgram,
  account: ServiceAccount | null,
): Promise<PostgresData> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  if (account) await chown(folder, account.uid, account.gid);
  const dataFolder = dataFolderIn(folder);
  const password = await ensurePassword(folder);
  if (!(await exists(dataFolder))) await createData(folder, dataFolder, password, program, account);
  await refuseOtherVersion(dataFolder, program, account);
  for (const name of await readdir(folder)) {
    // One that can't be removed is being written by another server that has started too: the next start removes it.
    if (name.startsWith(UNFINISHED))
      await rm(join(folder, name), { recursive: true, force: true }).catch(() => undefined);
  }
  return { folder, dataFolder, password };
}

/** Data of another PostgreSQL can't be read by this one, which would try for a minute and then point to its log. */
async function refuseOtherVersion(
  dataFolder: string,
  program: PostgresProgram,
  account: ServiceAccount | null,
): Promise<void> {
  const theirs = (await readFile(join(dataFolder, "PG_VERSION"), "utf8")).trim();
  const { stdout } = await promisify(execFile)(program.postgres, ["--version"], { ...account, cwd: "/" });
  const ours = / (\d+)/.exec(stdout)?.[1];
  if (theirs === ours) return;
  throw new StartFailure(
    `Los datos de "${dataFolder}" son de PostgreSQL ${theirs} y esta versión de Talvo One trae PostgreSQL ${ours}. ` +
      "Guárdalos con la versión que los usó por última vez (respaldo guardar ARCHIVO) y recupéralos con esta en " +
      "otra carpeta (respaldo recuperar ARCHIVO).",
  );
}

const UNFINISHED = "unfinished-";

/**
 * The folder a process is started in, as it names it itself. Another account may not be allowed to pass through the
 * folders above (the home folder of root), but it may always use the one it is in.
 */
export function nameForItself(folder: string, account: ServiceAccount | null): string {
  return account && process.platform === "linux" ? "/proc/self/cwd" : folder;
}

/** Written whole before it has its name: of two servers that start together both take the same one. */
async function ensurePassword(folder: string): Promise<string> {
  const file = join(folder, "password");
  if (!(await exists(file))) {
    const unfinished = join(folder, `${UNFINISHED}${randomUUID()}`);
    await writeFile(unfinished, randomBytes(24).toString("base64url"), { mode: 0o600 });
    await link(unfinished, file).catch(ignoreExisting);
    await rm(unfinished);
  }
  return readFile(file, "utf8");
}

/** In a folder beside it, renamed when complete: a start that was cut off leaves no half-made data. */
async function createData(
  folder: string,
  dataFolder: string,
  password: string,
  program: PostgresProgram,
  account: ServiceAccount | null,
): Promise<void> {
  const name = `${UNFINISHED}${randomUUID()}`;
  const unfinished = join(folder, name);
  const passwordFile = `${unfinished}-password`;
  await mkdir(unfinished, { mode: 0o700 });
  await writeFile(passwordFile, password, { mode: 0o600 });
  if (account) {
    for (const path of [unfinished, passwordFile]) await chown(path, account.uid, account.gid);
  }
  const here = nameForItself(unfinished, account);
  try {
    await run(program.initdb, account, unfinished, [
      "-D",
      here,
      `--username=${POSTGRES_USER}`,
      `--pwfile=${here}/../${name}-password`,
      // Texts order by code point, as they do in the application.
      "--encoding=UTF8",
      "--locale=C",
      "--auth=scram-sha-256",
    ]);
    await rename(unfinished, dataFolder);
  } catch (error) {
    // Another server that started at the same moment was faster.
    if (!(await exists(dataFolder))) throw error;
  } finally {
    await rm(passwordFile, { force: true });
  }
}

function run(program: string, account: ServiceAccount | null, cwd: string, options: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, options, { cwd, ...account, stdio: ["ignore", "ignore", "pipe"] });
    let complaint = "";
    child.stderr.on("data", (chunk) => {
      complaint += chunk;
    });
    child.on("error", reject);
    child.on("close", (code) =>
      code === 0 ? resolve() : reject(new Error(`The database folder could not be made: ${complaint}`)),
    );
  });
}

function ignoreExisting(error: unknown): void {
  if (!(error instanceof Error && "code" in error && error.code === "EEXIST")) throw error;
}
