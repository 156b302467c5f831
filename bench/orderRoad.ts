import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { Agent, request } from "node:http";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { build } from "vite";
import { type Answer, API_PREFIX } from "#domain/protocol";
import type { Database } from "../server/database/database";
import { openStore } from "../server/documents/store";
import { keepingPeopleInStep } from "../server/identity/alignedStore";
import { readSettings } from "../server/settings";
import { ensureFirstRecords } from "../server/start/firstRecords";
import { addPerson, type Person } from "../server/testing/testCompany";

/** The whole road of an order: over HTTP to a server of its own, with all its rules, and back. */
export interface OrderRoad {
  makeOrder: () => Promise<void>;
  /** Where the server answers, its process, and somebody who may see everything. */
  url: string;
  pid: number;
  /** How many bytes it has written into its log. */
  logged(): number;
  admin: Person;
  stop(): Promise<void>;
}

const CLIENTS = 500;
/** One alone gets a few orders made at a time. */
const SELLERS = 8;
const PRICE = 4200;

/** The server runs on the folder that `database` has opened. `skus` are products that it holds. */
export async function openOrderRoad(
  database: Database,
  dataDir: string,
  chooseSkus: () => string[],
): Promise<OrderRoad> {
  const { sellers, admin } = await prepareCompany(database);
  const outDir = join(import.meta.dirname, "../.cache/bench-server");
  await build({ configFile: "vite.server.config.ts", logLevel: "warn", build: { outDir } });
  const { url, process: server, logged } = await startServer(join(outDir, "main.js"), dataDir);
  const agent = new Agent({ keepAlive: true });
  let sent = 0;
  return {
    url,
    pid: server.pid ?? 0,
    logged,
    admin,
    async makeOrder() {
      sent += 1;
      const items = chooseSkus().map((sku) => ({ sku, precio: PRICE, unidades: 1, subtotal: PRICE }));
      const pedido = { clienteId: `C${sent % CLIENTS}`, items, total: PRICE * items.length };
      const payload = { pedido, opciones: { requestId: `${process.pid}-${sent}` } };
      const seller = sellers[sent % sellers.length];
      const answer = await post(agent, `${url}${API_PREFIX}/production/call`, seller?.token ?? "", {
        name: "crearPedidoSeguro",
        payload,
      });
      if ("error" in answer) throw new Error(answer.error.message);
    },
    async stop() {
      agent.destroy();
      server.kill("SIGTERM");
      await once(server, "exit");
    },
  };
}

async function prepareCompany(database: Database): Promise<{ sellers: Person[]; admin: Person }> {
  const documents = await openStore(database, "production");
  const { loginDomain } = readSettings({}).page;
  const store = keepingPeopleInStep(documents, loginDomain);
  await ensureFirstRecords(store);
  const sellers: Person[] = [];
  while (sellers.length < SELLERS) {
    sellers.push(await addPerson(store, loginDomain, { roleId: "vendedor", permissions: ["pedidos:crear"] }));
  }
  const admin = await addPerson(store, loginDomain, {
    roleId: "administrador",
    permissions: ["admin:full_access"],
  });
  await store.commit(async (tx) => {
    tx.set("configuracion", "maestroNumeraciones", {
      numeraciones: [{ id: "fv", prefijo: "FV", siguienteNum: 1, activa: true }],
    });
    tx.set("configuracion", "listasPrecios", { items: [{ id: "lista-1", nombre: "General", activa: true }] });
    for (let i = 0; i < CLIENTS; i++) {
      tx.set("clientes", `C${i}`, { codigo: `C${i}`, nombre: `Tienda ${i}`, lista_precios: "lista-1" });
    }
  });
  // Two copies of the server would take turns.
  await documents.close();
  return { sellers, admin };
}

async function startServer(
  program: string,
  dataDir: string,
): Promise<{ url: string; process: ChildProcess; logged: () => number }> {
  const server = spawn(process.execPath, [program], {
    env: { ...process.env, DATA_DIR: dataDir, PORT: "0", HOST: "127.0.0.1", DEMO: "false", PROXIES: "1" },
    stdio: ["ignore", "pipe", "pipe"],
  });
  let logged = 0;
  for (const output of [server.stdout, server.stderr]) {
    output.on("data", (part: Buffer) => {
      logged += part.length;
    });
  }
  server.stderr.pipe(process.stderr);
  for await (const line of createInterface(server.stdout)) {
    const [url] = /http:\/\/localhost:\d+/.exec(line) ?? [];
    if (!url) continue;
    server.stdout.resume();
    return { url, process: server, logged: () => logged };
  }
  throw new Error("The server did not start.");
}

function post(agent: Agent, url: string, token: string, body: object): Promise<Answer<unknown>> {
  return new Promise((resolve, reject) => {
    const headers = {
      "Content-Type": "application/json",
      Authorization: `Bearer ${token}`,
      // Each as from a device of its own: one alone may not ask so often.
      "X-Forwarded-For": `10.0.0.${Math.floor(Math.random() * 250)}`,
    };
    const sent = request(url, { method: "POST", agent, headers }, (response) => {
      const parts: Buffer[] = [];
      response.on("data", (part) => parts.push(part));
      response.on("end", () => resolve(JSON.parse(Buffer.concat(parts).toString())));
      response.on("error", reject);
    });
    sent.on("error", reject);
    sent.end(JSON.stringify(body));
  });
}
