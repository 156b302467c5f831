/*
 * Measures in a real browser what importing a snapshot of orders costs beside a plain write of the
 * same records, and how quickly questions are answered afterwards. `publish` makes the compressed
 * pieces in memory and the manifest that names them. A local server hands out those pieces and the
 * page that Vite builds, and the test drives that page through `window.medir`. The steps depend on
 * their order: the questions need the orders that the import has stored.
 */
import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { extname, join } from "node:path";
import { gzipSync } from "node:zlib";
import type { Browser, Page } from "playwright-core";
import { build } from "vite";
import { afterAll, beforeAll, test } from "vitest";
import type { SnapshotManifestV2 } from "../client/data/pedidos/contrato";
import { launchBrowser } from "../e2e/browser";
import { longestTask } from "./interfaceWork";
import { expectAtMost } from "./limits";

/** What the device's order copy costs in a real page. */

const ORDERS = Number(process.env.ORDERS ?? 50_000);
/**
 * ORDERS has to be a multiple of this, because `Array.from` drops a fraction of its length and the
 * manifest would then count more orders than its pieces hold. The test also takes a tenth of the
 * pieces: 50,000 orders make 100 pieces, and a tenth is 10.
 */
const A_PIECE = 500;
/** The first pieces show how long tasks are; a trace of the whole import would fill the memory. */
const TRACED_MS = 10_000;
const TYPES: Record<string, string> = { ".html": "text/html", ".js": "text/javascript" };

/**
 * The process id keeps two runs at the same time from emptying each other's folder.
 */
const folder = join(tmpdir(), `talvo-bench-pedidos-${process.pid}`);
const pieces = new Map<string, Buffer>();
let manifest: SnapshotManifestV2;
let server: Server;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  manifest = publish();
  const root = join(import.meta.dirname, "pedidos");
  await build({ configFile: false, logLevel: "error", root, build: { outDir: folder, emptyOutDir: true } });
  server = createServer(async (request, response) => {
    const path = request.url === "/" ? "/index.html" : (request.url ?? "");
    // The manifest's paths have no leading slash, hence the `slice`. What is not a piece is looked
    // for in the build folder, and a failed read becomes null and so a 404.
    const body = pieces.get(path.slice(1)) ?? (await readFile(join(folder, path)).catch(() => null));
    // Pieces go out as plain bytes with no content-encoding header, so the browser leaves them
    // compressed and the page has to unpack them itself.
    response.setHeader("content-type", TYPES[extname(path)] ?? "application/octet-stream");
    response.writeHead(body ? 200 : 404).end(body);
  });
  // Port 0 lets the system pick a free one; its number can be read only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  browser = await launchBrowser();
  page = await browser.newPage();
  await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
});

afterAll(async () => {
  // The optional calls let the cleanup run when the setup failed before the browser or the server
  // existed.
  await browser?.close();
  server?.close();
});

/** A year of a distributor: 500 clients, four lines an order. */
function publish(): SnapshotManifestV2 {
  const digests: Buffer[] = [];
  const chunks = Array.from({ length: ORDERS / A_PIECE }, (_, index) => {
    const lines = Array.from({ length: A_PIECE }, (_, line) => JSON.stringify(order(index * A_PIECE + line)));
    const text = Buffer.from(lines.join("\n"));
    const bytes = gzipSync(text, { level: 1 });
    // Taken from the text before compression, so the compression level can change without changing
    // the hash. The manifest's own hash covers these digests as raw bytes, joined in the order of
    // the pieces.
    const digest = createHash("sha256").update(text).digest();
    const path = `historical_snapshots/v2/default/pedidos/g-1/${index}.ndjson.gz`;
    digests.push(digest);
    pieces.set(path, bytes);
    return { index, path, count: A_PIECE, compressedBytes: bytes.length, sha256: digest.toString("hex") };
  });
  return {
    schemaVersion: 2,
    environment: "production",
    tenantId: "default",
    audience: { type: "global" },
    domain: "pedidos",
    generationId: "g-1",
    feedPosition: { streamId: "p-1", sequence: ORDERS },
    count: ORDERS,
    sha256: createHash("sha256").update(Buffer.concat(digests)).digest("hex"),
    format: "ndjson+gzip-chunks",
    generatedAt: new Date().toISOString(),
    chunks,
  };
}

