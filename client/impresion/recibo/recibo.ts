import { type Documento, escribirDocumento } from "../documento";
import { documentoCarta } from "./carta";
import type { DatosRecibo } from "./pedidoImpreso";
import { documentoTirilla } from "./tirilla";

/** The receipt of a sale; a sale with an electronic invoice has pages of letter size. */
export function buildReceiptHtml(datos: DatosRecibo): string {
  return escribirDocumento(documentoDeVenta(datos));
}

/** 1 to 10 copies in one print job. */
export function buildReceiptWithCopies(datos: DatosRecibo, copias: unknown = 1): string {
  return escribirDocumento(documentoDeVenta(datos), copias);
}

export function buildLetterInvoiceHtml(datos: DatosRecibo, copias: unknown = 1): string {
  return escribirDocumento(documentoCarta(datos), copias);
}

function documentoDeVenta(datos: DatosRecibo): Documento {
  const { paginasElectronicas = [] } = datos.pedido;
  return paginasElectronicas.length > 0 ? documentoCarta(datos) : documentoTirilla(datos);
}
