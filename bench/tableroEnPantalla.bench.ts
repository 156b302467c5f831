/*
 * Times an administrator's dashboard in a real browser against the running application: opening it
 * again, signing in on a new device, and scrolling on a phone. The setup writes clients, cards and
 * orders through the store, publishes the figures and the definitions, and signs in on the page
 * that the tests share. Each test keeps the smallest of its rounds, because other work on the
 * machine can only lengthen a time. The scrolling test leaves that page with a phone's size and
 * touch, so it has to stay last.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, test } from "vitest";
import { azarCon } from "#domain/azar";
import { DEFAULT_PAGE_SETTINGS } from "#domain/protocol";
import { diaEnBogota, sumarDias } from "#domain/tiempo";
import { ingresar } from "../e2e/ingresar";
import { INDICADORES } from "../server/demo/datos/indicadores";
import { ensureAdministrator } from "../server/start/firstAdministrator";
import { longestTask } from "./interfaceWork";
import { expectAtMost } from "./limits";
import { openWebApp, type WebApp } from "./webApp";

/** An administrator opens his day: 40 cards over 20,000 orders, and scrolls through them. */

const PEDIDOS = 20_000;
const TARJETAS = 40;
const RONDAS = 6;
const PREPARACION_MS = 300_000;

let app: WebApp;
let page: Page;
let clave: string;

beforeAll(async () => {
  app = await openWebApp();
  const { store, summaries } = app.server.host();
  const administrador = await ensureAdministrator(store, DEFAULT_PAGE_SETTINGS.loginDomain);
  const azar = azarCon(7);
  const hoy = diaEnBogota(Date.now());
  await store.commit(async (tx) => {
    for (let i = 0; i < 500; i++) {
      tx.set("clientes", `C${i}`, {
        codigo: `C${i}`,
        nombre: `Tienda ${i}`,
        ruta: `Ruta ${i % 20}`,
        segmento: `Segmento ${i % 5}`,
        gps_lat: 4.39 + azar(90) / 1000,
        gps_lon: -75.31 + azar(60) / 1000,
        activo: true,
      });
    }
    const tarjetas = INDICADORES.filter(([vista]) => vista !== "vendedor");
    // The list is joined to itself to reach 40 cards, which takes at least 20 indicators. The
    // index in the id and in the label keeps the repeated ones apart.
    const elegidas = [...tarjetas, ...tarjetas].slice(0, TARJETAS);
    for (const [i, [vista, fieldKey, label, icono, type, forma, period, mas]] of elegidas.entries()) {
      const [iconKey, cardIconColor, gridSpan] = icono;
      const grafico = vista === "CHARTS";
      // A chart keeps its form under another key than a plain card. `mas` can replace the fields
      // above it but not those below, so each card stays active and open to all roles.
      tx.set("sys_kpi_definitions", `k${i}`, {
        fieldKey,
        label: `${label} ${i}`,
        type,
        period,
        iconKey,
        cardIconColor,
        gridSpan,
        order: i + 4,
        isChart: grafico,
        [grafico ? "chartDisplayType" : "chartType"]: forma,
        showInInicio: true,
        ...mas,
        active: true,
        targetRole: "ALL",
        specificUserIds: [],
      });
    }
  });
  // Forty commits of 500 orders keep each transaction small. PEDIDOS has to be a multiple of 500,
  // or the last round would write beyond it.
  for (let desde = 0; desde < PEDIDOS; desde += 500) {
    await store.commit(async (tx) => {
      for (let i = desde; i < desde + 500; i++) {
        const items = Array.from({ length: 1 + azar(6) }, () => {
          const unidades = 1 + azar(24);
          return { sku: `S${azar(300)}`, nombre: "Arroz", precio: 1000, unidades, subtotal: 950 * unidades };
        });
        // The total is added up from the lines so that both agree: 10 and 2 units have subtotals
        // of 9,500 and 1,900, which make 11,400.
        tx.set("pedidos", `P${i}`, {
          fecha: sumarDias(hoy, -azar(365)),
          estado: azar(9) === 0 ? "ANULADO" : "ENTREGADO",
          items,
          clienteId: `C${azar(500)}`,
          vendedorId: `v${azar(12)}`,
          vendedorNombre: `Vendedor ${azar(12)}`,
          total: items.reduce((suma, { subtotal }) => suma + subtotal, 0),
        });
      }
    });
  }
  // Both come before the sign-in, so that the page finds figures and cards ready when it first
  // asks.
  await summaries.publisher.publish();
  await summaries.publisher.publishDefinitions();
  clave = administrador?.password ?? "";
  page = await entrar();
  await enReposo();
}, PREPARACION_MS);

