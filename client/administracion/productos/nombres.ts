import { isFields, type Value } from "#domain/documents";
import { aTexto } from "#domain/texto";

/** An entry of the categories or presentations; the oldest are bare texts. */
export function nombreDeEntrada(entrada: Value): string {
  return aTexto(isFields(entrada) ? entrada.nombre : entrada).trim();
}

export function nombresDe(entradas: readonly Value[]): string[] {
  return [...new Set(entradas.map(nombreDeEntrada))].filter((nombre) => nombre !== "");
}
