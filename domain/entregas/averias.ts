import type { LineaPedido } from "../pedidos/pedido";
import { claveSku } from "../productos/producto";
import type { RegistroEntrega } from "./registros";

export interface MercanciaAveriada {
  /** The product that somebody has to look at. */
  sku: string;
  nombre: string;
  unidades: number;
}

/**
 * What a client didn't take because it was damaged, by product. Only he was asked who was there: a whole order that comes back
 * because of the rain has the same cause on each of its lines. `lineas` are those of the order, as the record follows them.
 */
export function mercanciaAveriada(
  { items, npsScore }: Pick<RegistroEntrega, "items" | "npsScore">,
  lineas: readonly LineaPedido[],
): MercanciaAveriada[] {
  const averiadas = new Map<string, MercanciaAveriada>();
  if (npsScore === 0) return [];
  for (const [lugar, linea] of items.entries()) {
    const unidades = linea.cantidadSolicitada - linea.cantidadEntregada;
    if (linea.causaNovedad !== "AVERIA_RUTA" || unidades <= 0) continue;
    // A kit is no product itself, and what is in it lies together.
    const sku = claveSku(lineas[lugar]?.componentes?.[0]?.sku ?? linea.sku);
    const { nombre = linea.nombre, unidades: otras = 0 } = averiadas.get(sku) ?? {};
    averiadas.set(sku, { sku, nombre: nombre || sku, unidades: otras + unidades });
  }
  return [...averiadas.values()];
}
