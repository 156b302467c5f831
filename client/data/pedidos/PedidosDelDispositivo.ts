import { createContext, useContext } from "react";
import type { LocalFirstOrders } from "./consultasCliente";

/** Where the orders of the whole company stand on this device. */
export type PedidosDelDispositivo =
  /** `reintentar` is set while they couldn't be brought here: it tries again at once. */
  | { estado: "en-camino"; pedidos: null; reintentar: (() => void) | null }
  | { estado: "aqui"; pedidos: LocalFirstOrders }
  /** They aren't for the person who works here, and won't come. */
  | { estado: "no-los-ve"; pedidos: null };

export const ContextoPedidos = createContext<PedidosDelDispositivo>({
  estado: "en-camino",
  pedidos: null,
  reintentar: null,
});

/** Every screen that shows orders asks here, and says why it has none. */
export function usePedidosDelDispositivo(): PedidosDelDispositivo {
  return useContext(ContextoPedidos);
}
