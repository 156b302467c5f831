import { createContext, useContext } from "react";
import { NO_VE_LOS_PEDIDOS } from "#domain/permisos/copiaPedidos";
import type { LocalFirstOrders } from "./consultasCliente";
import { canHoldOrders } from "./contrato";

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

const SIN_CERTIFICADO =
  "Esta página no es segura (http://), y así el navegador no recibe los pedidos. Ábrela con https:// o pídele esa dirección a quien administra el sistema.";

/** Why the orders will never come to this device; null where they are here or on their way. */
export function porQueNoLlegan({ estado }: PedidosDelDispositivo): string | null {
  if (estado === "no-los-ve") return NO_VE_LOS_PEDIDOS;
  return estado === "en-camino" && !canHoldOrders() ? SIN_CERTIFICADO : null;
}
