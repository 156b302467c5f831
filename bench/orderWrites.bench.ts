import type { Client } from "pg";
import { afterAll, beforeAll, describe, test } from "vitest";
import { encodeValue, type Fields, type Json, Timestamp } from "#domain/documents";
import { type Database, openDatabase } from "../server/database/database";
import { openStore, type ProjectStore } from "../server/documents/store";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { expectAtLeast } from "./limits";
import { type OrderRoad, openOrderRoad } from "./orderRoad";

const PRODUCTS = 2000;
const LINES = 10;
const ROUNDS = 7;
const SECONDS = 1;

let dataDir: string;
let database: Database;

beforeAll(async () => {
  dataDir = await makeFolder("bench");
  database = await openDatabase({ dataDir });
  const store = await openStore(database, "production");
  await store.commit(async (transaction) => {
    for (let i = 0; i < PRODUCTS; i++) transaction.set("productos", productId(i), product(i, 1_000_000));
  });
  await store.close();
});
afterAll(async () => {
  await database.stop();
  await removeFolder(dataDir);
});

let orders = 0;

describe("an order of ten lines through the commit and by hand", () => {
  let store: ProjectStore;
  beforeAll(async () => {
    store = await openStore(database, "production");
  });
  afterAll(() => store.close());

  test.each([
    { clients: 1, share: 0.5 },
    { clients: 8, share: 0.25 },
    { clients: 32, share: 0.25 },
  ])("$clients at once", async ({ clients, share }) => {
    await compareWithHand(`through the commit, ${clients} at once`, clients, share, () => writeOrder(store));
  });
});

describe("an order of ten lines over its whole road and by hand", () => {
  let road: OrderRoad;
  beforeAll(async () => {
    road = await openOrderRoad(database, dataDir, chosenProducts);
    // The first ones are slower than all that follow.
    await perSecond(Array.from({ length: 8 }, () => road.makeOrder));
  });
  afterAll(() => road.stop());

  test.each([
    { clients: 1, share: 0.2 },
    { clients: 8, share: 0.15 },
  ])("$clients at once", async ({ clients, share }) => {
    await compareWithHand(`over the whole road, ${clients} at once`, clients, share, road.makeOrder);
  });
});

async function compareWithHand(
  what: string,
  clients: number,
  share: number,
  makeOrder: () => Promise<void>,
): Promise<void> {
  const sessions = await Promise.all(Array.from({ length: clients }, () => database.connect()));
  // In short turns, of which the middle one counts: other work on the machine would favour one of them.
  const rounds: { byHand: number; ours: number; ratio: number }[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const byHand = await perSecond(sessions.map((session) => () => writeByHand(session)));
    const ours = await perSecond(sessions.map(() => makeOrder));
    rounds.push({ byHand, ours, ratio: ours / byHand });
  }
  await Promise.all(sessions.map((session) => session.end()));
  rounds.sort((a, b) => a.ratio - b.ratio);
  const { byHand, ours, ratio } = rounds[Math.floor(ROUNDS / 2)] ?? { byHand: 0, ours: 0, ratio: 0 };
  expectAtLeast(`${ours} orders a second beside ${byHand} written by hand, ${what}`, ratio, share);
}

async function perSecond(clients: (() => Promise<void>)[]): Promise<number> {
  let done = 0;
  const end = performance.now() + SECONDS * 1000;
  await Promise.all(
    clients.map(async (write) => {
      while (performance.now() < end) {
        await write();
        done += 1;
      }
    }),
  );
  return Math.round(done / SECONDS);
}

/** As a server function does it: look up the request, read, check, write, remember the answer. */
async function writeOrder(store: ProjectStore): Promise<void> {
  const number = ++orders;
  const requestId = `crearPedidoSeguro:r${number}`;
  await store.commit(async (transaction) => {
    if (await transaction.get("solicitudes_servidor", requestId)) return;
    const ids = chosenProducts();
    const products = await transaction.getMany("productos", ids);
    for (const id of ids) {
      const stock = Number(products.get(id)?.stock_disponible);
      transaction.update("productos", id, { stock_disponible: stock - 1 });
    }
    transaction.create("pedidos", `P${number}`, order(number, ids));
    transaction.create("solicitudes_servidor", requestId, remembered(number));
  });
}

