/*
 * Makes up the figures that previews show, so that a card or chart can be judged before it has
 * real data. Card figures are derived from the goal that the caller passes, which keeps value,
 * target and gap consistent with each other. The sample card goes through the same closing and
 * reading as a stored one, and the sample chart is a text with one "label::value" per line.
 */
import type { Dia } from "../../tiempo";
import { countBusinessDays } from "../calendario/diasHabiles";
import { leerTarjeta } from "../definiciones/lectura";
import type { KpiCardDefinition } from "../definiciones/tarjeta";
import { isMoneyChartMetric } from "../indicadores";
import { DE_LA_META } from "../tablero/metas";
import type { SubMetricaCalculada } from "../tarjetas/modelo";
import type { GraficoEnEdicion } from "./graficoEnEdicion";
import { type CategoriaOfrecida, findChartMetric } from "./graficosOfrecidos";
import { cerrarTarjeta, type TarjetaEnEdicion, ventanaDe } from "./tarjetaEnEdicion";

/** What the builders show while a card or a chart is made: figures that nobody has sold. */

const EJEMPLO_SIN_META = 4_959_207;

/** Figures with which the card is shown while it is made. */
export function cifrasDeEjemplo(tarjeta: TarjetaEnEdicion, hoy: Dia, meta: number) {
  const { start: startDate, end: endDate } = ventanaDe(tarjeta, hoy);
  const regla = { includeSaturdays: tarjeta.includeSaturdays === true, excludedDates: tarjeta.excludedDates };
  const workingDays = countBusinessDays(startDate, endDate, regla);
  const esCiclo = tarjeta.isCommercialCycle;
  // A commercial cycle counts days, so its target is the working days of its window and not the
  // goal in money.
  const target = esCiclo ? workingDays : meta;
  const vendido = meta > 0 ? Math.round(meta * 0.62) : EJEMPLO_SIN_META;
  // The helper reads `workingDays`, `target` and `vendido`, so this call must stay below all
  // three; earlier it would throw, as constants can't be read before they are set.
  const val = valorDeEjemplo();
  // Only a missing challenge target falls back to the card's; a 0 that was typed stays, and the
  // daily target below is still at least 1.
  const challengeTarget = tarjeta.challengeTargetValue ?? target;
  return {
    val,
    target: DE_LA_META.has(tarjeta.fieldKey) ? 0 : target,
    challengeVal: val,
    challengeTarget,
    challengeDailyTarget: Math.max(1, Math.round(challengeTarget / 20)),
    isMoney: tarjeta.type === "CURRENCY",
    isPct: tarjeta.type === "PERCENTAGE",
    subMetricsList: tarjeta.subMetrics.map(
      (una, lugar): SubMetricaCalculada => ({ ...una, value: deSecundaria(una, lugar) }),
    ),
    cycleConfig: esCiclo ? { startDate, endDate, workingDays, ...regla } : undefined,
  };

  // The order matters: the cycle, the goal and the gap are recognised before the general case of
  // money, which would otherwise show them as sales.
  function valorDeEjemplo(): number | string {
    if (tarjeta.type === "STRING") return "Resultado de ejemplo";
    if (esCiclo) return workingDays;
    if (tarjeta.type === "PERCENTAGE") return 98;
    if (tarjeta.fieldKey === "meta_asignada" || tarjeta.fieldKey === "ven_meta_asignada") return meta;
    if (tarjeta.fieldKey === "ven_brecha_meta") return Math.max(0, meta - vendido);
    if (tarjeta.type === "CURRENCY") return vendido;
    return target > 0 ? Math.round(target * 0.62) : 42;
  }

  // Known indicators come before types, so that goal and gap agree with the main figure. Plain
  // numbers count 1, 2, 3 by their place.
  function deSecundaria({ fieldKey, type }: TarjetaEnEdicion["subMetrics"][number], lugar: number) {
    if (fieldKey === "ven_brecha_meta") return Math.max(0, meta - vendido);
    if (fieldKey === "meta_asignada" || fieldKey === "ven_meta_asignada") return meta;
    if (fieldKey === "meta_diaria") return 1_112_339;
    if (type === "STRING") return "Cliente de ejemplo";
    if (type === "CURRENCY") return 239_944;
    return type === "PERCENTAGE" ? 96.5 : lugar + 1;
  }
}

/** The card as its preview draws it. */
export function tarjetaDeMuestra(tarjeta: TarjetaEnEdicion, meta: number): KpiCardDefinition {
  const { cardIconColor } = tarjeta;
  // The fields after the spread replace those of the closed card: an unfinished card still gets an
  // id, an indicator and a title.
  return leerTarjeta({
    ...cerrarTarjeta(tarjeta),
    id: tarjeta.id || "builder-preview",
    fieldKey: tarjeta.fieldKey || "preview_metric",
    label: tarjeta.label.trim() || "Título del KPI",
    targetValue: meta,
    fixedColor: cardIconColor,
  });
}

const ETIQUETAS: { readonly [Categoria in CategoriaOfrecida]?: readonly string[] } = {
  PRODUCTOS: [
    "Aceite capilar",
    "Champú",
    "Tratamiento",
    "Acondicionador",
    "Protector solar",
    "Crema corporal",
  ],
  RANKINGS: ["Vendedor A", "Vendedor B", "Vendedor C", "Vendedor D", "Vendedor E", "Vendedor F"],
  RUTAS: ["Ruta Norte", "Ruta Centro", "Ruta Sur", "Ruta Oriente", "Ruta Occidente", "Ruta 6"],
  SEGMENTOS: ["Droguerías", "Distribuidores", "Tiendas", "Supermercados", "Minimercados", "Otros"],
};
const DE_CLIENTES = ["Cliente A", "Cliente B", "Cliente C", "Cliente D", "Cliente E", "Cliente F"];
const DE_MESES = ["Enero", "Febrero", "Marzo", "Abril", "Mayo", "Junio"];
/**
 * Every list of labels has six entries, like both lists of values, since they are paired by
 * position; a seventh label would print "undefined".
 */
const EN_PESOS = [3_860_680, 2_853_410, 2_776_230, 2_451_100, 2_441_200, 1_975_500];
const EN_CANTIDADES = [42, 56, 38, 67, 51, 62];

/** Figures with which the chart is shown while it is made. */
export function resultadoDeEjemplo(
  { fieldKey }: GraficoEnEdicion,
  categoria: CategoriaOfrecida | null,
): string {
  // Client charts over time show months. An indicator that isn't found counts as such too, because
  // the comparison asks for exactly `false`.
  const deClientes = categoria === "CLIENTES" && findChartMetric(fieldKey)?.temporal === false;
  const etiquetas = deClientes ? DE_CLIENTES : ((categoria && ETIQUETAS[categoria]) ?? DE_MESES);
  const valores = isMoneyChartMetric(fieldKey) ? EN_PESOS : EN_CANTIDADES;
  // For money the first line over months reads "Enero::3860680".
  return etiquetas.map((etiqueta, lugar) => `${etiqueta}::${valores[lugar]}`).join("\n");
}
