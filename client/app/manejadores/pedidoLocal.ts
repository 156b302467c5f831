import { getLocalOrderDetail } from "../../data/pedidos/consultas";
import { fetchOrder } from "../../data/pedidos/delServidor";
import { type LocalOrder, orderFromLocalDetail } from "../../data/pedidos/registroPedido";
import { pedidosDelDispositivo } from "../conexiones/historia";
import { raiz } from "../estado/raiz";

/**
 * An order as this device has it now; as the server has it while the company's orders are on their way here. Null when
 * there is none, or none for this person.
 */
export async function leerPedido(id: string): Promise<LocalOrder | null> {
  const { estado, pedidos } = pedidosDelDispositivo(raiz());
  if (estado === "no-los-ve") return null;
  if (estado === "en-camino") return fetchOrder(id);
  const detalle = await getLocalOrderDetail(pedidos.access.scope, id);
  return detalle && orderFromLocalDetail(detalle);
}
