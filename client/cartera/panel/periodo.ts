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

/**
 * The month up to the cut-off, which is today unless somebody wants to see something else: whoever looks back at the end
 * of a year looks for its last payments, not for those of the new one.
 */
export function usePeriodoResumen(): PeriodoResumen {
  const [elegidos, setElegidos] = useState<DiasElegidos>({ desde: "", hasta: "", corte: "" });
  const hoy = useTodayKey();
  const corte = elegidos.corte || hoy;
  return {
    desde: elegidos.desde || `${corte.slice(0, 7)}-01`,
    hasta: elegidos.hasta || corte,
    corte,
    hoy,
    // Both ends of a period are told one after the other.
    elegir: (dias) => setElegidos((antes) => ({ ...antes, ...dias })),
  };
}
