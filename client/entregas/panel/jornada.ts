/*
 * Starts a delivery route, closes it, and reorders its stops by nearness to a starting point. Each
 * operation checks the panel's current state first, then calls the server or dispatches an action,
 * and tells the result in a message. Closing asks a question in between, so the route is checked
 * again once that is answered. A closing whose answer was lost is remembered in the panel, so that
 * a later list of routes can still settle it.
 */
import { leerPuntoPartida, ordenarPorCercania, type PuntoPartida } from "#domain/entregas/ordenRuta";
import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import { esquemaDeTarifas } from "#domain/entregas/tarifa";
import { backendDb } from "../../data";
import {
  finalizeDeliveryManifest,
  leavesOutcomeOpen,
  type Manifiesto,
  startDeliveryManifest,
} from "../../services";
import { showConfirm, showError, showSuccess, showWarning } from "../../ui/notifier";
import { type Entregador, exigirRutaConfirmada, mensajeDe, puedeOperar } from "./guardia";
import { avisarSiSeCerro, JORNADA_FINALIZADA } from "./interrupciones";
import type { Panel } from "./panel";

/** The day as a whole: start a route, bring its stops into a good order, close it. */

export async function iniciarRuta(panel: Panel, quien: Entregador, manifiesto: Manifiesto): Promise<void> {
  // `puedeOperar` can't serve here: it demands an active route, and before the start there is
  // none.
  if (!quien.puedeRegistrar) {
    showWarning("No tienes permiso para iniciar rutas de entrega.");
    return;
  }
  const { estadoManifiestos, manifiestoActivo, manifiestosAsignados } = panel.estado();
  // Looked up in the current list, as the route passed in may have been taken away from this
  // person since.
  const asignado = manifiestosAsignados.some(({ id }) => id === manifiesto.id);
  if (estadoManifiestos !== "ready" || manifiestoActivo || !asignado) {
    showWarning("Confirma la asignación actual antes de iniciar la ruta.");
    return;
  }
  try {
    await startDeliveryManifest(manifiesto.id);
    showSuccess("Ruta iniciada");
  } catch (error) {
    console.error("[Entregador] Error iniciando la ruta:", error);
    showError(`Error iniciando la ruta. ${mensajeDe(error)}`.trim());
  }
}

export function finalizarJornada(panel: Panel, quien: Entregador): void {
  if (!puedeOperar(panel, quien, "No tienes permiso para cerrar jornadas de entrega.")) return;
  const { manifiestoActivo, pedidosRuta, cerrandoJornada } = panel.estado();
  if (!manifiestoActivo || cerrandoJornada) return;
  // Also true of an empty list; `puedeOperar` has made sure by then that the orders are confirmed,
  // so empty doesn't mean still loading.
  if (pedidosRuta.every(pedidoGestionado)) {
    showConfirm("FINALIZAR JORNADA", () => cerrarManifiesto(panel, manifiestoActivo.id));
  } else showWarning("Gestione todos los pedidos.");
}

async function cerrarManifiesto(panel: Panel, manifiestoId: string): Promise<void> {
  if (!exigirRutaConfirmada(panel)) return;
  panel.despachar({ tipo: "cierreIniciado" });
  try {
    await finalizeDeliveryManifest(manifiestoId);
    panel.despachar({ tipo: "jornadaFinalizada" });
    showSuccess(JORNADA_FINALIZADA);
  } catch (error) {
    console.error("[Entregador] Error cerrando la jornada:", error);
    // The id is kept only when the server may have closed the route all the same; the empty text
    // stands for no open closing.
    const sinRespuesta = leavesOutcomeOpen(error) ? manifiestoId : "";
    panel.despachar({ tipo: "cierreFallido", sinRespuesta });
    // Comes after the dispatch, because it reads the `cierreSinRespuesta` set there. If the
    // confirmed routes no longer have this one active, the person hears that the day is finished
    // instead of an error.
    if (!avisarSiSeCerro(panel)) showError(mensajeDe(error) || "Error cerrando.");
  }
}

/** Orders the open stops from where the route starts, or from where the phone is when nobody has settled that. */
export async function optimizarDesdePuntoPartida(panel: Panel): Promise<void> {
  const partida = await obtenerPuntoPartida(panel.estado().manifiestoActivo);
  if (partida) {
    optimizarRuta(panel, partida);
    return;
  }
  if (!navigator.geolocation) {
    showError("El manifiesto no tiene punto de partida y el GPS no está disponible.");
    return;
  }
  // The position arrives later; `optimizarRuta` reads the orders only then, so it sorts the list
  // as it is at that time.
  navigator.geolocation.getCurrentPosition(
    ({ coords }) =>
      optimizarRuta(panel, { lat: coords.latitude, lng: coords.longitude, nombre: "tu ubicación actual" }),
    () => showError("No se pudo obtener punto de partida ni ubicación GPS."),
  );
}

/**
 * The route's own point goes before the configured one. Null, also after a failed read, sends the
 * caller on to the GPS.
 */
async function obtenerPuntoPartida(manifiesto: Manifiesto | null): Promise<PuntoPartida | null> {
  if (!manifiesto) return null;
  const propio = leerPuntoPartida(manifiesto.puntoPartida, "punto de partida");
  if (propio) return propio;
  try {
    const tarifas = await backendDb.get("configuracion", esquemaDeTarifas(manifiesto));
    return leerPuntoPartida(tarifas?.puntoPartida, "punto de partida configurado");
  } catch (error) {
    console.warn("[Entregador] No se pudo leer punto de partida configurado", error);
    return null;
  }
}

function optimizarRuta(panel: Panel, partida: PuntoPartida): void {
  const { pedidosRuta } = panel.estado();
  // Once each order has an `estadoDetallado`, or there are none, the order of the list stays as it
  // is.
  if (pedidosRuta.every(({ estadoDetallado }) => estadoDetallado)) {
    showSuccess("Optimizando ruta...");
    return;
  }
  panel.despachar({ tipo: "rutaOrdenada", pedidos: ordenarPorCercania(pedidosRuta, partida) });
  // It takes no time, and of two messages in a moment only the first is seen: the one that says from where.
  showSuccess(`Ruta optimizada desde ${partida.nombre}.`);
}
