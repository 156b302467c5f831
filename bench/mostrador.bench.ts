import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, test } from "vitest";
import { idProductoPos } from "#domain/punto-venta/catalogo";
import { ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { escanear, leer, type Puesto, sentarse } from "../e2e/punto-venta/caja";
import { fundarTienda } from "../e2e/punto-venta/tienda";
import { longestTask } from "./interfaceWork";
import { expectAtMost } from "./limits";
import { openWebApp, type WebApp } from "./webApp";

/**
 * The till of a busy counter. For a key or a scan counts the work of the interface itself, whatever else the machine
 * does; for a sale the time that its customer waits.
 */

const PRODUCTS = 5000;
const COUNTER_SETTINGS = 2000;
const OFFERS = 50;
const LINES = 100;
const ROUNDS = 10;

const sku = (i: number) => `MOS-${i}`;
const barras = (i: number) => String(880_000_000 + i);

let app: WebApp;
let puesto: Puesto;

beforeAll(async () => {
  app = await openWebApp();
  const { server, browser } = app;
  const tienda = await fundarTienda(server);
  await server.host().store.commit(async (tx) => {
    for (let i = 0; i < PRODUCTS; i += 1) {
      tx.set("productos", sku(i), {
        sku: sku(i),
        nombre: `Arroz y grano surtido ${i}`,
        presentacion: "Paca x 25",
        activo: true,
        categoria: `Categoría ${i % 40}`,
        codigoBarras: barras(i),
        validar_stock: false,
        precios: { general: { precio_base: 1000 + i } },
      });
    }
    for (let i = 0; i < COUNTER_SETTINGS; i += 1) {
      const ajuste = { sku: sku(i), minimo: 1, activo: true, imagenUrl: "", revision: 1 };
      tx.set("pos_catalogo", idProductoPos(sku(i)), ajuste);
    }
  });
  for (let i = 0; i < OFFERS; i += 1) {
    const clase = i % 2 === 0 ? "VOLUMEN" : "DESCUENTO";
    await tienda.llamar(tienda.admin, "operarPuntoVenta", {
      accion: "GUARDAR_OFERTA_POS",
      requestId: randomUUID(),
      revision: 0,
      ...ofertaPosNueva(Date.now()),
      nombre: `Oferta ${i}`,
      clase,
      sku: sku(i),
      skus: [sku(i), sku(i + 1)],
      porcentaje: 5,
      niveles: [{ cantidad: 1, descuento: 4 }],
    });
  }
  puesto = await sentarse(browser, tienda, tienda.cajera);
  const { page } = puesto;
  await page.getByRole("button", { name: "Abrir caja" }).click();
  await page.getByRole("button", { name: "Abrir caja" }).last().click();
  await leer(page, "Operación de caja confirmada.");
});
afterAll(async () => {
  await puesto?.cerrar();
  await app?.close();
});

/** The quietest of several rounds: the browser may collect its garbage during one of them. */
async function longestOf(round: (i: number) => Promise<unknown>): Promise<number> {
  const { browser } = app;
  const { page } = puesto;
  const rounds: number[] = [];
  for (let i = 0; i < ROUNDS; i += 1) {
    await browser.startTracing(page, { categories: ["toplevel"] });
    await round(i);
    await page.waitForTimeout(300);
    rounds.push(longestTask(await browser.stopTracing()));
  }
  return Math.min(...rounds);
}

test(`the search over ${PRODUCTS} products`, async () => {
  const buscador = puesto.page.getByRole("searchbox", { name: "Buscar o escanear producto" });
  const key = await longestOf(async () => {
    await buscador.fill("");
    await buscador.pressSequentially("grano 12", { delay: 60 });
  });
  await buscador.fill("");
  expectAtMost("longest task of a key in the search", key, 16, " ms");
});

test("from the confirmed charge to the receipt, on a till that has long been in use", async () => {
  const { page } = puesto;
  await page.evaluate(llenarRegistroLocal);
  const waits: number[] = [];
  while (waits.length < ROUNDS) {
    await escanear(page, barras(waits.length));
    await page.getByRole("button", { name: "Cobrar venta", exact: true }).click();
    await page.getByLabel("Efectivo recibido").fill("5.000");
    const confirm = await page.getByRole("button", { name: /^Confirmar cobro/ }).elementHandle();
    waits.push(
      await page.evaluate(async (button) => {
        const printed = window.impresos?.length ?? 0;
        const start = performance.now();
        if (button instanceof HTMLElement) button.click();
        while ((window.impresos?.length ?? 0) === printed) await new Promise((next) => setTimeout(next, 1));
        return performance.now() - start;
      }, confirm),
    );
    await page.waitForTimeout(300);
  }
  expectAtMost("from the confirmed charge to the receipt", Math.min(...waits), 300, " ms");
});

/** Runs in the page: as much as the till ever keeps on the device. */
async function llenarRegistroLocal(): Promise<void> {
  const ask = <Result>(request: IDBRequest<Result>) =>
    new Promise<Result>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
  const database = await ask(indexedDB.open("pelsun-app-array-cache"));
  const arrays = database.transaction("arrays", "readwrite").objectStore("arrays");
  const key = (await ask(arrays.getAllKeys())).find((one) =>
    String(one).includes("pos_fuente_confirmada_v1"),
  );
  const registro = await ask(arrays.get(key ?? ""));
  const [local] = Object.values<{ movimientos: object[] }>(registro.cajasLocales);
  const many = <One>(length: number, make: (i: number) => One) => Array.from({ length }, (_, i) => make(i));
  const movimientos = many(240, (i) => ({
    ...local?.movimientos[0],
    id: `anterior-${i}`,
    fecha: "2026-01-01",
  }));
  const lineas = many(20, (i) => ({
    sku: `MOS-${i}`,
    nombre: `Arroz y grano surtido ${i}`,
    unidades: 3,
    precio: 1000,
  }));
  const byId = <One>(length: number, make: (i: number) => One) =>
    Object.fromEntries(many(length, (i) => [`anterior-${i}`, make(i)]));
  const lleno = {
    ...registro,
    cajasLocales: { ...byId(9, () => ({ ...local, movimientos })), ...registro.cajasLocales },
    comprobantes: byId(50, (i) => ({ id: `anterior-${i}`, productos: lineas, total: 60_000 })),
    versionesPedidos: byId(30_000, (i) => 1_700_000_000_000 + i),
  };
  await ask(arrays.put(lleno, key));
  // So that the page reads it, as after a start.
  await ask(arrays.delete(`${key}:version`));
  database.close();
}

test(`a cart of ${LINES} lines with ${OFFERS} offers`, async () => {
  const { page } = puesto;
  for (let i = 0; i < LINES; i += 1) await escanear(page, barras(i));
  const ofertas = page.getByRole("group", { name: "Ofertas exclusivas del POS" });
  for (let i = 0; i < OFFERS; i += 1) await ofertas.getByText(`Oferta ${i}`, { exact: true }).click();
  const scan = await longestOf((i) => escanear(page, barras(i)));
  const cantidad = page.getByLabel("Cantidad de Arroz y grano surtido 7", { exact: true });
  // It counts with its Enter.
  const key = await longestOf(async (i) => {
    await cantidad.press(String((i % 9) + 1));
    await cantidad.press("Enter");
  });
  expectAtMost("longest task of a scan", scan, 16, " ms");
  expectAtMost("longest task of a key in a quantity", key, 16, " ms");
});
