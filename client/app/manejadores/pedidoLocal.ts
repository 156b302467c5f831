import { getLocalOrderDetail } from "../../data/pedidos/consultas";
import { type LocalOrder, orderFromLocalDetail } from "../../data/pedidos/registroPedido";
import { pedidosVigentes } from "../conexiones/historia";
import { raiz } from "../estado/raiz";

/** An order as this device has it now; null when it has none, or isn't ready yet. */
export async function leerPedido(id: string): Promise<LocalOrder | null> {
  const pedidos = pedidosVigentes(raiz());
  const detalle = pedidos && (await getLocalOrderDetail(pedidos.access.scope, id));
  return detalle && orderFromLocalDetail(detalle);
}
