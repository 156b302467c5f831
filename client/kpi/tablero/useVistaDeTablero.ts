/*
 * Holds which view, scope and chart category somebody has chosen, and derives from that what is
 * shown. Values forced through the props win over the choices without erasing them.
 */
import { startTransition, useState } from "react";
import type { VistaKpi } from "#domain/kpi/definiciones/presentacion";
import {
  type AmbitoDeVista,
  type CategoriaDeGraficos,
  type ContextoDeTablero,
  vistaInicial,
} from "#domain/kpi/tablero/tarjetasDeVista";
import type { KpiDashboardViewProps } from "./propiedades";
import type { Destino } from "./useEdicionDeTablero";

/** Which cards somebody looks at: of whom, in which view, and in which part of the charts. */
export interface VistaDeTablero {
  contexto: ContextoDeTablero;
  ambito: AmbitoDeVista;
  /** The view that is chosen in the menu. */
  elegida: VistaKpi;
  /** The view that is shown. */
  vista: VistaKpi;
  categoria: CategoriaDeGraficos;
  irA: (destino: Destino) => void;
  /**
   * While a scope is forced through the props, the choice is stored but doesn't show.
   */
  elegirAmbito: (ambito: AmbitoDeVista) => void;
  elegirCategoria: (categoria: CategoriaDeGraficos) => void;
}

export function useVistaDeTablero({
  filterMode,
  forcedContextType: contexto = "GLOBAL",
  forcedViewScope,
}: KpiDashboardViewProps): VistaDeTablero {
  // Computed at the first render alone; a later change of filterMode acts through vista below, not
  // through this state.
  const [elegida, setElegida] = useState(() => vistaInicial(filterMode, contexto));
  const [categoria, setCategoria] = useState<CategoriaDeGraficos>("ventas");
  const [ambitoElegido, setAmbito] = useState<AmbitoDeVista>(contexto === "USER" ? "PERSONAL" : "GLOBAL");
  const ambito = forcedViewScope ?? ambitoElegido;
  // For vista, filterMode comes first. Without it, a USER board in GLOBAL scope shows "VENTAS"
  // whatever was chosen; elegida stays, so going back to "PERSONAL" brings the chosen view back.
  return {
    contexto,
    ambito,
    elegida,
    vista: filterMode ?? (contexto === "USER" && ambito === "GLOBAL" ? "VENTAS" : elegida),
    categoria,
    // One transition holds both changes, so the new view isn't drawn with the old category.
    irA: (destino) =>
      startTransition(() => {
        setElegida(destino.vista);
        if (destino.categoria) setCategoria(destino.categoria);
      }),
    elegirAmbito: (nuevo) => startTransition(() => setAmbito(nuevo)),
    elegirCategoria: setCategoria,
  };
}
