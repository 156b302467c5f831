import { aNumero } from "../../numero";
import { type Dia, diaEscrito } from "../../tiempo";
import { mesDe } from "../calendario/periodos";
import { normalizeDynamicColorMode, pickDynamicColor } from "../definiciones/colores";
import type { Alineacion, Color, KpiCardDefinition, TipoValor } from "../definiciones/tarjeta";
import type { ClaveDeIndicador } from "../indicadores";
import { readSecondaryText } from "../textoDeResultado";
import { type CicloDeTarjeta, type CommercialCycleProgress, commercialCycleProgress } from "./cicloComercial";
import {
  importeEscrito,
  numeroDeValor,
  parseZoneLabel,
  textoDeUnidad,
  type UnidadDeTarjeta,
  type ValorDeTarjeta,
} from "./valor";

/** What a card has to show, worked out once for all of its presentations. */

/** A secondary figure of a card, computed. */
export interface SubMetricaCalculada {
  id: string;
  label: string;
  fieldKey: string;
  type?: TipoValor;
  value: ValorDeTarjeta;
}

/** The day's share of the cycle's challenge. */
export interface MetaComercial {
  label: string;
  targetValue: number;
  type?: TipoValor;
  title?: string;
  displayMode?: "compact" | "detailed";
  barHeight?: number;
  textAlign?: Alineacion;
  showValues?: boolean;
  showPercentage?: boolean;
  showGap?: boolean;
}

/** The figures of a card, as whoever computed them hands them over. */
export interface CifrasDeTarjeta {
  val?: ValorDeTarjeta;
  /** The goal that is shown. */
  target?: number;
  /** What progress is measured against when that is not `target`. */
  progressTarget?: number | undefined;
  /** There is a goal, even if nothing of it is left. */
  targetConfigured?: boolean;
  challengeVal?: ValorDeTarjeta;
  challengeTarget?: number;
  challengeDailyTarget?: number;
  commercialChallengeGoal?: MetaComercial | undefined;
  isMoney?: boolean;
  isPct?: boolean;
  themeColor?: Color | undefined;
  subMetricsList?: readonly SubMetricaCalculada[];
  cycleConfig?: CicloDeTarjeta | undefined;
}

export interface ModeloDeTarjeta {
  tarjeta: KpiCardDefinition;
  cifras: CifrasDeTarjeta;
  hoy: Dia;
  unidad: UnidadDeTarjeta;
  valor: number;
  /** The figure as it is read, unless `lider` is given. */
  texto: string;
  /** A name with its amount, which stand one above the other. */
  lider: { nombre: string; importe: string } | null;
  meta: number;
  textoMeta: string;
  /** May exceed 100 and fall below 0, and is printed so. */
  porcentaje: number;
  /** The same within 0 to 100, for everything that is drawn. */
  parte: number;
  /** The colour that says how it is going. */
  acento: Color;
  ciclo: CommercialCycleProgress | null;
  /** "Dia 12/24"; empty where the card doesn't show it. */
  diaDeVentas: string;
}

const COLOR_DE_ACENTO = "#3b82f6";
const BIEN = "#10b981";
const REGULAR = "#f59e0b";
const MAL = "#ef4444";

