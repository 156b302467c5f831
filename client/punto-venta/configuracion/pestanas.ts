/*
 * Defines the tabs of the office's view and the context through which its editors share the chosen
 * tab and the register being edited. The type `Pestana` is derived from the list, so a tab added
 * there is known to the types at once.
 */
import { createContext, useContext } from "react";
import type { Caja, DatosCaja } from "#domain/punto-venta/caja";

/** The parts of the office's view of the tills. */
export const PESTANAS = [
  { id: "CAJAS", etiqueta: "Cajas", titulo: "Cajas POS", descripcion: "Configuración de cajas" },
  { id: "CAJEROS", etiqueta: "Cajeros", titulo: "Cajeros POS", descripcion: "Accesos de cajeros" },
  { id: "PERFILES", etiqueta: "Perfiles", titulo: "Perfiles POS", descripcion: "Permisos POS" },
  { id: "PRODUCTOS", etiqueta: "Productos", titulo: "Productos POS", descripcion: "Catálogo POS" },
  { id: "OFERTAS", etiqueta: "Ofertas", titulo: "Ofertas POS", descripcion: "Ofertas POS" },
  {
    id: "HISTORIAL",
    etiqueta: "Historial",
    titulo: "Historial POS",
    descripcion: "Ventas, cierres y arqueos",
    permiso: "pos:historial",
  },
  {
    id: "METAS",
    etiqueta: "Metas y retos",
    titulo: "Metas y retos POS",
    descripcion: "Seguimiento por caja y período",
    permiso: "pos:historial",
  },
] as const satisfies readonly {
  id: string;
  etiqueta: string;
  titulo: string;
  descripcion: string;
  /**
   * Set on HISTORIAL and METAS, with the same permission for both.
   */
  permiso?: string;
}[];

/**
 * Works because of `as const`: the ids stay literals and the union has exactly the listed ones,
 * while `satisfies` checks the shape without widening them to `string`.
 */
export type Pestana = (typeof PESTANAS)[number]["id"];

/** A register while it is edited; a new one has no id yet. */
export type CajaEditada = DatosCaja & Partial<Caja>;

interface Configuracion {
  pestana: Pestana;
  elegirPestana: (pestana: Pestana) => void;
  /** Outlives a look into another tab. */
  cajaEditada: CajaEditada;
  setCajaEditada: (caja: CajaEditada) => void;
  /** The same register before anything was changed. */
  cajaAbierta: CajaEditada;
  abrirCaja: (caja: CajaEditada) => void;
}

/**
 * Starts as null so that `useConfiguracion` can tell a missing provider from a real value.
 */
export const ConfiguracionContext = createContext<Configuracion | null>(null);

export function useConfiguracion(): Configuracion {
  const configuracion = useContext(ConfiguracionContext);
  // Failing here spares each editor a check for null.
  if (!configuracion) throw new Error("The editors live inside the office's view of the tills.");
  return configuracion;
}
