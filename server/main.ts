import type { Project } from "#domain/protocol";
import { openDatabase } from "./database/database";
import { runDemoCommand } from "./demo/comando";
import { prepareDemoCompany } from "./demo/primerArranque";
import { runUserCommand } from "./identity/userCommand";
import { jobsOf } from "./jobs/jobs";
import { schedule } from "./jobs/schedule";
import { openProject, type ProjectHost } from "./project";
import { createServer } from "./server";
import { readSettings } from "./settings";
import { ensureAdministrator } from "./start/firstAdministrator";
import { ensureFirstRecords } from "./start/firstRecords";

/** `main.js` serves; `main.js usuario …` keeps the accounts and `main.js demo …` the demo company, also while a server runs. */
const settings = readSettings(process.env);
const [command, ...words] = process.argv.slice(2);
const database = await openDatabase(settings);
const hosts: ReadonlyMap<Project, ProjectHost> = new Map(
  await Promise.all(
    settings.projects.map(
      async (project) => [project, await openProject(database, project, settings)] as const,
    ),
  ),
);

const commands = { usuario: runUserCommand, demo: runDemoCommand };
if (command === "usuario" || command === "demo") {
  process.exitCode = await commands[command](hosts, words);
  await closeAll();
} else {
  await serve();
}

async function serve(): Promise<void> {
  await Promise.all([...hosts.values()].map(({ store }) => ensureFirstRecords(store)));
  const production = hosts.get("production");
  const first = production && (await ensureAdministrator(production.store, settings.page.loginDomain));

  const server = await createServer(settings, hosts);
  const { port } = new URL(await server.listen({ port: settings.port, host: settings.host }));
  console.log(`Talvo One: http://localhost:${port}`);
  // Under this name browsers also install the application and keep it for use without a network.
  console.log(`Como instalada: http://talvo.localhost:${port}`);
  if (first) {
    console.log(`\nPrimer ingreso (se muestra una sola vez)`);
    console.log(`  Usuario:    ${first.username}\n  Contraseña: ${first.password}\n`);
  }

  const demo = hosts.get("demo");
  if (demo) prepareDemoCompany(demo);

  const schedules = [...hosts.values()].map((host) =>
    schedule(database, host.project, jobsOf(database, host)),
  );

  let stopping = false;
  const stop = async () => {
    if (stopping) return;
    stopping = true;
    await server.close();
    await Promise.all(schedules.map((jobs) => jobs.stop()));
    await closeAll();
    process.exit(0);
  };
  for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => void stop());
}

async function closeAll(): Promise<void> {
  for (const host of hosts.values()) await host.close();
  await database.stop();
}
