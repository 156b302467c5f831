import { esRegistro } from "../registro";
import { sinMiles } from "./numeros";

/**
 * Figures that are more than a number are texts, and this is their one form: rankings, the points of a chart, a main
 * text with a smaller one. Whoever writes or reads one does it here.
 */

const SEPARADOR = "::";
const SECUNDARIO = "|||";
const TITULO = "__TITLE__::";
const PORCENTAJE = "PCT";

const LETRAS_DE_UN_NOMBRE = 200;

/**
 * A name as it stands in these texts: people write into it whatever they like, also what parts a name from its amount.
 * Who looks for the point of somebody or something compares this.
 */
export function nombreEscrito(nombre: string): string {
  // A colon at its end would run into those of the separator.
  return enUnaLinea(nombre)
    .slice(0, LETRAS_DE_UN_NOMBRE)
    .replace(/[\s:]+$/, "");
}

function enUnaLinea(texto: string): string {
  return texto
    .replace(/::+|\|\|\|+/g, " - ")
    .replace(/\s+/g, " ")
    .trim();
}

/** A point of a chart. Its details are what the chart shows when somebody touches it. */
export function textoDePunto(nombre: string, valor: number | string, detalles?: object): string {
  const campos = [nombreEscrito(nombre), String(valor)];
  if (detalles) campos.push(JSON.stringify(detalles));
  return campos.join(SEPARADOR);
}

export function textoConPorcentaje(texto: string, porcentaje: number): string {
  return [texto, PORCENTAJE, String(Math.round(porcentaje))].join(SEPARADOR);
}

/** The texts may be whole comments: they aren't cut. */
export function textoConSecundario(texto: string, secundario: string): string {
  const partes = secundario === "" ? [texto] : [texto, secundario];
  return partes.map(enUnaLinea).join(SECUNDARIO);
}

/** A place in a ranking with its amount, and how much of a goal was reached. */
export function textoDePuesto(puesto: number, nombre: string, importe: string, porcentaje?: number): string {
  const linea = `${puesto}. ${nombreEscrito(nombre)} (${importe})`;
  return porcentaje === undefined
    ? linea
    : `${linea} ${SEPARADOR}${PORCENTAJE}${SEPARADOR}${Math.round(porcentaje)}`;
}

/** A name with its amount, for whoever leads or comes last. */
export function textoDeLider(nombre: string, importe: string): string {
  return `${nombreEscrito(nombre)} - ${importe}`;
}

/** The same with the amount under the name. */
export function textoDeLiderEnDosLineas(nombre: string, importe: string): string {
  return `${nombreEscrito(nombre)}\n${importe}`;
}

/** One line an entry; without entries what to say instead. */
export function unirLineas(lineas: readonly string[], siFaltan = ""): string {
  return lineas.length > 0 ? lineas.join("\n") : siFaltan;
}

export interface ResultPoint {
  label: string;
  /** As written, for lists. */
  valueText: string;
  /** Not a number where the text holds none; charts leave such points out. */
  value: number;
  details: readonly { [campo: string]: unknown }[];
  /** How far a goal was reached, where the point says so. */
  percent: number;
}

export interface ResultText {
  /** Empty unless the figure brings a title of its own. */
  title: string;
  lines: readonly string[];
}

/** A text's lines without blank ones, and the title that it gives its card. */
export function splitResultText(texto: string): ResultText {
  const [primera = "", ...siguientes] = texto.split("\n");
  const conTitulo = primera.startsWith(TITULO);
  const lines = (conTitulo ? siguientes : [primera, ...siguientes])
    .map((linea) => linea.trim())
    .filter((linea) => linea !== "");
  return { title: conTitulo ? primera.slice(TITULO.length).trim() : "", lines };
}

export function readResultPoints(texto: string): ResultPoint[] {
  return splitResultText(texto).lines.flatMap((linea) => readPointLine(linea) ?? []);
}

export function readPointLine(linea: string): ResultPoint | null {
  const [label, valueText, ...resto] = linea.split(SEPARADOR);
  if (label === undefined || valueText === undefined) return null;
  return {
    label,
    valueText,
    value: readPointValue(valueText),
    details: readDetails(resto.join(SEPARADOR)),
    percent: readPercent(resto),
  };
}

function readPercent(campos: readonly string[]): number {
  const marca = campos.findIndex((campo) => campo.trim().toUpperCase() === PORCENTAJE);
  return marca < 0 ? 0 : Number.parseInt(campos[marca + 1] ?? "", 10) || 0;
}

function readDetails(texto: string): { [campo: string]: unknown }[] {
  if (!/^\s*[{[]/.test(texto)) return [];
  try {
    const leido: unknown = JSON.parse(texto);
    return (Array.isArray(leido) ? leido : [leido]).filter(esRegistro);
  } catch {
    // A text that was cut off still shows its point.
    return [];
  }
}

/** A value is a plain number, or an amount as people read it: "$ 1.234,50". */
function readPointValue(texto: string): number {
  const directo = Number(texto);
  if (Number.isFinite(directo) || !/\d/.test(texto)) return directo;
  const ultimo = texto.includes("$") ? texto.match(/-?[\d.,]+/g)?.at(-1) : undefined;
  const numero = Number(sinMiles(ultimo && /\d/.test(ultimo) ? ultimo : texto));
  return Number.isFinite(numero) ? numero : 0;
}

export interface RankingLine {
  rank: number;
  label: string;
  /** The amount as written, without its brackets. */
  valueText: string;
  percent: number;
}

const LINEA_DE_RANKING = /^(\d+)\. (.*) \(([^()]*)\)(?: ?::PCT::(-?\d+))?$/i;

/** "1. Ana ($ 1.200.000) ::PCT::80"; null for a line of another form. */
export function readRankingLine(linea: string): RankingLine | null {
  const leida = LINEA_DE_RANKING.exec(linea.trim());
  if (!leida) return null;
  const [, rank, label = "", valueText = "", percent = "0"] = leida;
  return { rank: Number(rank), label, valueText, percent: Number(percent) };
}

/** A main text and the smaller one under it, which may be empty. */
export function readSecondaryText(texto: string): { main: string; secondary: string } {
  const [main = "", ...resto] = texto.split(SECUNDARIO);
  return { main: main.trim(), secondary: resto.join(SECUNDARIO).trim() };
}
