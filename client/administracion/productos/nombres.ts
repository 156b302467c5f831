/*
 * Reads the name out of each entry and drops repeats and empty names.
 */
import { nombreDeEntrada } from "#domain/configuracion/entradas";
import type { Value } from "#domain/documents";

export function nombresDe(entradas: readonly Value[]): string[] {
  return [...new Set(entradas.map(nombreDeEntrada))].filter((nombre) => nombre !== "");
}
