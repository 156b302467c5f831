/*
 * Writes the style sheet of the till receipt, a strip 72mm wide on a page without margins. Its
 * measures are tied to the arithmetic that places the numbers: paper width, heading sizes, digit
 * width and column widths must agree in both, or numbers would overlap although the calculation
 * says they fit.
 */
import type { PrintLayout } from "#domain/configuracion/ajustesApp";
import { receiptColumnWidths } from "./anchosTirilla";
import { alineacion, receiptFontSize } from "./opciones";

/** In points. The larger the text, the less room is left for the headings of its columns. */
export const TITULOS = { small: 9, medium: 7, large: 6.5 };

/** In ems, where Arial prints. Whatever takes its place is fitted to it, or numbers would run into each other. */
export const ANCHO_DE_DIGITO = 0.556;

export function estilosTirilla(opciones: PrintLayout): string {
  const { fontHeader, fontBody, fontFooter, alignHeader, alignFooter } = opciones;
  // Kept as a number because the line height is worked out from it too: 9pt text gives 11.25pt.
  const texto = receiptFontSize(9, fontBody);
  // The side padding lies inside the 72mm, so 72 - 2 × 1.2 leaves the 69.6mm that colocarCifras
  // reckons with. The font-size-adjust rule scales a substitute font until its digits are as wide
  // as assumed there. Numbers float to the right in their cells, so one wider than its column
  // sticks out to the left, and position: relative lets it be moved. Their line height is fixed in
  // points, so a number in smaller letters keeps the height of the row. The shift of .cantidad is
  // the same corrida that the calculation adds to where that column ends.
  return `
@page { margin: 0; }
* { box-sizing: border-box; }
body { margin: 0; }
.tirilla { width: 72mm; padding: 1mm 1.2mm; font: ${texto}pt/1.25 Arial, sans-serif; font-size-adjust: ch-width ${ANCHO_DE_DIGITO}; color: black; }
.tirilla p { margin: 0; overflow-wrap: anywhere; }
header { text-align: ${alineacion(alignHeader)}; font-size: ${receiptFontSize(8, fontHeader)}pt; }
header h1, header p { text-align: center; }
header h1 { margin: 0 0 0.5mm; font-size: ${receiptFontSize(9, fontHeader)}pt; }
header .empresa { font-size: ${receiptFontSize(9, fontHeader)}pt; }
header img { display: block; margin: 0 auto 1mm; }
hr { margin: 1.2mm 0; border: 0; border-top: 1px dashed black; }
table { width: 100%; border-collapse: collapse; table-layout: fixed; }
td, th { padding: 0.3mm 0; text-align: left; vertical-align: top; overflow-wrap: break-word; }
tr, tbody { break-inside: avoid; }
.productos { margin-top: 1.2mm; }
.productos th { white-space: nowrap; padding-bottom: 0.6mm; border-bottom: 1px solid black; }
.productos tbody { border-bottom: 1px dotted black; }
.productos th, .empaque { font-size: ${TITULOS[fontBody] ?? TITULOS.small}pt; }
.cifra, .cantidad { text-align: right; white-space: nowrap; }
.cifra span { position: relative; float: right; }
.productos .cifra span { line-height: ${texto * 1.25}pt; }
.negrita { font-weight: bold; }
.cantidad { position: relative; left: ${receiptColumnWidths(opciones).corrida}mm; }
.sku { overflow-wrap: anywhere; }
small, .reintegro { font-size: ${receiptFontSize(7, fontBody)}pt; }
.cambio, .entrega { font-weight: bold; }
.no-recibido { color: #b91c1c; }
.parcial { color: #b45309; }
.nota, .entrega { display: block; }
.reintegro { padding: 0 0.6mm; font-weight: bold; }
.reintegro.si { background: #dcfce7; }
.reintegro.no { background: #fee2e2; }
.recoger { margin-top: 1.5mm; border: 1px solid black; }
.recoger th { text-align: center; }
.recoger td { padding: 0.6mm; border-top: 1px dotted black; overflow-wrap: anywhere; }
.recoger .cuantos { width: 20%; text-align: center; }
.totales { margin-top: 1.2mm; }
.total { font-size: ${receiptFontSize(14, fontBody)}pt; font-weight: bold; }
footer { margin-top: 1.5mm; font-size: ${receiptFontSize(8, fontFooter)}pt; text-align: ${alineacion(alignFooter)}; }
.comentario { white-space: pre-line; }
@media print { * { print-color-adjust: exact; -webkit-print-color-adjust: exact; } }
`;
}
