/*
 * Turns the page pictures of an electronic invoice into one printed sheet each, with the page
 * rules they need. The style element travels inside the body, so the result brings its own sheet
 * sizes.
 */
import { aNumero } from "#domain/numero";
import { html, Markup } from "../html";
import type { PedidoImpreso } from "./pedidoImpreso";

/**
 * The invoice as the provider issued it, one sheet a page: the law knows no other original. Null where the order has no
 * electronic invoice.
 */
export function buildElectronicInvoicePagesHtml(pedido: PedidoImpreso): Markup | null {
  const { relacionCobroAlegra, paginasElectronicas = [] } = pedido;
  if (!relacionCobroAlegra) return null;
  // Throws instead of returning null, since null tells the caller to print the ordinary note.
  if (paginasElectronicas.length === 0) {
    throw new Error("Falta preparar el PDF original antes de imprimir la electrónica.");
  }
  const hojas = paginasElectronicas.map(({ ancho, alto, imagen }, posicion) => ({
    imagen,
    numero: posicion + 1,
    ancho: aNumero(ancho),
    alto: aNumero(alto),
  }));
  const reglas = hojas.map(
    ({ numero, ancho, alto }) => `
@page electronica-${numero} { size: ${ancho}pt ${alto}pt; margin: 0; }
.electronica-${numero} { page: electronica-${numero}; width: ${ancho}pt; height: ${alto}pt; }`,
  );
  return html`<style>${new Markup(`${reglas.join("")}
.electronica { margin: 0; padding: 0; overflow: hidden; }
.electronica:not(:last-child) { break-after: page; }
.electronica img { display: block; width: 100%; height: 100%; }
@media screen { .electronica { max-width: 100%; height: auto; } .electronica img { height: auto; } }`)}</style>
${hojas.map(
  ({ numero, imagen }) =>
    html`<section class="electronica electronica-${numero}"><img src="${imagen}" alt="Factura electrónica, página ${numero}"></section>`,
)}`;
}
