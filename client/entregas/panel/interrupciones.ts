import { sameValue } from "#domain/documents";
import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import { importesDeRecaudo, sumarRecaudo } from "#domain/entregas/recaudo";
import { avisoPedidoCambiado, avisoPedidoFuera, huellaDeEntrega } from "#domain/entregas/registroRecibido";
import type { RegistroEntrega } from "#domain/entregas/registros";
import type { Manifiesto, PedidoDeRuta } from "../../services";
import { addWarning, showSuccess, showWarning } from "../../ui/notifier";
import { importe } from "../importe";
import { type Cobro, importesDeCobro } from "./cobro";
import type { EstadoPanel } from "./estado";
import { olvidarSolicitud, type Panel } from "./panel";

/**
 * What the server tells may take a delivery out of somebody's hands. Then he hears why, whatever he is looking at. First of
 * the one that he is at: that takes the place of a question about it. Each other is about another client's money, and hides
 * nothing.
 */

export function recibirRutas(panel: Panel, manifiestos: readonly Manifiesto[], confirmados: boolean): void {
  const antes = panel.estado();
  const aLaVista = cobroALaVista(panel);
  panel.despachar({ tipo: "manifiestosRecibidos", manifiestos, confirmados });
  avisarSiSeCerro(panel);
  const ahora = panel.estado();
  const interrumpida = aLaVista && !cobroALaVista(panel) && cobroDe(ahora, aLaVista.pedidoEnEntrega.id);
  if (interrumpida && !antes.guardandoEntrega) {
    showWarning("La oficina cambió tu ruta. Abre de nuevo la entrega.");
  }
  for (const cobro of todosLosCobros(antes)) {
    const { id } = cobro.pedidoEnEntrega;
    if (vaEnviado(antes, id) || cobroDe(ahora, id)) continue;
    const recibido = sumarRecaudo(importesDeCobro(cobro));
    const aviso = avisoPedidoFuera(cobro.pedidoEnEntrega, recibido);
    if (cobro === aLaVista) showWarning(aviso);
    else if (recibido > 0) addWarning(aviso);
  }
}

export function recibirPedidosRuta(
  panel: Panel,
  pedidos: readonly PedidoDeRuta[],
  confirmados: boolean,
): void {
  const antes = todosLosCobros(panel.estado());
  const aLaVista = cobroALaVista(panel);
  panel.despachar({ tipo: "pedidosRecibidos", pedidos, confirmados, momento: Date.now() });
  for (const cobro of antes) {
    const { id } = cobro.pedidoEnEntrega;
    if (dejarCobroResuelto(panel, id) || cobroDe(panel.estado(), id) === cobro) continue;
    const recibido = sumarRecaudo(importesDeCobro(cobro));
    if (cobro === aLaVista) {
      showWarning("La oficina cambió este pedido. Revisa los productos y el valor antes de cobrar.");
    } else if (recibido > 0) addWarning(avisoPedidoCambiado(cobro.pedidoEnEntrega, recibido));
  }
  olvidarSolicitudesResueltas(panel);
}

export const JORNADA_FINALIZADA = "JORNADA FINALIZADA";

/** The day was closed although its answer was lost: its route has gone, and its person waits to hear why. */
export function avisarSiSeCerro(panel: Panel): boolean {
  const { estadoManifiestos, manifiestoActivo, cierreSinRespuesta } = panel.estado();
  const seFue = estadoManifiestos === "ready" && manifiestoActivo?.id !== cierreSinRespuesta;
  if (cierreSinRespuesta === "" || !seFue) return false;
  panel.despachar({ tipo: "cierreSabido" });
  showSuccess(JORNADA_FINALIZADA);
  return true;
}

export const ENTREGA_REGISTRADA = "Entrega registrada.";
export const NOVEDAD_REGISTRADA = "Novedad registrada.";

/**
 * Leaves the checkout of an order that is seen to already: by the office, on another device, or by a sending of this
 * one whose answer was lost. What is being sent is for its own answer to tell, also when another checkout is open by
 * then. Answers whether the order was seen to.
 */
