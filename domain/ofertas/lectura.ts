import { aNumero } from "../numero";
import { esRegistro } from "../registro";
import { aTexto } from "../texto";

/**
 * Reading what people have set up. Strategies come from many hands and years: a field may hold anything, and what
 * has the wrong form counts as absent.
 */

/** A record whose fields are known by name, but not by what they hold. */
export type PorLeer<Registro> = { readonly [Campo in keyof Registro]?: unknown };

export function leer<Registro extends object>(valor: unknown): PorLeer<Registro> {
  // Every field is unknown, so this promises nothing about what is there.
  return (esRegistro(valor) ? valor : {}) as PorLeer<Registro>;
}

export function leerLista<Registro extends object>(valor: unknown): PorLeer<Registro>[] {
  return comoLista(valor).map((entrada) => leer<Registro>(entrada));
}

export function comoLista(valor: unknown): readonly unknown[] {
  return Array.isArray(valor) ? valor : [];
}

/** The texts of a list that are not empty, as they are written. */
export function leerTextos(valor: unknown): string[] {
  return comoLista(valor)
    .map(aTexto)
    .filter((texto) => texto !== "");
}

export function estaLleno(valor: unknown): boolean {
  return valor !== 0 && valor !== false && aTexto(valor).trim() !== "";
}

export function algunoLleno(valor: unknown): boolean {
  return comoLista(valor).some(estaLleno);
}

export function esPositivo(valor: unknown): boolean {
  return aNumero(valor) > 0;
}

/** Above 0 and at most 100. */
export function esPorcentaje(valor: unknown): boolean {
  return esPositivo(valor) && aNumero(valor) <= 100;
}

/** Whether a value is a whole number within these bounds; a text is none. */
export function esEnteroEntre(valor: unknown, minimo: number, maximo: number): valor is number {
  return Number.isSafeInteger(valor) && Number(valor) >= minimo && Number(valor) <= maximo;
}

export function esTextoLleno(valor: unknown): valor is string {
  return typeof valor === "string" && valor.trim() !== "";
}

export function hayRepetidos(valores: readonly unknown[]): boolean {
  return new Set(valores).size !== valores.length;
}
