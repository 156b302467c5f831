import { useEffect, useMemo, useState } from "react";
import { esIncentivo, esIncentivoDeEntrega, type IncentiveRule } from "#domain/incentivos/incentivo";
import { readScopedJson, useConfigDocument, useTodayKey, writeScopedJson } from "../../data";

const NINGUNO: readonly unknown[] = [];
const CLAVE = "entregador_incentivos";

/**
 * Today's incentives on deliveries, the team's and his own; null until they have come once. Until the server answers they
 * are those that this phone showed him last: he reads them without signal, and his list doesn't move when they come.
 */
export function useIncentivosEntregador(entregadorId: string): readonly IncentiveRule[] | null {
  const hoy = useTodayKey();
  const { data, answered } = useConfigDocument("configuracion/incentivosLista", "items", NINGUNO);
  const [vistos] = useState(() => readScopedJson(CLAVE, { scopeUser: entregadorId }));
  const conocidos = answered ? data : vistos;
  const incentivos = useMemo(() => {
    if (!Array.isArray(conocidos)) return null;
    return conocidos
      .filter(esIncentivo)
      .filter((incentivo) => esIncentivoDeEntrega(incentivo, entregadorId, hoy));
  }, [conocidos, entregadorId, hoy]);
  useEffect(() => {
    if (answered) writeScopedJson(CLAVE, incentivos, { scopeUser: entregadorId });
  }, [answered, incentivos, entregadorId]);
  return incentivos;
}
