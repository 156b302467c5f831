/*
 * Sends orders at a steady pace while one heavy job after another runs, and limits both the
 * longest wait for an order and the peak memory of the server process. The setup writes the
 * records with SQL, then opens the road through which orders are made and the other requests are
 * sent. All rows share that database and process, so each begins with what the earlier ones left.
 * Memory is read from /proc, which ties the bench to Linux.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { afterAll, beforeAll, expect, test } from "vitest";
import { API_PREFIX } from "#domain/protocol";
import { saveBackup } from "../server/backup/save";
import { type Database, openDatabase } from "../server/database/database";
import { openStore } from "../server/documents/store";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { expectAtMost } from "./limits";
import { type OrderRoad, openOrderRoad } from "./orderRoad";

/** Three years of a company, and the worst that happens beside its sales. */
const PEDIDOS = 200_000;
const CLIENTES = 20_000;
const PRODUCTOS = 2000;
const LINEAS = 10;

const PEDIDOS_POR_SEGUNDO = 10;
const ESPERA_MS = 500;
const MEMORIA_MB = 1024;

let dataDir: string;
let database: Database;
let road: OrderRoad;

beforeAll(async () => {
  dataDir = await makeFolder("bench-grande");
  database = await openDatabase({ dataDir });
  // The store is opened and closed again first, since the inserts below write directly to
  // production.documents and need that table to exist.
  await (await openStore(database, "production")).close();
  // data is SQL text, worked out for each n from 0 to cuantos - 1. The prefix and n make the id:
  // C0 to C19999 for the clients.
  const llenar = (coleccion: string, prefijo: string, cuantos: number, data: string) =>
    database.pool.query(
      `INSERT INTO production.documents SELECT '${coleccion}', '${prefijo}' || n, 0, ${data} FROM generate_series(0, ${cuantos - 1}) AS n`,
    );
  // Each record is a second later than the one before it, so no two in a collection share a
  // moment.
  const momento = `jsonb_build_object('__snapshotType', 'timestamp', 'seconds', 1700000000 + n, 'nanoseconds', 0)`;
  await llenar(
    "clientes",
    "C",
    CLIENTES,
    `jsonb_build_object('codigo', 'C' || n, 'nombre', 'Tienda ' || n, 'nit', '900' || n, 'ruta', 'Ruta ' || n % 20,
       'direccion', 'Calle ' || n || ' # 4 - 20', 'telefono', '300' || n, 'lat', 4.4, 'lng', -75.2,
       'segmento', 'Segmento ' || n % 5, 'lista_precios', 'lista-1', 'activo', true, 'updatedAt', ${momento})`,
  );
  await llenar(
    "productos",
    "SKU",
    PRODUCTOS,
    `jsonb_build_object('sku', 'SKU' || n, 'nombre', 'Arroz ' || n, 'costo', 3100, 'activo', true, 'updatedAt', ${momento},
       'precios', '{"General": {"precio_base": 4200}}'::jsonb, 'stock_disponible', 1000000)`,
  );
  // Orders go round the clients in steps of seven, ten for each client: order 3,000 belongs to
  // C1000. They spread evenly over 1,095 days, with order 100,000 on day 547, counted from 0. The
  // quantities 1 to 10 add up to 55, and 55 times 4,200 gives the total of 231,000.
  await llenar(
    "pedidos",
    "N",
    PEDIDOS,
    `jsonb_build_object('clienteId', 'C' || n * 7 % ${CLIENTES}, 'clienteNombre', 'Tienda ' || n * 7 % ${CLIENTES},
       'vendedorId', 'vera', 'facturaNum', 'A' || n, 'estado', 'ENTREGADO', 'total', 231000, 'updatedAt', ${momento},
       'createdAt', ${momento}, 'syncV2Version', ${momento},
       'fecha', to_char(date '2024-01-01' + (n::bigint * 1095 / ${PEDIDOS})::int, 'YYYY-MM-DD'),
       'items', (SELECT jsonb_agg(jsonb_build_object('sku', 'SKU' || (n * 13 + linea * 31) % ${PRODUCTOS},
         'nombre', 'Arroz ' || linea, 'presentacion', 'Bolsa x 500 g', 'empaque', 'UNIDAD', 'unidades', linea, 'qty', linea,
         'precio', 4200, 'subtotal', linea * 4200, 'costoContableSnapshot', 3100)) FROM generate_series(1, ${LINEAS}) AS linea))`,
  );
  await database.pool.query("ANALYZE");
  const elegir = () => {
    const primero = Math.floor(Math.random() * (PRODUCTOS - LINEAS));
    return Array.from({ length: LINEAS }, (_, linea) => `SKU${primero + linea}`);
  };
  road = await openOrderRoad(database, dataDir, elegir);
  // The first figures of so many orders are worked out once.
  await wait(1000);
  // Fifty orders outside the measurement, so that the first row doesn't pay for a cold start.
  for (let n = 0; n < 50; n += 1) await road.makeOrder();
}, 600_000);
afterAll(async () => {
  await road?.stop();
  await database.stop();
  await removeFolder(dataDir);
});

