/*
 * Writes the style sheet of the letter-size delivery note, with letter sizes and alignments filled
 * in from the print options. The invoice number reaches the foot of the sheets through a page
 * margin box, so it repeats without being part of the body. The class names must match those that
 * the markup of the note and its shared pieces use.
 */
import type { PrintLayout } from "#domain/configuracion/ajustesApp";
import { alineacion, printFontSize } from "./opciones";

/** `pie` stands at the foot of every sheet. */
export function estilosCarta(opciones: PrintLayout, pie: string): string {
  // Header, body and footer scale apart from each other. Within one of them every size grows by
  // the same number of points, so the steps between them last: a medium body gives 11pt text, 10pt
  // small notes and a 13pt total.
  const { fontHeader, fontBody, fontFooter, alignHeader, alignFooter } = opciones;
  // The named page remision, which the section asks for, has 10mm margins; the plain page rule
  // serves whatever names no page. The table headings are header groups, so they repeat on each
  // sheet the table reaches. Rows are kept from splitting, and so is .cierre, which holds totals,
  // signatures and footer together on one sheet. The product table has a fixed layout, so the
  // widths given in its headings hold however long a name is; that is why long words may break
  // anywhere.
  return `
@page { size: letter; margin: 0.75in; }
@page remision {
  size: letter; margin: 10mm;
  @bottom-right { content: ${cadenaCss(pie)}; color: #111827; font: ${printFontSize(8, fontFooter)}pt Arial, sans-serif; }
}
* { box-sizing: border-box; }
body { margin: 0; font-family: Arial, sans-serif; }
.remision {
  page: remision; color: #111827; font-size: ${printFontSize(9, fontBody)}pt; line-height: 1.3;
  print-color-adjust: exact; -webkit-print-color-adjust: exact;
}
.remision p { margin: 0; overflow-wrap: anywhere; }
.remision header {
  display: grid; grid-template-columns: 20% 54% 26%; align-items: center;
  padding-bottom: 3mm; text-align: ${alineacion(alignHeader)};
}
.remision header img { display: block; }
.remision .empresa { padding: 0 2mm; text-align: center; }
.remision .nombre { font-size: ${printFontSize(11, fontHeader)}pt; font-weight: bold; }
.remision .numero { padding: 2mm; border: 1px solid #9ca3af; border-radius: 1.5mm; text-align: center; }
.remision .numero h1 { margin: 0; font-size: ${printFontSize(10, fontHeader)}pt; font-weight: normal; }
.remision .numero p { font-size: ${printFontSize(13, fontHeader)}pt; font-weight: bold; }
.remision .partes {
  display: grid; grid-template-columns: 3fr 1fr; border: 1px solid #9ca3af; break-inside: avoid;
}
.remision table { width: 100%; border-collapse: collapse; }
.remision th, .remision td { padding: 1mm 1.5mm; text-align: left; vertical-align: top; overflow-wrap: anywhere; }
.remision .cliente th { width: 28mm; font-size: 0.9em; }
.remision .cliente tr + tr > * { border-top: 1px solid #e5e7eb; }
.remision dl { margin: 0; border-left: 1px solid #9ca3af; text-align: center; }
.remision dt { padding: 1mm; background: #f3f4f6; font-size: 0.85em; font-weight: bold; }
.remision dd { margin: 0; padding: 1mm; }
.remision .productos { margin-top: 3mm; table-layout: fixed; }
.remision .productos thead { display: table-header-group; }
.remision .productos th { background: #e5e7eb; overflow-wrap: normal; }
.remision .productos tr { break-inside: avoid; border-bottom: 1px solid #d1d5db; }
.remision .productos .cifra { text-align: right; white-space: nowrap; }
.remision small, .remision .reintegro { font-size: ${printFontSize(8, fontBody)}pt; }
.remision .cambio, .remision .entrega, .remision .reintegro { font-weight: bold; }
.remision .no-recibido { color: #b91c1c; }
.remision .parcial { color: #b45309; }
.remision .nota, .remision .entrega { display: block; }
.remision .reintegro { padding: 0 1mm; border-radius: 1mm; }
.remision .reintegro.si { background: #dcfce7; color: #166534; }
.remision .reintegro.no { background: #fee2e2; color: #991b1b; }
.remision .recoger { margin-top: 3mm; border: 1px solid #9ca3af; }
.remision .recoger thead { display: table-header-group; }
.remision .recoger th { background: #f3f4f6; text-align: center; }
.remision .recoger tr { break-inside: avoid; }
.remision .recoger td { border-top: 1px solid #d1d5db; }
.remision .recoger .cuantos { width: 20%; text-align: center; }
.remision .cierre { break-inside: avoid; }
.remision .totales { width: 40%; margin: 3mm 0 0 auto; }
.remision .totales td { text-align: right; white-space: nowrap; }
.remision .totales td:first-child { width: 65%; }
.remision .total { background: #e5e7eb; font-size: ${printFontSize(11, fontBody)}pt; font-weight: bold; }
.remision .firmas {
  display: grid; grid-template-columns: 1fr 1fr; gap: 8mm; width: 60%; margin-top: 18mm;
  font-size: ${printFontSize(8, fontFooter)}pt; text-align: center;
}
.remision .firmas p { padding-top: 1mm; border-top: 1px solid #111827; }
.remision footer { margin-top: 5mm; font-size: ${printFontSize(9, fontFooter)}pt; text-align: ${alineacion(alignFooter)}; }
.remision footer h2 { margin: 0; font-size: 1em; }
.remision .comentario { white-space: pre-line; }
`;
}

/** A text as CSS writes it. Signs that could end it are escaped. */
function cadenaCss(texto: string): string {
  // Every sign but ASCII letters, digits, underscore, space, period and hyphen becomes a
  // backslash, its code in hexadecimal and a space. The space ends the escape: "#5" is written
  // "\23 5", while "\235" would be read as one other sign. The u flag keeps a sign outside the
  // basic plane whole, so it gets one code and not two halves. An empty text gives a pair of
  // quotes, which is still a valid content value.
  return `"${texto.replace(/[^\w .-]/gu, (signo) => `\\${signo.codePointAt(0)?.toString(16)} `)}"`;
}
