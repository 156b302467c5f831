/*
 * Puts thirty people to work on one server and measures how much longer they wait while a separate
 * process loads it in one particular way. The setup fills the database through a store of its own,
 * closes that store, and only then starts the server and opens one live connection for each
 * person. Every kind of load is compared with a quiet period measured just before it. All tests
 * share the same server, so the last one sees the memory and the log that all loads together have
 * caused.
 */
import { spawn } from "node:child_process";
import { randomBytes } from "node:crypto";
import { on, once } from "node:events";
import { readFileSync } from "node:fs";
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import WebSocket from "ws";
import { API_PREFIX, type Operation } from "#domain/protocol";
import { type Database, openDatabase } from "../server/database/database";
import { openStore } from "../server/documents/store";
import { openUploads, pictureAddress } from "../server/files/uploads";
import { createUser } from "../server/identity/accounts";
import { keepingPeopleInStep } from "../server/identity/alignedStore";
import { clearAttempts } from "../server/identity/attempts";
import { hashPassword } from "../server/identity/passwords";
import { readCaller } from "../server/identity/readCaller";
import { readSettings } from "../server/settings";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { addPerson, type Person } from "../server/testing/testCompany";
import { expectAtMost } from "./limits";
import { type OrderRoad, openOrderRoad } from "./orderRoad";

/** Thirty people work, and one computer asks for as much as it can: how much longer do they wait? */

const PEOPLE = 30;
const ORDERS = 3000;
const PRODUCTS = 100;
const PAUSE_MS = 300;
const LONGER_MS = 1000;

let dataDir: string;
let database: Database;
let road: OrderRoad;
let people: Person[];
/** The seller whose computer asks for so much. */
let other: Person;
let pages: WebSocket[];
let device: string;
/** Where a photo of 200 kB can be seen, and one of 9 MB. */
let photos: { small: string; large: string };

beforeAll(async () => {
  dataDir = await makeFolder("bench");
  // The server gets a tiny page and a script of 500 kB to deliver, so the bench needs no finished
  // build of the application.
  vi.stubEnv("WEB_DIR", join(dataDir, "build"));
  await mkdir(join(dataDir, "build/assets"), { recursive: true });
  await writeFile(join(dataDir, "build/index.html"), "<!doctype html><title>Talvo</title>");
  await writeFile(join(dataDir, "build/assets/app-1234abcd.js"), `"${"x".repeat(500_000)}"`);
  database = await openDatabase({ dataDir });
  // The first person hired is kept apart: the load uses that token, and the thirty whose waits are
  // measured never do.
  [other, ...people] = await hire();
  road = await openOrderRoad(database, dataDir, () => ["SKU1", "SKU2", "SKU3"]);
  pages = await Promise.all(people.map(openPage));
  // The device that this first sign-in returns is sent along by every later one in WORK.
  ({ device } = await ask("signIn", null, CREDENTIALS));
  // The first ones are slower than all that follow.
  await longestWaits(() => wait(3000));
}, 300_000);
afterAll(async () => {
  vi.unstubAllEnvs();
  // The setup may have failed before there were pages. Terminating drops a connection at once,
  // without waiting for the other side to agree.
  for (const page of pages ?? []) page.terminate();
  await road?.stop();
  await database?.stop();
  await removeFolder(dataDir);
});

const CREDENTIALS = { email: "nora@usuarios.talvo.local", password: "arroz con coco" };
/** Everybody works in one shop, and the computer that asks for so much may stand there, too. */
const SHOP = "198.51.100.7";

