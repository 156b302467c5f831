import { plegarEstado } from "../texto";
import { ESTADOS_PEDIDO, type EstadoPedido, estadoDePedido, mismoEstado, type Pedido } from "./pedido";

/** The goods have left stock. */
export const STOCK_OUT_STATES: readonly string[] = [
  "FACTURADO",
  "EN RUTA",
  "ENTREGADO",
  "ENVIADO",
  "EN TRANSITO",
];

/** The goods are in stock. */
export const STOCK_BACK_STATES: readonly string[] = ["ANULADO", "PENDIENTE", "REVISION", "EN ESPERA"];

/**
 * What a change of state does to stock, in one word for the person who makes it. The stock itself moves by what the
 * order holds (`inventarioFueraDePedido`).
 */
export function direccionMovimientoInventario(antes: unknown, despues: unknown): "SUBTRACT" | "ADD" | "NONE" {
  const desde = plegarEstado(antes);
  const hacia = plegarEstado(despues);
  if (STOCK_BACK_STATES.includes(desde) && STOCK_OUT_STATES.includes(hacia)) return "SUBTRACT";
  if (STOCK_OUT_STATES.includes(desde) && STOCK_BACK_STATES.includes(hacia)) return "ADD";
  return "NONE";
}

/** The states in which an order may begin. */
export const ESTADOS_INICIALES: readonly EstadoPedido[] = ["FACTURADO", "PENDIENTE", "REVISION", "EN ESPERA"];

/** What stands over a stored order: nobody takes a void one for an invoice. */
export function rotuloDePedido(pedido: object): string {
  const estado = plegarEstado(estadoDePedido(pedido));
  return estado === "FACTURADO" ? "Pedido facturado" : `Pedido ${estado}`;
}

/** Where somebody may move an order by hand. What a counter sold goes back to the counter. */
export function estadosPosibles(
  pedido: Pedido,
  tiene: (permiso: "pedidos:cambiar_estado" | "pedidos:anular") => boolean,
): EstadoPedido[] {
  if (pedido.puntoVenta) return [];
  const actual = estadoDePedido(pedido);
  const suyos = ESTADOS_PEDIDO.filter(
    (estado) => tiene("pedidos:cambiar_estado") || (estado === "ANULADO" && tiene("pedidos:anular")),
  );
  return suyos.filter((estado) => !mismoEstado(estado, actual));
}
