import type { BrowserContext, Locator, Page } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import {
  DEFAULT_PAGE_SETTINGS,
  MAPS_SCRIPT,
  PAGE_SETTINGS_ELEMENT,
  type PageSettings,
} from "#domain/protocol";
import { forThisFile } from "../server/testing/forThisFile";
import { launchBrowser } from "./browser";
import { serveDevelopmentPage } from "./developmentPage";

/** The map on a phone in a car: a real browser, simulated positions, and no network behind it. */

type Lugar = NonNullable<Awaited<ReturnType<Locator["boundingBox"]>>>;

/**
 * The point from which lugarA measures its distances. The route in SERVICIO ends at the same
 * coordinates.
 */
const TIENDA = { latitude: 4.4462, longitude: -75.2204 };

/**
 * Set by abrir and read by estarA and by the test that adds a route of its own.
 */
let context: BrowserContext;

const served = await forThisFile(() => serveDevelopmentPage("mapas/muestrario/index.html"));
const browser = await forThisFile(launchBrowser);

// The question mark covers a first test that fails before abrir has made a context.
afterEach(() => context?.close());

/**
 * The second parameter changes single settings of the installation; the others keep their
 * defaults.
 */
async function abrir(vista: string, instalacion: Partial<PageSettings> = {}): Promise<Page> {
  context = await browser.newContext({
    viewport: { width: 375, height: 740 },
    permissions: ["geolocation"],
    geolocation: lugarA(400),
  });
  // Only the page itself is caught here. It is fetched as served, and the settings are put right
  // after the opening head tag, so that they are in the document before any script that follows.
  await context.route(served.url, async (route) => {
    const answer = await route.fetch();
    const settings = JSON.stringify({ ...DEFAULT_PAGE_SETTINGS, ...instalacion });
    const element = `<script type="application/json" id="${PAGE_SETTINGS_ELEMENT}">${settings}</script>`;
    await route.fulfill({
      response: answer,
      body: (await answer.text()).replace("<head>", `<head>${element}`),
    });
  });
  // Whatever the page asks for over https fails at once, so no test depends on an outside service.
  // The page itself has to be served without https to get through.
  await context.route(/^https:/, (route) => route.abort());
  const page = await context.newPage();
  await page.goto(served.url);
  await page.getByRole("button", { name: vista, exact: true }).click();
  return page;
}

/** So many metres west of the shop. */
const lugarA = (metros: number) => ({
  ...TIENDA,
  longitude: TIENDA.longitude - metros / 111_000,
  accuracy: 8,
});
/**
 * A degree is about 111 km, and so near the equator that holds for longitude as well. 400 metres
 * give 400 / 111000 = 0.0036 degrees, so the phone stands at longitude -75.2240; smaller numbers
 * move it east, towards the shop.
 */
const estarA = (metros: number) => context.setGeolocation(lugarA(metros));

/**
 * Ends with the route drawn and navigation on offer but not begun. It also waits for the map to
 * rest, so callers may measure right away.
 */
async function trazar(page: Page): Promise<void> {
  await page.locator(".leaflet-marker-icon").first().waitFor();
  await page.getByRole("button", { name: "Trazar ruta" }).click();
  await estarA(400);
  await page.getByRole("button", { name: "Iniciar navegación" }).waitFor();
  // The map glides until the whole way is on it.
  await quieto(page.getByTitle("Tienda La Esquina", { exact: true }));
}

/** Where something stands on the map, once the map has come to rest. */
async function quieto(marca: Locator): Promise<Lugar> {
  // At rest means that two readings half a second apart give the same corner. The first reading
  // has nothing to match, so an answer takes at least two, and a mark without a box never counts
  // as resting.
  let antes: Lugar | null = null;
  for (;;) {
    const lugar = await marca.boundingBox();
    if (lugar && lugar.x === antes?.x && lugar.y === antes.y) return lugar;
    antes = lugar;
    await marca.page().waitForTimeout(500);
  }
}

