import { randomUUID } from "node:crypto";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, test } from "vitest";
import type { Json } from "#domain/documents";
import { cajaVacia } from "#domain/punto-venta/caja";
import { type Database, openDatabase } from "../server/database/database";
import { openStore, type ProjectStore } from "../server/documents/store";
import type { DocumentStore } from "../server/documents/transaction";
import { callFunction } from "../server/functions/dispatcher";
import { serverFunctions } from "../server/functions/index";
import { keepingSignInEntries } from "../server/identity/alignedStore";
import { type Caller, readCaller } from "../server/identity/readCaller";
import { readSettings } from "../server/settings";
import { ensureFirstRecords } from "../server/start/firstRecords";
import { addPerson, type NewPerson } from "../server/testing/testCompany";
import { expectAtLeast } from "./limits";

const TILLS = 32;
const PRODUCTS = 2_000;
const CLIENTS = 500;
const LINES = 10;
const PRICE = 4_200;
const ROUNDS = 7;
const SECONDS = 1;

const settings = readSettings({});
const { loginDomain } = settings.page;

let dataDir: string;
let database: Database;
let documents: ProjectStore;
let store: DocumentStore;
let seller: Caller;
let tills: { cajaId: string; cashier: Caller }[];

beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), "talvo-bench-"));
  database = await openDatabase({ dataDir });
  documents = await openStore(database, "production");
  store = keepingSignInEntries(documents, loginDomain);
  await ensureFirstRecords(store);
  await store.commit(async (tx) => {
    const numeraciones = ["FV", "POS"].map((prefijo) => ({
      id: prefijo,
      prefijo,
      siguienteNum: 1,
      activa: true,
    }));
    tx.set("configuracion", "maestroNumeraciones", { numeraciones });
    tx.set("configuracion", "listasPrecios", { items: [{ id: "lista-1", nombre: "General", activa: true }] });
    for (let i = 0; i < PRODUCTS; i += 1) {
      tx.set("productos", skuOf(i), {
        ...{ sku: skuOf(i), nombre: `Arroz premium ${i}`, categoria: "Granos", activo: true, costo: 3_100 },
        ...{ precios: { General: { precio_base: PRICE } }, stock_disponible: 1_000_000 },
      });
    }
    for (let i = 0; i < CLIENTS; i += 1) {
      tx.set("clientes", `C${i}`, { codigo: `C${i}`, nombre: `Tienda ${i}`, lista_precios: "lista-1" });
    }
  });
  const office = await addCaller({ roleId: "administrador", permissions: ["admin:full_access"] });
  seller = await addCaller({ roleId: "vendedor", permissions: ["pedidos:crear"] });
  tills = [];
  for (let i = 0; i < TILLS; i += 1) tills.push(await openTill(office, i));
});
afterAll(async () => {
  await documents.close();
  await database.stop();
  await rm(dataDir, { recursive: true, force: true });
});

test("32 tills sell at least half as fast as orders are made, ten lines each", async () => {
  // In short turns, of which the middle one counts: other work on the machine would favour one of them.
  const rounds: { orders: number; sales: number; ratio: number }[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const orders = await perSecond(tills.map(() => makeOrder));
    const sales = await perSecond(tills.map((till) => () => sell(till)));
    rounds.push({ orders, sales, ratio: sales / orders });
  }
  rounds.sort((a, b) => a.ratio - b.ratio);
  const { orders, sales, ratio } = rounds[Math.floor(ROUNDS / 2)] ?? { orders: 0, sales: 0, ratio: 0 };
  expectAtLeast(`${sales} sales a second at ${TILLS} tills beside ${orders} orders`, ratio, 0.5);
});

async function addCaller(person: NewPerson): Promise<Caller> {
  const { uid } = await addPerson(store, loginDomain, person);
  return readCaller(store, { uid }, loginDomain);
}

function ask(caller: Caller, name: string, payload: Json): Promise<Json> {
  return callFunction({ store, settings, functions: serverFunctions }, caller, name, payload);
}

/** Each with its own drawer and cashier, open for the day, and goals that every sale advances. */
async function openTill(office: Caller, number: number): Promise<(typeof tills)[number]> {
  const cuentaEfectivo = `11${1_000 + number}`;
  await store.commit(async (tx) =>
    tx.set("tesoreria_cuentas", cuentaEfectivo, { nombre: `Cajón ${number}`, tipo: "CAJA", activa: true }),
  );
  const meta = { activo: true, metrica: "IMPORTE", meta: 1_000_000 };
  const { configuracion } = cajaVacia;
  const answer = await ask(office, "operarPuntoVenta", {
    ...{ accion: "CONFIGURAR", requestId: randomUUID(), cajaId: "" },
    ...{ ...cajaVacia, nombre: `Caja ${number}`, cuentaEfectivo },
    configuracion: {
      ...configuracion,
      facturacion: { numeracionId: "POS" },
      metas: { ...configuracion.metas, DIARIO: meta, MENSUAL: meta },
    },
  });
  const cajaId = typeof answer === "object" && answer && "cajaId" in answer ? String(answer.cajaId) : "";
  const cashier = await addCaller({
    ...{ roleId: "cajero", permissions: ["pos:ver", "pos:abrir", "pos:vender", "pos:efectivo"] },
    rol: { tipo: "POS", posVersion: 2 },
  });
  const apertura = { accion: "ABRIR", requestId: randomUUID(), cajaId, base: 0, aceptarRelevo: false };
  await ask(cashier, "operarPuntoVenta", apertura);
  return { cajaId, cashier };
}

let sent = 0;

async function makeOrder(): Promise<void> {
  const pedido = { clienteId: nextClient(), items: chosenLines(), total: PRICE * LINES };
  await ask(seller, "crearPedidoSeguro", { pedido, opciones: { requestId: randomUUID() } });
}

async function sell({ cajaId, cashier }: (typeof tills)[number]): Promise<void> {
  const total = PRICE * LINES;
  await ask(cashier, "operarPuntoVenta", {
    ...{ accion: "VENDER", requestId: randomUUID(), cajaId, clienteId: nextClient(), items: chosenLines() },
    pago: { efectivo: total, transferencia: 0, tarjeta: 0, entregado: total, referencia: "" },
  });
}

function nextClient(): string {
  sent += 1;
  return `C${sent % CLIENTS}`;
}

function chosenLines(): Json[] {
  const start = Math.floor(Math.random() * (PRODUCTS - LINES));
  return Array.from({ length: LINES }, (_, line) => ({
    ...{ sku: skuOf(start + line), precio: PRICE, unidades: 1, subtotal: PRICE },
  }));
}

function skuOf(number: number): string {
  return `SKU${String(number).padStart(5, "0")}`;
}

async function perSecond(clients: (() => Promise<void>)[]): Promise<number> {
  let done = 0;
  const end = performance.now() + SECONDS * 1000;
  await Promise.all(
    clients.map(async (work) => {
      while (performance.now() < end) {
        await work();
        done += 1;
      }
    }),
  );
  return Math.round(done / SECONDS);
}