async function pedir(path: string, estado = 200, options: RequestInit = {}): Promise<void> {
  const headers = { Authorization: `Bearer ${road.admin.token}`, "Content-Type": "application/json" };
  const response = await fetch(`${road.url}${API_PREFIX}/production/${path}`, { ...options, headers });
  // The whole body is read before the status is checked, so a download counts as work until its
  // last byte.
  const { byteLength } = await response.arrayBuffer();
  expect(response.status, `${path}: ${byteLength} bytes`).toBe(estado);
}

/** Most that the server ever took, in MB. */
function memoria(): number {
  const status = readFileSync(`/proc/${road.pid}/status`, "utf8");
  // VmHWM is a peak in kB, which stays when memory is given back. A later row therefore carries
  // the peaks of the earlier ones too.
  return Number(/VmHWM:\s+(\d+)/.exec(status)?.[1]) / 1024;
}

/** The longest that anybody waited for his order while something else was done. */
async function mayorEspera(trabajo: () => Promise<unknown>): Promise<number> {
  let trabajando = true;
  const empieza = performance.now();
  const terminado = trabajo().finally(() => {
    // Done in finally because a job that fails has to end the loop below as well.
    trabajando = false;
    console.log(`it takes ${((performance.now() - empieza) / 1000).toFixed(1)} s`);
  });
  let mayor = 0;
  const ventas: Promise<void>[] = [];
  // An order goes out about every 100 ms without waiting for earlier ones, so a standstill is felt
  // by all that are sent during it. The loop lasts as long as the job and at least five seconds,
  // which is some 50 orders when there is nothing to do.
  for (const fin = performance.now() + 5000; trabajando || performance.now() < fin; ) {
    const inicio = performance.now();
    ventas.push(
      road.makeOrder().then(() => {
        mayor = Math.max(mayor, performance.now() - inicio);
      }),
    );
    await wait(1000 / PEDIDOS_POR_SEGUNDO);
  }
  // Orders still under way count towards the longest wait, and a failed job or order fails the
  // test here.
  await Promise.all([terminado, ...ventas]);
  return mayor;
}

const veces = (cuantas: number, trabajo: () => Promise<unknown>) =>
  Promise.all(Array.from({ length: cuantas }, trabajo));

test.each<[que: string, trabajo: () => Promise<unknown>]>([
  ["nothing else happens", async () => undefined],
  ["a backup is taken", () => saveBackup(database, join(dataDir, "respaldo"))],
  [
    "the orders' snapshot is made anew",
    async () => {
      // More events than devices follow: whoever asks next has a new one made.
      await database.pool.query("UPDATE production.orders_snapshots SET sequence = 0");
      await pedir("files/historical_snapshots/v2/default/pedidos/latest.manifest.json");
    },
  ],
  [
    "100 devices fetch the clients",
    () => veces(100, () => pedir("files/historical_snapshots/default/clientes/latest.json")),
  ],
  [
    "one person asks for all orders 40 times",
    () => veces(40, () => pedir("query", 429, { method: "POST", body: '{"collection":"pedidos"}' })),
  ],
])("no sale waits while %s", { timeout: 300_000 }, async (que, trabajo) => {
  expectAtMost(`longest wait for an order while ${que}`, await mayorEspera(trabajo), ESPERA_MS, " ms");
  expectAtMost(`memory of the server after ${que}`, memoria(), MEMORIA_MB, " MB");
});
