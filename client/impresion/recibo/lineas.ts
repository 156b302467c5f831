import { type DesgloseCobro, desglosarCobro } from "#domain/entregas/recaudo";
import type { LineaEntrega } from "#domain/entregas/registros";
import { aNumero, sumaDe } from "#domain/numero";
import { claseDeLinea, conUnidades, descuentoDeLineas, orderInvoiceLines } from "#domain/pedidos/lineas";
import { comoSeCobran } from "#domain/pedidos/reparto";
import { plegarEstado } from "#domain/texto";
import type { LineaImpresa, PedidoImpreso } from "./pedidoImpreso";

/** Below this an amount is no more than a rounding. */
const CASI_NADA = 0.01;

export function unidadesDe(linea: { unidades?: unknown; qty?: unknown }): number {
  return aNumero(linea.unidades) || aNumero(linea.qty);
}

/** What was charged at the door for an order that was delivered in part; null for any other. */
export function cobroEnParte({
  entregaInfo,
  registroEntrega,
  ...pedido
}: PedidoImpreso): DesgloseCobro | null {
  const entregadas = registroEntrega?.items ?? [];
  if (plegarEstado(entregaInfo?.status) !== "ENTREGADO PARCIAL" || entregadas.length === 0) return null;
  return desglosarCobro({ ...pedido, items: [...(pedido.items ?? [])] }, entregadas);
}

/** The lines of an order, or of what stayed with the client when it was delivered in part. */
function deliveredInvoiceLines(pedido: PedidoImpreso): LineaImpresa[] {
  const { items = [], registroEntrega } = pedido;
  const cobro = cobroEnParte(pedido);
  if (cobro) {
    const entregadas = registroEntrega?.items ?? [];
    const cobradas = comoSeCobran([...items], entregadas);
    return entregadas.map((entrega, posicion) =>
      lineaEntregada(entrega, cobradas[posicion], cobro.lineas[posicion]),
    );
  }
  return items.map((linea) => {
    const unidades = unidadesDe(linea);
    const precio = aNumero(linea.precio);
    return { ...linea, unidades, precio, subtotal: aNumero(linea.subtotal, precio * unidades) };
  });
}

/** A line of the order with the units that stayed, at its price and discount; older records may have one of their own. */
function lineaEntregada(
  entrega: LineaEntrega,
  pedida: LineaImpresa | undefined,
  cobrado: number | undefined,
): LineaImpresa {
  const { sku, nombre, presentacion, precio } = entrega;
  const unidades = aNumero(entrega.cantidadEntregada);
  const entregaTag = marcaDeEntrega(aNumero(entrega.cantidadSolicitada), unidades);
  if (!pedida)
    return { sku, nombre, presentacion, precio, unidades, subtotal: precio * unidades, entregaTag };
  // Of an exchange that didn't take place nothing is picked up.
  const { cambioRecibido, ...entregada } = conUnidades({ ...pedida, unidades: unidadesDe(pedida) }, unidades);
  return { ...entregada, ...(unidades !== 0 && { cambioRecibido }), subtotal: aNumero(cobrado), entregaTag };
}

function marcaDeEntrega(solicitadas: number, entregadas: number): LineaImpresa["entregaTag"] {
  if (solicitadas <= 0 || entregadas >= solicitadas) return undefined;
  if (entregadas === 0) return "NO RECIBIDO";
  return entregadas > 0 ? "PARCIAL" : undefined;
}

function esLineaDevuelta(linea: LineaImpresa): boolean {
  return claseDeLinea(linea) === "devolucion" || linea.subtotal < -CASI_NADA;
}

export function esLineaCambiada(linea: LineaImpresa): boolean {
  return claseDeLinea(linea) === "cambio" && !esLineaDevuelta(linea);
}

/** The rows of a document: what is handed over in exchange comes last, and costs nothing. */
export function printableLines(lineas: readonly LineaImpresa[]): LineaImpresa[] {
  return [
    ...lineas.filter((linea) => !esLineaCambiada(linea)),
    ...lineas.filter(esLineaCambiada).map((linea) => ({
      ...linea,
      cambioRol: "entregar" as const,
      tag: "Cambio · Entregar",
      precio: 0,
      subtotal: 0,
    })),
  ];
}

export interface TotalesImpresos {
  bruto: number;
  descuento: number;
  devoluciones: number;
  /** Before a credit balance. */
  total: number;
}

export function sumarLineas(lineas: readonly LineaImpresa[]): TotalesImpresos {
  const vendidas = lineas.filter((linea) => !esLineaDevuelta(linea) && !esLineaCambiada(linea));
  const subtotal = (linea: LineaImpresa) => linea.subtotal;
  const descuento = descuentoDeLineas(vendidas.map((linea) => ({ ...linea, unidades: unidadesDe(linea) })));
  return {
    bruto: sumaDe(vendidas.map(subtotal)) + descuento,
    descuento,
    devoluciones: sumaDe(lineas.filter(esLineaDevuelta).map(subtotal)),
    total: sumaDe(lineas.map(subtotal)),
  };
}

export function hayImporte(valor: number): boolean {
  return Math.abs(valor) > CASI_NADA;
}

export function lineasDelDocumento(pedido: PedidoImpreso): LineaImpresa[] {
  return orderInvoiceLines(deliveredInvoiceLines(pedido));
}
