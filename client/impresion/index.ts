export { documentoEnPdf } from "./compartir/documentoEnPdf";
export { type PrintOptions, printHtmlDocument } from "./imprimir/printHtmlDocument";
export type { DatosRecibo } from "./recibo/pedidoImpreso";
export { buildLetterInvoiceHtml, buildReceiptWithCopies } from "./recibo/recibo";
