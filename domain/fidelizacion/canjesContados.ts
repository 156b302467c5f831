/*
 * Keeps running counts of redemptions, so that limits can be checked without reading the coupons.
 * The counts of day and month belong to the last day counted and read as 0 in any other period.
 */
import { aMilisegundos, type Dia, diaEnBogota } from "../tiempo";
import type { CanjesContados, CuponFidelizacion, PeriodoLimite } from "./registros";

const NINGUNO: CanjesContados = { total: 0, dia: "", delDia: 0, delMes: 0 };

/**
 * Expects days in order. One on 1 March and another on the 10th give 1 for the day and 2 for the
 * month.
 */
export function sumarCanje(canjes: CanjesContados = NINGUNO, hoy: Dia): CanjesContados {
  return {
    total: canjes.total + 1,
    dia: hoy,
    delDia: canjesEnPeriodo(canjes, "DIA", hoy) + 1,
    delMes: canjesEnPeriodo(canjes, "MES", hoy) + 1,
  };
}

/** A cancelled redemption makes room in the period in which it was made. */
export function restarCanje(canjes: CanjesContados, emitido: Dia): CanjesContados {
  const { total, dia, delDia, delMes } = canjes;
  return {
    total: Math.max(0, total - 1),
    dia,
    delDia: emitido === dia ? Math.max(0, delDia - 1) : delDia,
    delMes: mes(emitido) === mes(dia) ? Math.max(0, delMes - 1) : delMes,
  };
}

export function canjesEnPeriodo(canjes: CanjesContados = NINGUNO, periodo: PeriodoLimite, hoy: Dia): number {
  switch (periodo) {
    case "TOTAL":
      return canjes.total;
    case "MES":
      return mes(canjes.dia) === mes(hoy) ? canjes.delMes : 0;
    case "DIA":
      return canjes.dia === hoy ? canjes.delDia : 0;
  }
}

/** From the coupons themselves, for records that were made before anybody counted. */
export function contarCanjes(cupones: readonly CuponFidelizacion[]): CanjesContados {
  // Sorted first, because sumarCanje takes the last day it sees as the current one.
  return cupones
    .filter(({ estado }) => estado !== "ANULADO")
    .map(({ createdAt }) => diaEnBogota(aMilisegundos(createdAt)))
    .sort()
    .reduce<CanjesContados>(sumarCanje, NINGUNO);
}

/**
 * Includes the year, so March of two years differs.
 */
function mes(dia: Dia): string {
  return dia.slice(0, 7);
}
