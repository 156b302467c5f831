export { documentoEnPdf } from "./compartir/documentoEnPdf";
export { printHtmlDocument } from "./imprimir/printHtmlDocument";
export { buildLetterInvoiceHtml, buildReceiptWithCopies } from "./recibo/recibo";
