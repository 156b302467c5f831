import { useState } from "react";
import type { Dia } from "#domain/tiempo";
import { useTodayKey } from "../../data";

/** The days that the summary is about. Empty ones follow the calendar: a page may stay open over midnight. */
interface DiasElegidos {
  desde: Dia | "";
  hasta: Dia | "";
  corte: Dia | "";
}

export interface PeriodoResumen {
  /** Of the payments. */
  desde: Dia;
  hasta: Dia;
  /** The day whose evening the debts are seen from. */
  corte: Dia;
  hoy: Dia;
  elegir: (dias: Partial<DiasElegidos>) => void;
}

/** This month up to today, unless somebody wants to see something else. */
export function usePeriodoResumen(): PeriodoResumen {
  const [elegidos, setElegidos] = useState<DiasElegidos>({ desde: "", hasta: "", corte: "" });
  const hoy = useTodayKey();
  return {
    desde: elegidos.desde || `${hoy.slice(0, 7)}-01`,
    hasta: elegidos.hasta || hoy,
    corte: elegidos.corte || hoy,
    hoy,
    // Both ends of a period are told one after the other.
    elegir: (dias) => setElegidos((antes) => ({ ...antes, ...dias })),
  };
}
