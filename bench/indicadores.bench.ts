import { execFile } from "node:child_process";
import { join } from "node:path";
import { promisify } from "node:util";
import { build } from "vite";
import { afterAll, beforeAll, test } from "vitest";
import { sumaDe } from "../domain/numero";
import { makeFolder, removeFolder } from "../server/testing/folder";
import type { Apertura } from "./indicadores/tablero";
import { expectAtMost, quietest } from "./limits";

/**
 * A dashboard opens over all that a company sold in a year. It is built first, as for the browser: a test runner makes
 * every call from one file to another several times as slow.
 */

const RONDAS = 12;

let outDir: string;

beforeAll(async () => {
  outDir = await makeFolder("bench-indicadores");
  const ssr = join(import.meta.dirname, "indicadores/tablero.ts");
  await build({
    root: import.meta.dirname,
    configFile: false,
    logLevel: "error",
    build: { ssr, outDir, emptyOutDir: true, rolldownOptions: { output: { entryFileNames: "tablero.mjs" } } },
  });
});

afterAll(() => removeFolder(outDir));

/** In a process of its own: nothing is warm, as when a person opens the page. */
async function abrir(): Promise<Apertura> {
  const { stdout } = await promisify(execFile)(process.execPath, [join(outDir, "tablero.mjs")]);
  return JSON.parse(stdout);
}

test("30 cards over 20,000 orders and 1,000 clients", async () => {
  const rondas: Apertura[] = [];
  while (rondas.length < RONDAS) rondas.push(await abrir());
  const primera = quietest(rondas.map(({ tarjetas }) => tarjetas));
  expectAtMost("a block of orders read before", Math.min(...rondas.map(({ bloque }) => bloque)), 50, " ms");
  expectAtMost("the first card", primera[0] ?? 0, 100, " ms");
  expectAtMost("the longest task", Math.max(...quietest(rondas.map(({ tareas }) => tareas))), 50, " ms");
  expectAtMost("all cards", sumaDe(primera), 1500, " ms");
  expectAtMost("all cards again", sumaDe(quietest(rondas.map(({ otraVez }) => otraVez))), 150, " ms");
});
