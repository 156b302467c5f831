/*
 * Reads the state, identity and day of a stored purchase under the various field names it may
 * carry. The checks for delivered, cancelled and returned share one normalised state, and a return
 * is tied to its purchase by comparing compraDeOrigen with idDeCompra.
 */
import { parseAmountValue } from "../dinero";
import { codigosDonde, ESTADOS_SIN_VENTA } from "../pedidos/estados";
import type { Pedido } from "../pedidos/pedido";
import { aTexto, codigoDeEstado, primerTexto } from "../texto";
import type { Dia } from "../tiempo";

/** How the goals read a client's earlier orders, which come from many years. */

export type Compra = Pedido & { id?: string };

const ENTREGADAS = [
  ...codigosDonde(({ venta, visita }) => venta === "FACTURADA" && visita === "HECHA"),
  "ENTREGADO_PARCIAL",
];
const ANULADAS = [...ESTADOS_SIN_VENTA.map(codigoDeEstado), "ANULADA", "ELIMINADO", "CANCELADO", "CANCELADA"];

/**
 * An empty estado falls through to status, and a purchase with neither counts as invoiced.
 */
export function estadoDeCompra(compra: Compra): string {
  return codigoDeEstado(compra.estado || compra.status || "FACTURADO");
}

export function estaEntregada(compra: Compra): boolean {
  return ENTREGADAS.includes(estadoDeCompra(compra));
}

export function estaAnulada(compra: Compra): boolean {
  return ANULADAS.includes(estadoDeCompra(compra));
}

/**
 * A negative total makes it a return whatever its state says.
 */
export function esDevolucion(compra: Compra): boolean {
  return estadoDeCompra(compra) === "DEVOLUCION" || parseAmountValue(compra.total) < 0;
}

/**
 * Gives trimmed text, so stray spaces don't break the match.
 */
export function idDeCompra(compra: Compra): string {
  return aTexto(compra.id).trim();
}

/** The purchase that a return gives back; empty when it names none. */
export function compraDeOrigen(devolucion: Compra): string {
  return primerTexto(devolucion, [
    "pedidoOrigenId",
    "pedidoOriginalId",
    "facturaOriginalId",
    "facturaOrigenId",
  ]);
}

export function diaDeCompra(compra: Compra): Dia {
  return primerTexto(compra, ["fecha", "fechaPedido"]).slice(0, 10);
}
