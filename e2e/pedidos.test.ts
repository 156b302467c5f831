/*
 * Compares the orders a browser page holds with those in the server's store. otrosCambian writes
 * straight into the store, the page built from the `pedidos` folder takes the changes in through
 * the orders feed, and esperarLoDelServidor polls that page until both sides are equal. Build,
 * server, browser and person are made once and shared, so orders left by one test are still there
 * in the next.
 */
import { join } from "node:path";
import type { Page } from "playwright-core";
import { build } from "vite";
import { afterEach, expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { Fields } from "#domain/documents";
import { traeVenta } from "#domain/kpi/lectura/estados";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { type Dispositivo, prepararDispositivo } from "./copias/dispositivo";

/** The device's orders end up as the server has them, order by order, whatever happens on the way. */

const dispositivos: Dispositivo[] = [];

const folder = await forThisFile(() => makeFolder("pedidos"), removeFolder);
const root = join(import.meta.dirname, "pedidos");
// The server gets this same folder as WEB_DIR, so the page has to be built into it before a device
// opens it.
await build({ configFile: false, logLevel: "error", root, build: { outDir: folder, emptyOutDir: true } });
const server = await forThisFile(() => startTestServer({ environment: { WEB_DIR: folder } }));
const browser = await forThisFile(launchBrowser);
const persona = await server.addPerson({ permissions: ["admin:full_access"], roleId: "administrador" });

afterEach(async () => {
  // splice(0) empties the list while handing over its content, so the next test doesn't close the
  // same devices again.
  for (const dispositivo of dispositivos.splice(0)) await dispositivo.cerrar();
});

async function abrir(): Promise<{ dispositivo: Dispositivo; page: Page }> {
  const dispositivo = await prepararDispositivo(browser, server, persona);
  // Listed before its page opens, so that afterEach closes it even when entrar fails.
  dispositivos.push(dispositivo);
  return { dispositivo, page: await entrar(dispositivo) };
}

async function entrar({ context, red }: Dispositivo): Promise<Page> {
  const page = await context.newPage();
  // The page takes its person out of `usuario`. It is opened at the origin of the device's own
  // red, the one the tests cut and restore.
  await page.goto(`${red.origin}/?usuario=${persona.userId}`);
  return page;
}

function pedido(azar: (limite: number) => number): Fields {
  return {
    clienteId: `c-${azar(20)}`,
    clienteNombre: "Tienda Ñandú",
    fecha: `2026-0${1 + azar(3)}-1${azar(10)}`,
    estado: azar(5) === 0 ? "ANULADO" : "FACTURADO",
    comentario: "",
    total: azar(100_000),
    items: Array.from({ length: azar(13) }, (_, linea) => ({ sku: `S${azar(50)}`, unidades: linea })),
  };
}

/**
 * Commits in lots of 20: 450 changes make 23 commits, the last with 10. With nuevos the ids run
 * P0, P1 and so on. Otherwise they are drawn at random, and a draw of 0 out of 5 deletes the order
 * instead of writing it.
 */
async function otrosCambian(
  azar: (limite: number) => number,
  cuantos: number,
  nuevos = false,
): Promise<void> {
  const { store } = server.host();
  for (let hechos = 0; hechos < cuantos; hechos += 20) {
    await store.commit(async (tx) => {
      for (let i = hechos; i < Math.min(hechos + 20, cuantos); i += 1) {
        const id = nuevos ? `P${i}` : `P${azar(800)}`;
        if (!nuevos && azar(5) === 0) tx.delete("pedidos", id);
        else tx.set("pedidos", id, pedido(azar));
      }
    });
  }
}

const porId = (a: { id: string }, b: { id: string }) => (a.id < b.id ? -1 : 1);

/**
 * The store is read once, before the polling starts, so changes must be committed before this is
 * called.
 */
async function esperarLoDelServidor(page: Page): Promise<void> {
  const documentos = await server.host().store.query({ collection: "pedidos" });
  const esperado = documentos
    // A device tells of each order whether it sells something.
    .map(({ id, data }) => ({ ...data, id, conVenta: traeVenta(data) }))
    .sort(porId);
  const leer = () => page.evaluate(async () => JSON.parse(JSON.stringify(await window.pedidos?.leer())));
  // While the page answers null, `?.` leaves undefined, which doesn't match, and the poll asks
  // again for up to 20 seconds. Both sides are sorted by id because the page reads its orders by
  // date.
  await expect
    .poll(async () => (await leer())?.sort(porId), { timeout: 20_000, interval: 50 })
    .toEqual(JSON.parse(JSON.stringify(esperado)));
}

const estado = (page: Page) =>
  page.evaluate(() => ({ generaciones: window.pedidos.generaciones.length, fallas: window.pedidos.fallas }));

test("a device loads the orders, follows them live and over a gap, and finds them again", async () => {
  const azar = azarCon(7);
  await otrosCambian(azar, 700, true);
  const { dispositivo, page } = await abrir();
  await esperarLoDelServidor(page);
  await otrosCambian(azar, 60);
  await esperarLoDelServidor(page);
  expect(await estado(page)).toEqual({ generaciones: 1, fallas: [] });

  dispositivo.red.cortar();
  await otrosCambian(azar, 450);
  dispositivo.red.reponer();
  await esperarLoDelServidor(page);

  await page.close();
  await otrosCambian(azar, 30);
  const siguiente = await entrar(dispositivo);
  await esperarLoDelServidor(siguiente);
  // A new page starts with an empty list, so 1 means that it was told of a single generation.
  expect((await estado(siguiente)).generaciones).toBe(1);
  const otraPestana = await entrar(dispositivo);
  await otrosCambian(azar, 30);
  await Promise.all([esperarLoDelServidor(siguiente), esperarLoDelServidor(otraPestana)]);
});

test("a stream that starts over brings every device the new orders", async () => {
  const azar = azarCon(11);
  await otrosCambian(azar, 40, true);
  const [presente, ausente] = await Promise.all([abrir(), abrir()]);
  await Promise.all([esperarLoDelServidor(presente.page), esperarLoDelServidor(ausente.page)]);
  ausente.dispositivo.red.cortar();

  const { store, orders } = server.host();
  const stream = await store.get("sistema_sync", "pedidos_v2_stream");
  const lastSequence = Number(stream?.lastSequence) + 1000;
  await store.commit(async (tx) => {
    // From a lastSequence of 1200 the stream would jump to 2200 with 2201 as the first available,
    // so the absent device comes back asking for a place that is no longer on offer.
    const firstAvailableSequence = lastSequence + 1;
    tx.set("sistema_sync", "pedidos_v2_stream", { streamId: "p-2", firstAvailableSequence, lastSequence });
  });
  await orders.publish();
  await otrosCambian(azar, 30);

  ausente.dispositivo.red.reponer();
  await Promise.all([esperarLoDelServidor(presente.page), esperarLoDelServidor(ausente.page)]);
  // One generation from the first load, one from the stream that started over.
  expect((await estado(presente.page)).generaciones).toBe(2);
});
