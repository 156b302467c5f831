import { useState } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import type { AppSettings } from "#domain/configuracion/ajustesApp";
import type { OpcionMaestro } from "#domain/configuracion/maestros";
import type { LineaDeFactura } from "#domain/pedidos/filasFactura";
import type { Pedido } from "#domain/pedidos/pedido";
import { comparteArchivos, compartirArchivo } from "../ui/compartir";
import { showError, showWarning } from "../ui/notifier";

interface Documento {
  pedido: Pedido & { id: string };
  cliente: Cliente;
  ajustes: AppSettings;
  formasDePago: readonly OpcionMaestro[];
}

const NO_IMPRIME = "No se pudo imprimir la factura. Inténtalo de nuevo.";

/** Prints an order as a letter. What prints is loaded when somebody first does. */
export async function imprimirPedido(documento: Documento): Promise<void> {
  const fallar = () => showError(NO_IMPRIME);
  try {
    const { buildLetterInvoiceHtml, printHtmlDocument } = await import("../impresion");
    if (!printHtmlDocument(buildLetterInvoiceHtml(documento), { onError: fallar })) fallar();
  } catch (error) {
    console.error("[Pedidos] No se pudo preparar la impresión:", error);
    fallar();
  }
}

let seSabeSinNit = false;

/** Whoever can write the company's data learns once that its invoices go out without a tax number. */
export function avisarSinNit({ companyNit, printSettings }: AppSettings): void {
  if (seSabeSinNit || companyNit.trim() !== "" || !printSettings.letter.showCompanyNit) return;
  seSabeSinNit = true;
  showWarning("La factura sale sin el NIT de la empresa. Escríbelo en Ajustes, Datos de la empresa.");
}

/** An order's way to its client, as the card offers it: shared from a phone, else printed. */
export function useDocumentoDePedido(documento: Documento | null) {
  const [compartiendo, setCompartiendo] = useState(false);
  if (!documento) return {};
  const comparte = comparteArchivos();
  return {
    shareFacturaInPwa: comparte,
    isSharingFactura: compartiendo,
    async handlePrintFactura() {
      if (!comparte) return imprimirPedido(documento);
      setCompartiendo(true);
      await compartirPedido(documento);
      setCompartiendo(false);
    },
  };
}

async function compartirPedido(documento: Documento): Promise<void> {
  try {
    const { buildLetterInvoiceHtml, documentoEnPdf } = await import("../impresion");
    const { facturaNum, id } = documento.pedido;
    const carta = buildLetterInvoiceHtml(documento);
    await compartirArchivo(await documentoEnPdf(carta, `Factura ${facturaNum || id}.pdf`));
  } catch (error) {
    console.error("[Pedidos] No se pudo preparar el documento:", error);
    showError("No se pudo preparar la factura para compartirla. Inténtalo de nuevo.");
  }
}

/** An order's lines with what the client took of each. */
export function lineasConEntrega({ items = [], registroEntrega }: Pedido): LineaDeFactura[] {
  if (!registroEntrega) return [...items];
  return items.map((linea, posicion) => {
    const entregada = registroEntrega.items[posicion]?.cantidadEntregada;
    return entregada === undefined ? linea : { ...linea, cantidadEntregada: entregada };
  });
}