async function hire(): Promise<[Person, ...Person[]]> {
  const documents = await openStore(database, "production");
  const { loginDomain } = readSettings({}).page;
  const store = keepingPeopleInStep(documents, loginDomain);
  const hireOne = () => addPerson(store, loginDomain, { roleId: "vendedor", permissions: ["pedidos:crear"] });
  const first = await hireOne();
  const hired: Person[] = [];
  while (hired.length < PEOPLE) hired.push(await hireOne());
  const passwordHash = await hashPassword(CREDENTIALS.password);
  // Users, attempts and products are written in one transaction: either all of them are there or
  // none.
  await store.commit(async (tx) => {
    await createUser(tx, loginDomain, { username: "nora", roleId: "vendedor", passwordHash });
    // This second account is switched off from the start, yet 300 devices, device-0 to device-299,
    // are entered for its address. They are named in the same way each time, so a load program can
    // know them without being told.
    const profile = { activo: false };
    await createUser(tx, loginDomain, { username: "ido", roleId: "vendedor", passwordHash, profile });
    for (let number = 0; number < 300; number += 1) {
      const email = CREDENTIALS.email.replace("nora", "ido");
      await clearAttempts(tx, { email, address: SHOP, device: `device-${number}` });
    }
    for (let number = 0; number < PRODUCTS; number += 1) {
      const precios = { General: { precio_base: 4200 } };
      tx.set("productos", `SKU${number}`, {
        sku: `SKU${number}`,
        nombre: "Arroz",
        activo: true,
        validar_stock: false,
        precios,
      });
    }
  });
  const items = Array.from({ length: 10 }, (_, linea) => ({
    sku: `SKU${linea}`,
    nombre: "Arroz premium de la casa",
    precio: 4200,
    unidades: 1,
    subtotal: 4200,
  }));
  // Six commits of 500 orders each, beginning at 0, 500 and so on up to 2500. ORDERS has to stay a
  // multiple of 500: with 3200 the last commit would run on to number 3499.
  for (let first = 0; first < ORDERS; first += 500) {
    await store.commit(async (tx) => {
      for (let number = first; number < first + 500; number += 1) {
        tx.set("pedidos", `A${number}`, { estado: "ENTREGADO", total: 5000 + number, items });
      }
    });
  }
  const uploads = await openUploads(database, "production");
  const { actor } = await readCaller(store, { uid: first.uid }, loginDomain);
  if (!actor) throw new Error("Nobody.");
  const upload = async (size: number) => {
    const path = `visitas_images/C1/${size}.png`;
    const bytes = randomBytes(size);
    // Only the first eight bytes are replaced, by the signature of a PNG file. The rest stays
    // random, so the size is exact and compression can't make the picture smaller on its way.
    bytes.write("89504e470d0a1a0a", "hex");
    return pictureAddress("production", path, await uploads.store(actor, path, bytes, "no-store"));
  };
  // Both pictures are uploaded in the name of the first person, the one who is later the loading
  // seller.
  photos = { small: await upload(200_000), large: await upload(9_000_000) };
  await documents.close();
  return [first, ...hired];
}

/**
 * Without a token no Authorization header is sent, since spreading null adds nothing. An answer
 * that carries an error fails the expectation, so a quick refusal is never counted as a short
 * wait.
 */
async function ask(operation: Operation, token: string | null, body: object) {
  const headers = {
    "Content-Type": "application/json",
    "X-Forwarded-For": SHOP,
    ...(token && { Authorization: `Bearer ${token}` }),
  };
  const path = `${road.url}${API_PREFIX}/production/${operation}`;
  const response = await fetch(path, { method: "POST", headers, body: JSON.stringify(body) });
  const answer = JSON.parse(await response.text());
  expect(answer.error).toBeUndefined();
  return answer.result;
}

async function openPage({ token }: Person): Promise<WebSocket> {
  const page = new WebSocket(`${road.url.replace("http", "ws")}${API_PREFIX}/production/live`);
  await once(page, "open");
  // Nobody waits for a reply to the token here; the connection is handed over as soon as the
  // message is sent.
  page.send(JSON.stringify({ type: "identify", token }));
  return page;
}

/**
 * One counter for all people, so a listener number is never used twice in a run. It also makes the
 * queries differ: listeners 1 and 501 both ask for client C1, but with limits of 1001 and 1501.
 */
let asked = 0;

