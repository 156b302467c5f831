import { aNumero, redondearUnidades } from "../numero";
import { claveSku } from "../productos/producto";
import { aMilisegundos } from "../tiempo";
import { claseDeLinea, esKit } from "./lineas";
import type { LineaPedido, Pedido } from "./pedido";

/** The goods behind the lines of an order: what is handed over, what comes back, and what it cost the company. */
export interface Mercancia {
  sku: string;
  unidades: number;
  /** What one unit had cost when it was sold. */
  costo: number | undefined;
}

/** What a line hands over: of a kit what is in it. */
export function loQueSale(linea: LineaPedido): Mercancia[] {
  const { sku, componentes = [], costoContableSnapshot: costo } = linea;
  const unidades = aNumero(linea.unidades);
  switch (claseDeLinea(linea)) {
    case "devolucion":
      return [];
    case "cambio":
      return [{ sku: claveSku(sku), unidades: Math.abs(unidades), costo }];
    case "venta":
      if (!esKit(linea)) return [{ sku: claveSku(sku), unidades, costo }];
      return componentes.map((componente) => ({
        sku: claveSku(componente.sku),
        unidades: aNumero(componente.qty ?? componente.cantidad) * unidades,
        costo: componente.costoContableSnapshot,
      }));
  }
}

/** What a line takes back, whether it can be sold again or not. */
export function loQueVuelve(linea: LineaPedido): Mercancia[] {
  const { sku, unidades, costoContableSnapshot: costo, cambioRecibido: recibido } = linea;
  switch (claseDeLinea(linea)) {
    case "devolucion":
      return [{ sku: claveSku(sku), unidades: Math.abs(aNumero(unidades)), costo }];
    case "cambio": {
      if (!recibido) return [];
      const { costoContableSnapshot: suyo } = recibido;
      return [{ sku: claveSku(recibido.sku), unidades: Math.abs(aNumero(recibido.unidades)), costo: suyo }];
    }
    case "venta":
      return [];
  }
}

/** How much of each product these lines hand over. */
export function unidadesQueSalen(lineas: readonly LineaPedido[]): ReadonlyMap<string, number> {
  return sumarMercancia(lineas.flatMap(loQueSale));
}

/** Units by product. */
export function sumarMercancia(
  mercancia: readonly Pick<Mercancia, "sku" | "unidades">[],
): ReadonlyMap<string, number> {
  const suma = new Map<string, number>();
  for (const { sku, unidades } of mercancia) {
    suma.set(sku, redondearUnidades((suma.get(sku) ?? 0) + unidades));
  }
  return suma;
}

/** Whether there is as much of every product as before. */
export function sigueTodo(ahora: ReadonlyMap<string, number>, antes: ReadonlyMap<string, number>): boolean {
  return [...antes].every(([sku, unidades]) => (ahora.get(sku) ?? 0) >= unidades);
}

export type CostosPorSku = ReadonlyMap<string, number>;

/** What one unit of each product had cost when these lines handed it over. */
export function costosDeVenta(lineas: readonly LineaPedido[]): CostosPorSku {
  const costos = new Map<string, number>();
  for (const { sku, costo } of lineas.flatMap(loQueSale)) {
    // A later purchase may have told it of one line only.
    if (costo !== undefined && !costos.get(sku)) costos.set(sku, costo);
  }
  return costos;
}

/** What the goods of an order had cost when they were sold, with those that later exchanges gave for them. */
export function costosDeOrigen(origen: Pedido, documentos: readonly Pedido[]): CostosPorSku {
  const cambiadas = documentos
    .toSorted((uno, otro) => aMilisegundos(uno.createdAt) - aMilisegundos(otro.createdAt))
    .flatMap(({ items = [] }) => items.filter((linea) => claseDeLinea(linea) === "cambio"));
  // What it gave in an exchange of its own belongs to another sale.
  const vendidas = (origen.items ?? []).filter((linea) => claseDeLinea(linea) === "venta");
  return costosDeVenta([...vendidas, ...cambiadas]);
}

/**
 * The returns and exchanges of an order with what their goods cost by now where they were sold; null when they have it
 * already.
 */
export function seguirCostos(lineas: readonly LineaPedido[], deOrigen: CostosPorSku): LineaPedido[] | null {
  const items = lineas.map((linea) => {
    return claseDeLinea(linea) === "venta" ? linea : conOtrosCostos(linea, (sku) => deOrigen.get(sku));
  });
  return items.some((linea, i) => linea !== lineas[i]) ? items : null;
}

/**
 * The line with other costs where `otro` tells one; the same line where nothing changes. Older kits only know what all of
 * them cost together: they keep it.
 */
export function conOtrosCostos(
  linea: LineaPedido,
  otro: (sku: string, costo: number) => number | undefined,
): LineaPedido {
  const partes = [...loQueSale(linea), ...loQueVuelve(linea)];
  if (esKit(linea) && partes.some(({ costo }) => costo === undefined)) return linea;
  const costos = new Map(partes.map(({ sku, costo = 0 }) => [sku, otro(sku, costo) ?? costo]));
  if (partes.every(({ sku, costo = 0 }) => costos.get(sku) === costo)) return linea;
  return conCostos(linea, (sku) => costos.get(sku) ?? 0);
}

/** The line with what its goods cost, each by itself. */
export function conCostos(linea: LineaPedido, costoDe: (sku: string) => number): LineaPedido {
  const { sku, componentes = [], cambioRecibido: recibido } = linea;
  if (claseDeLinea(linea) === "venta" && esKit(linea)) {
    const conSuCosto = componentes.map((uno) => ({
      ...uno,
      costoContableSnapshot: costoDe(claveSku(uno.sku)),
    }));
    const costoContableSnapshot = conSuCosto.reduce(
      (suma, uno) => suma + aNumero(uno.qty ?? uno.cantidad) * uno.costoContableSnapshot,
      0,
    );
    return { ...linea, componentes: conSuCosto, costoContableSnapshot };
  }
  return {
    ...linea,
    costoContableSnapshot: costoDe(claveSku(sku)),
    ...(recibido && {
      cambioRecibido: { ...recibido, costoContableSnapshot: costoDe(claveSku(recibido.sku)) },
    }),
  };
}
