/*
 * Measures what keeping a company's figures costs the server after a sale and after a new zone,
 * and how much a device loads to show them. The setup fills the tables with SQL and publishes
 * once, so the first two tests time a publication that follows a single commit. The tests share
 * one store and run in order: the last reads the files as the earlier ones left them. The limits
 * on the server apply to the time its event loop was busy, while the whole time is only printed.
 */
import { performance } from "node:perf_hooks";
import { gunzipSync } from "node:zlib";
import { afterAll, beforeAll, test } from "vitest";
import { type Database, openDatabase } from "../server/database/database";
import { openStore, type ProjectStore } from "../server/documents/store";
import type { Actor } from "../server/identity/actor";
import { openSummaries, type Summaries } from "../server/summaries/index";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { expectAtMost } from "./limits";

/** Three years of a company: 200,000 orders with five lines each, 1,000 clients, 300 products and 20 sellers. */
const PEDIDOS = 200_000;
const CLIENTES = 1000;
const PRODUCTOS = 300;

let dataDir: string;
let database: Database;
let store: ProjectStore;
let summaries: Summaries;

/** Sees everything. */
const LECTOR = { holdsAny: () => true } as unknown as Actor;

beforeAll(async () => {
  dataDir = await makeFolder("bench-resumenes");
  database = await openDatabase({ dataDir });
  store = await openStore(database, "production");
  summaries = await openSummaries(database, store);
  // `data` is an SQL expression in which `n` runs from 1 to `cuantos`, and the arguments become
  // part of the statement's text. Ids start at 1: the clients are C1 to C1000.
  const llenar = (coleccion: string, prefijo: string, cuantos: number, data: string) =>
    database.pool.query(
      `INSERT INTO production.documents SELECT '${coleccion}', '${prefijo}' || n, 0, ${data} FROM generate_series(1, ${cuantos}) AS n`,
    );
  await llenar(
    "clientes",
    "C",
    CLIENTES,
    `jsonb_build_object('codigo', 'C' || n, 'nombre', 'Cliente ' || n, 'nit', '900' || n, 'ruta', 'Ruta ' || n % 20,
       'segmento', 'Segmento ' || n % 5, 'direccion', 'Calle ' || n, 'telefono', '300' || n, 'lat', 4.4, 'lng', -75.2)`,
  );
  await llenar(
    "usuarios",
    "v",
    20,
    `jsonb_build_object('displayName', 'Vendedor ' || n, 'roleId', 'vendedor')`,
  );
  await llenar(
    "productos",
    "P",
    PRODUCTOS,
    `jsonb_build_object('sku', 'SKU' || n, 'nombre', 'Producto ' || n, 'costo', 1000, 'presentacion', 'Caja x 24')`,
  );
  // In PostgreSQL `||` binds more loosely than arithmetic, so the number is worked out before it
  // is joined. Order 500 belongs to C501 and v1, has a base price of 3,350 and, by whole division
  // (547,500 / 200,000 = 2), the date 2024-01-03. The last order falls on 2026-12-31.
  await llenar(
    "pedidos",
    "N",
    PEDIDOS,
    `jsonb_build_object('clienteId', 'C' || 1 + n * 7 % ${CLIENTES}, 'vendedorId', 'v' || 1 + n % 20,
       'fecha', to_char(date '2024-01-01' + n * 1095 / ${PEDIDOS}, 'YYYY-MM-DD'), 'estado', 'ENTREGADO', 'total', 50000,
       'items', (SELECT jsonb_agg(jsonb_build_object('sku', 'SKU' || 1 + (n * 13 + linea * 31) % ${PRODUCTOS}, 'qty', linea,
         'precio', 3300 + n % 90, 'subtotal', linea * (3300 + n % 90))) FROM generate_series(1, 5) AS linea))`,
  );
  await database.pool.query("ANALYZE");
  // The first publication counts all orders; done here, it stays out of the times of the tests.
  const { active, total } = await medir(() => summaries.publisher.publish());
  const parte = Math.round((active / total) * 100);
  console.log(`counted for the first time: ${(total / 1000).toFixed(1)} s, ${parte} % of them the server's`);
}, 300_000);
afterAll(async () => {
  await store.close();
  await database.stop();
  await removeFolder(dataDir);
});

/** In milliseconds: how long it took, and how much of that kept the server from everybody else. */
interface Tiempo {
  active: number;
  total: number;
}

