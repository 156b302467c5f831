import { type Dia, esDia, sumarDias } from "../../tiempo";
import { GLOBAL_START, mesDe } from "../calendario/periodos";
import { type ClaveDePeriodo, TODO_EL_TIEMPO } from "./registros";

const PERIODOS_POR_VENTANA = 500;

/** The fewest published periods that make up a window: whole months as months, all else day by day. */
export function summaryPeriodKeys(start: Dia, end: Dia): ClaveDePeriodo[] {
  if (start === GLOBAL_START) return [TODO_EL_TIEMPO];
  if (start === end) return [start];
  if (!esDia(start) || !esDia(end)) return [];
  const claves: ClaveDePeriodo[] = [];
  for (let dia = start; dia <= end && claves.length < PERIODOS_POR_VENTANA; ) {
    const mes = mesDe(dia);
    if (dia === mes.start && mes.end <= end) {
      claves.push(dia.slice(0, 7));
      dia = sumarDias(mes.end, 1);
    } else {
      claves.push(dia);
      dia = sumarDias(dia, 1);
    }
  }
  return claves;
}

/** Whether a day or a month lies in a window. An end that is no day is open. */
export function estaEntre(clave: ClaveDePeriodo, start: Dia, end: Dia): boolean {
  const hasta = /^\d{4}-\d{2}/.test(end) ? end.slice(0, clave.length) : "9999";
  return (start === GLOBAL_START || clave >= start.slice(0, clave.length)) && clave <= hasta;
}

/** The months that a window touches, of those with figures. */
export function mesesEntre(meses: readonly string[], start: Dia, end: Dia): string[] {
  return meses.filter((mes) => estaEntre(mes, start, end));
}

/** The days of a period, for those who count day by day. */
export function ventanaDe(periodo: ClaveDePeriodo): { start: Dia; end: Dia } {
  if (periodo === TODO_EL_TIEMPO) return { start: GLOBAL_START, end: "9999-12-31" };
  return periodo.length === 7 ? mesDe(`${periodo}-01`) : { start: periodo, end: periodo };
}
