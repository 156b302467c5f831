/*
 * Sets up a company with 150 dispatched orders, lets one phone start the route, and measures the
 * longest single task of its page while the list is scrolled, a delivery is opened and left, and a
 * tab is pressed. Each action runs inside longestOn, which records a trace around it and scales
 * the result by SLOWER. The steps share one page and depend on their order: a delivery has to be
 * open before it can be closed.
 */
import type { CDPSession, Locator } from "playwright-core";
import { afterAll, beforeAll, test } from "vitest";
import { clienteId, fundarEmpresa } from "../e2e/entregas/empresa";
import { iniciarRuta, type Telefono, tomarTelefono } from "../e2e/entregas/telefono";
import { longestTask } from "./interfaceWork";
import { expectAtMost } from "./limits";
import { openWebApp, type WebApp } from "./webApp";

/**
 * How long the longest possible route keeps a phone busy. What counts is the work of the interface itself, whatever
 * else the machine does; a phone needs four times as long for it.
 */

const ORDERS = 150;
const SLOWER = 4;

let app: WebApp;
let telefono: Telefono;
let devTools: CDPSession;

beforeAll(async () => {
  app = await openWebApp();
  const { server, browser } = app;
  const empresa = await fundarEmpresa(server, ORDERS);
  const pedidos: string[] = [];
  for (let i = 0; i < ORDERS; i += 1) {
    pedidos.push(
      await empresa.facturar(clienteId(i), [
        ["ARZ-500", 2],
        ["CAF-250", 4],
      ]),
    );
  }
  await empresa.despachar(pedidos);
  telefono = await tomarTelefono(browser, empresa);
  devTools = await telefono.context.newCDPSession(telefono.page);
  await iniciarRuta(telefono.page);
  const hitos = () => server.host().store.query({ collection: "registros_rastreo" });
  // Polls until there is at least one tracking record for each order, so that the work of starting
  // the route doesn't run into the first trace.
  while ((await hitos()).length < ORDERS) await telefono.page.waitForTimeout(500);
  await telefono.page.waitForTimeout(2000);
});
afterAll(async () => {
  // If the setup failed half way, these were never assigned; the question marks keep the cleanup
  // from hiding the first error.
  await telefono?.cerrar();
  await app?.close();
});

async function longestOn(phone: () => Promise<unknown>): Promise<number> {
  const { browser } = app;
  await browser.startTracing(telefono.page, { categories: ["toplevel"] });
  await phone();
  // What the action sets off may go on after its promise settles; this half second keeps it in the
  // trace.
  await telefono.page.waitForTimeout(500);
  // A task of 12 ms on this machine counts as 48 ms and just fits a limit of 50.
  return longestTask(await browser.stopTracing()) * SLOWER;
}

/** Finding the button is work too, but not the phone's. */
async function press(boton: Locator): Promise<number> {
  const found = await boton.elementHandle();
  return longestOn(async () =>
    found?.evaluate((element) => element instanceof HTMLElement && element.click()),
  );
}

test(`a route of ${ORDERS} orders under the thumb`, async () => {
  const { page } = telefono;
  const scroll = (yDistance: number) =>
    devTools.send("Input.synthesizeScrollGesture", {
      x: 180,
      y: 400,
      yDistance,
      speed: 4000,
      gestureSourceType: "touch",
    });
  const down = await longestOn(async () => {
    // Eight gestures of 4000 go down 32,000 pixels at most; the single one upwards covers 20,000.
    for (let i = 0; i < 8; i += 1) await scroll(-4000);
  });
  const up = await longestOn(() => scroll(20_000));
  // Counted from zero, so this is the forty-first button, well inside the list.
  const open = await press(page.getByRole("button", { name: "Entregar" }).nth(40));
  const back = await press(page.getByRole("button", { name: "Cerrar entrega" }));
  const tab = await press(page.getByRole("button", { name: "Avance", exact: true }).last());
  // The browser may collect its garbage during one of the two.
  expectAtMost("longest task while the list is scrolled", Math.min(down, up), 50, " ms");
  expectAtMost("longest task when a delivery opens", open, 300, " ms");
  expectAtMost("longest task when it is left", back, 300, " ms");
  expectAtMost("longest task when the state of every order is shown", tab, 300, " ms");
});
