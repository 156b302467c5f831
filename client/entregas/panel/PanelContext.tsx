import { createContext, useContext } from "react";
import { useStore } from "zustand";
import type { EstadoPanel } from "./estado";
import type { Entregador } from "./guardia";
import type { Panel } from "./panel";

/** What every screen of the panel needs to draw itself and to do something. */
export interface EntornoPanel {
  panel: Panel;
  quien: Entregador;
}

export const PanelContext = createContext<EntornoPanel | null>(null);

export function usePanel(): EntornoPanel {
  const entorno = useContext(PanelContext);
  if (!entorno) throw new Error("The delivery person's screens live inside their panel.");
  return entorno;
}

/** A part of the panel's state; the component is drawn again only when that part changes. */
export function useEstadoPanel<Parte>(parte: (estado: EstadoPanel) => Parte): Parte {
  return useStore(usePanel().panel.almacen, parte);
}