/**
 * Everything follows from the number, so the same ORDERS gives the same records in each run.
 */
function order(number: number) {
  // Spreads the numbers evenly over 365 days, in rising order. Of 50,000 orders, number 25,000
  // falls 182 days after 1 January, on 2 July 2026.
  const day = new Date(Date.UTC(2026, 0, 1) + Math.floor((number / ORDERS) * 365) * 86_400_000);
  const time = { seconds: Math.floor(day.getTime() / 1000) + (number % 86_400), nanoseconds: 0 };
  // 7919 leaves 419 when divided by 500 and shares no factor with it, so 500 orders in a row reach
  // 500 different clients. Number 1 gives client "0419".
  const client = String((number * 7919) % 500).padStart(4, "0");
  const data = {
    clienteId: `C${client}`,
    clienteNombre: `Tienda La Esquina ${client}`,
    vendedorId: `v-${number % 20}`,
    vendedorNombre: "Ana María Pérez",
    fecha: day.toISOString().slice(0, 10),
    hora: "10:15",
    estado: "FACTURADO",
    facturaNum: `FV-${number}`,
    formaDePago: "CONTADO",
    total: 48_000,
    comentario: "",
    createdAt: time,
    updatedAt: time,
    syncV2Version: time,
    items: Array.from({ length: 4 }, (_, line) => ({
      sku: `SKU${(number * 31 + line * 97) % 2000}`,
      nombre: "Galletas de avena por doce unidades",
      presentacion: "Paquete",
      precio: 4000,
      unidades: 3,
      descuento: 0,
      subtotal: 12_000,
    })),
  };
  return { id: `PED-${String(number).padStart(7, "0")}`, data, sourceVersion: time };
}

test(`${ORDERS} orders onto the device`, { timeout: 900_000 }, async () => {
  // A tenth of the plain write before and another after: other work on the machine would favour one of them.
  const { chunks } = manifest;
  const tenth = chunks.length / 10;
  const write = (chunks: SnapshotManifestV2["chunks"]) =>
    page.evaluate((manifest) => window.medir.escribir(manifest), { ...manifest, chunks });
  const before = await write(chunks.slice(0, tenth));
  await browser.startTracing(page, { categories: ["toplevel"] });
  // Not awaited yet: the trace has to stop after TRACED_MS while the import may still be running.
  // A shorter import ends the race first.
  const importing = page.evaluate((manifest) => window.medir.importar(manifest), manifest);
  await Promise.race([importing, new Promise((resolve) => setTimeout(resolve, TRACED_MS))]);
  const longest = longestTask(await browser.stopTracing());
  const ms = await importing;
  // Two tenths are a fifth of the pieces, hence times five: 400 ms before and 600 ms after stand
  // for 5,000 ms. An import of 8,000 ms would then give a ratio of 1.6.
  const plain = (before + (await write(chunks.slice(-tenth)))) * 5;
  const times = await page.evaluate((revision) => window.medir.consultar(revision), ORDERS);
  console.log(`${ORDERS} orders: ${Math.round(ms)} ms, the plain write ${Math.round(plain)} ms`);
  console.log("questions in ms", times);
  expectAtMost("loading the orders beside a plain write of the same records", ms / plain, 2);
  expectAtMost("longest task of the interface meanwhile", longest, 50, " ms");
  expectAtMost("a client's history among them", times.historial ?? Number.NaN, 50, " ms");
  expectAtMost("the next key of a search among them", times.busqueda ?? Number.NaN, 50, " ms");
});
