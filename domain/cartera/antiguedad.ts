import { type Dia, diasEntre, sumarDias } from "../tiempo";

/** The ages of what clients owe, from what is not yet due on. Screens know them by their place in this list. */
export const TRAMOS = [
  { rango: "AL_DIA", nombre: "Al día", desde: Number.NEGATIVE_INFINITY, hasta: 0 },
  { rango: "1_30", nombre: "1–30 días", desde: 1, hasta: 30 },
  { rango: "31_60", nombre: "31–60 días", desde: 31, hasta: 60 },
  { rango: "61_90", nombre: "61–90 días", desde: 61, hasta: 90 },
  { rango: "MAS_90", nombre: "Más de 90 días", desde: 91, hasta: Number.POSITIVE_INFINITY },
] as const;

/** Which instalments a list holds: all with a balance, those past due, or those of one age. */
export type RangoCuotas = (typeof TRAMOS)[number]["rango"] | "TODAS" | "VENCIDA" | "HOY" | "PROXIMOS7";

/** Of the bucket at a place of an ageing. One that the server adds some day has no list of its own. */
export function rangoDeTramo(posicion: number): RangoCuotas {
  return TRAMOS[posicion]?.rango ?? "TODAS";
}

/** The due days of the instalments in a range, seen from the cut-off day; both ends belong to it. */
export function vencimientosDe(rango: RangoCuotas, corte: Dia): { desde: Dia | ""; hasta: Dia | "" } {
  switch (rango) {
    case "TODAS":
      return { desde: "", hasta: "" };
    case "VENCIDA":
      return { desde: "", hasta: sumarDias(corte, -1) };
    case "HOY":
      return { desde: corte, hasta: corte };
    case "PROXIMOS7":
      return { desde: sumarDias(corte, 1), hasta: sumarDias(corte, 7) };
    default: {
      const tramo = TRAMOS.find((uno) => uno.rango === rango) ?? TRAMOS[0];
      return {
        desde: Number.isFinite(tramo.hasta) ? sumarDias(corte, -tramo.hasta) : "",
        hasta: Number.isFinite(tramo.desde) ? sumarDias(corte, -tramo.desde) : "",
      };
    }
  }
}

/** Whole days past due; 0 up to the due day, and while there is none. */
export function diasDeAtraso(vencimiento: Dia | "", hoy: Dia): number {
  return vencimiento === "" ? 0 : Math.max(0, diasEntre(vencimiento, hoy));
}
