/*
 * Turns one receipt into a PDF with a line for each invoice it paid, and saves it under the
 * receipt's number.
 */
import type { ReciboCartera } from "#domain/cartera/consultas";
import { formatCopCentavos } from "#domain/dinero";
import { momentoEscrito } from "#domain/tiempo";
import { sessionScope } from "../../services";
import { nuevaHoja } from "../piezas/hojaPdf";

/** Saves the receipt of a payment, for the client who asks for one. */
export async function guardarReciboPdf(recibo: ReciboCartera): Promise<void> {
  const sesion = sessionScope();
  const hoja = await nuevaHoja(`Recibo ${recibo.numero}`);
  hoja.escribir(lineasDeRecibo(recibo), 32);
  // Preparing the sheet takes time, in which the session may have changed. Then the file is
  // silently not saved, so a receipt read in one session is not handed out in another.
  if (sesion === sessionScope()) hoja.guardar(`${recibo.numero}.pdf`);
}

/**
 * Empty parts are dropped before joining, so a payment without a bank leaves no stray space.
 */
function lineasDeRecibo(recibo: ReciboCartera): string[] {
  const { clienteNombre, createdAt, createdByName, metodo, banco, observacion } = recibo;
  return [
    `${clienteNombre} · ${momentoEscrito(createdAt)}`,
    `Recibido: ${formatCopCentavos(recibo.importe)} · Anulado: ${formatCopCentavos(recibo.importeAnulado)}`,
    `${[metodo, banco].filter(Boolean).join(" ")} · ${createdByName}`,
    observacion,
    "",
    ...recibo.aplicaciones.map(
      ({ facturaNum, pedidoId, importe, anulado }) =>
        `${facturaNum || pedidoId}: ${formatCopCentavos(importe)}${anulado ? " · ANULADO" : ""}`,
    ),
  ];
}
