import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { build } from "vite";
import { afterAll, beforeAll, test } from "vitest";
import { expectAtMost } from "./limits";

/**
 * A dashboard opens over all that a company sold in a year. It is built first, as for the browser: a test runner makes
 * every call from one file to another several times as slow.
 */

const RONDAS = 12;

let outDir: string;

beforeAll(async () => {
  outDir = await mkdtemp(join(tmpdir(), "talvo-bench-indicadores-"));
  const ssr = join(import.meta.dirname, "indicadores/tablero.ts");
  await build({
    ...{ root: import.meta.dirname, configFile: false, logLevel: "error" },
    build: { ssr, outDir, emptyOutDir: true, rolldownOptions: { output: { entryFileNames: "tablero.mjs" } } },
  });
});

afterAll(() => rm(outDir, { recursive: true, force: true }));

/** Each round loads the code and the records anew: nothing is warm, as when a person opens the page. */
function cargar(ronda: number): Promise<typeof import("./indicadores/tablero")> {
  return import(`${pathToFileURL(join(outDir, "tablero.mjs")).href}?ronda=${ronda}`);
}

/** What else the machine does slows one round or another, but not the same card each time. */
function mejores(rondas: readonly (readonly number[])[]): number[] {
  return (rondas[0] ?? []).map((_, tarjeta) => Math.min(...rondas.map((tiempos) => tiempos[tarjeta] ?? 0)));
}

test("a dashboard over a year's orders", async () => {
  const bloques: number[] = [];
  const primeras: number[][] = [];
  const segundas: number[][] = [];
  for (let ronda = 0; ronda < RONDAS; ronda++) {
    const { TARJETAS, PEDIDOS, CLIENTES, leerPedidosEnBloques, abrirTablero } = await cargar(ronda);
    if (ronda === 0) console.log(`${TARJETAS.length} cards over ${PEDIDOS} orders and ${CLIENTES} clients`);
    bloques.push(leerPedidosEnBloques());
    primeras.push(abrirTablero());
    segundas.push(abrirTablero());
  }
  const sumar = (tiempos: readonly number[]) => tiempos.reduce((suma, tiempo) => suma + tiempo, 0);
  const primera = mejores(primeras);
  expectAtMost("a block of orders read before", Math.min(...bloques), 50, " ms");
  expectAtMost("the first card", primera[0] ?? 0, 100, " ms");
  expectAtMost("the longest card", Math.max(...primera), 50, " ms");
  expectAtMost("all cards", sumar(primera), 1500, " ms");
  expectAtMost("all cards again", sumar(mejores(segundas)), 150, " ms");
});
