/*
 * Starts a complete server inside the test process and gives tests the means to reach it from both
 * sides: over HTTP through ask, and directly through its database and project hosts. Unless a
 * database address is passed in, the server gets a database of its own, copied from a prepared
 * template. Settings, database, projects and web server are built in that order, and stop takes
 * them down in reverse.
 */
import { join } from "node:path";
import { type Answer, API_PREFIX, type Operation, type Operations, type Project } from "#domain/protocol";
import { type Database, openDatabase } from "../database/database";
import { openProjects, type ProjectHost } from "../project";
import { createServer } from "../server";
import { readSettings } from "../settings";
import { ensureFirstRecords } from "../start/firstRecords";
import { publishBuild } from "../web/publish";
import { addPerson, type NewPerson, type Person } from "./testCompany";
import { openTestDatabase, templateOf } from "./testDatabase";

export interface TestServer {
  url: string;
  database: Database;
  /** Where requests of a project go. */
  base(project?: Project): string;
  host(project?: Project): ProjectHost;
  addPerson(person?: NewPerson): Promise<Person>;
  /** Asks as a page would; a refusal is thrown as the `Failure` that came. */
  ask<Name extends Operation>(
    operation: Name,
    request: Operations[Name]["request"],
    token?: string | null,
    signal?: AbortSignal,
  ): Promise<Operations[Name]["result"]>;
  stop(): Promise<void>;
}

export interface TestServerOptions {
  /** Address of the database of another one: both serve one company. */
  databaseUrl?: string;
  environment?: Record<string, string>;
}

/** To copy companies that have just been founded takes half as long as to found them. */
function newCompanies(): Promise<string> {
  // The callback fills the database it is given with the first records of each project. The hosts
  // are closed before the database under them is stopped.
  return templateOf("new_companies", async (databaseUrl) => {
    const database = await openDatabase({ dataDir: "", databaseUrl });
    const hosts = await openProjects(database, readSettings({}));
    for (const { store, close } of hosts.values()) {
      await ensureFirstRecords(store);
      await close();
    }
    await database.stop();
  });
}

/** The whole server on a free port. */
export async function startTestServer(
  options: TestServerOptions = {},
): Promise<TestServer & { databaseUrl: string }> {
  // Stays null when the caller brings an address, so stop then leaves that database to whoever
  // opened it.
  const own = options.databaseUrl ? null : await openTestDatabase(await newCompanies());
  const databaseUrl = options.databaseUrl ?? own?.url ?? "";
  // Port 0 lets the system choose a free one, and the real address comes back from listen. Values
  // from the options are spread last and win over these two.
  const settings = readSettings({ HOST: "127.0.0.1", PORT: "0", ...options.environment });
  const database = await openDatabase({ dataDir: "", databaseUrl });
  const hosts = await openProjects(database, settings);
  for (const { store } of hosts.values()) await ensureFirstRecords(store);
  // Only a server with a folder of its own publishes what it serves.
  const folders = options.environment?.DATA_DIR
    ? await publishBuild(settings.webDir, join(settings.dataDir, "web"))
    : undefined;
  const server = await createServer(settings, hosts, folders);
  const url = await server.listen({ port: settings.port, host: settings.host });

  const host = (project: Project = "production") => {
    const found = hosts.get(project);
    if (!found) throw new Error(`The project ${project} is not served.`);
    return found;
  };
  const base = (project: Project = "production") => `${url}${API_PREFIX}/${project}`;
  return {
    url,
    database,
    databaseUrl,
    base,
    host,
    addPerson: (person) => addPerson(host().store, settings.page.loginDomain, person),
    // Goes to the production project, because base is called without a project. A null, missing or
    // empty token sends no Authorization header at all.
    async ask(operation, request, token, signal) {
      const response = await fetch(`${base()}/${operation}`, {
        method: "POST",
        headers: { "Content-Type": "application/json", ...(token && { Authorization: `Bearer ${token}` }) },
        body: JSON.stringify(request),
        signal,
      });
      const answer: Answer<never> = JSON.parse(await response.text());
      if ("error" in answer) throw answer.error;
      return answer.result;
    },
    // Requests end first, so that none reaches a closed project. The database connection follows,
    // and the test database itself goes last, if this server made one.
    async stop() {
      await server.close();
      for (const { close } of hosts.values()) await close();
      await database.stop();
      await own?.stop();
    },
  };
}