export function dejarCobroResuelto(panel: Panel, pedidoId: string): boolean {
  const estado = panel.estado();
  if (vaEnviado(estado, pedidoId)) return false;
  const gestionado = estado.pedidosRuta.find(({ id }) => id === pedidoId);
  if (!gestionado || !pedidoGestionado(gestionado)) return false;

  const enviado = panel.requestIdsEntrega.get(pedidoId)?.registro;
  const suyo = cobroDe(estado, pedidoId);
  const registrada = (queSeRegistro: string) =>
    showSuccess(deQuien(panel, { pedidoId, clienteNombre: gestionado.clienteNombre ?? "" }, queSeRegistro));
  const enLaPuerta = suyo !== undefined && suyo === cobroALaVista(panel);
  const recibido = suyo ? sumarRecaudo(importesDeCobro(suyo)) : 0;
  olvidarSolicitud(panel, pedidoId);
  panel.despachar({ tipo: "cobroResuelto", pedidoId });
  if (enviado && esLaMisma(enviado, gestionado.registroEntrega)) {
    registrada(enviado.npsScore > 0 ? ENTREGA_REGISTRADA : NOVEDAD_REGISTRADA);
  } else if (suyo && esLoAnotado(suyo, gestionado.registroEntrega)) {
    registrada(ENTREGA_REGISTRADA);
  } else if (enLaPuerta || recibido > 0 || enviado) {
    const resto = "ya fue gestionado. Revisa su estado en la ruta.";
    const dinero = recibido > 0 ? ` Habías anotado ${importe(recibido)}.` : "";
    if (enLaPuerta) showWarning(`Este pedido ${resto}`);
    else addWarning(`El pedido de ${gestionado.clienteNombre || "este cliente"} ${resto}${dinero}`);
  }
  return true;
}

/** Whoever is at the next door already has to hear which client it is about: he would take it for this one. */
export function deQuien(
  panel: Panel,
  { pedidoId, clienteNombre }: Pick<RegistroEntrega, "pedidoId" | "clienteNombre">,
  texto: string,
): string {
  const { cobro } = panel.estado();
  const enOtraPuerta = cobro !== null && cobro.pedidoEnEntrega.id !== pedidoId;
  return enOtraPuerta ? `${clienteNombre || "Otro cliente"}: ${texto}` : texto;
}

/** The phone closed the page while the delivery was on its way: nobody but the entries here knows what was sent. */
function esLoAnotado(cobro: Cobro, guardada: RegistroEntrega | undefined): boolean {
  if (!guardada || cobro.calificacionNps === 0) return false;
  const { items, recaudo } = guardada;
  return (
    sameValue(importesDeRecaudo(recaudo), importesDeCobro(cobro)) &&
    items.length === cobro.lineasEntrega.length &&
    items.every(({ cantidadEntregada }, i) => cantidadEntregada === cobro.lineasEntrega[i]?.cantidadEntregada)
  );
}

/** The next visit to the same client is another one. */
function olvidarSolicitudesResueltas(panel: Panel): void {
  const estado = panel.estado();
  for (const pedido of estado.pedidosRuta) {
    if (pedidoGestionado(pedido) && !vaEnviado(estado, pedido.id)) olvidarSolicitud(panel, pedido.id);
  }
}

function vaEnviado({ guardandoEntrega, pedidoEnviado }: EstadoPanel, pedidoId: string): boolean {
  return guardandoEntrega && pedidoEnviado === pedidoId;
}

function todosLosCobros({ cobro, apartados }: EstadoPanel): readonly Cobro[] {
  return cobro ? [cobro, ...apartados] : apartados;
}

function cobroDe(estado: EstadoPanel, pedidoId: string): Cobro | undefined {
  return todosLosCobros(estado).find(({ pedidoEnEntrega: { id } }) => id === pedidoId);
}

function esLaMisma(enviada: RegistroEntrega, guardada: RegistroEntrega | undefined): boolean {
  return guardada !== undefined && huellaDeEntrega(enviada) === huellaDeEntrega(guardada);
}

function cobroALaVista(panel: Panel): Cobro | null {
  const { cobro, vistaPanel } = panel.estado();
  return vistaPanel === "MANIFIESTO_VIEW" ? null : cobro;
}
