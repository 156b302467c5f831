import { useCallback, useEffect, useReducer, useState } from "react";
import type { KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import { scheduleLocalRetry } from "../../data/pedidos";
import { claveDeEntrada, peekKpiCard, persistKpiCard, readKpiCard } from "./tarjetasDelDia";

export interface PersistedKpiCard {
  result: KpiCardResult | null;
  /** It is known whether the device has a result. */
  ready: boolean;
  persist: (result: KpiCardResult) => Promise<void>;
}

/** A card's last result on this device. Without a copy of the orders, or without a key, there is none. */
export function usePersistedKpiCard(scopeHash: string | null, clave: string): PersistedKpiCard {
  const entrada = claveDeEntrada(scopeHash, clave);
  const [leida, setLeida] = useState<{ entrada: string; result: KpiCardResult | null } | null>(null);
  const [intento, reintentar] = useReducer((veces: number) => veces + 1, 0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt reads the same record again
  useEffect(() => {
    if (!scopeHash || entrada === "" || peekKpiCard(scopeHash, clave)) return;
    const control = new AbortController();
    let cancelarReintento = () => {};
    readKpiCard(scopeHash, clave, control.signal).then(
      (result) => {
        if (!control.signal.aborted) setLeida({ entrada, result });
      },
      (error: unknown) => {
        if (control.signal.aborted) return;
        console.error("[KPI] No fue posible restaurar la tarjeta local:", error);
        setLeida({ entrada, result: null });
        cancelarReintento = scheduleLocalRetry(reintentar);
      },
    );
    return () => {
      control.abort();
      cancelarReintento();
    };
  }, [scopeHash, clave, entrada, intento]);

  const persist = useCallback(
    (result: KpiCardResult) => persistKpiCard(scopeHash, clave, result),
    [scopeHash, clave],
  );
  const suya = leida?.entrada === entrada ? leida : null;
  const result = peekKpiCard(scopeHash, clave) ?? suya?.result ?? null;
  return { result, ready: result !== null || suya !== null, persist };
}
