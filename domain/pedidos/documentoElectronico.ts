import { aNumero } from "../numero";
import { aTexto, plegarCodigo } from "../texto";
import type { DocumentoElectronico } from "./pedido";

/** The electronic invoice of an order, once there is one. */

export function documentoEmitido(
  documento: DocumentoElectronico | null | undefined,
): (DocumentoElectronico & { numero: string }) | null {
  const numero = aTexto(documento?.numero).trim();
  return documento && numero !== "" ? { ...documento, numero } : null;
}

/** What the client gave back on the electronic invoice, and how far the credit note for it is. */
export interface NotaCredito {
  total: number;
  numero: string;
  estado: "emitida" | "en-proceso" | "por-revisar";
  /** Takes its amount off the invoice, also when something about it has to be looked at. */
  emitida: boolean;
  error: string;
}

export function notaCreditoDe(documento: DocumentoElectronico): NotaCredito {
  const codigo = plegarCodigo(documento.notaCreditoEstado);
  const error = aTexto(documento.notaCreditoError).trim();
  const emitida = codigo === "EMITIDA";
  const porRevisar = error !== "" || codigo === "RECHAZADA";
  return {
    total: Math.max(0, aNumero(documento.notaCreditoTotal)),
    numero: aTexto(documento.notaCreditoNumero).trim(),
    estado: porRevisar ? "por-revisar" : emitida ? "emitida" : "en-proceso",
    emitida,
    error,
  };
}

/** What is left of the electronic invoice after its credit note, issued or not. */
export function netoElectronico(documento: DocumentoElectronico, totalFinal: number): number {
  const { total } = notaCreditoDe(documento);
  const { saldoNeto } = documento;
  if (saldoNeto !== undefined && saldoNeto !== null) return aNumero(saldoNeto);
  return Math.max(0, totalElectronico(documento, totalFinal) - total);
}

/** What the invoice asks for now: a credit note counts once it has been issued. */
export function importeElectronico(documento: DocumentoElectronico, totalFinal: number): number {
  return notaCreditoDe(documento).emitida
    ? netoElectronico(documento, totalFinal)
    : totalElectronico(documento, totalFinal);
}

function totalElectronico({ total }: DocumentoElectronico, totalFinal: number): number {
  return aNumero(total) || totalFinal;
}

/** The tax authority's page of an invoice; empty for one without a code. */
export function enlaceDeConsulta({ cufe }: DocumentoElectronico, sitio: string): string {
  const codigo = aTexto(cufe).trim();
  return codigo === "" ? "" : `${sitio}/document/searchqr?documentkey=${encodeURIComponent(codigo)}`;
}