export function modeloDeTarjeta(
  tarjeta: KpiCardDefinition,
  cifras: CifrasDeTarjeta,
  hoy: Dia,
): ModeloDeTarjeta {
  const lider = tarjeta.fieldKey === "ven_top_vendedor" ? leerLider(cifras.val) : null;
  const valor = lider ? importeEscrito(lider.importe) : numeroDeValor(cifras.val);
  const meta = aNumero(cifras.target);
  const unidad: UnidadDeTarjeta = cifras.isMoney ? "dinero" : cifras.isPct ? "porcentaje" : "cantidad";
  const ciclo = tarjeta.isCommercialCycle
    ? commercialCycleProgress(tarjeta, { valor, target: meta, ciclo: cifras.cycleConfig, hoy })
    : null;
  const avance = ciclo ? avanceDeCiclo(ciclo) : avanceDeTarjeta(tarjeta, cifras, valor, meta);
  const parte = Math.min(100, Math.max(0, avance.porcentaje));
  const texto = typeof cifras.val === "string" ? enUnaLinea(cifras.val) : textoDeUnidad(unidad, valor);
  return {
    tarjeta,
    cifras,
    hoy,
    unidad,
    valor,
    texto: ciclo ? `${ciclo.daysLeft} Dias` : texto,
    lider,
    meta,
    textoMeta: textoDeUnidad(cifras.isMoney || lider ? "dinero" : "cantidad", meta),
    porcentaje: avance.porcentaje,
    parte,
    acento: colorDinamico(tarjeta, { parte, valor, acento: avance.acento }),
    ciclo,
    diaDeVentas: tarjeta.showSalesDays
      ? `Dia ${Number(hoy.slice(8))}/${Number(mesDe(hoy).end.slice(8))}`
      : "",
  };
}

/** A comment with who wrote it and when, where a presentation has one place for both. */
function enUnaLinea(texto: string): string {
  const { main, secondary } = readSecondaryText(texto);
  return secondary === "" ? diaEscrito(main) : `${main} · ${secondary}`;
}

interface Avance {
  porcentaje: number;
  acento: Color;
}

/** The end of a cycle is a warning, not a success. */
function avanceDeCiclo({ porcentaje }: CommercialCycleProgress): Avance {
  return { porcentaje, acento: porcentaje <= 40 ? BIEN : porcentaje <= 70 ? REGULAR : MAL };
}

/** Returns, rejections and cancelled orders: the fewer the better. */
const MENOS_ES_MEJOR: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "des_tasa_rechazo",
  "des_total_devoluciones",
  "cli_total_devoluciones",
  "ven_conteo_anulaciones",
]);

function avanceDeTarjeta(
  { fieldKey }: KpiCardDefinition,
  { val, progressTarget, targetConfigured, isPct, themeColor }: CifrasDeTarjeta,
  valor: number,
  meta: number,
): Avance {
  const acento = themeColor || COLOR_DE_ACENTO;
  if (MENOS_ES_MEJOR.has(fieldKey)) {
    const cantidad = aNumero(val);
    if (meta <= 0) return { porcentaje: 0, acento: cantidad > 0 ? REGULAR : BIEN };
    return { porcentaje: (cantidad / meta) * 100, acento: cantidad > meta ? MAL : BIEN };
  }
  if (fieldKey === "des_entrega_perfecta") {
    return { porcentaje: valor, acento: valor >= 90 ? BIEN : valor >= 75 ? REGULAR : MAL };
  }
  if (isPct && meta <= 0) return { porcentaje: valor, acento };
  const divisor = Math.max(0, Number.isFinite(progressTarget) ? aNumero(progressTarget) : meta);
  if (divisor > 0) return { porcentaje: (valor / divisor) * 100, acento };
  return { porcentaje: targetConfigured ? 100 : 0, acento };
}

function colorDinamico(
  { dynamicColorMode, dynamicColorRanges }: KpiCardDefinition,
  { parte, valor, acento }: { parte: number; valor: number; acento: Color },
): Color {
  const modo = normalizeDynamicColorMode(dynamicColorMode);
  if (modo === "FIXED") return acento;
  return pickDynamicColor(modo === "PERCENTAGE" ? parte : valor, dynamicColorRanges, acento);
}

function leerLider(valor: ValorDeTarjeta): ModeloDeTarjeta["lider"] {
  if (typeof valor !== "string") return null;
  const { zoneLabel, zoneAmount } = parseZoneLabel(valor);
  if (zoneAmount === "") return null;
  return { nombre: zoneLabel, importe: textoDeUnidad("dinero", importeEscrito(zoneAmount)) };
}

/** A percentage as it is printed: whole, also beyond 100. */
export function enteroPorCiento(porcentaje: number): string {
  return `${Math.round(porcentaje)}%`;
}
