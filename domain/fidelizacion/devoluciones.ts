import { aNumero, redondearUnidades } from "../numero";
import { vueltasDe } from "../pedidos/devoluciones";
import { claseDeLinea } from "../pedidos/lineas";
import type { LineaPedido, Pedido } from "../pedidos/pedido";
import { claveSku } from "../productos/producto";
import type { LineaFidelizable } from "./lineas";

/** Units that came back, by SKU. */
export type Devueltas = ReadonlyMap<string, number>;

export function tieneDevolucion({ items = [] }: Pedido): boolean {
  return items.some((linea) => claseDeLinea(linea) === "devolucion");
}

/** What these documents brought back of the order that they name. */
export function unidadesDevueltas(documentos: readonly Pedido[]): Devueltas {
  const devueltas = new Map<string, number>();
  for (const { linea } of documentos.flatMap(vueltasDe)) {
    if (claseDeLinea(linea) !== "devolucion") continue;
    const sku = claveSku(linea.sku);
    devueltas.set(sku, redondearUnidades((devueltas.get(sku) ?? 0) + Math.abs(aNumero(linea.unidades))));
  }
  return devueltas;
}

interface Compra {
  items: readonly (LineaFidelizable & Pick<LineaPedido, "unidades" | "subtotal">)[];
  total: number;
}

/** A purchase without what came back of it: neither those units nor their share of the money were bought. */
export function sinDevueltas<UnaCompra extends Compra>(compra: UnaCompra, devueltas: Devueltas): UnaCompra {
  if (devueltas.size === 0) return compra;
  const quedan = new Map(devueltas);
  const items = compra.items.map((linea) => {
    const sku = claveSku(linea.sku);
    const vuelven = Math.min(Math.max(0, linea.unidades), quedan.get(sku) ?? 0);
    if (vuelven === 0) return linea;
    quedan.set(sku, (quedan.get(sku) ?? 0) - vuelven);
    const unidades = redondearUnidades(linea.unidades - vuelven);
    return { ...linea, unidades, qty: unidades, subtotal: (linea.subtotal * unidades) / linea.unidades };
  });
  const antes = valorVendido(compra.items);
  return { ...compra, items, total: antes === 0 ? 0 : (compra.total * valorVendido(items)) / antes };
}

function valorVendido(lineas: Compra["items"]): number {
  return lineas.reduce((suma, { subtotal }) => suma + Math.max(0, subtotal), 0);
}
