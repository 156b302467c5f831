/*
 * Takes a visit from the opened order to its booking on the server. A delivery and a reason for
 * not delivering are each checked and confirmed in their own way, then share one sending routine
 * that differs only in the `Visita` it is given. Sending marks the panel as busy, keeps one
 * request id per order across retries, and ends in a booked visit, a definite failure or an
 * outcome still unknown. The panel's state is read again after each wait, since it may have moved
 * on meanwhile.
 */
import { PALABRA_NOVEDAD } from "#domain/entregas/novedades";
import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import { sumarRecaudo } from "#domain/entregas/recaudo";
import { crearRegistroEntrega, crearRegistroNovedad } from "#domain/entregas/registroEntrega";
import { avisoPedidoFuera } from "#domain/entregas/registroRecibido";
import type { RegistroEntrega } from "#domain/entregas/registros";
import { type CuentasRecaudo, revisarEntrega } from "#domain/entregas/revisionEntrega";
import { aTextoIso } from "#domain/tiempo";
import { serverNow } from "../../data";
import { enviarRegistroEntrega, failureCode, leavesOutcomeOpen, newClientRequestId } from "../../services";
import { showConfirm, showError, showSuccess, showWait, showWarning } from "../../ui/notifier";
import { formatoNumero } from "../importe";
import { type Cobro, esACredito, importesDeCobro, totalDeCobro } from "./cobro";
import { puedeAbrirEntrega } from "./estado";
import { type Entregador, exigirRutaConfirmada, mensajeDe, puedeOperar, tienePermiso } from "./guardia";
import { dejarCobroResuelto, deQuien, ENTREGA_REGISTRADA, NOVEDAD_REGISTRADA } from "./interrupciones";
import { olvidarSolicitud, type Panel } from "./panel";

/** A visit at a client's door: open it, book what was delivered, or why nothing was. */

export function iniciarEntrega(panel: Panel, quien: Entregador, pedido: PedidoRuta): void {
  // `exigirRutaConfirmada` is only asked when the panel can't open deliveries as it stands.
  const seConoce = puedeAbrirEntrega(panel.estado()) || exigirRutaConfirmada(panel);
  if (!seConoce || !tienePermiso(quien, "No tienes permiso para registrar entregas.")) return;
  if (pedido.items.length > 0) panel.despachar({ tipo: "cobroAbierto", pedido });
  else {
    showError(
      "Este pedido no contiene productos disponibles para registrar la entrega. Recarga el manifiesto e inténtalo nuevamente.",
    );
  }
}

export function registrarEntrega(panel: Panel, quien: Entregador, cuentasRecaudo: CuentasRecaudo): void {
  if (!puedeOperar(panel, quien, "No tienes permiso para registrar entregas.")) return;
  const { cobro, guardandoEntrega } = panel.estado();
  if (!cobro || guardandoEntrega) return;

  const importes = importesDeCobro(cobro);
  const totalACobrar = totalDeCobro(cobro);
  const aCredito = esACredito(cobro);
  const { lineasEntrega: lineas, calificacionNps: npsScore, observacionesEntrega: observaciones } = cobro;
  const entrega = { npsScore, lineas, importes, totalACobrar, aCredito, cuentasRecaudo };
  const revision = revisarEntrega(entrega, formatoNumero);
  // A non-null `aviso` stops here, before any question is shown; past this point `metodo` can be
  // used for the record.
  if (revision.aviso !== null) {
    showWarning(revision.aviso);
    return;
  }

  const { metodo } = revision;
  const { cuentas } = cuentasRecaudo;
  // On credit the question names what is collected now, not the order's total: with 50000 due and
  // 20000 paid it asks about 20000, while `total` below stays 50000.
  const pregunta = aCredito
    ? `Registrar entrega a crédito · Recaudo ${formatoNumero.format(sumarRecaudo(importes))}`
    : `COBRAR ${formatoNumero.format(totalACobrar)}`;
  showConfirm(pregunta, () =>
    enviarVisita(panel, cobro, {
      registro: () =>
        crearRegistroEntrega(visitaDe(cobro, quien), { npsScore, observaciones, importes, metodo, cuentas }),
      estado: () => "ENTREGADO",
      total: totalACobrar,
      exito: ENTREGA_REGISTRADA,
      fallo: (motivo) => showError("ERROR_GUARDANDO_ENTREGA", [motivo || "Error desconocido"]),
    }),
  );
}

export function registrarNovedad(panel: Panel, quien: Entregador): void {
  if (!sigueEnLaPuerta(panel)) return;
  if (!tienePermiso(quien, "No tienes permiso para registrar novedades de entrega.")) return;
  const { cobro, guardandoEntrega } = panel.estado();
  const { tipoNovedad, motivoNovedad } = cobro ?? {};
  // Both the kind and the reason must be chosen, and an empty text counts as not chosen.
  if (guardandoEntrega || !cobro || !tipoNovedad || !motivoNovedad) {
    showWarning("Seleccione razón.");
    return;
  }
  showConfirm(`¿Confirmar ${PALABRA_NOVEDAD[tipoNovedad]}?`, () => {
    // Checked a second time because the route's confirmation may have lapsed while the question
    // was open.
    if (!sigueEnLaPuerta(panel)) return;
    void enviarVisita(panel, cobro, {
      registro: () => crearRegistroNovedad(visitaDe(cobro, quien), tipoNovedad, motivoNovedad),
      estado: ({ estadoFinal }) => estadoFinal,
      total: 0,
      exito: NOVEDAD_REGISTRADA,
      fallo: (motivo) => showError(`Error novedad. ${motivo}`.trim()),
    });
  });
}

