/*
 * Cuts a long table into parts that fit a limit, and joins the results of those parts into one, as
 * if the table had been looked at whole. Codes are compared again over the full table, because no
 * single part can see a repetition in another.
 */
import { claveDeCodigo } from "../clientes/cliente";
import { claveSku } from "../productos/producto";
import { juntarAvisos } from "./avisos";
import { COLUMNAS_DE_CLIENTES } from "./clientes";
import { clavesDeFilas, type ErrorDeFila, errorDeRepetida } from "./filas";
import type { ListaCargada, ResultadoDeCargue } from "./funciones";
import { columnasDeProductos } from "./productos";
import type { FilaDeTabla, Tabla } from "./tabla";

/** A company's list may be longer than what the server takes at once. */

export interface LimiteDeParte {
  filas: number;
  /**
   * In whatever unit the tamanoDe given to enPartes measures.
   */
  tamano: number;
}

/** The table in as many pieces as it needs, one at least. */
export function enPartes(
  { titulos, filas }: Tabla,
  limite: LimiteDeParte,
  tamanoDe: (fila: FilaDeTabla) => number,
): Tabla[] {
  let parte: FilaDeTabla[] = [];
  let tamano = 0;
  // Holds the same array that parte names, so rows pushed later show up here. A table without rows
  // gives one empty part.
  const partes = [parte];
  for (const fila of filas) {
    const suyo = tamanoDe(fila);
    // A row too big by itself still gets a part of its own. With a limit of 100, sizes 60, 50 and
    // 120 make three parts.
    if (parte.length > 0 && (parte.length >= limite.filas || tamano + suyo > limite.tamano)) {
      parte = [];
      tamano = 0;
      partes.push(parte);
    }
    parte.push(fila);
    tamano += suyo;
  }
  return partes.map((suyas) => ({ titulos, filas: suyas }));
}

/** What became of a list whose parts were looked at one by one; a code may stand in two of them. */
export function juntarResultados(
  lista: ListaCargada,
  tabla: Tabla,
  resultados: readonly ResultadoDeCargue[],
): ResultadoDeCargue {
  const sumar = (cual: "nuevos" | "cambiados" | "iguales") =>
    resultados.reduce((suma, resultado) => suma + resultado[cual], 0);
  const errores = new Map(repetidas(lista, tabla).map((error) => [error.linea, error]));
  // One error per line: what a part's result says of a line replaces the repetition found here.
  for (const error of resultados.flatMap((resultado) => resultado.errores)) errores.set(error.linea, error);
  // Needs at least one result, since the minimum of no dates is Infinity. The parts share their
  // titles, so the first tells which are ignored.
  return {
    nuevos: sumar("nuevos"),
    cambiados: sumar("cambiados"),
    iguales: sumar("iguales"),
    errores: [...errores.values()].toSorted((una, otra) => una.linea - otra.linea),
    ignoradas: resultados[0]?.ignoradas ?? [],
    avisos: juntarAvisos(resultados.flatMap(({ avisos }) => avisos)),
    cambian: resultados.flatMap(({ cambian }) => cambian),
    habia: Object.assign({}, ...resultados.map(({ habia }) => habia)),
    revisadaEn: Math.min(...resultados.map(({ revisadaEn }) => revisadaEn)),
    repetido: false,
  };
}

function repetidas(lista: ListaCargada, tabla: Tabla): ErrorDeFila[] {
  const vistos = new Map<string, number>();
  const claves = clavesDeLista(lista, tabla);
  // Rows without a code are skipped, or the second empty one would count as a repetition.
  return tabla.filas.flatMap(({ linea }, fila) => {
    const clave = claves[fila] ?? "";
    return (clave !== "" && errorDeRepetida(vistos, clave, linea)) || [];
  });
}

function clavesDeLista(lista: ListaCargada, tabla: Tabla): string[] {
  switch (lista) {
    case "PRODUCTOS":
      // Only the first column matters here, so no price lists are needed.
      return clavesDeFilas(tabla, columnasDeProductos([])).map(claveSku);
    case "CLIENTES":
      return clavesDeFilas(tabla, COLUMNAS_DE_CLIENTES).map(claveDeCodigo);
  }
}
