import { claseDeLinea } from "#domain/pedidos/lineas";
import type { LineaPedido } from "#domain/pedidos/pedido";
import type { ProductoDeCatalogo } from "../buscador/catalogo";

export interface VueltaEnPedido {
  tipo: "devolucion" | "cambio";
  clienteId: string;
  /** The stored order that is being edited: what it brings back is on its lines. */
  pedidoId: string;
  /** The invoice that something on this order comes from already: an order refers to one. */
  origenId: string;
  lineas: readonly LineaPedido[];
  catalogo: readonly ProductoDeCatalogo[];
  listaPrecios: string;
  listasEnOrden: readonly string[];
  alAgregar: (lineas: readonly LineaPedido[], origenId: string) => void;
  alCerrar: () => void;
}

/** Whether an order still refers to the invoice that its returns come from. */
export function tieneVueltas(lineas: readonly LineaPedido[]): boolean {
  return lineas.some((linea) => claseDeLinea(linea) !== "venta");
}
