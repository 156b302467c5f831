import type { GestionCartera } from "#domain/cartera/consultas";
import { useConsultaCartera, useListaCartera } from "../consultas";

/** What a client can pay now. With a promise its own invoice alone, and nothing once the promise is kept. */
export function useFacturasPorCobrar(clienteId: string, promesaId: string) {
  const buscada = useConsultaCartera("gestiones", promesaId ? [clienteId, "", promesaId] : null);
  const promesa = buscada.data?.gestiones.find((gestion) => esPromesaDe(gestion, clienteId, promesaId));
  const puedePreguntar = clienteId !== "" && (promesaId === "" || promesa !== undefined);
  const lista = useListaCartera(
    "facturas",
    puedePreguntar ? (cursor) => [clienteId, cursor, "", promesa?.pedidoId ?? ""] : null,
    ({ facturas, siguiente }) => ({ filas: facturas, siguiente }),
  );
  const yaNoEsta = buscada.data && !buscada.loading && !promesa;
  return {
    ...lista,
    loading: lista.loading || buscada.loading,
    error: buscada.error ?? lista.error,
    /** Somebody came to collect a promise that is kept by now, or gone. */
    promesaCerrada: promesaId !== "" && yaNoEsta === true,
    retry: () => {
      buscada.retry();
      lista.retry();
    },
  };
}

function esPromesaDe(
  { id, tipo, clienteId: suyo, estadoPago }: GestionCartera,
  clienteId: string,
  promesaId: string,
): boolean {
  return id === promesaId && tipo === "PROMESA" && suyo === clienteId && estadoPago !== "CUMPLIDA";
}