/** The same rows, as durably, in one transaction, without reading or checking anything. */
async function writeByHand(session: Client): Promise<void> {
  const number = ++orders;
  const ids = chosenProducts();
  const now = encodeValue(Timestamp.fromMillis(Date.now()));
  const products = ids.map((id) => ({
    id,
    data: { ...product(Number(id.slice(3)), number), ...versions(now) },
  }));
  const pedido = { ...order(number, ids), ...versions(now), syncV2Version: now };
  const documents = [
    ...products.map(({ id, data }) => ["productos", id, 0, JSON.stringify(data)]),
    ["pedidos", `H${number}`, 0, JSON.stringify(pedido)],
    ["solicitudes_servidor", `r${number}`, 0, JSON.stringify({ ...remembered(number), ...versions(now) })],
  ];
  const changes = products.map(({ id, data }) => {
    return { collection: "productos", documentId: id, operation: "updated", occurredAt: now, document: data };
  });
  const event = {
    entityId: `H${number}`,
    position: { sequence: -number },
    operation: "upsert",
    payload: pedido,
  };
  const events = [...changes, event].map((data, ordinal) => [
    -number,
    ordinal,
    Date.now(),
    "payload" in data ? "erp_sync_events_v2" : "erp_sync_events",
    `${number}-${ordinal}`,
    JSON.stringify(data),
  ]);
  await session.query("BEGIN");
  await session.query({
    name: "documents",
    text: `INSERT INTO production.documents VALUES ${tuples(documents.length, 4)}
      ON CONFLICT (collection, id) DO UPDATE SET data = excluded.data`,
    values: documents.flat(),
  });
  await session.query({
    name: "events",
    text: `INSERT INTO production.journal VALUES ${tuples(events.length, 6)}`,
    values: events.flat(),
  });
  await session.query("COMMIT");
}

function versions(now: Json) {
  return { createdAt: now, updatedAt: now };
}

function tuples(rows: number, columns: number): string {
  const row = (first: number) =>
    Array.from({ length: columns }, (_, column) => `$${first + column + 1}`).join(", ");
  return Array.from({ length: rows }, (_, index) => `(${row(index * columns)})`).join(", ");
}

/** In one order for all, so that transactions by hand don't block each other for good. */
function chosenProducts(): string[] {
  const start = Math.floor(Math.random() * (PRODUCTS - LINES));
  return Array.from({ length: LINES }, (_, line) => productId(start + line));
}

function productId(number: number): string {
  return `SKU${String(number).padStart(5, "0")}`;
}

function product(number: number, stock: number): Fields {
  return {
    sku: productId(number),
    nombre: `Arroz premium de la casa ${number}`,
    categoria: "Granos",
    marca: "La Esquina",
    presentacion: "Bolsa x 500 g",
    precio: 4200 + number,
    costo: 3100,
    iva: 19,
    stock_disponible: stock,
    validar_stock: false,
    activo: true,
    precios: { General: { precio_base: 4200 }, Mayorista: { precio_base: 3900 } },
    unidades: { unidad: 1, paquete: 12, bulto: 48 },
  };
}

function order(number: number, ids: string[]): Fields {
  return {
    facturaNum: `F-${number}`,
    clienteId: `C${number % 500}`,
    clienteNombre: "Autoservicio Niño de la 45",
    vendedorId: `V${number % 30}`,
    vendedorNombre: "Ana María Pérez",
    estado: "PENDIENTE",
    fecha: "2026-03-05",
    total: 420_000,
    direccion: "Calle 45 # 12-30, Barrio Centro",
    items: ids.map((sku, linea) => ({
      sku,
      linea,
      nombre: `Arroz premium de la casa ${sku}`,
      presentacion: "Bolsa x 500 g",
      cantidad: 10,
      precio: 4200,
      descuento: 0,
      iva: 19,
      subtotal: 42_000,
      bodega: "PRINCIPAL",
    })),
  };
}

function remembered(number: number): Fields {
  return {
    funcion: "crearPedidoSeguro",
    requestId: `r${number}`,
    actorId: "U1",
    respuesta: { pedidoId: `P${number}` },
  };
}
