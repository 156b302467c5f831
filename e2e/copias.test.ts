/*
 * Puts devices through cuts, wrong clocks, restarts, full databases and a restored backup while
 * records change on the server. A small page, built here and served by the test server, holds live
 * copies of three collections in `window.pagina.copias`. Changes by others go straight to the
 * store, those of a device through its page. Every scenario comes back to `esperarLoDelServidor`,
 * which waits until the copies equal the store. Each test begins with a new person and 300 fresh
 * records per collection; the servers and the browser are shared.
 */
import { join } from "node:path";
import type { Page } from "playwright-core";
import { build } from "vite";
import { afterEach, beforeEach, expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { type DocumentRecord, type Fields, Timestamp } from "#domain/documents";
import { runBackupCommand } from "../server/backup/command";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { forThisFile } from "../server/testing/forThisFile";
import type { Person } from "../server/testing/testCompany";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { type Dispositivo, prepararDispositivo, type Rarezas } from "./copias/dispositivo";

/** Whatever happens to a device, its copies end up as the server has them, record by record. */

let persona: Person;
const dispositivos: Dispositivo[] = [];

const folder = await forThisFile(() => makeFolder("copias"), removeFolder);
const root = join(import.meta.dirname, "copias");
// Built before the servers start, as they are given the folder to serve. The project's own Vite
// configuration is left out, and emptying has to be asked for because the folder lies outside
// `root`.
await build({ configFile: false, logLevel: "error", root, build: { outDir: folder, emptyOutDir: true } });
const environment = { WEB_DIR: folder };
const server = await forThisFile(() => startTestServer({ environment }));
/** Another copy of the same company's server. */
const otro = await forThisFile(() => startTestServer({ environment, databaseUrl: server.databaseUrl }));
const browser = await forThisFile(launchBrowser);

beforeEach(async () => {
  persona = await server.addPerson({ permissions: ["admin:full_access"] });
  await empezarDeCero();
});

afterEach(async () => {
  // `splice(0)` empties the list as it hands it over, so the next test doesn't close these devices
  // a second time.
  for (const dispositivo of dispositivos.splice(0)) await dispositivo.cerrar();
});

/**
 * Devices are made only through here, so that they are also closed when a test fails halfway.
 */
async function unDispositivo(rarezas: Rarezas = {}): Promise<Dispositivo> {
  const dispositivo = await prepararDispositivo(browser, server, persona, rarezas);
  dispositivos.push(dispositivo);
  return dispositivo;
}

/** The records of these tests hold no more than a number and a name. */
const CLIENTES: string = "clientes";
const COLECCIONES = [CLIENTES, "clientes_visitas", "rutas"];

async function empezarDeCero() {
  const { store } = server.host();
  for (const collection of COLECCIONES) {
    const present = await store.query({ collection });
    // Deleting and filling happen in one transaction, so nobody sees an empty collection.
    // Everything present goes, also ids above 299 left by an earlier test; ids 0 to 299 are then
    // written again and stay.
    await store.commit(async (tx) => {
      for (const { id } of present) tx.delete(collection, id);
      for (let n = 0; n < 300; n += 1) tx.set(collection, `${n}`, registro(collection, n, n));
    });
  }
}

function registro(collection: string, n: number, valor: number) {
  // Devices leave out the routes of past days.
  const ano = collection === "rutas" ? 2099 : 2026;
  // The value decides everything but the id: for `rutas`, 7 and 7 this gives "beta 7", 2099-01-08
  // and client c_2. The day stays between 1 and 28, which every month has. A new value can also
  // move a visit to another client, and so into or out of the copy that holds only those of c_1.
  const dia = `${ano}-01-${String(1 + (valor % 28)).padStart(2, "0")}`;
  return {
    nombre: `${["Ágata", "zoe", "Ñoño", "beta"][valor % 4]} ${n}`,
    valor,
    ...(collection === "clientes" ? {} : { fecha: dia, clienteCodigo: `c_${valor % 5}` }),
  };
}

/** Somebody else works: `cuantos` changes in a few transactions. */
async function otrosCambian(azar: (limite: number) => number, cuantos: number) {
  const { store } = server.host();
  for (let hechos = 0; hechos < cuantos; ) {
    // Between 1 and 20 changes at a time, but never more than are left: with 990 of 1000 done and
    // 16 drawn, it is 10.
    const juntos = Math.min(1 + azar(20), cuantos - hechos);
    await store.commit(async (tx) => {
      for (let i = 0; i < juntos; i += 1) {
        const collection = COLECCIONES[azar(COLECCIONES.length)] ?? CLIENTES;
        // Ids go up to 599 while a test begins with 0 to 299, so the changes create, alter and
        // delete, and some deletions find nothing. One draw in four is a deletion.
        const n = azar(600);
        if (azar(4) === 0) tx.delete(collection, `${n}`);
        else tx.set(collection, `${n}`, registro(collection, n, azar(1000)));
      }
    });
    hechos += juntos;
  }
}

const pausa = (milisegundos: number) => new Promise((resolve) => setTimeout(resolve, milisegundos));

/**
 * Order doesn't count, so both sides are sorted by id, as text: "10" comes before "9". The trip
 * through JSON drops undefined fields and turns times into plain objects, as happens to what comes
 * out of the page.
 */
const comparable = (records: { id: string }[]) =>
  JSON.parse(JSON.stringify([...records].sort((a, b) => (a.id < b.id ? -1 : 1))));

/**
 * The id comes last, so it wins over a field of the same name.
 */
const plano = ({ id, data }: DocumentRecord): Fields & { id: string } => ({ ...data, id });

/** Times of routes are ISO texts in their copy. */
const conTextos = (records: object[]) =>
  JSON.parse(
    JSON.stringify(records, (_key, value) =>
      typeof value?.seconds === "number"
        ? new Timestamp(value.seconds, value.nanoseconds).toDate().toISOString()
        : value,
    ),
  );

/**
 * The store is read once, before the waiting starts, and the page is then asked every 50 ms.
 * Nobody may change records meanwhile, or the copies would be measured against a state already
 * past.
 */
async function esperarLoDelServidor(page: Page, timeout = 20_000) {
  const { store } = server.host();
  const [clientes = [], visitas = [], rutas = []] = await Promise.all(
    COLECCIONES.map(async (collection) => (await store.query({ collection })).map(plano)),
  );
  // The names are those of the page's copies, and all five must be right at the same moment. Two
  // of them hold the same visits; `visitasDeUno` holds only those of c_1.
  const esperado = {
    clientes: comparable(clientes),
    visitas: comparable(visitas),
    visitasDeUno: comparable(visitas.filter((visita) => visita.clienteCodigo === "c_1")),
    historico: comparable(visitas),
    rutas: comparable(conTextos(rutas)),
  };
  await expect
    .poll(
      async () => {
        const copias = await page.evaluate(() => JSON.parse(JSON.stringify(window.pagina.copias)));
        // A copy that is still null stays null here, so one that hasn't loaded can't pass for an
        // empty one.
        return Object.fromEntries(
          Object.entries<{ id: string }[] | null>(copias).map(([copia, records]) => [
            copia,
            records && comparable(records),
          ]),
        );
      },
      { timeout, interval: 50 },
    )
    .toEqual(esperado);
}

test("two devices show each other's changes within a second", async () => {
  const [una, otra] = await Promise.all([unDispositivo(), unDispositivo()]);
  const [pageA, pageB] = await Promise.all([una.abrir(), otra.abrir()]);
  await Promise.all([esperarLoDelServidor(pageA), esperarLoDelServidor(pageB)]);
  // Higher than any value the records begin with, and raised for each change, so seeing it can
  // only mean that this very change has arrived.
  let valor = 5000;
  const cambiarYVer = async (from: Page, to: Page) => {
    valor += 1;
    await from.evaluate((nuevo) => window.pagina.guardarCliente("7", { valor: nuevo }), valor);
    // The clock starts once the save has returned, so what is measured is how long the change
    // takes to show. The device that wrote it has to show it too.
    const guardado = performance.now();
    const visto = (page: Page) =>
      page.waitForFunction(
        (nuevo) =>
          window.pagina.copias.clientes?.some((cliente) => "valor" in cliente && cliente.valor === nuevo),
        valor,
        { polling: 20 },
      );
    await Promise.all([visto(from), visto(to)]);
    return performance.now() - guardado;
  };
  for (const [from, to] of [
    [pageA, pageB],
    [pageB, pageA],
  ] as const) {
    // Up to four tries in each direction; the first under a second ends them, and the best one
    // counts.
    const tardanzas: number[] = [];
    // The machine may be busy with something else for one of them.
    while (tardanzas.length < 4 && !tardanzas.some((tardanza) => tardanza < 1000)) {
      tardanzas.push(await cambiarYVer(from, to));
    }
    expect(Math.min(...tardanzas)).toBeLessThan(1000);
  }
});

test.each([
  ["right", 0],
  ["ten minutes ahead", 600_000],
  ["ten minutes behind", -600_000],
])(
  "a device whose clock is %s comes back after a thousand changes by others",
  async (_reloj, adelantadoMs) => {
    // Only the device's clock is wrong, the server's isn't. A copy that asked for changes since
    // its own time would miss some when ahead.
    const { red, abrir } = await unDispositivo({ adelantadoMs });
    const page = await abrir();
    await esperarLoDelServidor(page);
    red.cortar();
    await otrosCambian(azarCon(41), 1000);
    red.reponer();
    await esperarLoDelServidor(page);
    // What it has stored serves the next start, from the moment up to which it is really complete.
    await pausa(400);
    // The page closes but the device stays, and with it what it has stored. The 20 changes made
    // meanwhile must be added to that at the next start.
    await page.close();
    await otrosCambian(azarCon(42), 20);
    await esperarLoDelServidor(await abrir());
  },
);

test("a device on a slow network that keeps breaking catches up with thousands of changes", async () => {
  const { red, abrir } = await unDispositivo();
  const page = await abrir();
  await esperarLoDelServidor(page);
  red.cortar();
  const { store } = server.host();
  // Ten rounds over the same 500 clients make 5000 changes, of which only the last round's values
  // may remain. Ids 300 to 499 are new to the device.
  for (let vez = 0; vez < 10; vez += 1) {
    await store.commit(async (tx) => {
      for (let n = 0; n < 500; n += 1) tx.set(CLIENTES, `${n}`, registro(CLIENTES, n, vez));
    });
  }
  // All of it takes several times as long as a connection lasts.
  red.frenar(12_000);
  red.reponer();
  // The connection breaks every four seconds, so the device has to get further with each one
  // instead of beginning again.
  const roturas = setInterval(() => {
    red.cortar();
    red.reponer();
  }, 4000);
  try {
    await esperarLoDelServidor(page, 90_000);
  } finally {
    // Stopped even when the wait fails, or the cuts would go on into the following tests.
    clearInterval(roturas);
  }
});

test("a second start reads no collection as a whole but the routes", async () => {
  const { abrir, context } = await unDispositivo();
  let enteras: string[] = [];
  // Listens on the whole context, so it also hears the pages opened later.
  context.on("request", (request) => {
    const collection = /historical_snapshots\/default\/(\w+)/.exec(request.url())?.[1];
    if (collection) enteras.push(collection);
  });
  // One complete start: open, wait until everything is right, give it time to store, close. The
  // list is emptied first, so it holds only what this start has read.
  const leidasEnteras = async () => {
    enteras = [];
    const page = await abrir();
    await esperarLoDelServidor(page);
    // It stores its copies soon, on a busy machine perhaps only at the next start.
    await pausa(400);
    await page.close();
    return enteras;
  };
  // With nothing stored yet, each of the three collections is read as a whole. Polling then
  // repeats entire starts until one reads only the routes.
  expect(await leidasEnteras()).toHaveLength(3);
  await expect.poll(leidasEnteras).toEqual(["rutas"]);
});

test("random histories of changes, cuts, restarts, reloads and tabs end with the server's data", async () => {
  // The same SEED draws the same steps again, which helps to repeat a history that failed.
  const azar = azarCon(Number(process.env.SEED));
  // Five minutes behind, right, or five minutes ahead: the draw of 0, 1 or 2 becomes −1, 0 or 1.
  const { red, abrir } = await unDispositivo({ adelantadoMs: (azar(3) - 1) * 300_000 });
  const pages = [await abrir()];
  for (let paso = 0; paso < 40; paso += 1) {
    const page = pages[azar(pages.length)];
    // Six of the eight draws have a case of their own; 6 and 7 are ordinary changes by others.
    // There are never more than three tabs and never none, as the last one isn't closed.
    switch (azar(8)) {
      case 0:
        red.cortar();
        await otrosCambian(azar, 1 + azar(30));
        red.reponer();
        break;
      case 1:
        await page?.reload();
        break;
      case 2:
        if (pages.length < 3) pages.push(await abrir());
        break;
      case 3:
        if (pages.length > 1) await pages.splice(azar(pages.length), 1)[0]?.close();
        break;
      case 4:
        await page?.evaluate(([id, valor]) => window.pagina.guardarCliente(id, { valor }), [
          `${azar(600)}`,
          azar(1000),
        ] as const);
        break;
      case 5:
        // Both servers work on one database, so the device must be able to go on at either from
        // where it stopped at the other.
        red.llevarA((azar(2) === 0 ? server : otro).url);
        break;
      default:
        await otrosCambian(azar, 1 + azar(10));
    }
    // Pauses of uneven length, after about one step in four, let the next step strike at different
    // moments of the device's work.
    if (azar(4) === 0) await pausa(azar(600));
  }
  for (const page of pages) await esperarLoDelServidor(page);
});

test.each(["ninguna", "llena"] as const)(
  "a device whose database is %s shows the server's data all the same",
  async (baseDeDatos) => {
    // Without a database that takes anything in, the copies live in the page alone: after the
    // reload they have to come from the server again.
    const { red, abrir } = await unDispositivo({ baseDeDatos });
    const page = await abrir();
    await esperarLoDelServidor(page);
    const azar = azarCon(45);
    for (let vez = 0; vez < 10; vez += 1) await otrosCambian(azar, 5);
    red.cortar();
    await otrosCambian(azar, 20);
    red.reponer();
    await esperarLoDelServidor(page);
    await page.reload();
    await esperarLoDelServidor(page);
  },
);

test("a page that closes right after a change finds it again, however late it opens", async () => {
  const { abrir } = await unDispositivo();
  const page = await abrir();
  await esperarLoDelServidor(page);
  const azar = azarCon(7);
  // Short pauses of less than 60 ms and then the end: the page may close while changes are still
  // arriving or being stored. At the next start it must not take for stored what it had only
  // shown.
  for (let vez = 0; vez < 3; vez += 1) {
    await otrosCambian(azar, 30);
    await pausa(azar(60));
  }
  await page.close();
  // Longer than a copy asks back for safety: now only what it has stored as confirmed counts.
  await pausa(6000);
  await esperarLoDelServidor(await abrir());
});

test("after a backup was restored, devices show what it holds, and nothing newer", async () => {
  const { pool } = server.database;
  // This table plays the backup. It is filled before the changes below, so neither those nor the
  // client "nuevo" are in it.
  await pool.query("DROP TABLE IF EXISTS saved; CREATE TABLE saved AS SELECT * FROM production.documents");
  const [abierto, cerrado] = await Promise.all([unDispositivo(), unDispositivo()]);
  const [page, otra] = await Promise.all([abierto.abrir(), cerrado.abrir()]);
  await otrosCambian(azarCon(46), 50);
  await server.host().store.commit(async (tx) => tx.set(CLIENTES, "nuevo", registro(CLIENTES, 1, 1)));
  await Promise.all([esperarLoDelServidor(page), esperarLoDelServidor(otra)]);
  // One device stays open through the restoration, and the other is closed with the newer records
  // in its store. Both have to let go of them.
  await otra.close();
  // Longer than a copy asks back for safety.
  await pausa(6000);

  // A restored database knows of no change that came after the backup either.
  await pool.query("DELETE FROM production.journal");
  // Only the three collections of these tests are put back, so the person who is logged in and
  // everything else stay as they are.
  await pool.query("DELETE FROM production.documents WHERE collection = ANY($1)", [COLECCIONES]);
  await pool.query("INSERT INTO production.documents SELECT * FROM saved WHERE collection = ANY($1)", [
    COLECCIONES,
  ]);
  // Hands the command the host that is already running, the same one the devices are connected to.
  const open = async () => new Map([["production", server.host()] as const]);
  // The rows were exchanged by plain SQL, past the store. The command comes after that and before
  // the devices are compared.
  await runBackupCommand({ database: server.database, place: "DATABASE_URL", open }, ["restaurado"]);

  await esperarLoDelServidor(page);
  // This device starts with copies newer than the server, so asking for later changes alone
  // wouldn't rid it of "nuevo".
  await esperarLoDelServidor(await cerrado.abrir());
});
