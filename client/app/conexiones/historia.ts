import type { LocalFirstOrders } from "../../data/pedidos/consultasCliente";
import type { PedidosDelDispositivo } from "../../data/pedidos/PedidosDelDispositivo";
import { derivar } from "../estado/derivar";
import type { Raiz } from "../estado/raiz";
import { idRolSesion, recibePedidos } from "../estado/sesion";

/** Orders and histories, as every module gets them. */

/** The device's orders, if they are of this person in his present role. */
export function pedidosVigentes(actual: Raiz): LocalFirstOrders | null {
  const { pedidos } = actual.historia;
  const titular = pedidos?.access.scope;
  const esSuyo = titular?.userId === actual.sesion.sesion?.user && titular?.roleId === idRolSesion(actual);
  return esSuyo ? pedidos : null;
}

/** What `usePedidosDelDispositivo` answers. */
export const pedidosDelDispositivo = derivar(
  (actual) => [pedidosVigentes(actual), recibePedidos(actual), actual.historia.reintentarPedidos],
  (pedidos, recibe, reintentar): PedidosDelDispositivo => {
    if (recibe === false) return { estado: "no-los-ve", pedidos: null };
    return pedidos ? { estado: "aqui", pedidos } : { estado: "en-camino", pedidos, reintentar };
  },
);
