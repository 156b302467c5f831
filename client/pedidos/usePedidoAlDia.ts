import {
  fetchOrder,
  getLocalOrderDetail,
  type LocalOrder,
  orderFromLocalDetail,
  usePedidosDelDispositivo,
} from "../data/pedidos";
import { type Lectura, useLectura } from "../ui/useLectura";

/**
 * An order as it stands now, with its lines, also while others change it. Undefined until it has been read, null once
 * somebody has deleted it.
 */
export function usePedidoAlDia(id: string | null): LocalOrder | null | undefined {
  return useLecturaDePedido(id).data;
}

/** The same for a screen that says why it has none. */
export function useLecturaDePedido(id: string | null): Lectura<LocalOrder | null> {
  const { estado, pedidos } = usePedidosDelDispositivo();
  // While the company's orders are on their way here, the server says how this one stands.
  const donde = pedidos?.access.scopeHash ?? (estado === "en-camino" ? "servidor" : null);
  return useLectura({
    key: id && donde && JSON.stringify([donde, id]),
    revision: pedidos?.revision ?? 0,
    ask: async () => {
      if (!id) return null;
      if (!pedidos) return fetchOrder(id);
      const detalle = await getLocalOrderDetail(pedidos.access.scope, id);
      return detalle ? orderFromLocalDetail(detalle) : null;
    },
  });
}
