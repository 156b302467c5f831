import { useMemo } from "react";
import type { HistorialSaldoFavor } from "#domain/cartera/historialSaldoFavor";
import {
  consultarSaldoFavorCliente,
  fetchCreditHistoryDeduped,
  isCreditHistoryStale,
  readCachedCreditHistory,
  sessionScope,
} from "../../services";
import { useLecturaPaginada } from "../../ui/useLecturaPaginada";

const conFilas = (historial: HistorialSaldoFavor) => ({ ...historial, filas: historial.movimientos });

/**
 * What came into a client's credit balance and what his orders took. The page that the device has shows at once, and it
 * is asked for again when it is old or the balance has changed since.
 */
export function useHistorialSaldo(clienteId: string, saldoFavorUpdatedAt: string) {
  const sesion = sessionScope();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another session has pages of its own
  const previa = useMemo(() => {
    const guardada = readCachedCreditHistory(clienteId);
    return guardada ? conFilas(guardada.historial) : undefined;
  }, [clienteId, sesion]);
  return useLecturaPaginada({
    key: JSON.stringify([sesion, clienteId]),
    revision: saldoFavorUpdatedAt,
    previa,
    ask: async (cursor) => {
      const guardada = readCachedCreditHistory(clienteId);
      if (cursor === "" && guardada && !isCreditHistoryStale(guardada, saldoFavorUpdatedAt)) {
        return conFilas(guardada.historial);
      }
      const pedir = () => consultarSaldoFavorCliente(clienteId, cursor);
      return conFilas(await fetchCreditHistoryDeduped(clienteId, cursor, saldoFavorUpdatedAt, sesion, pedir));
    },
    idDe: ({ id }) => id,
  });
}
