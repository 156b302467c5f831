/*
 * Checks what ends up on paper, from a bare invoice turned into PDF to receipts printed at a
 * shop's counter by different devices. The counter tests share one shop: the computer makes the
 * only sale, and the later tests print it again from the history, so they depend on that test
 * having run. A device is imitated through its user agent or through a native bridge put into the
 * page. `recogerImpresos` then hands over the jobs with their name and text.
 */
import type { Page } from "playwright-core";
import { extractText } from "unpdf";
import { afterEach, expect, test } from "vitest";
import { completarImpresion } from "#domain/configuracion/ajustesApp";
import { buildLetterInvoiceHtml } from "../client/impresion/recibo/recibo";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import {
  abrirCaja,
  cobrarEnEfectivo,
  escanear,
  leer,
  type Puesto,
  recogerImpresos,
  sentarse,
} from "./punto-venta/caja";
import { fundarTienda } from "./punto-venta/tienda";

/** A receipt, printed on whatever a shop has at its counter. */

let puesto: Puesto | undefined;

const server = await forThisFile(startTestServer);
const browser = await forThisFile(launchBrowser);
const tienda = await fundarTienda(server);
// The test without a counter leaves `puesto` undefined, hence the optional call.
afterEach(async () => puesto?.cerrar());

test("whoever signs an invoice of any length signs its amount, on a sheet that names it", async () => {
  const page = await browser.newPage();
  const linea = { sku: "CAF-500", presentacion: "500 g", precio: 8_500, unidades: 2, subtotal: 17_000 };
  // Growing the invoice one line at a time moves the page break through the layout, so a length
  // that would push the signature onto a sheet without the total is met along the way.
  for (let cuantos = 1; cuantos <= 50; cuantos += 1) {
    const items = Array.from({ length: cuantos }, (_, i) => ({ ...linea, nombre: `Café molido ${i + 1}` }));
    const pedido = { id: "p", facturaNum: "FV-1911", items };
    const ajustes = { companyName: "Distribuidora", printSettings: completarImpresion({}) };
    await page.setContent(buildLetterInvoiceHtml({ pedido, ajustes, cliente: {}, formasDePago: [] }));
    // `preferCSSPageSize` takes the sheet's size from the document's own styles, as the layout
    // expects.
    const impreso = await page.pdf({ preferCSSPageSize: true, printBackground: true });
    // Keeps the text of each sheet apart, since the checks below are about single sheets. The PDF
    // is copied into a plain `Uint8Array` because the reader does not take a Node `Buffer`.
    const { text: hojas } = await extractText(new Uint8Array(impreso), { mergePages: false });
    for (const hoja of hojas) expect(hoja, `${cuantos}`).toContain("No. FV-1911");
    // The `s` flag lets the pattern run across line breaks. Total and signature must both be on
    // the last sheet, and the message tells which length failed.
    expect(hojas.at(-1), `${cuantos}`).toMatch(/TOTAL:.*FIRMA Y\/O SELLO/s);
  }
  await page.close();
});

const IPHONE = "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15";

const marcos = (page: Page) => page.locator("iframe[aria-hidden]");

test("a computer prints both copies of a sale by itself, and the page is left as it was", async () => {
  puesto = await sentarse(browser, tienda, tienda.cajera);
  const { page } = puesto;
  await abrirCaja(page);
  const titulo = await page.title();
  await escanear(page, "7702001");
  await cobrarEnEfectivo(page, "10.000");
  await leer(page, /^Venta confirmada/);
  const [recibo] = await recogerImpresos(page);
  expect(recibo?.trabajo).toMatch(/^Recibo Pedido FV-/);
  // Both copies travel in one print job, so the product sold once appears twice in its text.
  expect(recibo?.texto.match(/Pan de molde/g)).toHaveLength(2);
  // 10.000 − 7.450 = 2.550 of change.
  expect(recibo?.texto).toMatch(/TOTAL: \$ 7\.450 .*Entregado: \$ 10\.000 Cambio: \$ 2\.550/);
  // The title is compared with the one noted before the sale, and one hidden frame may remain.
  expect([await page.title(), await marcos(page).count()]).toEqual([titulo, 1]);
});

/**
 * Needs exactly one sale in the history: a second "Imprimir FV-" button would make the press
 * ambiguous and fail.
 */
async function reimprimir(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Historial", exact: true }).click();
  await page.getByRole("button", { name: /^Imprimir FV-/ }).click();
}

test("an iPhone prints the same receipt from one frame, however often", async () => {
  puesto = await sentarse(browser, tienda, tienda.cajera, {
    userAgent: `${IPHONE} Version/18.0 Safari/604.1`,
  });
  const { page } = puesto;
  await reimprimir(page);
  await reimprimir(page);
  const impresos = await recogerImpresos(page, 2);
  expect(impresos.map(({ trabajo }) => trabajo)).toEqual(Array(2).fill(expect.stringMatching(/^Recibo/)));
  // Two receipts and still one frame: printing again must not pile up frames in the page.
  expect(await marcos(page).count()).toBe(1);
});

test("Chrome on an iPhone puts the receipt, and nothing else, on the paper of the page", async () => {
  puesto = await sentarse(browser, tienda, tienda.cajera, {
    userAgent: `${IPHONE} CriOS/130.0 Safari/604.1`,
  });
  const { page } = puesto;
  await reimprimir(page);
  await recogerImpresos(page);
  // Here the receipt is printed from the page itself, so the page is looked at under print styles.
  // `innerText` leaves out what those styles hide.
  await page.emulateMedia({ media: "print" });
  const papel = await page.locator("body").innerText();
  // Anchored at both ends, so anything of the application before or after the receipt would fail
  // it.
  expect(papel.replace(/\s+/g, " ")).toMatch(/^Factura de Venta .*Gracias por su compra$/);
  // Back on screen styles, the counter must be visible again.
  await page.emulateMedia({ media: "screen" });
  await page.getByRole("heading", { name: "Punto de venta" }).waitFor();
});

test("the application on a phone hands the receipt to the phone's own print service", async () => {
  puesto = await sentarse(browser, tienda, tienda.cajera, {
    preparar: async (page) => {
      // Runs in the page before the application's own scripts, so the bridge is there when they
      // look for it. It can't use variables of this file.
      await page.addInitScript(() => {
        window.TalvoNative = {
          isNativePlatform: () => true,
          NativePrint: {
            async print({ html, jobName }) {
              // The first print is kept and a second one fails, so one bridge serves both the
              // success and the refusal below.
              if (window.impresos) throw new Error("No hay impresora.");
              window.impresos = [{ trabajo: jobName, texto: html }];
            },
          },
        };
      });
    },
  });
  const { page } = puesto;
  await reimprimir(page);
  const [recibo] = await recogerImpresos(page);
  expect(recibo?.trabajo).toMatch(/^Recibo Pedido FV-/);
  expect(recibo?.texto).toMatch(/^<!doctype html>/);
  await reimprimir(page);
  await leer(page, "No fue posible abrir la impresión. La venta ya está registrada.");
});
