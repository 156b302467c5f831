/*
 * Narrows unknown form values to lists, amounts, counts and records for the checks of a programme.
 * The readers take null or undefined as empty or zero and throw on what is wrong, whereas the es…
 * guards only answer yes or no and leave the message to their caller.
 */
import { esRegistro } from "../registro";
import { RuleFailure } from "../ruleFailure";
import type { BaseAcumulacion } from "./registros";

/** Reading what a programme's form holds: anything may be in it until it was checked. */

export type Campos = { [campo: string]: unknown };

export const MAX_IMPORTE = 1_000_000_000_000;
const MAX_CONTEO = 1_000_000_000;

/** The limit counts the entries as given: a list isn't let through because it repeats itself. */
export function lista(valor: unknown, maximo = 100): string[] {
  const entradas = valor ?? [];
  // A wrong list becomes a single empty text, so the check below catches it together with blank
  // entries.
  const textos = Array.isArray(entradas) && entradas.length <= maximo ? entradas.map(nombreDeLista) : [""];
  if (textos.includes("")) throw invalido("Revisa las listas de participantes, productos y categorías.");
  return [...new Set(textos)];
}

function nombreDeLista(entrada: unknown): string {
  const texto = typeof entrada === "string" ? entrada.trim() : "";
  // Too long a name reads as empty and is thereby refused, not cut short.
  return texto.length <= 160 ? texto : "";
}

export function importe(valor: unknown, maximo = MAX_IMPORTE): number {
  const numero = valor ?? 0;
  // Written as a negation so that NaN is refused too: no comparison with it holds.
  if (typeof numero !== "number" || !(numero >= 0 && numero <= maximo)) {
    throw invalido("Indica cantidades y límites válidos.");
  }
  return numero;
}

export function conteo(valor: unknown, maximo = MAX_CONTEO): number {
  const numero = importe(valor, maximo);
  // The range was checked first: -1 gets the message about quantities, 1.5 this one.
  if (!Number.isSafeInteger(numero)) throw invalido("Los límites de uso deben ser números enteros.");
  return numero;
}

export function esBase(base: unknown): base is BaseAcumulacion {
  return base === "IMPORTE" || base === "UNIDADES" || base === "PEDIDOS";
}

export function esBloque(cada: unknown): cada is number {
  // Fractions pass, so 0.5 is a valid block; 0 isn't.
  return typeof cada === "number" && cada > 0 && cada <= MAX_IMPORTE;
}

export function esPuntosPorBloque(puntos: unknown): puntos is number {
  // isSafeInteger doesn't narrow the type; the typeof does that for the comparisons.
  return Number.isSafeInteger(puntos) && typeof puntos === "number" && puntos >= 1 && puntos <= 1_000_000;
}

export function esBooleanoOAusente(valor: unknown): boolean {
  return valor === undefined || valor === null || typeof valor === "boolean";
}

export function campos(valor: unknown): Campos {
  return esRegistro(valor) ? valor : {};
}

export function invalido(mensaje: string): RuleFailure {
  return new RuleFailure(mensaje, "invalid-argument");
}
