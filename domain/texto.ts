import { alUsar } from "./alUsar";

/**
 * Folding and searching texts. Names, codes and states are typed by people and stored in many spellings; each
 * question has its own folding, and all of them stand here.
 */

/** A stored value as text: empty for what is absent or is no text, number or truth value. */
export function aTexto(valor: unknown): string {
  switch (typeof valor) {
    case "string":
      return valor;
    case "number":
    case "bigint":
    case "boolean":
      return String(valor);
    default:
      return "";
  }
}

const MARCAS = /[\u0300-\u036f]/g;

/** Most codes hold no accents, and lists fold thousands of them between two key presses. */
const SIN_ACENTOS = /^[ -~]*$/;

export function sinAcentos(texto: string): string {
  return SIN_ACENTOS.test(texto) ? texto : texto.normalize("NFD").replace(MARCAS, "");
}

/** For searches and names: trimmed, lower case, without accents. */
export function plegar(valor: unknown): string {
  return sinAcentos(aTexto(valor)).trim().toLowerCase();
}

/** For ids, and for names that somebody has given exactly: trimmed, in lower case. */
export function enMinusculas(valor: unknown): string {
  return aTexto(valor).trim().toLowerCase();
}

/** For codes that are typed in either case: trimmed, in upper case. */
export function enMayusculas(valor: unknown): string {
  return aTexto(valor).trim().toUpperCase();
}

/** For codes, labels and the names of master lists: trimmed, upper case, without accents. */
export function plegarCodigo(valor: unknown): string {
  return sinAcentos(aTexto(valor)).trim().toUpperCase();
}

/** For states: as a code, and "_" is a blank like any other ("no_entregado" and "NO  ENTREGADO" are one state). */
export function plegarEstado(valor: unknown): string {
  return sinAcentos(aTexto(valor)).replace(/_/g, " ").replace(/\s+/g, " ").trim().toUpperCase();
}

/** A state as one word: "NO_ENTREGADO". */
export function codigoDeEstado(valor: unknown): string {
  return plegarEstado(valor).replace(/ /g, "_");
}

/** For role names: only letters and digits count, whatever stands between them is one blank. */
export function plegarPalabras(valor: unknown): string {
  return sinAcentos(aTexto(valor))
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, " ")
    .trim();
}

/** The words of a query. Split it once, then ask `contienePalabras` for each folded candidate. */
export function palabrasDeBusqueda(consulta: unknown): string[] {
  return plegar(consulta)
    .split(/\s+/)
    .filter((palabra) => palabra !== "");
}

/** Whether every word occurs in the folded text; an empty query finds everything. */
export function contienePalabras(textoPlegado: string, palabras: readonly string[]): boolean {
  return palabras.every((palabra) => textoPlegado.includes(palabra));
}

/** The first of these fields that holds a text that is not blank, trimmed; else empty. */
export function primerTexto(registro: object | null | undefined, campos: readonly string[]): string {
  for (const campo of campos) {
    const texto = aTexto(leerCampo(registro, campo)).trim();
    if (texto !== "") return texto;
  }
  return "";
}

/** The first of these fields that is present: not absent and not null. A zero or an empty text is present. */
export function primerPresente(registro: object | null | undefined, campos: readonly string[]): unknown {
  for (const campo of campos) {
    const valor = leerCampo(registro, campo);
    if (valor !== undefined && valor !== null) return valor;
  }
  return undefined;
}

function leerCampo(registro: object | null | undefined, campo: string): unknown {
  if (!registro || !Object.hasOwn(registro, campo)) return undefined;
  return Reflect.get(registro, campo);
}

const espanol = alUsar(() => new Intl.Collator("es", { sensitivity: "base" }));

const enumeracion = alUsar(() => new Intl.ListFormat("es", { type: "conjunction" }));

/** "Ana, Luis y Marta". */
export function enumerar(textos: Iterable<string>): string {
  return enumeracion().format(textos);
}

/** The order of a Spanish list: letters without case or accents. */
export function compararTextos(a: string, b: string): number {
  return espanol().compare(a, b);
}
