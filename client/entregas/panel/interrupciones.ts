import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import { sumarRecaudo } from "#domain/entregas/recaudo";
import { avisoPedidoFuera, huellaDeEntrega } from "#domain/entregas/registroRecibido";
import type { RegistroEntrega } from "#domain/entregas/registros";
import type { Manifiesto, PedidoDeRuta } from "../../services";
import { showSuccess, showWarning } from "../../ui/notifier";
import { type Cobro, importesDeCobro } from "./cobro";
import type { Panel } from "./panel";

/** What the server tells may take a delivery out of somebody's hands. Then he hears why, whatever he is looking at. */

export function recibirRutas(panel: Panel, manifiestos: readonly Manifiesto[], confirmados: boolean): void {
  const { cobro: antes, guardandoEntrega } = panel.estado();
  const entregaba = cobroALaVista(panel) !== null;
  panel.despachar({ tipo: "manifiestosRecibidos", manifiestos, confirmados });
  // What is being sent is for its own answer to tell.
  if (!antes || guardandoEntrega || cobroALaVista(panel)) return;
  if (panel.estado().cobro) {
    if (entregaba) showWarning("La oficina cambió tu ruta. Abre de nuevo la entrega.");
    return;
  }
  const recibido = sumarRecaudo(importesDeCobro(antes));
  if (entregaba || recibido > 0) showWarning(avisoPedidoFuera(antes.pedidoEnEntrega, recibido));
}

export function recibirPedidosRuta(
  panel: Panel,
  pedidos: readonly PedidoDeRuta[],
  confirmados: boolean,
): void {
  const antes = cobroALaVista(panel);
  panel.despachar({ tipo: "pedidosRecibidos", pedidos, confirmados, momento: Date.now() });
  const cobro = cobroALaVista(panel);
  if (!dejarCobroResuelto(panel) && cobro && cobro !== antes) {
    showWarning("La oficina cambió este pedido. Revisa los productos y el valor antes de cobrar.");
  }
}

export const ENTREGA_REGISTRADA = "Entrega registrada.";
export const NOVEDAD_REGISTRADA = "Novedad registrada.";

/**
 * Leaves the checkout of an order that is seen to already: by the office, on another device, or by a sending of this
 * one whose answer was lost. What is being sent is for its own answer to tell, also when another checkout is open by
 * then. Answers whether the order was seen to.
 */
export function dejarCobroResuelto(
  panel: Panel,
  pedidoId = panel.estado().cobro?.pedidoEnEntrega.id,
): boolean {
  const { cobro, pedidosRuta, guardandoEntrega } = panel.estado();
  if (guardandoEntrega) return false;
  const enviado = panel.requestIdsEntrega.get(pedidoId ?? "")?.registro;
  const gestionados = pedidosRuta.filter(pedidoGestionado);
  for (const pedido of gestionados) panel.requestIdsEntrega.delete(pedido.id);
  const gestionado = gestionados.find(({ id }) => id === pedidoId);
  if (!gestionado) return false;

  const suyo = cobro?.pedidoEnEntrega.id === pedidoId ? cobro : null;
  const enLaPuerta = suyo !== null && cobroALaVista(panel) !== null;
  const recibido = suyo ? sumarRecaudo(importesDeCobro(suyo)) : 0;
  if (suyo) panel.despachar({ tipo: "cobroResuelto" });
  if (enviado && esLaMisma(enviado, gestionado.registroEntrega)) {
    showSuccess(enviado.npsScore > 0 ? ENTREGA_REGISTRADA : NOVEDAD_REGISTRADA);
  } else if (enLaPuerta || recibido > 0 || enviado) {
    const cual = enLaPuerta ? "Este pedido" : `El pedido de ${gestionado.clienteNombre || "este cliente"}`;
    showWarning(`${cual} ya fue gestionado. Revisa su estado en la ruta.`);
  }
  return true;
}

function esLaMisma(enviada: RegistroEntrega, guardada: RegistroEntrega | undefined): boolean {
  return guardada !== undefined && huellaDeEntrega(enviada) === huellaDeEntrega(guardada);
}

function cobroALaVista(panel: Panel): Cobro | null {
  const { cobro, vistaPanel } = panel.estado();
  return vistaPanel === "MANIFIESTO_VIEW" ? null : cobro;
}
