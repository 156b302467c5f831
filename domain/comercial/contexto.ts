import type { Cliente } from "../clientes/cliente";
import type { Pedido } from "../pedidos/pedido";
import type { Producto } from "../productos/producto";
import { type Dia, diaEnBogota } from "../tiempo";
import { idDeEstrategia } from "./lineaOferta";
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
  /**
   * Ids of the offers that an order was given when it was made. It stays with them when it is edited later: neither
   * the clock nor the client's record is asked again, only whether the order still holds what earns them.
   */
  ofertasAcordadas?: ReadonlySet<string>;
  /** The strategy whose rules are being asked. */
  ofertaEvaluacion?: EstrategiaComercial;
}

export function estaAcordada({ ofertasAcordadas }: ContextoOferta, estrategia: EstrategiaComercial): boolean {
  return ofertasAcordadas?.has(idDeEstrategia(estrategia)) === true;
}

export function diaDeVenta({ fechaHora }: ContextoOferta): Dia {
  return diaEnBogota(fechaHora);
}
