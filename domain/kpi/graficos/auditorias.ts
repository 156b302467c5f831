/*
 * Turns the loosely typed detail of an audited point of sale into typed evaluations and the facts
 * drawn from them. Criteria and milestones are both read through leerEvaluacion, but milestones
 * are first limited to the chosen range and may take their change from the one before. Totals,
 * extremes and the trend come from those lists, with figures the detail already carries as a
 * fallback. trendText puts a trend and its change into words.
 */
import { aNumero, sumaDe } from "../../numero";
import { esRegistro } from "../../registro";
import { aTexto, primerPresente, primerTexto } from "../../texto";
import { toDateKey } from "../calendario/periodos";
import { isDayInRange, type RangoGrafico } from "./periodosGrafico";
import { type ChartDataPoint, type DetallePunto, listaDe, primerDetalle, registrosDe } from "./punto";
import { pesoDe } from "./valorEnPeriodo";

/** What audits say about a point of sale: its criteria, how they moved, and where it stands out. */

export type Tendencia = "CRECE" | "CAE" | "SE_MANTIENE";

export interface Evaluacion {
  label: string;
  puntaje: number;
  peso: number;
  auditorias: number;
  delta: number;
  tendencia: Tendencia;
  estado: string;
}

export interface HechosDeAuditoria {
  aspectos: readonly Evaluacion[];
  hitos: readonly Evaluacion[];
  auditorias: number;
  clientesVisitados: number;
  tendencia: { tendencia: Tendencia; delta: number };
  mejorHito: string;
  hitoCritico: string;
  mayorAvance: Evaluacion | null;
  mayorCaida: Evaluacion | null;
}

export function hechosDeAuditoria(
  punto: ChartDataPoint,
  kpiField: string,
  rango: RangoGrafico,
): HechosDeAuditoria {
  const detalle = primerDetalle(punto);
  // The spread makes a new array, so sorting in place leaves the list in the detail as it was.
  const aspectos = [...registrosDe(detalle, "aspectos")]
    .sort((a, b) => aNumero(a.order) - aNumero(b.order))
    .map((aspecto) => leerEvaluacion(aspecto));
  const hitos = leerHitos(detalle, rango);
  // Equal scores put the milestone with more audits first, here and in the opposite order below.
  // With 80 from 2 audits and 80 from 5, the second is therefore both best and critical.
  const porPuntaje = hitos.toSorted((a, b) => b.puntaje - a.puntaje || b.auditorias - a.auditorias);
  const menorPuntaje = hitos.toSorted((a, b) => a.puntaje - b.puntaje || b.auditorias - a.auditorias);
  // Milestones are searched for the largest moves only where there are no criteria at all.
  const conCambio = aspectos.length > 0 ? aspectos : hitos;
  const visitados = listaDe(detalle, "clientesVisitados").length;
  return {
    aspectos,
    hitos,
    auditorias:
      hitos.length > 0
        ? hitos.reduce((total, { auditorias }) => total + auditorias, 0)
        : aNumero(detalle.auditorias, auditoriasDeSerie(detalle)),
    clientesVisitados: visitados || aNumero(detalle.clientes),
    tendencia: tendenciaDe(detalle, kpiField, hitos),
    mejorHito: porPuntaje[0]?.label || nombreDe(detalle.mejorHito),
    hitoCritico: menorPuntaje[0]?.label || nombreDe(detalle.hitoCritico),
    mayorAvance: extremo(conCambio, 1) ?? leerSuelta(detalle.topPositivo, aspectos),
    mayorCaida: extremo(conCambio, -1) ?? leerSuelta(detalle.topNegativo, aspectos),
  };
}

/** Weeks and months know of their days only how many audits each score was made of. */
function auditoriasDeSerie(detalle: DetallePunto): number {
  return sumaDe([...registrosDe(detalle, "seriesByDate")].map(pesoDe));
}

function leerEvaluacion(registro: DetallePunto): Evaluacion {
  return {
    label: primerTexto(registro, ["fullLabel", "labelCompleto", "label", "nombre"]),
    puntaje: aNumero(primerPresente(registro, ["puntaje", "promedio"])),
    peso: aNumero(registro.peso),
    auditorias: aNumero(registro.auditorias),
    delta: aNumero(registro.delta),
    tendencia: leerTendencia(registro.tendencia) ?? "SE_MANTIENE",
    estado: aTexto(registro.estado) || "ESTABLE",
  };
}

