import { useMemo } from "react";
import { esPorProducto } from "#domain/incentivos/edicion";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { comoRegistro } from "#domain/registro";
import type { Dia } from "#domain/tiempo";
import { type Consulta, useConsultaViva } from "../data";
import { type LocalFirstOrders, type LocalOrder, useLocalOrdersSnapshot } from "../data/pedidos";

/** The records by which somebody's progress is counted, wherever it is shown. */

function primerDia(incentivos: readonly IncentiveRule[]): Dia | undefined {
  return incentivos.map(({ startDate = "" }) => startDate).sort()[0];
}

/** The orders that count for some incentives; null until they are there. */
export function usePedidosContados(
  incentivos: readonly IncentiveRule[],
  pedidos: LocalFirstOrders | null,
): readonly LocalOrder[] | null {
  const dateFrom = primerDia(incentivos);
  // Products are counted line by line, and what comes back on the day of its sale, whenever that was.
  const consulta = incentivos.some(esPorProducto) ? {} : { dateFrom, headersOnly: true };
  const { orders, ready } = useLocalOrdersSnapshot(dateFrom === undefined ? null : pedidos, consulta);
  return ready ? orders : null;
}

/** The closed routes that count for some incentives, of one delivery person or of all; undefined until they are there. */
export function useRutasContadas(incentivos: readonly IncentiveRule[], entregadorId?: string) {
  const desde = primerDia(incentivos.filter(({ metricType }) => metricType === "DELIVERIES_COMPLETED"));
  const consulta: Consulta<"manifiestos_entrega"> = {
    collection: "manifiestos_entrega",
    filters: [
      { field: "estado", operator: "==", value: "FINALIZADO" },
      { field: "fecha", operator: ">=", value: desde ?? "" },
      ...(entregadorId === undefined
        ? []
        : [{ field: "entregadorId", operator: "==", value: entregadorId } as const]),
    ],
  };
  const { data } = useConsultaViva(desde === undefined ? [] : [consulta]);
  return useMemo(() => data?.map(({ id, data }) => comoRegistro(id, data)), [data]);
}
