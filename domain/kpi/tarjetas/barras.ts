/*
 * Turns a card's model into finished data for its progress bars, texts included, so that drawing
 * them needs no further arithmetic. Both builders return null when there is no positive goal to
 * divide by, and share the helpers for the unit and the length of the fill. The challenge measures
 * its own figure and adds a state based on the working days left, while the cycle's goal measures
 * the card's main figure.
 */
import { aNumero } from "../../numero";
import { businessDaysLeft } from "../calendario/diasHabiles";
import type { Alineacion, TipoValor } from "../definiciones/tarjeta";
import { enteroPorCiento, type ModeloDeTarjeta } from "./modelo";
import { numeroDeValor, textoDeUnidad, type UnidadDeTarjeta } from "./valor";

/** The two bars under a figure: the card's own challenge, and the day's share of the commercial cycle's. */

export interface BarraDeTarjeta {
  titulo: string;
  compacta: boolean;
  alineacion: Alineacion;
  alto: number;
  /** Length of the fill, 0 to 100. */
  parte: number;
  /** Texts, each empty where it isn't shown. */
  valores: string;
  /**
   * Not limited like the fill: 120 of 100 prints 120% beside a full bar.
   */
  porcentaje: string;
  falta: string;
}

/**
 * "urgente" also covers a challenge whose days have run out unreached.
 */
export type EstadoDeReto = "logrado" | "urgente" | "en curso";

export interface BarraDeReto extends BarraDeTarjeta {
  logrado: boolean;
  /** null where the card doesn't show how the challenge stands. */
  estado: { tipo: EstadoDeReto; color: string; texto: string } | null;
  metaDiaria: string;
}

/** null for a card without a challenge that could be reached. */
export function barraDeReto({ tarjeta, cifras, hoy }: ModeloDeTarjeta): BarraDeReto | null {
  // A computed target of 0 counts as absent, and the card's own target takes over.
  const meta = cifras.challengeTarget || tarjeta.challengeTargetValue;
  // Written as a negation so that NaN is turned away too, which a test for meta <= 0 would let
  // through to the divisions below.
  if (!tarjeta.isChallenge || tarjeta.challengeDeadline === "" || !(meta > 0)) return null;
  const valor = numeroDeValor(cifras.challengeVal);
  const unidad = unidadDe(tarjeta.challengeType, "cantidad");
  const texto = (importe: number) => textoDeUnidad(unidad, importe);
  const logrado = valor >= meta;
  const diario = cifras.challengeDailyTarget ?? 0;
  const { challengeFieldLabel, challengeFieldKey, label } = tarjeta;
  return {
    titulo: tarjeta.challengeTitle || `Reto · ${challengeFieldLabel || challengeFieldKey || label || "Reto"}`,
    compacta: tarjeta.challengeDisplayMode === "compact",
    alineacion: tarjeta.challengeTextAlign,
    alto: tarjeta.challengeBarHeight,
    parte: entre0y100((valor / meta) * 100),
    valores: tarjeta.challengeShowValues ? `${texto(valor)} de ${texto(meta)}` : "",
    porcentaje: tarjeta.challengeShowPercentage ? enteroPorCiento((valor / meta) * 100) : "",
    falta: tarjeta.challengeShowGap && !logrado ? `Falta ${texto(Math.max(0, meta - valor))}` : "",
    logrado,
    estado: tarjeta.challengeShowStatus ? estadoDeReto(tarjeta, hoy, logrado) : null,
    metaDiaria: tarjeta.challengeShowDailyTarget && diario > 0 ? textoDeUnidad("dinero", diario) : "",
  };
}

function estadoDeReto(tarjeta: ModeloDeTarjeta["tarjeta"], hoy: string, logrado: boolean) {
  // Comes before the days are counted, so a reached challenge stays reached after its deadline.
  if (logrado) return { tipo: "logrado", color: "#059669", texto: "LOGRADO" } as const;
  const quedan = businessDaysLeft(tarjeta.challengeStartDate, tarjeta.challengeDeadline, hoy, {
    includeSaturdays: tarjeta.challengeIncludeSaturdays,
    excludedDates: tarjeta.challengeExcludedDates,
  });
  // With 20 days in total, 3 left are 15 % and urgent, 8 are 40 % and amber, 12 are 60 % and
  // green. A total of 0 is divided as 1, which avoids NaN when no days are left.
  const parte = (quedan / (tarjeta.challengeTotalDays || 1)) * 100;
  const texto = quedan > 0 ? `${quedan} días` : "Finalizado";
  if (parte < 20) return { tipo: "urgente", color: "#dc2626", texto } as const;
  return { tipo: "en curso", color: parte < 50 ? "#d97706" : "#059669", texto } as const;
}

export function barraDeMeta({ cifras, valor }: ModeloDeTarjeta): BarraDeTarjeta | null {
  const meta = cifras.commercialChallengeGoal;
  const objetivo = aNumero(meta?.targetValue);
  if (!meta || objetivo <= 0) return null;
  // Defaults apply only to undefined, so a part is hidden only by an explicit false.
  const { showValues = true, showPercentage = true, showGap = true } = meta;
  const texto = (importe: number) => textoDeUnidad(unidadDe(meta.type, "dinero"), importe);
  // A height of 0 or none becomes 8, then the limits apply: 2 gives 4 and 30 gives 16. A title of
  // blanks counts as none.
  return {
    titulo: meta.title?.trim() || `Meta del reto · ${meta.label}`,
    compacta: meta.displayMode === "compact",
    alineacion: meta.textAlign ?? "left",
    alto: Math.min(16, Math.max(4, meta.barHeight || 8)),
    parte: entre0y100((valor / objetivo) * 100),
    valores: showValues ? `${texto(valor)} de ${texto(objetivo)}` : "",
    porcentaje: showPercentage ? enteroPorCiento((valor / objetivo) * 100) : "",
    falta: showGap && valor < objetivo ? `Falta ${texto(objetivo - valor)}` : "",
  };
}

/**
 * Without a known type the caller's fallback decides: a count for challenges, money for the
 * cycle's goal.
 */
function unidadDe(tipo: TipoValor | undefined, siFalta: UnidadDeTarjeta): UnidadDeTarjeta {
  switch (tipo) {
    case "CURRENCY":
      return "dinero";
    case "PERCENTAGE":
      return "porcentaje";
    case "NUMBER":
      return "cantidad";
    default:
      return siFalta;
  }
}

/**
 * Keeps the fill drawable: 150 becomes 100, and a negative figure leaves the bar empty.
 */
function entre0y100(porcentaje: number): number {
  return Math.min(100, Math.max(0, porcentaje));
}
