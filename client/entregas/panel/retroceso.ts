import { useEffect } from "react";
import { useStore } from "zustand";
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
 * of a delivery, with all that was entered. The browser's history holds an entry for each step; those of a screen that
 * was closed by its own button stay and serve the next one.
 */
export function useRetroceso(panel: Panel): void {
  const pasos = useStore(panel.almacen, pasosHastaPestanas);

  useEffect(() => {
    for (let paso = pasoAnotado() + 1; paso <= pasos; paso += 1) {
      history.pushState({ ...history.state, pasoEntrega: paso }, "");
    }
    let anterior = pasoAnotado();
    const volver = () => {
      const haciaAtras = pasoAnotado() < anterior;
      anterior = pasoAnotado();
      const paso = haciaAtras && pasoAtras(panel.estado());
      if (paso) panel.despachar(paso);
    };
    window.addEventListener("popstate", volver);
    return () => window.removeEventListener("popstate", volver);
  }, [panel, pasos]);
}

function pasoAnotado(): number {
  const paso: unknown = history.state?.pasoEntrega;
  return typeof paso === "number" ? paso : 0;
}
