import type { Cliente } from "../clientes/cliente";
import type { Acuerdo } from "../pedidos/acuerdo";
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
  /** What the order was sold at, when a stored one is edited. */
  acuerdo?: Acuerdo | undefined;
  /**
   * The strategy stays with an order that had it when it was made: neither the clock nor the client's record is asked
   * again, only whether the order still holds what earns it.
   */
  esAcordada?: boolean;
  /** The strategy whose rules are being asked. */
  ofertaEvaluacion?: EstrategiaComercial;
}

export function diaDeVenta({ fechaHora }: ContextoOferta): Dia {
  return diaEnBogota(fechaHora);
}
