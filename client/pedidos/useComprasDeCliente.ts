import { type ComprasDeCliente, preguntanPorCompras } from "#domain/ofertas/comprasDeCliente";
import { callServer } from "../services";
import { useLectura } from "../ui/useLectura";
import type { OfertaDePedido } from "./tarjeta/propiedades";

/** What the client has bought, where an offer asks for it; null until the server has answered. */
export function useComprasDeCliente(
  clienteId: string,
  ofertas: readonly OfertaDePedido[],
  pedidoId = "",
): { compras: ComprasDeCliente | null; preguntando: boolean } {
  const hacenFalta = clienteId !== "" && preguntanPorCompras(ofertas, pedidoId);
  const { data = null, loading } = useLectura({
    key: hacenFalta ? JSON.stringify([clienteId, pedidoId]) : null,
    ask: () => callServer("consultarComprasCliente", { clienteId, pedidoId }),
  });
  return { compras: data, preguntando: loading };
}
