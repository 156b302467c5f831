import { VISTA_INICIAL } from "../vistas";
import {
  type EscrituraHistorial,
  escribirEntrada,
  leerEstadoPropio,
  type Recorrido,
  recortarHasta,
  vistaOInicio,
} from "./estadoHistorial";

/** The screens of a seller or a merchandiser, and the way back through them. */
export type RecorridoPantallas = Recorrido<string>;

export const RECORRIDO_INICIAL: RecorridoPantallas = {
  pila: [VISTA_INICIAL],
  escrita: null,
};

/** To be told of every screen that is shown, with the browser's present history state. */
export function anotarPantalla(
  recorrido: RecorridoPantallas,
  pantalla: string,
  { role, actual }: { role: string; actual: unknown },
): { recorrido: RecorridoPantallas; escribir: EscrituraHistorial | null } {
  const conPantalla = { ...recorrido, pila: apilar(recorrido.pila, pantalla) };
  return escribirEntrada(conPantalla, pantalla, { __appNav: true, role, screen: pantalla }, actual);
}

/** Who comes home has nowhere to go back to. */
function apilar(pila: readonly string[], pantalla: string): readonly string[] {
  if (pantalla === pila.at(-1)) return pila;
  return pantalla === VISTA_INICIAL ? [VISTA_INICIAL] : [...pila, pantalla];
}

/** The screen that a step of the browser leads to; null for a state that isn't this role's. */
export function pantallaDesdeHistorial(
  recorrido: RecorridoPantallas,
  estado: unknown,
  role: string,
): { recorrido: RecorridoPantallas; pantalla: string } | null {
  const propio = leerEstadoPropio(estado, role);
  if (!propio) return null;
  const pantalla = vistaOInicio(propio.screen);
  return {
    pantalla,
    recorrido: {
      pila: recortarHasta(recorrido.pila, pantalla, (otra) => otra === pantalla),
      escrita: pantalla,
    },
  };
}

export type RetrocesoPantalla =
  /** The browser's own step back does it. */
  { modo: "navegador" } | { modo: "mostrar"; pantalla: string; recorrido: RecorridoPantallas };

/** What going back means from a screen; null at home. */
export function retrocesoDePantalla(
  recorrido: RecorridoPantallas,
  pantalla: string,
  { role, actual }: { role: string; actual: unknown },
): RetrocesoPantalla | null {
  if (pantalla === VISTA_INICIAL) return null;
  if (recorrido.pila.length > 1 && leerEstadoPropio(actual, role)) return { modo: "navegador" };
  const pila = recorrido.pila.length > 1 ? recorrido.pila.slice(0, -1) : [VISTA_INICIAL];
  return { modo: "mostrar", pantalla: pila.at(-1) ?? VISTA_INICIAL, recorrido: { ...recorrido, pila } };
}
