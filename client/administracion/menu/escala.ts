/*
 * Takes a normalized percentage of a length, rounded: 32 at 125 gives 40.
 */
import { normalizarEscalaLogo } from "#domain/configuracion/ajustesApp";

export function tamanoEscalado(base: number, escala: number | undefined): number {
  return Math.round((base * normalizarEscalaLogo(escala)) / 100);
}
