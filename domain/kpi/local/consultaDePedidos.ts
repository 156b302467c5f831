import { nombresDeVendedor } from "../../pedidos/pedido";
import { plegar } from "../../texto";
import { recordarPorLista } from "../memoria";

/** Where the orders lie that give their seller a name: going through them once serves all sellers. */
const lugaresPorNombre = recordarPorLista((pedidos: readonly object[]) => {
  const lugares = new Map<string, number[]>();
  pedidos.forEach((pedido, lugar) => {
    for (const nombre of new Set(nombresDeVendedor(pedido).map(plegar))) {
      const suyos = lugares.get(nombre);
      if (suyos) suyos.push(lugar);
      else lugares.set(nombre, [lugar]);
    }
  });
  return lugares;
});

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
  const lugares = new Set([...persona].flatMap((nombre) => lugaresPorNombre(pedidos).get(nombre) ?? []));
  const suyos = [...lugares].sort((a, b) => a - b).flatMap((lugar) => pedidos[lugar] ?? []);
  conocidos.set(clave, suyos);
  return suyos;
}
