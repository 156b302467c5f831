/*
 * Plays the driver in a browser: signs him in on a phone of his own and taps through his route.
 * tomarTelefono gives the page, and the other functions take it from there. A route has to be
 * started before its cards can be worked on, and each step waits for the dialog or heading that
 * ends it, so the next one finds the screen ready. The functions know the screens by their visible
 * Spanish texts, so a changed label breaks them here.
 */
import type { Browser, BrowserContext, Locator, Page } from "playwright-core";
import { TELEFONO } from "../browser";
import { type Red, tenderRed } from "../copias/red";
import { ingresar } from "../ingresar";
import { boton, responder } from "../pantalla";
import { CLAVE, type Empresa } from "./empresa";

/** The delivery person's phone, and his thumb on it. */
export interface Telefono {
  page: Page;
  context: BrowserContext;
  red: Red;
  cerrar: () => Promise<void>;
}

/** Signs in as whoever drives. `instalada`: as on a real phone, where the application opens without a network too. */
export async function tomarTelefono(
  browser: Browser,
  { server, entregador }: Empresa,
  { instalada = false } = {},
): Promise<Telefono> {
  const red = await tenderRed(server.url);
  const context = await browser.newContext(TELEFONO);
  const page = await context.newPage();
  // Names under localhost lead back to the same machine, so the same server answers, but for the
  // browser this is another origin with its own storage and service worker.
  await page.goto(instalada ? red.origin.replace("127.0.0.1", "talvo.localhost") : red.origin);
  await ingresar(page, "Entregador", { usuario: entregador.userId, clave: CLAVE });
  await page.getByRole("heading", { name: "Hola, Carlos" }).waitFor();
  // Until the service worker controls the page, a test that cuts the network would find nothing to
  // answer in its place.
  if (instalada) await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  return {
    page,
    context,
    red,
    async cerrar() {
      // The pages go first, so that none is left open on a network that is already gone.
      await context.close();
      await red.cerrar();
    },
  };
}

export async function iniciarRuta(page: Page): Promise<void> {
  await boton(page, "Iniciar ruta →").click();
  await responder(page, "Ruta iniciada", "Entendido");
  await page.getByRole("heading", { name: "Pedidos en cola" }).waitFor();
}

/**
 * Matches a part of the text, so "La Esquina" finds Granero La Esquina. A text that fits two cards
 * makes the click on it fail.
 */
export function tarjeta(page: Page, tienda: string): Locator {
  return page.getByRole("article").filter({ hasText: tienda });
}

export interface EnLaPuerta {
  /** By a part of the product's name. */
  cantidades?: Readonly<Record<string, number>>;
  /**
   * An amount left out means that this way of paying isn't touched; a 0 is typed in.
   */
  efectivo?: number;
  transferencia?: number;
  estrellas?: number;
}

/** Everything up to the button that sends the delivery. */
export async function prepararEntrega(page: Page, tienda: string, puerta: EnLaPuerta): Promise<void> {
  await tarjeta(page, tienda).getByRole("button", { name: "Entregar" }).click();
  for (const [producto, cantidad] of Object.entries(puerta.cantidades ?? {})) {
    await page.getByRole("spinbutton", { name: producto }).fill(String(cantidad));
  }
  for (const [medio, importe] of [
    ["Efectivo", puerta.efectivo],
    ["Transferencia", puerta.transferencia],
  ] as const) {
    if (importe === undefined) continue;
    // Twice, as a hand in a glove does.
    await boton(page, medio).dblclick();
    await page.getByLabel(`Monto ${medio.toLowerCase()}`).fill(String(importe));
  }
  await boton(page, "CONTINUAR").click();
  // Five stars unless the test says otherwise.
  await boton(page, `${puerta.estrellas ?? 5} de 5`).click();
}

export async function entregar(
  page: Page,
  tienda: string,
  puerta: EnLaPuerta,
  pregunta: string,
): Promise<void> {
  await prepararEntrega(page, tienda, puerta);
  await finalizarEntrega(page, pregunta);
}

/** Opens again what was entered already, and sends it as it is. */
export async function retomarEntrega(page: Page, tienda: string, pregunta: string): Promise<void> {
  await tarjeta(page, tienda).getByRole("button", { name: "Entregar" }).click();
  await boton(page, "CONTINUAR").click();
  await finalizarEntrega(page, pregunta);
}

/**
 * pregunta is a part of the question that the application asks before sending, such as COBRAR. The
 * second dialog tells that the delivery was registered.
 */
async function finalizarEntrega(page: Page, pregunta: string): Promise<void> {
  await boton(page, "FINALIZAR ENTREGA").click();
  await responder(page, pregunta, "Confirmar");
  await responder(page, "Entrega registrada.", "Entendido");
}

/**
 * Ends the visit without a delivery. Both tipo and motivo are the texts of buttons, and the type
 * has to be chosen before the reason.
 */
export async function noEntregar(
  page: Page,
  tienda: string,
  tipo: "Reenvío" | "Anular",
  motivo: string,
): Promise<void> {
  await tarjeta(page, tienda).getByRole("button", { name: "Entregar" }).click();
  await boton(page, tipo).click();
  await boton(page, motivo).click();
  await boton(page, "Confirmar").click();
  await responder(page, "¿Confirmar", "Confirmar");
  await responder(page, "Novedad registrada.", "Entendido");
}
