/**
 * A stored document as a record, with its id. What writers store has been checked on its way in, and older documents must
 * pass as they are. That is why the fields of records are optional, and why amounts and times are read with `aNumero`
 * and `aMilisegundos`, which take every older form.
 */
export function comoRegistro<Registro extends object>(id: string, data: Registro): Registro & { id: string } {
  return { ...data, id };
}

/** Whether a value from outside is a map of fields. */
export function esRegistro(valor: unknown): valor is { [campo: string]: unknown } {
  return typeof valor === "object" && valor !== null && !Array.isArray(valor);
}
