import { aTexto } from "#domain/texto";

/**
 * Told to whoever saves a form when somebody else has changed the same fields meanwhile. `que`: "este cliente". `campos`: their
 * names, with what stands there now where `ahoraDice` can say it.
 */
export function textoDeChoque(que: string, campos: readonly string[]): string {
  const cambios = campos.length > 0 ? ` ${campos.join("; ")}.` : "";
  return `Otra persona cambió lo mismo que tú en ${que}.${cambios} Guarda de nuevo para dejar lo que escribiste.`;
}

/** `leer` finds the words for a stored value that people know by another one, such as a day or the id of a list. */
export function ahoraDice(nombre: string, valor: unknown, leer: (guardado: string) => string): string {
  const guardado = typeof valor === "boolean" ? (valor ? "Sí" : "No") : aTexto(valor).trim();
  return `${nombre}: ahora dice ${leer(guardado) || guardado || "(vacío)"}`;
}
