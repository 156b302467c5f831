import { spawn } from "node:child_process";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { TestProject } from "vitest/node";
import { EmbeddedPostgres } from "../database/embeddedPostgres";
import { makeFolder, OF_THIS_RUN, removeFolder } from "./folder";

declare module "vitest" {
  interface ProvidedContext {
    /** Address of the PostgreSQL that all server tests of a run share. */
    postgresUrl: string;
  }
}

/**
 * Starts one PostgreSQL for the whole run; each test makes databases of its own in it. The project's TEST_POSTGRES
 * names the folder of another one's programs.
 */
export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  const programs = project.config.env?.TEST_POSTGRES;
  const program = programs
    ? { initdb: join(programs, "initdb"), postgres: join(programs, "postgres") }
    : undefined;
  const folder = await makeFolder("postgres");
  const watcher = fileURLToPath(new URL("endWithRun.mjs", import.meta.url));
  spawn(process.execPath, [watcher, String(process.pid), folder, OF_THIS_RUN], {
    detached: true,
    stdio: "ignore",
  }).unref();
  const postgres = await EmbeddedPostgres.open({ folder, durable: false, program });
  const { host, port, user, password, database } = await postgres.start();
  project.provide("postgresUrl", `postgres://${user}:${password}@${host}:${port}/${database}`);
  return async () => {
    await postgres.stop();
    await removeFolder(folder);
  };
}