/** What people do all day: open the application, read, follow something new, sell, sign in. */
const WORK: Record<string, (person: number) => Promise<unknown>> = {
  async "opens a page"() {
    for (const path of ["/", "/assets/app-1234abcd.js"]) {
      const response = await fetch(`${road.url}${path}`);
      expect(response.status).toBe(200);
      await response.arrayBuffer();
    }
  },
  "reads clients": (person) =>
    ask("query", people[person]?.token ?? null, { collection: "clientes", limit: 100 }),
  async "follows clients"(person) {
    const page = pages[person];
    // A person whose connection was dropped must fail the bench; leaving the round out would make
    // the server look quicker.
    if (page?.readyState !== WebSocket.OPEN) throw new Error("His page was disconnected.");
    asked += 1;
    const listener = asked;
    const filters = [{ field: "codigo", operator: "==", value: `C${listener % 500}` }];
    // Another limit each time: nobody else follows the same.
    const query = { collection: "clientes", filters, limit: 1000 + listener };
    page.send(JSON.stringify({ type: "listen", listener, query }));
    // Listening begins in the same turn as the sending, so the answer can't arrive unnoticed.
    // Messages for other listeners are passed over until the one with this number comes.
    for await (const [message] of on(page, "message", { close: ["close"] })) {
      const answer = JSON.parse(String(message));
      if (answer.listener === listener) {
        expect(answer.type).toBe("snapshot");
        break;
      }
    }
    page.send(JSON.stringify({ type: "unlisten", listener }));
  },
  "takes an order": () => road.makeOrder(),
  async "looks at a picture"() {
    const response = await fetch(road.url + photos.small, { headers: { "X-Forwarded-For": SHOP } });
    // Reading the whole body makes the download part of the measured wait.
    expect((await response.arrayBuffer()).byteLength).toBe(200_000);
  },
  "signs in": () => ask("signIn", null, { ...CREDENTIALS, device }),
};

/** The longest that anybody waited for each thing while something else was done. */
async function longestWaits(during: () => Promise<unknown>): Promise<ReadonlyMap<string, number>> {
  // Everybody goes on working until the given task settles, and a failed task ends the work as
  // well. Whoever is in the middle of something then still finishes it, so a wait that outlasts
  // the load is measured in full.
  let busy = true;
  const longest = new Map<string, number>();
  const done = during().finally(() => {
    busy = false;
  });
  const works = Object.entries(WORK);
  const working = people.map(async (_person, number) => {
    for (let round = number; busy; round += 1) {
      // Signing in is slow on purpose, and rare.
      const [what, work] = works[number === 0 ? 5 : round % 5] ?? [];
      if (!what || !work) continue;
      const began = performance.now();
      await work(number);
      longest.set(what, Math.max(longest.get(what) ?? 0, performance.now() - began));
      await wait(PAUSE_MS);
    }
  });
  await Promise.all([done, ...working]);
  console.log([...longest].map(([what, ms]) => `${what} ${ms.toFixed(0)} ms`).join(", "));
  return longest;
}

/**
 * VmHWM is the most physical memory that the process has ever held, given by Linux in kB, so it
 * never falls between tests. If the line is missing the result is NaN, which fails the comparison
 * with any limit.
 */
const memory = () =>
  Number(/VmHWM:\s+(\d+)/.exec(readFileSync(`/proc/${road.pid}/status`, "utf8"))?.[1]) / 1024;

describe("nobody waits much longer while one computer sends", () => {
  test.each([
    "live queries of strangers",
    "live queries of a seller",
    "wrong passwords",
    "connections with invented tokens",
    "requests and pictures that strangers begin to send",
    "requests and pictures that a seller begins to send",
    "answers that a seller doesn't take",
    "pictures that nobody takes",
    "known devices of somebody who was switched off",
    "short requests with invented tokens",
    "short requests of a seller",
    "the largest requests of a seller",
  ])("%s", async (kind) => {
    // Measured anew for each kind, so that what earlier loads left behind counts as part of the
    // quiet times and isn't blamed on this one.
    const quiet = await longestWaits(() => wait(8000));
    const program = join(import.meta.dirname, "load.mjs");
    const longest = await longestWaits(async () => {
      // The title of the test is also the first argument of the load program, so both sides have
      // to use the same words.
      const load = spawn(process.execPath, [program, kind, road.url, other.token, photos.large], {
        stdio: "inherit",
      });
      await once(load, "exit");
      // People work on for another second after the load has ended, which catches what the server
      // still has to clear up.
      await wait(1000);
    });
    // Each activity is compared with itself: 40 ms in quiet times and 900 ms under load make 860,
    // and the worst activity decides. One without a quiet figure counts with its whole wait.
    const longer = Math.max(...[...longest].map(([what, ms]) => ms - (quiet.get(what) ?? 0)));
    console.log(`the server has taken ${memory().toFixed(0)} MB so far`);
    expectAtMost(`${kind}: waited longer than in quiet times`, longer, LONGER_MS, " ms");
  });

  test("and the server stays small, and its log short", () => {
    expectAtMost("the most memory it has taken", memory(), 1000, " MB");
    expectAtMost("written into the log", road.logged() / 1e6, 1, " MB");
  });
});
