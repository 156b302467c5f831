import type { Cliente } from "../clientes/cliente";
import type { Pedido } from "../pedidos/pedido";
import type { Producto } from "../productos/producto";
import { type Dia, diaEnBogota } from "../tiempo";
import type { ListaEnVigor } from "./preciosOferta";
import type { EstrategiaComercial } from "./registros";

/** The sale that offers are worked out for. */
export interface ContextoOferta extends ListaEnVigor {
  catalogo: readonly Producto[];
  cliente?: Cliente | null;
  /** The moment of the sale itself, in milliseconds. Days and hours are read from it as they are in Bogotá. */
  fechaHora: number;
  /** The client's orders and returns. Without them nothing that rests on earlier purchases is granted. */
  historialComprasCliente?: readonly Pedido[];
  /** In preference to the client's own field. */
  numeroFacturasCliente?: number;
  /** The strategy whose rules are being asked. */
  ofertaEvaluacion?: EstrategiaComercial;
}

export function diaDeVenta({ fechaHora }: ContextoOferta): Dia {
  return diaEnBogota(fechaHora);
}
