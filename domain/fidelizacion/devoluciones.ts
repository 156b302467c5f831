import { redondearUnidades } from "../numero";
import { precioNeto, vueltasDe } from "../pedidos/devoluciones";
import { claseDeLinea } from "../pedidos/lineas";
import type { LineaPedido, Pedido } from "../pedidos/pedido";
import { claveSku } from "../productos/producto";
import type { LineaFidelizable } from "./lineas";

/** Units that came back, and what was given back for one of them. */
export interface Devuelta {
  sku: string;
  unidades: number;
  precio: number;
}

export function tieneDevolucion({ items = [] }: Pedido): boolean {
  return items.some((linea) => claseDeLinea(linea) === "devolucion");
}

/** What these documents brought back of the order that they name. */
export function unidadesDevueltas(documentos: readonly Pedido[]): Devuelta[] {
  return documentos
    .flatMap(vueltasDe)
    .filter(({ linea }) => claseDeLinea(linea) === "devolucion")
    .map(({ linea }) => ({ sku: claveSku(linea.sku), unidades: linea.unidades, precio: precioNeto(linea) }));
}

interface Compra {
  items: readonly (LineaFidelizable & Pick<LineaPedido, "unidades" | "subtotal">)[];
  total: number;
}

/** A purchase without what came back of it: neither those units nor their share of the money were bought. */
export function sinDevueltas<UnaCompra extends Compra>(
  compra: UnaCompra,
  devueltas: readonly Devuelta[],
): UnaCompra {
  if (devueltas.length === 0) return compra;
  const items = devueltas.reduce<Compra["items"]>(sinDevuelta, compra.items);
  const antes = valorVendido(compra.items);
  return { ...compra, items, total: antes === 0 ? 0 : (compra.total * valorVendido(items)) / antes };
}

/** Takes units off the lines that cost most nearly what was given back: a gift that comes back leaves what was paid. */
function sinDevuelta(items: Compra["items"], { sku, unidades, precio }: Devuelta): Compra["items"] {
  const diferencia = (linea: Compra["items"][number]) => Math.abs(linea.subtotal / linea.unidades - precio);
  const suyas = items
    .filter((linea) => claveSku(linea.sku) === sku && linea.unidades > 0)
    .sort((una, otra) => diferencia(una) - diferencia(otra));
  let faltan = unidades;
  const quedan = new Map(
    suyas.map((linea) => {
      const vuelven = Math.min(linea.unidades, faltan);
      faltan = redondearUnidades(faltan - vuelven);
      return [linea, redondearUnidades(linea.unidades - vuelven)];
    }),
  );
  return items.map((linea) => {
    const suyasQuedan = quedan.get(linea) ?? linea.unidades;
    if (suyasQuedan === linea.unidades) return linea;
    const subtotal = (linea.subtotal * suyasQuedan) / linea.unidades;
    return { ...linea, unidades: suyasQuedan, qty: suyasQuedan, subtotal };
  });
}

function valorVendido(lineas: Compra["items"]): number {
  return lineas.reduce((suma, { subtotal }) => suma + Math.max(0, subtotal), 0);
}