async function medir(trabajo: () => Promise<void>): Promise<Tiempo> {
  const comienzo = performance.now();
  const antes = performance.eventLoopUtilization();
  await trabajo();
  // Given the earlier reading, this returns the difference since then. `active` is the time the
  // event loop was not waiting for events: with 40 ms active of 400 in total, the server was free
  // for others during 360.
  const { active } = performance.eventLoopUtilization(antes);
  return { active, total: performance.now() - comienzo };
}

const CARPETA = "historical_snapshots/default/kpi_analytics";

async function leer(nombre: string) {
  const comienzo = performance.now();
  const bytes = (await summaries.files.read(`${CARPETA}/${nombre}`, LECTOR)) ?? Buffer.alloc(0);
  // Taken before unpacking, so it covers the read alone. `enviados` is the compressed size, and
  // `texto` the unpacked content.
  const ms = performance.now() - comienzo;
  return { ms, enviados: bytes.length, texto: gunzipSync(bytes).toString() };
}

test("a sale among 200,000 orders", async () => {
  const tiempos: Tiempo[] = [];
  for (let venta = 0; venta < 15; venta++) {
    // The sale changes its client and its product in the same commit that creates the order, so
    // one publication has all three to deal with. The commit itself is not timed.
    await store.commit(async (tx) => {
      tx.merge("clientes", "C1", { ticket_promedio: venta });
      tx.merge("productos", "P1", { stock_disponible: venta });
      tx.create("pedidos", `X${venta}`, {
        clienteId: "C1",
        vendedorId: "v1",
        fecha: "2026-12-30",
        estado: "PENDIENTE",
        total: 100,
        items: [{ sku: "SKU1", qty: 1, unidades: 1, precio: 100, subtotal: 100 }],
      });
    });
    tiempos.push(await medir(() => summaries.publisher.publish()));
  }
  // Fifteen times in rising order have their middle at index 7, with seven on either side. A
  // single slow sale therefore does not move the result.
  const mediana = (cual: "active" | "total") =>
    tiempos.map((tiempo) => tiempo[cual]).sort((a, b) => a - b)[7] ?? Number.POSITIVE_INFINITY;
  expectAtMost("a sale costs the server for its figures", mediana("active"), 50, " ms");
  console.log(`and they are ready after ${Math.round(mediana("total"))} ms`);
});

test("a new zone moves 200,000 orders", async () => {
  const coordenadas = [
    { lat: 4, lng: -76 },
    { lat: 5, lng: -76 },
    { lat: 5, lng: -75 },
  ];
  await store.commit(async (tx) => tx.set("zonas_distribucion", "z", { nombre: "Norte", coordenadas }));
  // Measured once, since the zone is new only for the first publication after the commit.
  const { active, total } = await medir(() => summaries.publisher.publish());
  expectAtMost("a new zone costs the server", active, 150, " ms");
  console.log(`and the figures are ready after ${(total / 1000).toFixed(1)} s`);
});

test("what a device loads to show its dashboards", async () => {
  // Comes first because its content names the other files to load.
  const principal = await leer("dashboard.json");
  console.log(
    `the company's figures are written in ${Math.round(principal.ms)} ms, ${principal.enviados} bytes`,
  );
  const { months, pieces } = JSON.parse(principal.texto);
  const nombres = Object.values<{ path: string }[]>(pieces).flatMap((lista) =>
    lista.map(({ path }) => `${path}.json`),
  );
  // Takes the last 13 keys in the order in which the file lists them, so it relies on the months
  // being written from old to new. With four files for each month this adds up to 52 names.
  for (const mes of Object.keys(months).slice(-13)) {
    nombres.push(`contacts/GLOBAL/${mes}.json`, `products/GLOBAL/${mes}.json`);
    nombres.push(`dimensions/GLOBAL/${mes}.json`, `buyers/GLOBAL/${mes}.json`);
  }
  const archivos = [principal];
  // One after another, so that no read slows down another and each has a time of its own.
  for (const nombre of nombres) archivos.push(await leer(nombre));
  // The limit is on the unpacked text in UTF-8 bytes, which is what a device has to parse; the
  // compressed size is only printed.
  const bytes = archivos.reduce((suma, { texto }) => suma + Buffer.byteLength(texto), 0);
  const enviados = archivos.reduce((suma, archivo) => suma + archivo.enviados, 0);
  // Leaves out the first file, whose time is printed on its own above.
  const lento = Math.max(...archivos.slice(1).map(({ ms }) => ms));
  console.log(`sent: ${(enviados / 1e6).toFixed(1)} MB, the slowest piece ${Math.round(lento)} ms`);
  expectAtMost("a year of figures, with every chart opened", bytes / 1e6, 10, " MB");
});
