import { join } from "node:path";
import type { Browser } from "playwright-core";
import { build } from "vite";
import { vi } from "vitest";
import { launchBrowser } from "../e2e/browser";
import { EmbeddedPostgres } from "../server/database/embeddedPostgres";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { startTestServer, type TestServer } from "../server/testing/testServer";

export interface WebApp {
  server: TestServer;
  browser: Browser;
  close(): Promise<void>;
}

/** The application as customers get it, on a database of its own, with a browser to look at it. */
export async function openWebApp(): Promise<WebApp> {
  const folder = await makeFolder("bench-web");
  // Under a test runner React would otherwise be built with all that it does for developers.
  vi.stubEnv("NODE_ENV", "production");
  const web = join(folder, "web");
  await build({ logLevel: "error", build: { outDir: web, emptyOutDir: true } });
  const postgres = await EmbeddedPostgres.open({ folder: join(folder, "postgres"), durable: false });
  const { host, port, user, password, database } = await postgres.start();
  const databaseUrl = `postgres://${user}:${password}@${host}:${port}/${database}`;
  const server = await startTestServer({ databaseUrl, environment: { WEB_DIR: web } });
  const browser = await launchBrowser();
  return {
    server,
    browser,
    async close() {
      vi.unstubAllEnvs();
      await browser.close();
      await server.stop();
      await postgres.stop();
      await removeFolder(folder);
    },
  };
}
