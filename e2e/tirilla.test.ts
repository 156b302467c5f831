/*
 * Draws the till's receipt in a browser, with letters wider than usual, and measures whether texts
 * in a row touch or leave the paper. The sample lines go through the receipt builder once for each
 * combination of letter size and unit price column. The positions are then read inside the page,
 * and the test expects an empty list of offending rows.
 */
import { expect, test } from "vitest";
import { completarImpresion } from "#domain/configuracion/ajustesApp";
import type { LineaImpresa } from "../client/impresion/recibo/pedidoImpreso";
import { buildReceiptHtml } from "../client/impresion/recibo/recibo";
import { forThisFile } from "../server/testing/forThisFile";
import { launchBrowser } from "./browser";

/** The till's narrow paper, as a customer reads it. */

const browser = await forThisFile(launchBrowser);

/**
 * The subtotal isn't worked out from the other fields, so a line that changes them has to bring
 * its own: 1.335 × 28,990 gives 38,702.
 */
const linea = (campos: Partial<LineaImpresa>): LineaImpresa => ({
  sku: "QUE-KG",
  nombre: "Queso costeño por kilo",
  presentacion: "Kilo",
  precio: 28_990,
  unidades: 1,
  subtotal: 28_990,
  tag: "Base",
  ...campos,
});

/**
 * Chosen for their width: three decimals, discounts, eight-digit sums and a negative return.
 */
const LINEAS: LineaImpresa[] = [
  linea({ unidades: 1.335, descuento: 12.25, subtotal: 33_960 }),
  linea({ nombre: "Panela", empaque: "Paca x 24", unidades: 2, precio: 4_500, subtotal: 9_000 }),
  // As the counter sells everything.
  linea({ empaque: "UNIDAD", unidades: 1.335, subtotal: 38_702 }),
  linea({ nombre: "Arroz", unidades: 480, precio: 118_500, descuento: 10, subtotal: 51_192_000 }),
  linea({
    nombre: "Chocolate de mesa",
    unidades: 1_250.125,
    tag: "Devolución",
    subtotal: -7_375_738,
    precio: -5_900,
  }),
];

const CASOS = (["small", "medium", "large"] as const).flatMap((fontBody) =>
  [true, false].map((showUnitPrice) => ({ fontBody, showUnitPrice })),
);

/** The counter's computer has another font than the paper was made for, with wider letters. */
const LETRA_ANCHA = ["normal", "bold"]
  .map((peso) => {
    const nombre = (familia: string) => `local("${familia}${peso === "bold" ? " Bold" : ""}")`;
    const familias = ["Liberation Sans", "DejaVu Sans", "Arial", "Noto Sans"].map(nombre).join(", ");
    // Takes the name Arial for the first of these fonts that is installed and widens it by 30 per
    // cent; the receipt's own styles needn't change.
    return `@font-face { font-family: Arial; font-weight: ${peso}; src: ${familias}; size-adjust: 130%; }`;
  })
  // On paper letters stand where they are; on a screen some fonts are moved to whole pixels.
  .concat(".tirilla { text-rendering: geometricPrecision; }")
  .join("\n");

test.each(CASOS)("on 72 mm no number runs into another: %o", async ({ fontBody, showUnitPrice }) => {
  const printSettings = completarImpresion({});
  Object.assign(printSettings.receipt, { fontBody, showUnitPrice, showEmpaque: true });
  const recibo = buildReceiptHtml({
    pedido: { id: "p1", facturaNum: "FV-7", clienteNombre: "El Vergel", items: LINEAS },
    ajustes: { companyName: "Distribuidora", printSettings },
    cliente: {},
    formasDePago: [],
  });
  const page = await browser.newPage({ viewport: { width: 290, height: 900 }, deviceScaleFactor: 3 });
  await page.setContent(recibo);
  await page.addStyleTag({ content: LETRA_ANCHA });
  // It is fetched only once something is drawn with it.
  await page.evaluate(() =>
    Promise.all(["9pt Arial", "bold 9pt Arial"].map((letra) => document.fonts.load(letra))),
  );
  const choques = await page.evaluate(() => {
    // Without a main element the edge is 0, so any text counts as too wide and the test can't pass
    // on an empty page.
    const ancho = document.querySelector("main")?.getBoundingClientRect().right ?? 0;
    const malos: string[] = [];
    for (const fila of document.querySelectorAll("tr")) {
      let hasta = 0;
      for (const celda of fila.cells) {
        // A range measures the text itself. The cells' own boxes would stand side by side even
        // where their contents overlap.
        const texto = document.createRange();
        texto.selectNodeContents(celda);
        const { left, right, width } = texto.getBoundingClientRect();
        // An empty cell has no place of its own and mustn't reset the edge that the next text is
        // compared with.
        if (width === 0) continue;
        // Half a pixel of overlap is allowed: after a text that ends at 120, one may begin at
        // 119.6 but not at 119.4.
        if (left < hasta - 0.5 || right > ancho) malos.push(fila.textContent.replace(/\s+/g, " "));
        hasta = right;
      }
    }
    return malos;
  });
  await page.close();
  expect(choques).toEqual([]);
});
