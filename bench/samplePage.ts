import { join } from "node:path";
import react from "@vitejs/plugin-react";
import type { Browser, Page } from "playwright-core";
import { build, type InlineConfig, preview } from "vite";
import { vi } from "vitest";
import { launchBrowser } from "../e2e/browser";
import { makeFolder, removeFolder } from "../server/testing/folder";

const ROOT = join(import.meta.dirname, "../client");

export interface SamplePage {
  page: Page;
  browser: Browser;
  url: string;
  close(): Promise<void>;
}

/** A page of sample records below `client`, built as the application is and open in a browser. */
export async function openSamplePage(path: string, query = ""): Promise<SamplePage> {
  const outDir = await makeFolder("bench-page");
  // Under a test runner React would otherwise be built with all that it does for developers.
  vi.stubEnv("NODE_ENV", "production");
  const shared: InlineConfig = { root: ROOT, configFile: false, logLevel: "error", plugins: [react()] };
  await build({
    ...shared,
    build: { outDir, emptyOutDir: true, target: "es2022", rolldownOptions: { input: join(ROOT, path) } },
  });
  const server = await preview({ ...shared, build: { outDir }, preview: { host: "127.0.0.1", port: 0 } });
  const browser = await launchBrowser();
  const page = await browser.newPage();
  const url = new URL(`${path}${query}`, server.resolvedUrls?.local[0]).href;
  await page.goto(url);
  return {
    page,
    browser,
    url,
    async close() {
      vi.unstubAllEnvs();
      await browser.close();
      await server.close();
      await removeFolder(outDir);
    },
  };
}
