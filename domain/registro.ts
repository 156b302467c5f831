import type { Fields } from "./documents";

/**
 * A stored document as a record of its collection, with its id. This is the one place that gives documents a
 * type: what writers store has been checked on its way in, and older documents must pass as they are. That is
 * why the fields of records are optional, and why amounts and times are read with `aNumero` and
 * `aMilisegundos`, which take every older form.
 */
export function comoRegistro<Registro extends object>(id: string, data: Fields): Registro & { id: string } {
  return { ...data, id } as Registro & { id: string };
}

/** Whether a value from outside is a map of fields. */
export function esRegistro(valor: unknown): valor is { [campo: string]: unknown } {
  return typeof valor === "object" && valor !== null && !Array.isArray(valor);
}
