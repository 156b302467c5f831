import { create } from "zustand";
import type { Maestros } from "#domain/configuracion/maestros";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import type { EditorPedido } from "../propiedades";
import { ajustesIniciales, type ParteAjustes } from "./ajustes";
import { CARGA_INICIAL, type ParteCarga } from "./carga";
import { kpisIniciales, type ParteKpis } from "./kpis";
import {
  BASES_INICIALES,
  HISTORIA_INICIAL,
  MAESTROS_INICIALES,
  type ParteBases,
  type ParteHistoria,
  type PartePersonas,
  PERSONAS_INICIALES,
} from "./listas";
import { EDITOR_VACIO, MAPA_CERRADO, type ParteCompras, type ParteMapa } from "./oficina";
import { type ParteSesion, sesionInicial } from "./sesion";
import { type ParteVistas, VISTAS_INICIALES } from "./vistas";

/**
 * What all modules share. Components read it with `useRaiz` and a selector, everybody else with `raiz()`; it is
 * changed part by part with `cambiar`, by plain functions that stand where their subject is.
 */
export interface Raiz {
  sesion: ParteSesion;
  ajustes: ParteAjustes;
  vistas: ParteVistas;
  maestros: Maestros;
  personas: PartePersonas;
  bases: ParteBases;
  historia: ParteHistoria;
  kpis: ParteKpis;
  carga: ParteCarga;
  editorPedido: EditorPedido;
  compras: ParteCompras;
  mapa: ParteMapa;
  /** Today, also on a page that stays open over midnight. */
  calendario: { hoy: Dia };
  /** What the header opens: the menu on a phone, and the notifications where no screen shows them. */
  menu: { abierto: boolean; avisos: boolean };
}

function raizInicial(): Raiz {
  return {
    sesion: sesionInicial(),
    ajustes: ajustesIniciales(),
    vistas: VISTAS_INICIALES,
    maestros: MAESTROS_INICIALES,
    personas: PERSONAS_INICIALES,
    bases: BASES_INICIALES,
    historia: HISTORIA_INICIAL,
    kpis: kpisIniciales(),
    carga: CARGA_INICIAL,
    editorPedido: EDITOR_VACIO,
    compras: { editingFacturaCompra: null },
    mapa: MAPA_CERRADO,
    calendario: { hoy: diaEnBogota(Date.now()) },
    menu: { abierto: false, avisos: false },
  };
}

export const useRaiz = create<Raiz>()(raizInicial);

export const raiz = useRaiz.getState;

/** Readers of what stays the same aren't disturbed. */
export function cambiar<Parte extends keyof Raiz>(parte: Parte, cambios: Partial<Raiz[Parte]>): void {
  const actual = raiz()[parte];
  const hayCambio = Object.entries(cambios).some(
    ([campo, valor]) => !Object.is(valor, Reflect.get(actual, campo)),
  );
  if (hayCambio) useRaiz.setState({ [parte]: { ...actual, ...cambios } });
}

/** As on a page that was just opened: for tests. */
export function reiniciarRaiz(): void {
  useRaiz.setState(raizInicial(), true);
}