test("leads to the client, and back to the start when it is stopped", async () => {
  const page = await abrir("Ver un cliente");
  await trazar(page);
  const mapa = await page.locator(".leaflet-container").boundingBox();
  if (!mapa) throw new Error("There is no map.");
  // Both ends of the route must lie within the height of the map, from the top edge of each mark
  // to its bottom edge.
  for (const marca of ["Mi ubicación", "Tienda La Esquina"]) {
    const lugar = await quieto(page.getByTitle(marca, { exact: true }));
    expect(lugar.y, marca).toBeGreaterThanOrEqual(mapa.y);
    expect(lugar.y + lugar.height, marca).toBeLessThanOrEqual(mapa.y + mapa.height);
  }
  await page.getByRole("button", { name: "Iniciar navegación" }).click();
  await page.getByRole("button", { name: "Ver guía" }).click();
  // A locator searches anew at each use, so this is whichever step is current at that moment.
  const actual = page.locator("[aria-current=step]");
  expect(await actual.textContent()).toContain("Sal hacia el oriente");
  let metros = 400;
  // Walks and reads in one go: each poll moves the phone 20 metres on and answers with the current
  // step. From 400 metres it takes 20 polls to arrive; after that it stays at 0 instead of passing
  // the shop.
  const avanzar = async () => {
    metros = Math.max(0, metros - 20);
    await estarA(metros);
    return actual.textContent();
  };
  await expect.poll(avanzar, { interval: 120, timeout: 30_000 }).toContain("hasta tu destino");
  await page.getByRole("button", { name: "Cerrar guía" }).click();

  // Dragging the map by hand stops it from following the position, which brings up the button
  // pressed next. The steps send moves in between, as a hand would.
  await page.mouse.move(180, 300);
  await page.mouse.down();
  await page.mouse.move(80, 340, { steps: 5 });
  await page.mouse.up();
  await page.getByRole("button", { name: "Volver a seguir mi ubicación" }).click();
  await page.getByRole("button", { name: "Navegación centrada" }).waitFor();
  await page.getByRole("button", { name: "Detener" }).click();
  await page.getByRole("button", { name: "Trazar ruta" }).waitFor();
});

test("whoever comes back from the navigation application finds a fresh map where he left it", async () => {
  const page = await abrir("Ver un cliente");
  await trazar(page);
  const mapa = page.locator(".leaflet-container");
  const bandera = page.getByTitle("Tienda La Esquina", { exact: true });
  const antes = await quieto(bandera);
  // Marks the present map element. A later one lacks the attribute, which tells a fresh map from
  // the old one.
  await mapa.evaluate((element) => element.setAttribute("data-viejo", ""));
  await page.getByRole("button", { name: "Waze" }).click();
  await page.evaluate(() => {
    for (const hidden of [true, false]) {
      // Plays leaving and coming back, as the page would notice it. The property has to be
      // configurable, or the second round could not change its value from true to false and would
      // throw.
      Object.defineProperty(document, "hidden", { configurable: true, value: hidden });
      document.dispatchEvent(new Event("visibilitychange"));
    }
  });
  await page.locator(".leaflet-container:not([data-viejo])").waitFor();
  // The fresh map has taken the place of the old one instead of standing beside it.
  expect(await mapa.count()).toBe(1);
  expect(await quieto(bandera)).toEqual(antes);
});

test("a map may be closed while it changes its scale", async () => {
  const page = await abrir("Ruta del día");
  const fallas: string[] = [];
  page.on("pageerror", ({ message }) => fallas.push(message));
  // The map must be at rest first, so that the change of scale seen below is the one from the
  // wheel.
  await quieto(page.locator(".leaflet-marker-icon").first());
  // The change is over so soon that a press from outside might come too late.
  await page.getByRole("button", { name: "Cerrar mapa" }).evaluate((cerrar: HTMLElement) => {
    // Runs inside the page and presses the button as soon as Leaflet's class for a running zoom
    // turns up. It disconnects before the click, so the button is pressed only once.
    new MutationObserver((_, observador) => {
      if (!document.querySelector(".leaflet-zoom-anim")) return;
      observador.disconnect();
      cerrar.click();
    }).observe(document.body, { subtree: true, attributeFilter: ["class"] });
  });
  await page.mouse.move(180, 250);
  await page.mouse.wheel(0, -400);
  await page.locator(".leaflet-container").waitFor({ state: "detached" });
  // Gives whatever the closed map had still planned the time to run and fail.
  await page.waitForTimeout(500);
  expect(fallas).toEqual([]);
});

test("whoever drags the map may let go of it beside it; a press there closes it", async () => {
  const page = await abrir("Mover un cliente");
  // Wide enough to leave room beside the dialog; x = 60 lies there.
  await page.setViewportSize({ width: 1200, height: 800 });
  const ventana = page.getByRole("dialog");
  await page.locator(".leaflet-marker-icon").waitFor();
  await page.mouse.move(400, 300);
  await page.mouse.down();
  await page.mouse.move(60, 300, { steps: 5 });
  await page.mouse.up();
  // Begun on the map and released outside, the drag has left the dialog open. The click that
  // follows both starts and ends outside.
  expect(await ventana.count()).toBe(1);
  await page.mouse.click(60, 300);
  await ventana.waitFor({ state: "detached" });
});

