import {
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
  const { pedidos } = usePedidosDelDispositivo();
  return useLectura({
    key: id && pedidos && JSON.stringify([pedidos.access.scopeHash, id]),
    revision: pedidos?.revision ?? 0,
    ask: async () => {
      const detalle = id && pedidos && (await getLocalOrderDetail(pedidos.access.scope, id));
      return detalle ? orderFromLocalDetail(detalle) : null;
    },
  });
}
