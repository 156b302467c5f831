import { useCallback, useEffect, useState } from "react";
import type { CuentaTesoreria } from "#domain/tesoreria/registros";
import { InFlight } from "../base/inFlight";
import { onNetworkReturn } from "../base/network";
import { backendAuth, readScopedJson, writeScopedJson } from "../data";
import { callServer } from "./callServer";
import { sessionScope } from "./sessionScope";

const treasuryAccountsInFlight = new InFlight<CuentaTesoreria[]>();

/** The accounts that may receive money of a kind ("RECAUDO": what is collected at the door and in receivables). */
function fetchTreasuryAccounts(uso: string): Promise<CuentaTesoreria[]> {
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
 * What this device has read stays in force while it is read again, or can't be: a delivery is entered to its end in a
 * cellar, also after the phone has closed the page. The server looks at the accounts anyway.
 */
const conocidas = new Map<string, CuentaTesoreria[]>();

function recordar(clave: string, uso: string): CuentaTesoreria[] | undefined {
  const sabidas = conocidas.get(clave);
  if (sabidas) return sabidas;
  const guardadas = readScopedJson(`${GUARDADAS}${uso}`);
  // Only this file writes under the key.
  if (Array.isArray(guardadas)) conocidas.set(clave, guardadas);
  return conocidas.get(clave);
}

const GUARDADAS = "cuentas_tesoreria_v1:";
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
        // Somebody else may use the device by now.
        if (clave === `${sessionScope()}:${uso}`) writeScopedJson(`${GUARDADAS}${uso}`, recibidas);
      })
      .catch((failure: unknown) => {
        if (!open) return;
        const texto = failure instanceof Error ? failure.message : "";
        setError(texto || "No fue posible consultar las cuentas.");
      })
      .finally(() => {
        if (open) setCargando(false);
      });
    return () => {
      open = false;
    };
  }, [uso, enabled, recarga, clave]);

  const recargar = useCallback(() => setRecarga((veces) => veces + 1), []);
  useEffect(() => (error ? onNetworkReturn(recargar) : undefined), [error, recargar]);
  const cuentas = recordar(clave, uso);
  if (cuentas) return { cuentas, cargando: false, error: "", recargar };
  return { cuentas: SIN_CUENTAS, cargando, error, recargar };
}
