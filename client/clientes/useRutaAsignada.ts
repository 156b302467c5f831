import { useEffect, useState } from "react";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { clientRouteNameFromDocs, type DocumentRecord, subscribeOptimizedRoutes } from "../data";

/**
 * The route that is driven to a client now, which may no longer be the one on his record; null while it isn't known
 * or several would fit.
 */
export function useRutaAsignada(
  cliente: ClienteConId | null,
  { avisoDeFallo, includeInactive = false }: { avisoDeFallo: string; includeInactive?: boolean },
): string | null {
  const [rutas, setRutas] = useState<readonly DocumentRecord[]>([]);
  const hayCliente = cliente !== null;

  useEffect(() => {
    if (!hayCliente) return;
    return subscribeOptimizedRoutes(setRutas, (fallo) => console.error(avisoDeFallo, fallo));
  }, [hayCliente, avisoDeFallo]);

  return cliente && clientRouteNameFromDocs(rutas, cliente, { includeInactive });
}
