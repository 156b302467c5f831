import { contar } from "#domain/numero";
import { estaPorRevisar } from "#domain/pedidos/estados";
import { comoPedido, type Pedido } from "#domain/pedidos/pedido";
import type { Call } from "../functions/function";
import { notificar, personalCon, retirarAvisos } from "./notificar";

/** Not the route's own id: what is told under that is withdrawn when the route closes, and this is told then. */
function porRevisarDeRuta(manifiestoId: string): string {
  return `${manifiestoId}_por_revisar`;
}

/** Tells the office what a route has brought back: until somebody decides, it counts whole among the sales. */
export async function avisarPorRevisar(
  call: Call,
  { id, numeroManifiesto = id }: { id: string; numeroManifiesto?: string },
  pedidos: readonly Pedido[],
): Promise<void> {
  const { length } = pedidos.filter(estaPorRevisar);
  if (length === 0) return;
  notificar(call, await personalCon(call, ["pedidos:cambiar_estado"]), {
    titulo: "Pedidos por revisar",
    mensaje: `${numeroManifiesto}: ${contar(length, "pedido")} por revisar.`,
    tipo: "PEDIDOS_POR_REVISAR",
    refId: porRevisarDeRuta(id),
  });
}

/** Somebody has decided of an order that came back: with the last one of its route nothing waits any more. */
export async function seguirPorRevisar(
  call: Call,
  antes: Pedido | null,
  pedido: Pedido & { id: string },
): Promise<void> {
  if (!antes?.manifiestoId || !estaPorRevisar(antes) || estaPorRevisar(pedido)) return;
  const filters = [{ field: "manifiestoId", operator: "==", value: antes.manifiestoId } as const];
  const pedidos = await call.query({ collection: "pedidos", filters });
  if (pedidos.some(({ id, data }) => id !== pedido.id && estaPorRevisar(comoPedido(id, data)))) return;
  await retirarAvisos(call, porRevisarDeRuta(antes.manifiestoId));
}
