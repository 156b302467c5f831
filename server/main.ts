import { constants } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { runBackupCommand } from "./backup/command";
import { type Database, openDatabase } from "./database/database";
import { runDemoCommand } from "./demo/comando";
import { prepareDemoCompany } from "./demo/primerArranque";
import { runUserCommand } from "./identity/userCommand";
import type { Schedule } from "./jobs/job";
import { jobsOf } from "./jobs/jobs";
import { schedule } from "./jobs/schedule";
import { type Hosts, openProjects, type System } from "./project";
import { createServer } from "./server";
import { loadSettings, type Settings } from "./settings";
import { ensureCategorias } from "./start/categoriesFromBefore";
import { ensureAdministrator } from "./start/firstAdministrator";
import { ensureFirstRecords } from "./start/firstRecords";
import { ensureEncargos } from "./start/peopleFromBefore";
import { placeOf, requireCompany, requireData } from "./start/place";
import { StartFailure, startFailureText } from "./start/startFailure";
import { publishBuild } from "./web/publish";
import { runVersionCommand } from "./web/versionCommand";

type CompanyCommand = (hosts: Hosts, words: string[]) => Promise<number>;

const withCompanies =
  (command: CompanyCommand) =>
  async (system: System, words: string[]): Promise<number> =>
    command(await system.open(), words);

/** `main.js` serves; with one of these words it does that and ends, also while a server runs. */
const COMMANDS = new Map<string, (system: System, words: string[]) => Promise<number>>([
  ["usuario", withCompanies(runUserCommand)],
  ["demo", withCompanies(runDemoCommand)],
  ["respaldo", runBackupCommand],
  ["version", withCompanies(runVersionCommand)],
]);

/** The folder of the project, of which `dist/server` holds this file. Settings count from here, wherever a command is called. */
const PROJECT = join(import.meta.dirname, "../..");

let stopping = false;
let settings: Settings | null = null;
let opening: Promise<Database> | null = null;
/** What has to end in order. Until the server listens, that is the database, also while it is still starting. */
let end = async () => {
  const database = await opening?.catch(() => null);
  await database?.stop();
};
stopWhenTold();
try {
  const [word, ...words] = process.argv.slice(2);
  const command = word === undefined ? null : COMMANDS.get(word);
  if (command === undefined) {
    throw new StartFailure(`No existe el comando "${word}". Hay estos: ${[...COMMANDS.keys()].join(", ")}.`);
  }
  settings = loadSettings(PROJECT, process.env);
  // Nothing else makes an installation where there is none: it would save or change nothing, and say "Listo".
  const begins = command === null || (word === "respaldo" && words[0] === "recuperar");
  if (!begins) await requireData(settings);
  opening = openDatabase(settings);
  const database = await opening;
  if (!begins) await requireCompany(database, settings);
  if (command) await run(command, words, settings, database);
  else await serve(settings, database, await openProjects(database, settings));
} catch (error) {
  // Told to stop while it was still beginning: that is no failure.
  if (stopping) await new Promise(() => undefined);
  const text = error instanceof StartFailure ? error.message : settings && startFailureText(error, settings);
  console.error(text ?? error);
  // The embedded database is a process of its own and would go on for nobody.
  await end().catch(() => undefined);
  process.exit(1);
}

async function run(
  command: (system: System, words: string[]) => Promise<number>,
  words: string[],
  settings: Settings,
  database: Database,
): Promise<void> {
  let hosts: Hosts = new Map();
  const open = async () => {
    hosts = await openProjects(database, settings);
    return hosts;
  };
  const code = await command({ database, place: placeOf(settings), open }, words);
  await closeHosts(hosts);
  await database.stop();
  if (!stopping) process.exitCode = code;
}

async function serve(settings: Settings, database: Database, hosts: Hosts): Promise<void> {
  await Promise.all(
    [...hosts.values()].map(async ({ store }) => {
      await ensureFirstRecords(store);
      await ensureEncargos(store);
      await ensureCategorias(store);
    }),
  );
  const folders = await publishBuild(settings.webDir, join(settings.dataDir, "web"));
  const server = await createServer(settings, hosts, folders);
  const schedules: Schedule[] = [];
  end = async () => {
    // Whoever stops it waits ten seconds at the most. What is cut off was not confirmed to anybody.
    await withinTime(5000, Promise.all([server.close(), ...schedules.map((jobs) => jobs.stop())]));
    await withinTime(2000, closeHosts(hosts));
    await withinTime(2000, database.stop());
  };
  outliveFaults();
  const { port } = new URL(await server.listen({ port: settings.port, host: settings.host }));
  console.log(`Talvo One: http://localhost:${port}`);
  // On `localhost` a page takes itself for one in development; under this name it behaves as it will for users.
  console.log(`Como instalada: http://talvo.localhost:${port}`);

  const production = hosts.get("production");
  // Not before the server listens: a start that fails would take the password with it, which is shown only once.
  const first = production && (await ensureAdministrator(production.store, settings.page.loginDomain));
  if (first) {
    console.log(`\nPrimer ingreso (se muestra una sola vez)`);
    console.log(`  Usuario:    ${first.username}\n  Contraseña: ${first.password}\n`);
  }

  const demo = hosts.get("demo");
  if (demo) prepareDemoCompany(demo, () => stopping);

  for (const host of hosts.values()) schedules.push(schedule(database, host, jobsOf(database, host)));
}

function stopWhenTold(): void {
  const stop = async (signal: "SIGINT" | "SIGTERM") => {
    if (stopping) return;
    stopping = true;
    opening?.then((database) => database.mayEnd()).catch(() => undefined);
    await withinTime(9000, end());
    // A server was told to end, and has. A command that is cut off has not done its work.
    const isCommand = process.argv.length > 2;
    process.exit(isCommand ? 128 + constants.signals[signal] : 0);
  };
  for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => void stop(signal));
}

/** A fault that nobody foresaw costs whoever met it his request, never the whole company its work. */
function outliveFaults(): void {
  // Whoever reads the log may go away. Without this each line would be a fault, to be told in the next line.
  for (const log of [process.stdout, process.stderr]) log.on("error", () => undefined);
  process.on("uncaughtException", (error) => console.error("Something unexpected failed.", error));
}

async function withinTime(milliseconds: number, work: Promise<unknown>): Promise<void> {
  const failed = (error: unknown) => console.error("Something did not stop in order.", error);
  await Promise.race([work.catch(failed), wait(milliseconds)]);
}

async function closeHosts(hosts: Hosts): Promise<void> {
  await Promise.all([...hosts.values()].map((host) => host.close()));
}
