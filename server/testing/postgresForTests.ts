import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { TestProject } from "vitest/node";
import { EmbeddedPostgres } from "../database/embeddedPostgres";

declare module "vitest" {
  interface ProvidedContext {
    /** Address of the PostgreSQL that all server tests of a run share. */
    postgresUrl: string;
  }
}

/** Starts one PostgreSQL for the whole run; each test makes databases of its own in it. */
export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  const folder = await mkdtemp(join(tmpdir(), "talvo-test-postgres-"));
  const postgres = await EmbeddedPostgres.open({ folder, durable: false });
  const { host, port, user, password, database } = await postgres.start();
  project.provide("postgresUrl", `postgres://${user}:${password}@${host}:${port}/${database}`);
  return async () => {
    await postgres.stop();
    await rm(folder, { recursive: true, force: true });
  };
}
