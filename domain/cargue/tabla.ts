import { comoSeEscribio, sinFormula, textoEnCelda } from "../formulas";
import { RuleFailure } from "../ruleFailure";

/** A table as a spreadsheet saves or copies it: commas, semicolons or tabs between its cells. */
export interface Tabla {
  titulos: string[];
  filas: FilaDeTabla[];
}

export interface FilaDeTabla {
  /** Which row of the spreadsheet it is, from 1: whoever looks for it finds it there. */
  linea: number;
  celdas: string[];
}

/** Reads a table. Its first row that is not blank holds the titles; other blank rows are passed over. */
export function leerTabla(texto: string): Tabla {
  const { separador, desde } = separadorDe(texto);
  const [titulos, ...filas] = partir(texto, separador)
    .map(({ linea, celdas }) => ({ linea, celdas: celdas.map((celda) => comoSeEscribio(celda.trim())) }))
    .filter(({ linea, celdas }) => linea >= desde && celdas.some((celda) => celda !== ""));
  return { titulos: titulos?.celdas ?? [], filas };
}

/** A text stays one, whatever it looks like; any other cell may be a number. */
export type Celda = string | { texto: string };

/**
 * A table as a file that spreadsheets open, and that `leerTabla` reads again. With semicolons: a Colombian spreadsheet puts
 * commas into one column.
 */
export function escribirTabla(filas: readonly (readonly Celda[])[]): string {
  const celda = (valor: Celda) => {
    const texto = typeof valor === "string" ? sinFormula(valor) : textoEnCelda(valor.texto);
    return /[,;\r\n"]/.test(texto) ? `"${texto.replaceAll('"', '""')}"` : texto;
  };
  return filas.map((fila) => `${fila.map(celda).join(";")}\n`).join("");
}

const SEPARADORES = ["\t", ";", ","];

/** What stands between the titles. Some programs name it in a line of its own: "sep=;". */
function separadorDe(texto: string): { separador: string; desde: number } {
  const lineas = texto.split(/\r\n|\r|\n/, 200);
  const dicho = /^\W*sep=(.)\W*$/i.exec(lineas[0] ?? "")?.[1];
  if (dicho) return { separador: dicho, desde: 2 };
  const titulos = lineas.find((linea) => linea.replace(/[\s;,"]/g, "") !== "") ?? "";
  const veces = (separador: string) => titulos.split(separador).length;
  const [separador = ";"] = SEPARADORES.toSorted((a, b) => veces(b) - veces(a));
  return { separador, desde: 1 };
}

/** Cells in quotes may hold separators, line breaks and doubled quotes. */
function partir(texto: string, separador: string): FilaDeTabla[] {
  const filas: FilaDeTabla[] = [];
  let fila: FilaDeTabla = { linea: 1, celdas: [] };
  let linea = 1;
  let celda = "";
  let citada = false;
  let comillas = 0;
  const cerrarCelda = () => {
    fila.celdas.push(celda);
    celda = "";
  };
  for (let i = 0; i < texto.length; i += 1) {
    const signo = texto[i];
    const finDeLinea = signo === "\n" || (signo === "\r" && texto[i + 1] !== "\n");
    // One inside a cell begins no row.
    if (finDeLinea && !citada) linea += 1;
    if (citada) {
      if (signo !== '"') celda += signo;
      else if (texto[i + 1] === '"') {
        celda += '"';
        i += 1;
      } else citada = false;
    } else if (signo === '"' && celda.trim() === "") {
      citada = true;
      comillas = linea;
      celda = "";
    } else if (signo === separador) cerrarCelda();
    else if (finDeLinea) {
      cerrarCelda();
      filas.push(fila);
      fila = { linea, celdas: [] };
    } else if (signo !== "\r") celda += signo;
  }
  // Everything after it would be one cell, and its rows be missing without a word.
  if (citada)
    throw new RuleFailure(`Hay unas comillas sin cerrar en la línea ${comillas}.`, "invalid-argument");
  cerrarCelda();
  filas.push(fila);
  return filas;
}
