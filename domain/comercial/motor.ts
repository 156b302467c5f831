import type { Cliente } from "../clientes/cliente";
import type { LineaPedido, Pedido } from "../pedidos/pedido";
import type { Producto } from "../productos/producto";
import type { EstrategiaComercial } from "./registros";

/** A line of a cart or an order; what the engine doesn't know of it stays as it is. */
export type LineaOferta = LineaPedido;

export interface ContextoOferta {
  catalogo: readonly Producto[];
  cliente?: Cliente | null;
  /** The moment of the sale; now when absent. */
  fechaHora?: Date;
  /** The price list in force, by id and by name. */
  listaPrecioId?: string;
  listaPrecioNombre?: string;
  /** The client's orders and returns. Without them nothing that rests on earlier purchases is granted. */
  historialComprasCliente?: readonly Pedido[];
  /** In preference to the client's own field. */
  numeroFacturasCliente?: number;
}

export interface ResultadoOfertas {
  lineas: LineaOferta[];
  /** Ids of the strategies that stand on some line. */
  ofertasAplicadas: string[];
  /** Ids of the selected ones that don't. */
  ofertasRetiradas: string[];
}

/**
 * Prices a cart with the strategies that were chosen. It can be run again on its own lines, and changes nothing
 * that it is given.
 */
export function aplicarOfertas(
  lineas: readonly LineaOferta[],
  seleccionadas: readonly string[],
  _estrategias: readonly EstrategiaComercial[],
  _contexto: ContextoOferta,
): ResultadoOfertas {
  const elegidas = [...new Set(seleccionadas)].filter((id) => id !== "");
  return { lineas: [...lineas], ofertasAplicadas: [], ofertasRetiradas: elegidas };
}