/** Nobody waits for the signal before a closed shop. Its reason stays at this door, to be confirmed later. */
function sigueEnLaPuerta(panel: Panel): boolean {
  const confirmada = exigirRutaConfirmada(panel);
  if (!confirmada) panel.despachar({ tipo: "vistaElegida", vista: "MANIFIESTO_VIEW" });
  return confirmada;
}

/** It may be booked: to say that it failed would make people collect twice. */
const SIN_CONFIRMAR =
  "Se perdió la conexión y no es seguro que haya quedado registrado. Vuelve a enviarlo: no se registrará dos veces.";

/**
 * What differs between the two kinds of visit. `registro` is a function so that the record, with
 * its date, is made when the person confirms and not when the question appears.
 */
interface Visita {
  registro: () => RegistroEntrega;
  /** The state that the order shows until the server's copy arrives. */
  estado: (registro: RegistroEntrega) => string;
  total: number;
  exito: string;
  fallo: (motivo: string) => void;
}

async function enviarVisita(panel: Panel, cobro: Cobro, visita: Visita): Promise<void> {
  // The callers looked at `guardandoEntrega` before asking; another visit may have started sending
  // before the answer came.
  if (!exigirRutaConfirmada(panel) || panel.estado().guardandoEntrega) return;
  const pedidoId = cobro.pedidoEnEntrega.id;
  const registro = visita.registro();
  panel.despachar({ tipo: "envioIniciado", pedidoId });
  try {
    await enviarRegistroEntrega(registro, obtenerRequestIdEntrega(panel, registro));
  } catch (error) {
    console.error("[Entregador] Error registrando la visita:", error);
    // The id stands for a visit that was booked and is no longer what this one is.
    if (failureCode(error) === "functions/already-exists") olvidarSolicitud(panel, pedidoId);
    // Sent ahead of the early return below, so that each way a rejected send can end passes
    // through it.
    panel.despachar({ tipo: "envioFallido" });
    if (dejarCobroResuelto(panel, pedidoId)) return;
    const { manifiestoActivo } = panel.estado();
    // A definite failure is told as such. When the outcome is open, the message depends on whether
    // the order is still on the active route and can be sent again.
    if (!leavesOutcomeOpen(error)) visita.fallo(deQuien(panel, registro, mensajeDe(error)));
    // Its order has left the route meanwhile: it can't be sent again.
    else if (!manifiestoActivo?.pedidosIds?.includes(pedidoId)) {
      showWarning(avisoPedidoFuera(registro, registro.recaudo.monto));
    } else {
      const alSaberse = showWait(deQuien(panel, registro, SIN_CONFIRMAR));
      // The notice's handle is kept with the request that `obtenerRequestIdEntrega` stored, so
      // that whoever settles that request later can reach it.
      const solicitud = panel.requestIdsEntrega.get(pedidoId);
      if (solicitud) solicitud.alSaberse = alSaberse;
    }
    return;
  }
  // The id has served its purpose once the server accepts the record; after an open outcome it is
  // kept instead, for the retry.
  olvidarSolicitud(panel, pedidoId);
  const { estadoFinal: estadoDetallado, recaudo } = registro;
  const resultado = { estado: visita.estado(registro), estadoDetallado, total: visita.total, recaudo };
  panel.despachar({ tipo: "visitaRegistrada", pedidoId, resultado });
  showSuccess(deQuien(panel, registro, visita.exito));
}

function visitaDe({ pedidoEnEntrega, lineasEntrega }: Cobro, { id, nombre }: Entregador) {
  const fecha = aTextoIso(serverNow());
  return {
    pedido: pedidoEnEntrega,
    lineas: lineasEntrega,
    entregadorId: id,
    entregadorNombre: nombre,
    fecha,
  };
}

/**
 * Gives the id under which a record is sent. A retry for the same order on the same route gets the
 * same id, which is what lets the person send again without booking twice. If order "a" was tried
 * on route "m1" and now belongs to "m2", it gets a new one. The stored record is replaced by the
 * latest either way.
 */
function obtenerRequestIdEntrega({ requestIdsEntrega, estado }: Panel, registro: RegistroEntrega): string {
  const manifiestoId = estado().manifiestoActivo?.id ?? "";
  const guardado = requestIdsEntrega.get(registro.pedidoId);
  const requestId = guardado?.manifiestoId === manifiestoId ? guardado.requestId : newClientRequestId();
  requestIdsEntrega.set(registro.pedidoId, { requestId, manifiestoId, registro });
  return requestId;
}
