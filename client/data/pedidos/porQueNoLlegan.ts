import { NO_VE_LOS_PEDIDOS } from "#domain/permisos/copiaPedidos";
import { canHoldOrders } from "./contrato";
import type { PedidosDelDispositivo } from "./PedidosDelDispositivo";

const SIN_CERTIFICADO =
  "Esta página no es segura (http://), y así el navegador no recibe los pedidos. Ábrela con https:// o pídele esa dirección a quien administra el sistema.";

/** Why the orders will never come to this device; null where they are here or on their way. */
export function porQueNoLlegan({ estado }: PedidosDelDispositivo): string | null {
  if (estado === "no-los-ve") return NO_VE_LOS_PEDIDOS;
  return estado === "en-camino" && !canHoldOrders() ? SIN_CERTIFICADO : null;
}