/** A milestone that doesn't say how it moved is compared with the one before it. */
function leerHitos(detalle: DetallePunto, rango: RangoGrafico): Evaluacion[] {
  // The score of the milestone kept just before; undefined at the first, which then has a change
  // of 0. Scores 70, 74 and 73 without changes of their own give 0, 4 and -1, so only the second
  // is CRECE.
  let anterior: number | undefined;
  return [...registrosDe(detalle, "hitos")]
    .filter((hito) => {
      const fecha = primerPresente(hito, ["fecha", "date"]);
      // A milestone without a date is kept. Filtering comes before the comparison, so a score
      // outside the range never serves as the previous one.
      return !fecha || isDayInRange(toDateKey(fecha), rango);
    })
    .map((hito, indice) => {
      const leido = leerEvaluacion(hito);
      const delta = aNumero(hito.delta, leido.puntaje - (anterior ?? leido.puntaje));
      anterior = leido.puntaje;
      const label = leido.label || primerTexto(hito, ["fecha"]) || `Hito ${indice + 1}`;
      return { ...leido, label, delta, tendencia: leerTendencia(hito.tendencia) ?? tendenciaDeCambio(delta) };
    });
}

function tendenciaDe(detalle: DetallePunto, kpiField: string, hitos: readonly Evaluacion[]) {
  if (kpiField === "chart_pdv_aspectos" && hitos.length > 0) {
    // A single milestone lands in penultimo and leaves ultimo undefined, which gives a change of
    // 0. The trend is judged on the unrounded change; only the delta is rounded to one decimal.
    const [penultimo, ultimo] = hitos.slice(-2);
    const cambio = penultimo && ultimo ? ultimo.puntaje - penultimo.puntaje : 0;
    return { tendencia: tendenciaDeCambio(cambio), delta: Math.round(cambio * 10) / 10 };
  }
  return {
    tendencia: leerTendencia(detalle.tendencia) ?? "SE_MANTIENE",
    delta: aNumero(detalle.deltaPromedio),
  };
}

/** Three points are more than chance. */
function tendenciaDeCambio(cambio: number): Tendencia {
  if (cambio >= 3) return "CRECE";
  return cambio <= -3 ? "CAE" : "SE_MANTIENE";
}

function leerTendencia(valor: unknown): Tendencia | undefined {
  // The match is exact, so another spelling or case gives undefined and lets each caller choose
  // its own fallback.
  return (["CRECE", "CAE", "SE_MANTIENE"] as const).find((tendencia) => tendencia === valor);
}

/** The largest rise (1) or fall (-1); null where nothing moved that way. */
function extremo(evaluaciones: readonly Evaluacion[], signo: 1 | -1): Evaluacion | null {
  // Multiplying by the sign lets one descending sort serve both ways. Changes of 4, -6 and 1 give
  // 4 for 1 and -6 for -1, while -2 and -5 give null for 1.
  const [mayor] = evaluaciones.toSorted((a, b) => signo * (b.delta - a.delta));
  return mayor && signo * mayor.delta > 0 ? mayor : null;
}

/** Criteria are compared here; without any the metric's own word counts. */
function leerSuelta(valor: unknown, aspectos: readonly Evaluacion[]): Evaluacion | null {
  // Where criteria exist but none moved that way, the answer stays null and the metric's own entry
  // is ignored.
  return aspectos.length === 0 && esRegistro(valor) ? leerEvaluacion(valor) : null;
}

function nombreDe(valor: unknown): string {
  return (esRegistro(valor) ? leerEvaluacion(valor).label : aTexto(valor)) || "N/A";
}

export const COLORES_DE_TENDENCIA: { readonly [Clave in Tendencia]: string } = {
  CRECE: "#10b981",
  CAE: "#ef4444",
  SE_MANTIENE: "#64748b",
};

const VERBOS: { readonly [Clave in Tendencia]: string } = {
  CRECE: "Crece",
  CAE: "Cae",
  SE_MANTIENE: "Se mantiene",
};

/**
 * The minus sign comes from toFixed and only the plus is added: CAE with -3.5 reads "Cae · -3.5
 * pts". Below 0.1 either way no figure is shown.
 */
export function trendText(tendencia: Tendencia, delta: number): string {
  const cambio =
    Math.abs(delta) >= 0.1 ? `${delta > 0 ? "+" : ""}${delta.toFixed(1)} pts` : "Sin cambio relevante";
  return `${VERBOS[tendencia]} · ${cambio}`;
}