/** On a device that holds nothing yet. */
async function entrar(): Promise<Page> {
  // `newPage` on the browser opens a context of its own, with no cookies or stored data from other
  // pages. Closing the page discards that context as well.
  const nueva = await app.browser.newPage({ viewport: { width: 1440, height: 900 }, locale: "es-CO" });
  await nueva.goto(app.server.url);
  await ingresar(nueva, "Administrativo", { usuario: "administrador", clave });
  await nueva.locator("[data-summary-id=ventasMes] strong").waitFor({ timeout: PREPARACION_MS });
  return nueva;
}

afterAll(async () => {
  await app?.close();
});

/** All cards show something, and the page has nothing left to do. */
async function enReposo(): Promise<void> {
  // This also holds on a page without cards, so it counts on a figure or the dashboard having been
  // waited for or opened before. The fixed pause after it covers work that leaves no mark in the
  // document.
  await page.waitForFunction(() => !document.querySelector(".kpi-card-loading"), null, {
    timeout: PREPARACION_MS,
  });
  await page.waitForTimeout(1500);
}

const irA = (modulo: string) =>
  page
    .getByRole("navigation", { name: "Módulos" })
    .getByRole("button", { name: modulo, exact: true })
    .click();

/** From the touch to the first figure on the screen. */
function medirApertura(): Promise<number> {
  // The touch and the clock both run inside the page, so the time holds no round trip between the
  // test and the browser.
  return page.evaluate(async () => {
    const boton = [...document.querySelectorAll<HTMLElement>('nav[aria-label="Módulos"] button')].find(
      (uno) => uno.getAttribute("aria-label") === "Inicio" || uno.textContent === "Inicio",
    );
    const comienzo = performance.now();
    boton?.click();
    // Looks once per frame, so the result is exact to about one frame, some 16 ms on a 60 Hz
    // screen. A figure that is in the document but not displayed does not count.
    while (!document.querySelector("[data-summary-id] strong")?.checkVisibility()) {
      await new Promise((resolve) => requestAnimationFrame(resolve));
    }
    return performance.now() - comienzo;
  });
}

async function tareaMasLarga(hacer: () => Promise<unknown>): Promise<number> {
  // The browser records one trace at a time, so calls to this function must not overlap or be
  // nested.
  await app.browser.startTracing(page, { categories: ["toplevel"] });
  await hacer();
  return longestTask(await app.browser.stopTracing());
}

test("opening the dashboard from the device's copy", async () => {
  const aperturas: number[] = [];
  const tareas: number[] = [];
  for (let ronda = 0; ronda < RONDAS; ronda++) {
    // Leaves the dashboard first, so that the next touch really opens it again.
    await irA("Clientes");
    await page.waitForTimeout(500);
    tareas.push(
      await tareaMasLarga(async () => {
        // One round gives both numbers. Waiting for rest inside the trace also catches long tasks
        // that come after the first figure.
        aperturas.push(await medirApertura());
        await enReposo();
      }),
    );
  }
  expectAtMost("the first figure of 40 cards over 20,000 orders", Math.min(...aperturas), 300, " ms");
  expectAtMost("the longest task while it opens", Math.min(...tareas), 50, " ms");
});

test("signing in on a new device", async () => {
  const tiempos: number[] = [];
  for (let ronda = 0; ronda < RONDAS; ronda++) {
    const comienzo = performance.now();
    // The time covers the new page, loading the application, signing in and the first figure;
    // closing the page is left out.
    const nueva = await entrar();
    tiempos.push(performance.now() - comienzo);
    await nueva.close();
  }
  expectAtMost("the first figure on a new device", Math.min(...tiempos), 3000, " ms");
});

test("scrolling through it on a phone, with the processor slowed four times", async () => {
  const cdp = await page.context().newCDPSession(page);
  await page.mouse.move(0, 0);
  await page.setViewportSize({ width: 390, height: 844 });
  await cdp.send("Emulation.setTouchEmulationEnabled", { enabled: true });
  // The page settles into its new size at full speed, before the slowdown, so that this work does
  // not run into the first trace.
  await enReposo();
  await cdp.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  const tareas: number[] = [];
  for (let ronda = 0; ronda < RONDAS; ronda++) {
    // A negative distance scrolls down and a positive one back up, so an even number of rounds
    // ends where it began. At 2,500 pixels a second each gesture takes 1.2 seconds.
    const yDistance = ronda % 2 === 0 ? -3000 : 3000;
    const dedo = { x: 200, y: 500, yDistance, speed: 2500, gestureSourceType: "touch" } as const;
    tareas.push(await tareaMasLarga(() => cdp.send("Input.synthesizeScrollGesture", dedo)));
  }
  await cdp.send("Emulation.setCPUThrottlingRate", { rate: 1 });
  // The limit applies to the slowed time: 16 ms here are about 4 ms of work at full speed.
  expectAtMost("the longest task while scrolling, four times as slow", Math.min(...tareas), 16, " ms");
});
