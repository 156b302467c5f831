import { useMemo } from "react";
import { formatCop } from "#domain/dinero";
import { esEstadoAnulado } from "#domain/pedidos/pedido";
import type { Dia } from "#domain/tiempo";
import { esNoVenta, isVisitCompleted } from "#domain/visitas/visita";
import type { Visita } from "../../data";
import { exportLocalOrdersByDate, type LocalFirstOrders } from "../../data/pedidos";
import { useLectura } from "../../ui/useLectura";
import type { Resultados } from "./jornada";

/**
 * Which clients the seller has seen today, and what came of it: an order, a visit without one. Null until the device has
 * its orders: whom he has sold to already must not stand there as the next one.
 */
export function useResultadosDeHoy(
  pedidos: LocalFirstOrders | null,
  visitas: readonly Visita[],
  { hoy, usuarioId }: { hoy: Dia; usuarioId: string },
): Resultados | null {
  const { data: deHoy } = useLectura({
    key: pedidos && `${pedidos.access.scopeHash}:${hoy}`,
    revision: pedidos?.revision ?? 0,
    ask: async (signal) =>
      pedidos &&
      exportLocalOrdersByDate(pedidos.access.scope, pedidos.revision, { dateFrom: hoy, dateTo: hoy }, signal),
  });
  return useMemo(() => {
    if (!deHoy) return null;
    const resultados = new Map<string, string>();
    for (const visita of visitas) {
      const suya = visita.fecha === hoy && visita.usuarioId === usuarioId && isVisitCompleted(visita);
      if (suya)
        resultados.set(
          (visita.clienteCodigo ?? "").toLowerCase(),
          esNoVenta(visita) ? "No venta" : "Visitado",
        );
    }
    const vendido = new Map<string, number>();
    for (const { clienteId, vendedorId, total, estado } of deHoy) {
      if (vendedorId !== usuarioId || esEstadoAnulado(estado)) continue;
      const clave = clienteId.toLowerCase();
      vendido.set(clave, (vendido.get(clave) ?? 0) + total);
    }
    for (const [clave, total] of vendido) resultados.set(clave, formatCop(total));
    return resultados;
  }, [visitas, deHoy, hoy, usuarioId]);
}
