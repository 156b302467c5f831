import type { KpiCardDefinition } from "../definiciones/tarjeta";
import { DE_LA_META } from "../tablero/metas";
import { esLista, seDibujaComoGrafico } from "./graficoDeTarjeta";
import type { ModeloDeTarjeta } from "./modelo";

/** Which body a card gets. The first row that fits decides. */

export interface SituacionDeTarjeta {
  modelo: ModeloDeTarjeta;
  /** The card has a challenge or a goal of the cycle to show as bars. */
  conBarras: boolean;
  cargando: boolean;
  enAnalisis: boolean;
}

export type CuerpoDeTarjeta = (typeof CUERPOS)[number]["cuerpo"];

const CUERPOS = [
  fila("barras", ({ conBarras, modelo }) => conBarras && modelo.tarjeta.challengePlacement === "PRIMARY"),
  porClave("clasificacion", "cli_segmento", "cli_canal"),
  porClave("mejorRuta", "ven_top_ruta"),
  porClave("mejorZona", "ven_top_zona"),
  porClave("ubicacion", "cli_datos_ubicacion"),
  fila("cargando", ({ cargando }) => cargando),
  fila("sinMovimientos", (caso) => esGrafico(caso) && !caso.enAnalisis && !conLista(caso)),
  fila("grafico", esGrafico),
  fila("filas", conLista),
  fila("dosLineas", ({ modelo: { cifras } }) => typeof cifras.val === "string" && cifras.val.includes("\n")),
  // A goal is no share of itself: drawn as one it would stand at 0 % for ever.
  fila("valor", ({ modelo: { tarjeta } }) => DE_LA_META.has(tarjeta.fieldKey) && esDeAvance(tarjeta)),
  porPresentacion("torta", "PIE"),
  porPresentacion("liquido", "LIQUID"),
  porPresentacion("radar", "RADAR_HEX"),
  porPresentacion("anilloSegmentado", "SEGMENT_RING"),
  porPresentacion("puntero", "TARGET_POINTER", "THERMOMETER"),
  porPresentacion("bloques", "STACK_METER", "STEP_PROGRESS"),
  porPresentacion("columnas", "PULSE_COLUMNS"),
  porPresentacion("arcoDoble", "DUAL_ARC"),
  fila("balaDeCiclo", ({ modelo }) => modelo.tarjeta.chartType === "BULLET" && modelo.ciclo !== null),
  porPresentacion("bala", "BULLET"),
  porPresentacion("medidor", "GAUGE"),
  porPresentacion("circulo", "SEMICIRCLE"),
  porPresentacion("barraSolida", "SOLID_BAR"),
  porPresentacion("dona", "DONUT"),
  fila("donaSimple", (caso) => estiloSimple(caso) === "ROUND"),
  fila(
    "entregaPerfecta",
    (caso) => caso.modelo.tarjeta.fieldKey === "des_entrega_perfecta" && estiloSimple(caso) !== "BAR",
  ),
  fila("ciclo", ({ modelo }) => modelo.ciclo !== null),
  fila("barraSimple", (caso) => estiloSimple(caso) === "BAR"),
  fila("datoSimple", ({ modelo }) => esDatoSimple(modelo.tarjeta)),
  fila("valor", () => true),
] as const;

export function cuerpoDeTarjeta(situacion: SituacionDeTarjeta): CuerpoDeTarjeta {
  return CUERPOS.find(({ vale }) => vale(situacion))?.cuerpo ?? "valor";
}

function fila<const Cuerpo extends string>(cuerpo: Cuerpo, vale: (caso: SituacionDeTarjeta) => boolean) {
  return { cuerpo, vale };
}

function porClave<const Cuerpo extends string>(cuerpo: Cuerpo, ...claves: readonly string[]) {
  return fila(cuerpo, ({ modelo }) => claves.includes(modelo.tarjeta.fieldKey));
}

/** By the exact code: codes in other letters come from cards that never had a drawing. */
function porPresentacion<const Cuerpo extends string>(cuerpo: Cuerpo, ...codigos: readonly string[]) {
  return fila(cuerpo, ({ modelo }) => codigos.includes(modelo.tarjeta.chartType));
}

/** Drawn as a share of a goal and nothing else; rings say the figure itself where there is none. */
function esDeAvance(tarjeta: KpiCardDefinition): boolean {
  return tarjeta.chartType !== "DONUT" && !esDatoSimple(tarjeta);
}

function esGrafico({ modelo: { tarjeta, cifras }, enAnalisis }: SituacionDeTarjeta): boolean {
  return seDibujaComoGrafico(tarjeta, cifras.val, enAnalisis);
}

function conLista({ modelo }: SituacionDeTarjeta): boolean {
  return esLista(modelo.cifras.val);
}

/** A number without a drawing of its own. */
export function esDatoSimple({ chartType, type, isChart, fieldKey }: KpiCardDefinition): boolean {
  if (isChart || fieldKey.startsWith("chart_")) return false;
  return ["NUMBER", "BAR"].includes(chartType.toUpperCase()) && type !== "" && type !== "STRING";
}

/** It stands in a ring or over a bar, as the card says. */
function estiloSimple({ modelo: { tarjeta } }: SituacionDeTarjeta): "ROUND" | "BAR" | undefined {
  return esDatoSimple(tarjeta) ? tarjeta.simpleDataStyle : undefined;
}

/** What stands under a body: the bars of goal and challenge, the card's note, its secondary figures. */
export interface PieDeTarjeta {
  barras: boolean;
  nota: boolean;
  submetricas: boolean;
}

const NADA: PieDeTarjeta = { barras: false, nota: false, submetricas: false };
const TODO: PieDeTarjeta = { barras: true, nota: true, submetricas: true };
const SIN_NOTA: PieDeTarjeta = { barras: true, nota: false, submetricas: true };

export function pieDeTarjeta(cuerpo: CuerpoDeTarjeta): PieDeTarjeta {
  switch (cuerpo) {
    case "cargando":
    case "sinMovimientos":
    case "grafico":
    case "filas":
      return NADA;
    case "clasificacion":
      return { ...NADA, nota: true };
    case "barras":
      return { ...TODO, barras: false };
    case "ubicacion":
      return { ...NADA, barras: true };
    case "dosLineas":
      return { ...NADA, submetricas: true };
    case "torta":
    case "liquido":
    case "radar":
    case "anilloSegmentado":
    case "puntero":
    case "bloques":
    case "columnas":
    case "arcoDoble":
    case "medidor":
    case "circulo":
    case "barraSolida":
      return SIN_NOTA;
    default:
      return TODO;
  }
}
