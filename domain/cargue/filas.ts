import { RuleFailure } from "../ruleFailure";
import { plegarPalabras } from "../texto";
import type { Tabla } from "./tabla";

export interface Titulada {
  titulo: string;
  /** What else people write above it. */
  tambien?: readonly string[];
}

/** A column that a list may have. An empty cell says nothing: it isn't read. */
export interface Columna<Datos> extends Titulada {
  /** Adds what a cell says, or throws the reason why it can't be. */
  leer: (celda: string, datos: Datos) => Datos;
}

interface FilaLeida<Datos> {
  linea: number;
  datos: Datos;
}

export interface ErrorDeFila {
  linea: number;
  motivo: string;
}

export interface FilasLeidas<Datos> {
  filas: FilaLeida<Datos>[];
  errores: ErrorDeFila[];
  /** Titles that no column has: what stands under them is not loaded. */
  ignoradas: string[];
}

/** What a row names that is stored already. */
export interface Conocido<Datos, Una> {
  /** A row that says nothing else of it. */
  datos: Datos;
  /** What stands in this column of a downloaded list. */
  celda: (columna: Una) => string | undefined;
}

/** What a spreadsheet shows, and saves, in place of a value that it can't find, compute or fit in: "#N/D", "#¡REF!", "####". */
const ERROR_DE_HOJA = /^#(?:N\/[AD]|[¡¿]?[\p{L}/0]+[!?]|#+)$/u;

/** How many rows may stand above the titles. */
const ENCABEZADO = 20;

/**
 * The table from its titles on. Above them companies write their name and the day of the list, and over several columns
 * what these have in common.
 */
export function desdeTitulos(tabla: Tabla, columnas: readonly Titulada[]): Tabla {
  const primeras = [tabla.titulos, ...tabla.filas.slice(0, ENCABEZADO).map(({ celdas }) => celdas)];
  const lugar = primeras.findIndex((celdas) =>
    celdas.some((celda) => columnaDe(celda, columnas) === columnas[0]),
  );
  return lugar < 1 ? tabla : { titulos: primeras[lugar] ?? [], filas: tabla.filas.slice(lugar) };
}

/** What stands under the first column of the list, by which each row names something. */
export function clavesDeFilas(tabla: Tabla, columnas: readonly Titulada[]): string[] {
  const lugar = lugarDeClave(tabla, columnas);
  return tabla.filas.map(({ celdas }) => celdas[lugar] ?? "");
}

/** The table with other codes in place of those that were written. */
export function conClaves(
  tabla: Tabla,
  columnas: readonly Titulada[],
  otras: ReadonlyMap<string, string>,
): Tabla {
  if (otras.size === 0) return tabla;
  const lugar = lugarDeClave(tabla, columnas);
  const filas = tabla.filas.map(({ linea, celdas }) => {
    const otra = otras.get(celdas[lugar] ?? "");
    return { linea, celdas: otra === undefined ? celdas : celdas.with(lugar, otra) };
  });
  return { ...tabla, filas };
}

function lugarDeClave({ titulos }: Tabla, columnas: readonly Titulada[]): number {
  return titulos.findIndex((titulo) => columnaDe(titulo, columnas) === columnas[0]);
}

/**
 * Reads the rows of a table by the titles of its columns. The first column of the list must be there. A cell that repeats
 * what is stored isn't read: older records hold what nobody could enter today, and a downloaded list must go in again.
 */
export function leerFilas<Datos, Una extends Columna<Datos> = Columna<Datos>>(
  tabla: Tabla,
  columnas: readonly Una[],
  vacios: Datos,
  conocidoDe: (clave: string) => Conocido<Datos, Una> | undefined = () => undefined,
): FilasLeidas<Datos> {
  const { titulos, filas } = tabla;
  const lugares = titulos.map((titulo) => columnaDe(titulo, columnas));
  exigirColumnas(lugares, columnas);
  const claves = clavesDeFilas(tabla, columnas);
  const errores: ErrorDeFila[] = [];
  const leidas: FilaLeida<Datos>[] = [];
  for (const [fila, { linea, celdas }] of filas.entries()) {
    const motivos: string[] = [];
    const conocido = conocidoDe(claves[fila] ?? "");
    let datos = conocido?.datos ?? vacios;
    for (const [lugar, celda] of celdas.entries()) {
      const columna = lugares[lugar];
      if (!columna || celda === "" || conocido?.celda(columna)?.trim() === celda) continue;
      const motivo = ERROR_DE_HOJA.test(celda)
        ? `«${celda}» es un error de la hoja. Corrige ahí su fórmula o el ancho de la columna.`
        : motivoDe(() => {
            datos = columna.leer(celda, datos);
          });
      if (motivo) motivos.push(`${columna.titulo}: ${motivo}`);
    }
    if (motivos.length > 0) errores.push({ linea, motivo: motivos.join(" ") });
    else leidas.push({ linea, datos });
  }
  const ignoradas = titulos.filter((titulo, lugar) => titulo !== "" && !lugares[lugar]);
  return { filas: leidas, errores, ignoradas };
}

/** The sentence of the rule that refuses something; null when none does. */
export function motivoDe(hacer: () => void): string | null {
  try {
    hacer();
    return null;
  } catch (error) {
    if (error instanceof RuleFailure) return error.message;
    throw error;
  }
}

/** The column that is called so, else the one that people also mean by it. */
function columnaDe<Una extends Titulada>(escrito: string, columnas: readonly Una[]): Una | undefined {
  const buscado = plegarPalabras(escrito);
  if (buscado === "") return undefined;
  const esEse = (titulo: string) => plegarPalabras(titulo) === buscado;
  return columnas.find(({ titulo }) => esEse(titulo)) ?? columnas.find(({ tambien }) => tambien?.some(esEse));
}

function exigirColumnas<Datos>(
  lugares: readonly (Columna<Datos> | undefined)[],
  columnas: readonly Columna<Datos>[],
): void {
  const [clave] = columnas;
  if (clave && !lugares.includes(clave)) {
    throw new RuleFailure(
      `No se encontró la columna ${clave.titulo}. La primera fila debe tener los títulos.`,
      "invalid-argument",
    );
  }
  const repetida = lugares.find((columna, lugar) => columna && lugares.indexOf(columna) !== lugar);
  if (!repetida) return;
  throw new RuleFailure(`La columna ${repetida.titulo} está dos veces.`, "invalid-argument");
}

/** Rows with a code that another row before them has: nobody can say which of them counts. */
export function errorDeRepetida(
  vistos: Map<string, number>,
  clave: string,
  linea: number,
): ErrorDeFila | undefined {
  const anterior = vistos.get(clave);
  if (anterior !== undefined) return { linea, motivo: `El código ${clave} ya está en la línea ${anterior}.` };
  vistos.set(clave, linea);
  return undefined;
}
