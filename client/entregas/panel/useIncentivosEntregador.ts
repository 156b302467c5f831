import { useMemo } from "react";
import { esIncentivoDeEntrega, type IncentiveRule } from "#domain/incentivos/incentivo";
import { esRegistro } from "#domain/registro";
import { useConfigDocument, useTodayKey } from "../../data";

const NINGUNO: readonly unknown[] = [];

/** Today's incentives on deliveries, the team's and his own; null until they have come once. */
export function useIncentivosEntregador(entregadorId: string): readonly IncentiveRule[] | null {
  const hoy = useTodayKey();
  const { data, answered } = useConfigDocument("configuracion/incentivosLista", "items", NINGUNO);
  return useMemo(() => {
    if (!answered) return null;
    return data.filter(esIncentivo).filter((incentivo) => esIncentivoDeEntrega(incentivo, entregadorId, hoy));
  }, [data, answered, entregadorId, hoy]);
}

/** One spoiled entry must not take the others with it. */
function esIncentivo(valor: unknown): valor is IncentiveRule {
  return esRegistro(valor) && typeof valor.id === "string" && typeof valor.assignedUserId === "string";
}
