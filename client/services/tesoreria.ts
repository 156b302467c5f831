import { useCallback, useEffect, useState } from "react";
import type { CuentaTesoreria } from "#domain/tesoreria/registros";
import { InFlight } from "../base/inFlight";
import { backendAuth } from "../data";
import { callServer } from "./callServer";
import { sessionScope } from "./sessionScope";

const treasuryAccountsInFlight = new InFlight<CuentaTesoreria[]>();

/** The accounts that may receive money of a kind ("RECAUDO": what is collected at the door and in receivables). */
export function fetchTreasuryAccounts(uso: string): Promise<CuentaTesoreria[]> {
  return treasuryAccountsInFlight.share(`${backendAuth.currentUser?.uid ?? ""}:${uso}`, async () => {
    const { cuentas } = await callServer("listarDestinosTesoreria", { uso });
    return cuentas;
  });
}

export interface CuentasTesoreria {
  cuentas: CuentaTesoreria[];
  cargando: boolean;
  error: string;
  recargar: () => void;
}

/**
 * What this page has read stays in force while it is read again, or can't be: a delivery that was opened with signal is
 * entered to its end in a cellar. The server looks at the accounts anyway.
 */
const conocidas = new Map<string, CuentaTesoreria[]>();
const SIN_CUENTAS: CuentaTesoreria[] = [];

export function useCuentasTesoreria(uso: string, enabled = true): CuentasTesoreria {
  const clave = `${sessionScope()}:${uso}`;
  const [cargando, setCargando] = useState(false);
  const [error, setError] = useState("");
  const [recarga, setRecarga] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `recarga` asks again
  useEffect(() => {
    if (!enabled) return;
    let open = true;
    setCargando(true);
    setError("");
    fetchTreasuryAccounts(uso)
      .then((recibidas) => {
        conocidas.set(clave, recibidas);
      })
      .catch((failure: unknown) => {
        const texto = failure instanceof Error ? failure.message : "";
        if (open) setError(texto || "No fue posible consultar las cuentas.");
      })
      .finally(() => {
        if (open) setCargando(false);
      });
    return () => {
      open = false;
    };
  }, [uso, enabled, recarga, clave]);

  const recargar = useCallback(() => setRecarga((veces) => veces + 1), []);
  const cuentas = conocidas.get(clave);
  if (cuentas) return { cuentas, cargando: false, error: "", recargar };
  return { cuentas: SIN_CUENTAS, cargando, error, recargar };
}
