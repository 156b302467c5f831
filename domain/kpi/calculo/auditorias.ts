/*
 * Turns audits of points of sale into one average score and two charts, one with a point per day
 * and one with a point per checklist item. Raw records are filtered by type and period and read
 * into a fixed shape; from there scores are grouped, averaged and compared with the previous day
 * that has any. Each chart point ends as a text made of a label, a value and a detail object. The
 * comparisons depend on days being walked in ascending order.
 */
import { aNumero, promedioDe } from "../../numero";
import { esRegistro } from "../../registro";
import { aTexto, primerPresente, primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { abreviaturaDeMes, GLOBAL_START, isDateInPeriod, toDateKey } from "../calendario/periodos";
import type { KpiMetricContext } from "../contexto";
import { agruparPor } from "../sumas";
import { textoDePunto, unirLineas } from "../textoDeResultado";
import { NADIE, type Reglas } from "./tipos";

/** How points of sale look: scores from 0 to 100, by day and by what was looked at. */
export const reglasAuditorias = {
  // Leaves `grafico` at false, so the score keeps to `startDate` even when `chartAnalysis` is set.
  cal_audit_pdv: (contexto) => {
    const auditorias = auditoriasDe(contexto);
    return redondear(promedioDe(auditorias.map(({ puntaje }) => puntaje)));
  },
  chart_pdv_presencia: (contexto) => unirLineas(puntosPorDia(contexto), "Sin datos::0"),
  chart_pdv_aspectos: (contexto) => unirLineas(puntosPorAspecto(contexto), "Sin datos::0"),
} satisfies Reglas;

interface Criterio {
  id: string;
  fullLabel: string;
  peso: number;
  puntaje: number | null;
}

interface Auditoria {
  dia: Dia;
  puntaje: number;
  cliente: string;
  criterios: readonly Criterio[];
}

/** The charts bring all days when their reader chooses the period himself. */
function auditoriasDe(
  { auditorias = NADIE, startDate = "", endDate = "", chartAnalysis }: KpiMetricContext,
  grafico = false,
) {
  // Only the start is widened; `endDate` still cuts off later audits.
  const start = grafico && chartAnalysis ? GLOBAL_START : startDate;
  return auditorias
    .filter(
      (auditoria) =>
        primerTexto(auditoria, ["tipo"]).toUpperCase() === "PDV" &&
        isDateInPeriod(primerPresente(auditoria, ["fecha", "createdAt"]), start, endDate),
    )
    .map(leerAuditoria);
}

function leerAuditoria(auditoria: object): Auditoria {
  // An audit whose checklist is no array gets no criteria, but its total score still counts in the
  // averages by day.
  const lista = primerPresente(auditoria, ["checklist"]);
  return {
    dia: toDateKey(primerPresente(auditoria, ["fecha", "createdAt"])),
    puntaje: aNumero(primerPresente(auditoria, ["puntajeTotal"])),
    cliente: primerTexto(auditoria, ["clienteNombre", "clienteId"]),
    criterios: Array.isArray(lista) ? lista.filter(esRegistro).map(leerCriterio) : [],
  };
}

function leerCriterio(criterio: { [campo: string]: unknown }, posicion: number): Criterio {
  // The id is what joins an item across audits. Without id and question its position serves, so
  // the third record becomes `pdv_2` and is joined with other nameless items in third place.
  const id = primerTexto(criterio, ["id", "pregunta"]) || `pdv_${posicion}`;
  const pregunta = primerTexto(criterio, ["pregunta"]) || id;
  return {
    id,
    fullLabel: pregunta.replace(/^¿/, "").replace(/\?$/, "").trim(),
    peso: aNumero(criterio.peso),
    puntaje: puntajeDe(criterio),
  };
}

/** A yes is 100; a rating from 1 to 5 is its part of 100. Null for what nobody answered. */
function puntajeDe({ tipo, valor }: { [campo: string]: unknown }): number | null {
  // Only real booleans count as answers; any other value of a yes-or-no item gives null, not 0.
  if (aTexto(tipo) === "BOOLEAN") return valor === true ? 100 : valor === false ? 0 : null;
  // A 4 gives 4 / 5 * 100 = 80, and anything above 5 is capped at 100. A rating of 0 or less
  // counts as unanswered, so it doesn't pull the average down.
  const nota = aNumero(valor);
  return nota > 0 ? Math.min(100, (nota / 5) * 100) : null;
}

function redondear(valor: number): number {
  return Math.round(valor * 10) / 10;
}

/**
 * Cuts after 34 characters and trims before adding the ellipsis, so no blank stands in front of
 * it.
 */
function nombreCorto(nombre: string): string {
  return nombre.length > 34 ? `${nombre.slice(0, 34).trim()}…` : nombre;
}

/**
 * Relies on a day being written as year, month and day with dashes: `2024-03-05` gives `05` and
 * the month's abbreviation.
 */
function nombreDeDia(dia: Dia): string {
  return `${dia.slice(8)} ${abreviaturaDeMes(dia)}`;
}

type Tendencia = "CRECE" | "CAE" | "SE_MANTIENE";

/** Three points make a difference; less is chance. */
function compararCon(puntaje: number, anterior: number | undefined): { delta: number; tendencia: Tendencia } {
  // Without an earlier score there is nothing to compare, which reads as no change.
  if (anterior === undefined) return { delta: 0, tendencia: "SE_MANTIENE" };
  // Rounded before it is compared, so that a difference of 3 which floating point leaves a hair
  // lower still counts as a rise.
  const delta = redondear(puntaje - anterior);
  return { delta, tendencia: delta >= 3 ? "CRECE" : delta <= -3 ? "CAE" : "SE_MANTIENE" };
}

/**
 * Each limit belongs to the better state: 85 is FUERTE, 70 ESTABLE, 50 ALERTA.
 */
function estadoDe(puntaje: number): string {
  if (puntaje >= 85) return "FUERTE";
  if (puntaje >= 70) return "ESTABLE";
  return puntaje >= 50 ? "ALERTA" : "CRITICO";
}

/** The first element that no other one comes before; null without any. */
function primeroPor<Elemento>(
  elementos: readonly Elemento[],
  comparar: (a: Elemento, b: Elemento) => number,
): Elemento | null {
  // Sorts a copy, as `sort` would reorder the caller's list. Among equals the one that came first
  // wins, since sorting is stable.
  return [...elementos].sort(comparar)[0] ?? null;
}

function agruparPorDia(auditorias: readonly Auditoria[]): [Dia, Auditoria[]][] {
  const porDia = agruparPor(
    auditorias.filter(({ dia }) => dia !== ""),
    ({ dia }) => dia,
  );
  // Day keys sort as text in calendar order, and no two are equal because they are keys of a map.
  return [...porDia].sort(([a], [b]) => (a < b ? -1 : 1));
}

interface Aspecto {
  id: string;
  fullLabel: string;
  peso: number;
  order: number;
  puntajes: number[];
  porDia: Map<Dia, number[]>;
}

/** What was looked at, in the order in which it was first met. */
function aspectosDe(auditorias: readonly Auditoria[]): Aspecto[] {
  const aspectos = new Map<string, Aspecto>();
  for (const { dia, criterios } of auditorias) {
    criterios.forEach(({ id, fullLabel, peso, puntaje }, order) => {
      // Skipped before the aspect is created, so an item that nobody answered doesn't appear at
      // all.
      if (puntaje === null || dia === "") return;
      // Label, weight and order stay those of the first audit that answered the item; later audits
      // only add scores.
      const aspecto: Aspecto = aspectos.get(id) ?? {
        id,
        fullLabel,
        peso,
        order,
        puntajes: [],
        porDia: new Map(),
      };
      aspecto.puntajes.push(puntaje);
      aspecto.porDia.set(dia, [...(aspecto.porDia.get(dia) ?? []), puntaje]);
      aspectos.set(id, aspecto);
    });
  }
  return [...aspectos.values()].sort((a, b) => a.order - b.order);
}

/** The row that gained most and the one that lost most against the last time. */
function mayoresCambios<Fila extends { delta: number; puntaje: number }>(filas: readonly Fila[]) {
  // Equal gains go to the higher score, equal losses to the lower one. Rows without change are in
  // neither list, so on a first day both results are null.
  return {
    topPositivo: primeroPor(
      filas.filter(({ delta }) => delta > 0),
      (a, b) => b.delta - a.delta || b.puntaje - a.puntaje,
    ),
    topNegativo: primeroPor(
      filas.filter(({ delta }) => delta < 0),
      (a, b) => a.delta - b.delta || a.puntaje - b.puntaje,
    ),
  };
}

function puntosPorDia(contexto: KpiMetricContext): string[] {
  // These two hand each day's results on to the next one, so the callback below must run in day
  // order.
  let promedioAnterior: number | undefined;
  let anteriores = new Map<string, number>();
  return agruparPorDia(auditoriasDe(contexto, true)).map(([dia, auditorias]) => {
    const puntajes = auditorias.map(({ puntaje }) => puntaje);
    // Averages the audits' own total scores, not the scores of the aspects below.
    const promedio = redondear(promedioDe(puntajes));
    // The raw `puntajes` and `porDia` are taken out here, so the detail carries only their
    // summaries.
    const aspectos = aspectosDe(auditorias).map(
      ({ puntajes: suyos, fullLabel, porDia: _porDia, ...aspecto }) => {
        const puntaje = redondear(promedioDe(suyos));
        const puntajeAnterior = anteriores.get(aspecto.id);
        return {
          ...aspecto,
          label: nombreCorto(fullLabel),
          fullLabel,
          puntaje,
          auditorias: suyos.length,
          estado: estadoDe(promedioDe(suyos)),
          puntajeAnterior: puntajeAnterior ?? null,
          ...compararCon(puntaje, puntajeAnterior),
        };
      },
    );
    const { delta, tendencia } = compararCon(promedio, promedioAnterior);
    // The lowest score starts from 100 and the highest from 0, the ends of the scale. Each client
    // is listed once and nameless ones are left out. Between aspects with equal scores the heavier
    // one is named.
    const detalle = {
      fecha: dia,
      auditorias: auditorias.length,
      promedio,
      minimo: redondear(Math.min(100, ...puntajes)),
      maximo: redondear(Math.max(0, ...puntajes)),
      clientesVisitados: [
        ...new Set(auditorias.map(({ cliente }) => cliente).filter((cliente) => cliente !== "")),
      ],
      tendencia,
      deltaPromedio: delta,
      mejorAspecto: primeroPor(aspectos, (a, b) => b.puntaje - a.puntaje || b.peso - a.peso),
      aspectoCritico: primeroPor(aspectos, (a, b) => a.puntaje - b.puntaje || b.peso - a.peso),
      ...mayoresCambios(aspectos),
      aspectos,
      seriesByDate: [{ date: dia, amount: promedio, samples: auditorias.length }],
    };
    promedioAnterior = promedio;
    // Replaced, not merged: an item that wasn't looked at on this day has no earlier score on the
    // next.
    anteriores = new Map(aspectos.map(({ id, puntaje }) => [id, puntaje]));
    return textoDePunto(nombreDeDia(dia), promedio, [detalle]);
  });
}

function puntosPorAspecto(contexto: KpiMetricContext): string[] {
  return aspectosDe(auditoriasDe(contexto, true)).map(({ id, fullLabel, peso, puntajes, porDia }) => {
    // Averages all answers, not the days: 100 on one day and 40 twice on another give 60, not 70.
    const promedio = redondear(promedioDe(puntajes));
    // Here the earlier score is that of the last day on which this item was answered, however many
    // audit days lie between.
    let anterior: number | undefined;
    const hitos = [...porDia]
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map(([fecha, suyos]) => {
        const puntaje = redondear(promedioDe(suyos));
        const hito = {
          fecha,
          label: nombreDeDia(fecha),
          puntaje,
          auditorias: suyos.length,
          puntajeAnterior: anterior ?? null,
          ...compararCon(puntaje, anterior),
        };
        // Set only after the entry is built, or each day would be compared with itself.
        anterior = puntaje;
        return hito;
      });
    const dias = hitos.map(({ fecha, label, puntaje, auditorias }) => ({
      fecha,
      label,
      puntaje,
      auditorias,
    }));
    // An aspect exists only with a score on some day, so there is a last entry; the fallbacks
    // below satisfy the type of `at`.
    const ultimo = hitos.at(-1);
    const detalle = {
      id,
      pregunta: fullLabel,
      auditorias: puntajes.length,
      peso,
      promedio,
      tendencia: ultimo?.tendencia ?? "SE_MANTIENE",
      deltaPromedio: ultimo?.delta ?? 0,
      mejorHito: primeroPor(dias, (a, b) => b.puntaje - a.puntaje || b.auditorias - a.auditorias),
      hitoCritico: primeroPor(dias, (a, b) => a.puntaje - b.puntaje || b.auditorias - a.auditorias),
      ...mayoresCambios(hitos),
      hitos,
      seriesByDate: hitos.map(({ fecha, puntaje, auditorias }) => ({
        date: fecha,
        amount: puntaje,
        samples: auditorias,
      })),
      seriesAggregation: "average",
    };
    return textoDePunto(nombreCorto(fullLabel), promedio, [detalle]);
  });
}
