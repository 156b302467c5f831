import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import type { Manifiesto, PedidoDeRuta } from "../../services";
import { showWarning } from "../../ui/notifier";
import type { Cobro } from "./cobro";
import type { Panel } from "./panel";

/** What the server tells may take a delivery out of somebody's hands. Then he hears why, whatever he is looking at. */

export function recibirRutas(panel: Panel, manifiestos: readonly Manifiesto[], confirmados: boolean): void {
  const entregaba = cobroALaVista(panel) !== null;
  panel.despachar({ tipo: "manifiestosRecibidos", manifiestos, confirmados });
  if (entregaba && !cobroALaVista(panel)) {
    showWarning("La oficina cambió tu ruta. Abre de nuevo la entrega.");
  }
}

export function recibirPedidosRuta(
  panel: Panel,
  pedidos: readonly PedidoDeRuta[],
  confirmados: boolean,
): void {
  const antes = cobroALaVista(panel);
  panel.despachar({ tipo: "pedidosRecibidos", pedidos, confirmados });
  const cobro = cobroALaVista(panel);
  if (!cobro) return;
  if (cobro !== antes) {
    showWarning("La oficina cambió este pedido. Revisa los productos y el valor antes de cobrar.");
  } else if (gestionadoPorOtro(panel, cobro)) {
    panel.despachar({ tipo: "vistaElegida", vista: "MANIFIESTO_VIEW" });
    showWarning("Este pedido ya fue gestionado. Revisa su estado en la ruta.");
  }
}

function cobroALaVista(panel: Panel): Cobro | null {
  const { cobro, vistaPanel } = panel.estado();
  return vistaPanel === "MANIFIESTO_VIEW" ? null : cobro;
}

/** By the office or on another device. What this one has tried to send itself is for its own answer to tell. */
function gestionadoPorOtro(panel: Panel, { pedidoEnEntrega: { id } }: Cobro): boolean {
  const { pedidosRuta, guardandoEntrega } = panel.estado();
  if (guardandoEntrega || panel.requestIdsEntrega.has(id)) return false;
  return pedidosRuta.some((pedido) => pedido.id === id && pedidoGestionado(pedido));
}
