/*
 * Sets up a company with products, clients and a seller in a temporary folder, and measures how
 * fast groups of people get work done. openCompany returns the object through which benches call
 * server functions by name; its makeOrder builds each order from nextClient and chosenLines.
 * compareRates runs two groups in turn through perSecond. Whoever opens a company has to call stop
 * at the end.
 */
import { randomUUID } from "node:crypto";
import type { Json } from "#domain/documents";
import { type Database, openDatabase } from "../server/database/database";
import { openStore } from "../server/documents/store";
import type { DocumentStore } from "../server/documents/transaction";
import { callFunction } from "../server/functions/dispatcher";
import { serverFunctions } from "../server/functions/index";
import { keepingPeopleInStep } from "../server/identity/alignedStore";
import { type Caller, readCaller } from "../server/identity/readCaller";
import { readSettings } from "../server/settings";
import { ensureFirstRecords } from "../server/start/firstRecords";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { addPerson, type NewPerson } from "../server/testing/testCompany";

const PRODUCTS = 2_000;
const CLIENTS = 500;
export const LINES = 10;
export const PRICE = 4_200;

/** A company on a database of its own, whose functions are called without a network in between. */
export interface Company {
  database: Database;
  store: DocumentStore;
  ask(caller: Caller, name: string, payload: Json): Promise<Json>;
  addCaller(person: NewPerson): Promise<Caller>;
  /** An order of ten lines for the next client. */
  makeOrder(): Promise<void>;
  nextClient(): string;
  chosenLines(): Json[];
  stop(): Promise<void>;
}

export async function openCompany(): Promise<Company> {
  const settings = readSettings({});
  const { loginDomain } = settings.page;
  const dataDir = await makeFolder("bench");
  const database = await openDatabase({ dataDir });
  const documents = await openStore(database, "production");
  const store = keepingPeopleInStep(documents, loginDomain);
  await ensureFirstRecords(store);
  await store.commit(async (tx) => {
    const numeraciones = ["FV", "POS"].map((prefijo) => ({
      id: prefijo,
      prefijo,
      siguienteNum: 1,
      activa: true,
    }));
    tx.set("configuracion", "maestroNumeraciones", { numeraciones });
    // The list ties the records below together: each client names lista-1, and its name, General,
    // is the key under which each product keeps its price.
    tx.set("configuracion", "listasPrecios", { items: [{ id: "lista-1", nombre: "General", activa: true }] });
    for (let i = 0; i < PRODUCTS; i += 1) {
      tx.set("productos", skuOf(i), {
        sku: skuOf(i),
        nombre: `Arroz premium ${i}`,
        categoria: "Granos",
        activo: true,
        costo: 3_100,
        precios: { General: { precio_base: PRICE } },
        stock_disponible: 1_000_000,
      });
    }
    for (let i = 0; i < CLIENTS; i += 1) {
      tx.set("clientes", `C${i}`, { codigo: `C${i}`, nombre: `Tienda ${i}`, lista_precios: "lista-1" });
    }
  });

  let sent = 0;
  const company: Company = {
    database,
    store,
    ask: (caller, name, payload) =>
      callFunction({ store, settings, functions: serverFunctions }, caller, name, payload),
    async addCaller(person) {
      const { uid } = await addPerson(store, loginDomain, person);
      return readCaller(store, { uid }, loginDomain);
    },
    // seller is assigned only after this object exists, because addCaller is needed to create him.
    // Nothing may call makeOrder before that.
    async makeOrder() {
      const pedido = { clienteId: company.nextClient(), items: company.chosenLines(), total: PRICE * LINES };
      await company.ask(seller, "crearPedidoSeguro", { pedido, opciones: { requestId: randomUUID() } });
    },
    nextClient() {
      // One counter for everybody who asks for a client, raised before use: C1 comes first, C0 at
      // the 500th call, and then C1 again.
      sent += 1;
      return `C${sent % CLIENTS}`;
    },
    chosenLines() {
      // The start is at most 1,989, so ten consecutive numbers stay below 2,000 and no product
      // stands twice in an order.
      const start = Math.floor(Math.random() * (PRODUCTS - LINES));
      return Array.from({ length: LINES }, (_, line) => ({
        sku: skuOf(start + line),
        precio: PRICE,
        unidades: 1,
        subtotal: PRICE,
      }));
    },
    async stop() {
      // The store works on the database and the database in the folder, so they go in that order.
      await documents.close();
      await database.stop();
      await removeFolder(dataDir);
    },
  };
  const seller = await company.addCaller({ roleId: "vendedor", permissions: ["pedidos:crear"] });
  return company;
}

function skuOf(number: number): string {
  return `SKU${String(number).padStart(5, "0")}`;
}

/** How often a second so many people get something done, each beginning anew when he has finished. */
export async function perSecond(people: readonly (() => Promise<void>)[], seconds = 1): Promise<number> {
  let done = 0;
  const end = performance.now() + seconds * 1000;
  await Promise.all(
    people.map(async (work) => {
      // The clock is looked at only before new work begins. What began in time is finished and
      // counted even if it ends late, and the count is still divided by the seconds asked for.
      while (performance.now() < end) {
        await work();
        done += 1;
      }
    }),
  );
  return Math.round(done / seconds);
}

const ROUNDS = 7;

/** One rate beside another. In short turns, of which the middle one counts: other work on the machine would favour one of them. */
export async function compareRates(
  measured: readonly (() => Promise<void>)[],
  beside: readonly (() => Promise<void>)[],
): Promise<{ measured: number; beside: number; ratio: number }> {
  const rounds = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // The awaits run one after the other, so the two groups don't load the machine together. At a
    // second each, seven rounds take at least 14 seconds.
    const rates = { beside: await perSecond(beside), measured: await perSecond(measured) };
    rounds.push({ ...rates, ratio: rates.measured / rates.beside });
  }
  rounds.sort((a, b) => a.ratio - b.ratio);
  // The fourth of seven by ratio. Both rates come from that same round, so they agree with the
  // ratio returned beside them.
  return rounds[Math.floor(ROUNDS / 2)] ?? { measured: 0, beside: 0, ratio: 0 };
}
