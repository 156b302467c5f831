import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import react from "@vitejs/plugin-react";
import type { Browser, Page } from "playwright-core";
import { build, type InlineConfig, type PreviewServer, preview } from "vite";
import { afterAll, beforeAll, test, vi } from "vitest";
import { launchBrowser } from "../e2e/browser";
import { expectAtMost } from "./limits";

/** How fast the field in which a client is chosen answers each key, with 20,000 clients. */

const ROOT = join(import.meta.dirname, "../client");
const PAGE = "clientes/muestrario/index.html";
const ROUNDS = 10;

let outDir: string;
let server: PreviewServer;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  outDir = await mkdtemp(join(tmpdir(), "talvo-bench-clientes-"));
  // Under a test runner React would otherwise be built with all that it does for developers.
  vi.stubEnv("NODE_ENV", "production");
  const shared: InlineConfig = {
    root: ROOT,
    configFile: false,
    logLevel: "error",
    plugins: [react()],
  };
  await build({
    ...shared,
    build: { outDir, emptyOutDir: true, target: "es2022", rolldownOptions: { input: join(ROOT, PAGE) } },
  });
  server = await preview({ ...shared, build: { outDir }, preview: { host: "127.0.0.1", port: 0 } });
  browser = await launchBrowser();
  page = await browser.newPage();
  await page.goto(new URL(`${PAGE}?pantalla=selector`, server.resolvedUrls?.local[0]).href);
  await page.getByRole("combobox").first().click();
});

afterAll(async () => {
  vi.unstubAllEnvs();
  await browser?.close();
  await server?.close();
  await rm(outDir, { recursive: true, force: true });
});

test("a key in the search for a client", async () => {
  const rounds: number[][] = [];
  while (rounds.length < ROUNDS) rounds.push(await page.evaluate(timeKeys, "tienda esquina jose"));
  // What else the machine does slows one round or another, but not the same key each time.
  const keys = (rounds[0] ?? []).map((_, key) => Math.min(...rounds.map((times) => times[key] ?? 0)));
  expectAtMost("the slowest key of a search among 20,000 clients", Math.max(...keys), 16, " ms");
});

/** Runs in the page: from the key to the finished layout of the new list. */
async function timeKeys(query: string): Promise<number[]> {
  const field = document.querySelector<HTMLInputElement>('[role="combobox"]');
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
  if (!field || !setValue) throw new Error("The page has no field.");
  const type = async (text: string) => {
    const start = performance.now();
    setValue.call(field, text);
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
    while (field.value !== text || document.querySelectorAll('[role="option"]').length === 0) {
      await Promise.resolve();
    }
    // Drawn by now; asking for a size makes the browser finish the layout.
    document.body.getBoundingClientRect();
    return performance.now() - start;
  };
  const times: number[] = [];
  for (let length = 1; length <= query.length; length++) {
    times.push(await type(query.slice(0, length)));
    await new Promise((resolve) => setTimeout(resolve, 30));
  }
  await type("");
  return times;
}