test("an installation without maps says so", async () => {
  const page = await abrir("Ver un cliente", { tileAddress: "" });
  const aviso = page.getByRole("dialog", { name: "Mapa no configurado" });
  await aviso.getByRole("button").click();
  await aviso.waitFor({ state: "detached" });
});

test("a pin is moved by a search or by hand, and handed over", async () => {
  const page = await abrir("Mover un cliente");
  const guardados: string[] = [];
  // The page hands the chosen place over as a console line of type info, latitude and longitude
  // separated by a space.
  page.on("console", (line) => {
    if (line.type() === "info") guardados.push(line.text());
  });
  await page.getByPlaceholder("Buscar").fill("minimercado");
  await page.getByRole("option", { name: "Minimercado San Martín" }).click();
  // The choice moves the pin and the map, so the pin is measured only once both are still.
  const pin = await quieto(page.getByTitle("Tienda La Esquina", { exact: true }));
  await page.mouse.move(pin.x + 24, pin.y + 20);
  await page.mouse.down();
  // From pin.y + 20 to pin.y - 80 is a hundred pixels up. The x stays the same, so the longitude
  // must not change.
  await page.mouse.move(pin.x + 24, pin.y - 80, { steps: 8 });
  await page.mouse.up();
  await page.getByRole("button", { name: "Guardar" }).click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  // If nothing was handed over, the empty text becomes 0, and the expectations below fail.
  const [lat = 0, lng = 0] = (guardados[0] ?? "").split(" ").map(Number);
  // Chosen at 4.4431, -75.2251, then dragged a hundred pixels north.
  expect(lat).toBeGreaterThan(4.4435);
  // The drag may add between 0.0004 and 0.0029 degrees to 4.4431, which leaves room for the scale
  // of the map.
  expect(lat).toBeLessThan(4.446);
  expect(lng).toBeCloseTo(-75.2251, 4);
});

test("the maps service takes over with its key, after a failure at the next opening", async () => {
  const page = await abrir("Ver un cliente", { mapsKey: "una-clave" });
  // The script of the service is fetched over https, so abrir's rule makes this first attempt
  // fail.
  await page.getByRole("alert").getByText("Error Maps API").waitFor();
  expect(await page.getByRole("dialog").count()).toBe(0);
  await page.getByRole("alert").waitFor({ state: "detached" });

  // Playwright tries the route added last first, so this one answers for the script although abrir
  // aborts all of https.
  await context.route(
    (url) => url.href.startsWith(MAPS_SCRIPT),
    (route) => {
      const { searchParams } = new URL(route.request().url());
      expect(Object.fromEntries(searchParams)).toMatchObject({
        key: "una-clave",
        language: "es",
        region: "CO",
      });
      // The script ends by calling the function that the page named in the address, which is how
      // the page learns that the service is ready.
      return route.fulfill({
        contentType: "text/javascript",
        body: `${SERVICIO}\n${searchParams.get("callback")}();`,
      });
    },
  );
  await page.getByRole("button", { name: "Ver un cliente", exact: true }).click();
  await page.getByRole("button", { name: "Trazar ruta" }).click();
  await estarA(400);
  // The duration that SERVICIO gives its route.
  await page.getByText("7 min").waitFor();
  await page.getByRole("button", { name: "Iniciar navegación" }).click();
  await page.getByRole("button", { name: "Ver guía" }).click();
  const instruccion = page.locator("[aria-current=step] > :last-child");
  // Bold text and the block remain, but without their attributes, and the image is gone.
  expect(await instruccion.innerHTML()).toBe("Gira a la <b>derecha</b><div>Peaje</div>");
});

/** Answers every question of the page with itself, and one route whose text tries to run a script. */
const SERVICIO = `
  const nada = new Proxy(function () {}, {
    get: (_, name) => (name === Symbol.toPrimitive ? () => 0 : name === "getHeading" ? () => 0 : nada),
    apply: () => nada,
    construct: () => nada,
  });
  const punto = (lat, lng) => ({ lat: () => lat, lng: () => lng });
  const pasos = [{
    instructions: 'Gira a la <b onclick="x()">derecha</b><div style="color:red">Peaje</div><img src=x onerror="x()">',
    end_location: punto(4.4462, -75.2204),
  }];
  const tramo = { distance: { value: 2100, text: "2,1 km" }, duration: { value: 420, text: "7 min" }, steps: pasos };
  class DirectionsService {
    route(_, alResponder) {
      alResponder({ routes: [{ overview_path: [punto(4.44, -75.23), punto(4.4462, -75.2204)], legs: [tramo] }] }, "OK");
    }
  }
  window.google = { maps: new Proxy({ DirectionsService }, { get: (own, name) => own[name] ?? (name === "then" ? undefined : nada) }) };
`;
