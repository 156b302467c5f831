import { esPedidoDe } from "../../pedidos/pedido";
import { plegar } from "../../texto";
import { recordarPorLista } from "../memoria";

const filtrados = recordarPorLista((_pedidos: readonly object[]) => new Map<string, readonly unknown[]>());

/** One seller's orders: the same list for the same orders, so that figures are computed once. */
export function filterOrdersBySeller<Pedido extends object>(
  pedidos: readonly Pedido[],
  vendedorId: string,
  vendedorNombre = "",
): readonly Pedido[] {
  const persona = new Set([vendedorId, vendedorNombre].map(plegar).filter((nombre) => nombre !== ""));
  const conocidos = filtrados(pedidos) as Map<string, readonly Pedido[]>;
  const clave = JSON.stringify([...persona]);
  const conocido = conocidos.get(clave);
  if (conocido) return conocido;
  const suyos = pedidos.filter((pedido) => esPedidoDe(pedido, persona));
  conocidos.set(clave, suyos);
  return suyos;
}
