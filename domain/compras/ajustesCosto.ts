import { claseDeLinea } from "../pedidos/lineas";
import { conOtrosCostos } from "../pedidos/mercancia";
import type { LineaPedido } from "../pedidos/pedido";

/** A sold product whose cost was unknown until a purchase told it. Collection `ajustes_costo_pedido`. */
export type AjusteCosto = {
  facturaCompraId: string;
  pedidoId: string;
  sku: string;
  anterior: number;
  nuevo: number;
};

type Ajuste = Pick<AjusteCosto, "sku" | "anterior" | "nuevo">;

/**
 * Gives lines that were sold without a cost the one of the purchase; null when an order has no such line. What comes back
 * has the cost of its sale, whatever that is.
 */
export function completarCostos(
  lineas: readonly LineaPedido[],
  costos: ReadonlyMap<string, number>,
): { items: LineaPedido[]; ajustes: Ajuste[] } | null {
  const ajustados = new Map<string, number>();
  const items = lineas.map((linea) => {
    if (claseDeLinea(linea) !== "venta") return linea;
    return conOtrosCostos(linea, (sku, conocido) => {
      const costo = costos.get(sku);
      if (conocido || !costo) return undefined;
      ajustados.set(sku, costo);
      return costo;
    });
  });
  if (ajustados.size === 0) return null;
  return { items, ajustes: [...ajustados].map(([sku, nuevo]) => ({ sku, anterior: 0, nuevo })) };
}

/** Takes such corrections back. Lines that have got another cost since keep it. */
export function revertirCostos(lineas: readonly LineaPedido[], ajustes: readonly Ajuste[]): LineaPedido[] {
  return lineas.map((linea) =>
    conOtrosCostos(
      linea,
      (sku, costo) => ajustes.find((ajuste) => ajuste.sku === sku && ajuste.nuevo === costo)?.anterior,
    ),
  );
}

/**
 * The lines with what a purchase tells now, in place of the corrections that it had led to; null when they stay as they
 * are.
 */
export function reajustarCostos(
  lineas: readonly LineaPedido[],
  anotados: readonly Ajuste[],
  costos: ReadonlyMap<string, number>,
): { items: LineaPedido[]; ajustes: Ajuste[] } | null {
  const revertidas = revertirCostos(lineas, anotados);
  const { items, ajustes } = completarCostos(revertidas, costos) ?? { items: revertidas, ajustes: [] };
  const siguen = ajustes.every(({ sku, nuevo }) =>
    anotados.some((anotado) => anotado.sku === sku && anotado.nuevo === nuevo),
  );
  return siguen && ajustes.length === anotados.length ? null : { items, ajustes };
}
