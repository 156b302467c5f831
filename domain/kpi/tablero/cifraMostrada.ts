import type { KpiCardResult } from "../resultadoDeTarjeta";

/**
 * A card may know its figure from several places at once: computed now, from the summaries, from yesterday. These are
 * the rules by which it chooses, and by which it says that it loads or that it failed.
 */

export const EMPTY_CARD_RESULT: KpiCardResult = { value: 0, subMetrics: [], updatedAt: 0 };

export interface EdicionDeResumenes {
  generation: string;
  revision: number;
}

export interface FuentesDeCifra {
  /** Computed during this drawing, from running counts. */
  inmediato: KpiCardResult | null;
  calculado: KpiCardResult | null;
  /** On the device under this very signature, or a similar one. */
  recordado: KpiCardResult | null;
  /** What the home view kept last. */
  deInicio: KpiCardResult | null;
  /** What was kept beside the device's orders. */
  local: KpiCardResult | null;
  /** Shown before, when it still has the same goal. */
  anterior: KpiCardResult | null;
}

/** The first drawing shows what is known; what was computed since takes its place. */
export function resultadoMostrado(fuentes: FuentesDeCifra, esPrioritaria: boolean): KpiCardResult {
  const { inmediato, calculado, recordado, deInicio, local, anterior } = fuentes;
  if (inmediato) return inmediato;
  const prioritario = esPrioritaria ? resultadoPrioritario(fuentes) : null;
  if (calculado && (!prioritario || calculado.updatedAt > prioritario.updatedAt)) return calculado;
  return prioritario ?? recordado ?? deInicio ?? local ?? anterior ?? EMPTY_CARD_RESULT;
}

function resultadoPrioritario({
  recordado,
  deInicio,
  local,
}: Pick<FuentesDeCifra, "recordado" | "deInicio" | "local">): KpiCardResult | null {
  if (recordado && recordado.updatedAt >= (deInicio?.updatedAt ?? 0)) return recordado;
  return deInicio ?? local;
}

/** What is remembered, brought up to date by an answer of the summaries that is known already. */
export function conResumenConocido(
  recordado: KpiCardResult | null,
  conocido: { value: unknown; updatedAt: number } | null,
  {
    firmaDeMeta,
    edicion,
    esCompuesta,
  }: { firmaDeMeta: string | undefined; edicion: EdicionDeResumenes | null; esCompuesta: boolean },
): KpiCardResult | null {
  const value = conocido?.value;
  if (esCompuesta || !conocido || (typeof value !== "number" && typeof value !== "string")) return recordado;
  if (recordado) {
    if (value === 0 && conservaSuValor(recordado, firmaDeMeta, edicion)) return recordado;
    if (recordado.updatedAt > conocido.updatedAt) return recordado;
  }
  return {
    ...(recordado ?? EMPTY_CARD_RESULT),
    value,
    ...(firmaDeMeta !== undefined && { goalSignature: firmaDeMeta }),
    updatedAt: conocido.updatedAt,
  };
}

/** A 0 that comes from the very edition that gave a figure before doesn't take its place. */
export function conservaSuValor(
  anterior: KpiCardResult | null,
  firmaDeMeta: string | undefined,
  edicion: EdicionDeResumenes | null,
): boolean {
  if (!anterior || anterior.goalSignature !== firmaDeMeta) return false;
  return Number(anterior.value) > 0 && (!edicion || esDeEdicion(anterior, edicion));
}

export function esDeEdicion(resultado: KpiCardResult, { generation, revision }: EdicionDeResumenes): boolean {
  return resultado.materializedGeneration === generation && resultado.materializedRevision === revision;
}

export interface SituacionDeCifra extends FuentesDeCifra {
  usaResumenes: boolean;
  fallaronResumenes: boolean;
  fallaronPedidos: boolean;
  /** Counts of visits and contacts, where the card goes by them. */
  contadores: "no" | "cargando" | "listos" | "fallaron";
  fallaronVisitas: boolean;
  /** The records that the card needs can't be had. */
  fallaronDatos: boolean;
  /** The chart of the months' sales is drawn from day totals that need no orders. */
  soloHistoria: boolean;
  hayHistoria: boolean;
}

export type EstadoDeCifra = "lista" | "cargando" | "error";

/** An error stands only where there is nothing to show, unless the figure would be wrong. */
export function estadoDeCifra(situacion: SituacionDeCifra): EstadoDeCifra {
  const { inmediato, calculado, recordado, deInicio, local, contadores } = situacion;
  const conocida = Boolean(calculado ?? recordado ?? deInicio ?? local);
  if (situacion.fallaronVisitas) return "error";
  if (situacion.fallaronPedidos && !situacion.soloHistoria) return "error";
  if (contadores !== "no") {
    if (inmediato || local) return "lista";
    return contadores === "fallaron" || situacion.fallaronDatos ? "error" : "cargando";
  }
  if (conocida || situacion.hayHistoria) return "lista";
  const fallo = situacion.usaResumenes ? situacion.fallaronResumenes : situacion.fallaronDatos;
  return fallo ? "error" : "cargando";
}
