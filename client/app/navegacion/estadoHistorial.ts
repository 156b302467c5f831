import { esRegistro } from "#domain/registro";
import { VISTA_INICIAL } from "../vistas";

/**
 * What the application writes into the browser's history, so that the system's back button walks through its
 * views. States of anybody else, or of another role that used this page before, are left alone.
 */
export type AppNavState = { __appNav: true; role: string } & (EstadoPantalla | EstadoVistaAdmin);

type EstadoPantalla = { screen: string };

type EstadoVistaAdmin = {
  adminView: string;
  selectedClientId: string | null;
  selectedFacturaCompraId: string | null;
};

/** An entry to write: `replace` when the browser stands on a state that isn't ours. */
export interface EscrituraHistorial {
  modo: "push" | "replace";
  estado: object;
}

export type EstadoPropio = { [campo: string]: unknown };

/** The history state, when this role wrote it. */
export function leerEstadoPropio(estado: unknown, role: string): EstadoPropio | null {
  return esRegistro(estado) && estado.__appNav && estado.role === role ? estado : null;
}

export function textoOVacio(valor: unknown): string {
  return typeof valor === "string" ? valor : "";
}

export function vistaOInicio(valor: unknown): string {
  return textoOVacio(valor) || VISTA_INICIAL;
}

/** Where a role has been, and what of it the browser knows. */
export interface Recorrido<Entrada> {
  pila: readonly Entrada[];
  /** Key of the entry on which the browser's history stands: what came from there isn't written back. Null at first. */
  escrita: string | null;
}

/** What a new entry means for the browser's history, and the route with it noted. */
export function escribirEntrada<Entrada>(
  recorrido: Recorrido<Entrada>,
  clave: string,
  estado: AppNavState,
  actual: unknown,
): { recorrido: Recorrido<Entrada>; escribir: EscrituraHistorial | null } {
  const anotado = { ...recorrido, escrita: clave };
  // The first view takes the place of what an earlier page or person has left there: back must not lead into that.
  if (recorrido.escrita === null || !leerEstadoPropio(actual, estado.role)) {
    const otro = esRegistro(actual) ? actual : {};
    return { recorrido: anotado, escribir: { modo: "replace", estado: { ...otro, ...estado } } };
  }
  return { recorrido: anotado, escribir: clave === recorrido.escrita ? null : { modo: "push", estado } };
}

/** The way back to an entry: up to where it was last, or with it added when it never was. */
export function recortarHasta<Entrada>(
  pila: readonly Entrada[],
  entrada: Entrada,
  esLaMisma: (otra: Entrada) => boolean,
): Entrada[] {
  const lugar = pila.findLastIndex(esLaMisma);
  return lugar < 0 ? [...pila, entrada] : pila.slice(0, lugar + 1);
}
