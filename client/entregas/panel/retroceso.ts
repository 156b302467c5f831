import { useStore } from "zustand";
import { useBackSteps } from "../../ui/floating/useBackCloses";
import type { EstadoPanel } from "./estado";
import type { Panel } from "./panel";
import { type EventoPanel, reducirPanel } from "./reducirPanel";

/** What one step back means now; null on the tabs, where it leaves the application. */
export function pasoAtras(estado: EstadoPanel): EventoPanel | null {
  const { clienteEnMapa, rutaEnMapa, cobro, vistaPanel, pestanaActiva, clienteSeleccionado } = estado;
  if (clienteEnMapa || rutaEnMapa) return { tipo: "mapaCerrado" };
  if (cobro && vistaPanel !== "MANIFIESTO_VIEW") {
    if (cobro.tipoNovedad) return { tipo: "cobroCambiado", cambio: { tipoNovedad: null } };
    const vista = vistaPanel === "ENCUESTA_NPS" ? "CHECKOUT_ITEMS" : "MANIFIESTO_VIEW";
    return { tipo: "vistaElegida", vista };
  }
  const editaCliente = pestanaActiva === "CLIENTE" && clienteSeleccionado !== null;
  return editaCliente ? { tipo: "pestanaElegida", pestana: "ENTREGA" } : null;
}

/** How many steps lead back to the tabs. */
export function pasosHastaPestanas(estado: EstadoPanel): number {
  const paso = pasoAtras(estado);
  return paso ? 1 + pasosHastaPestanas(reducirPanel(estado, paso)) : 0;
}

/**
 * Lets the phone's back button close what lies over the tabs. Without this it would leave the application in the middle
 * of a delivery, with all that was entered.
 */
export function useRetroceso(panel: Panel): void {
  const pasos = useStore(panel.almacen, pasosHastaPestanas);
  useBackSteps(pasos, () => {
    const paso = pasoAtras(panel.estado());
    if (paso) panel.despachar(paso);
  });
}
