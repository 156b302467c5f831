/*
 * Works out the goals that a card's figure is compared with, from the card's plan, the figure
 * itself and what had been reached before today. One main target is chosen first, by a fixed order
 * of cases in which the earliest that applies wins; the share that a chart tells is then derived
 * from it. For meta_diaria the daily parts of the card's own challenge and of the cycle's are
 * added, both by the same division over the remaining business days. Quotas come from the function
 * that the caller passes in, asked with a context that is narrowed where another period or person
 * is meant.
 */
import { haVendido, vendeHoy } from "../../identidad/etapasDeVenta";
import { aNumero } from "../../numero";
import { vendedorDePedido } from "../../pedidos/pedido";
import { aTexto, plegar, primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import type { KpiMetricValue } from "../calculo/tipos";
import type { CommercialCycle } from "../calendario/cicloComercial";
import { businessDayNumber, businessDaysLeft, countBusinessDays } from "../calendario/diasHabiles";
import { isDateInPeriod } from "../calendario/periodos";
import { computeDailyGoalProgress, dailyTargetForRemaining } from "../calendario/ritmo";
import type { KpiMetricContext, PedidoKpi } from "../contexto";
import { resolveKpiTarget, sumIncentiveTargets, type UsuarioKpi } from "../cuotas";
import { type ClaveDeIndicador, isMoneyChartMetric, targetKindOfMetric } from "../indicadores";
import { esVendido } from "../lectura/estados";
import type { KpiCardResult } from "../resultadoDeTarjeta";
import { grupoMayor } from "../sumas";
import type { CifrasDeTarjeta, MetaComercial } from "../tarjetas/modelo";
import { numeroDeValor, parseZoneLabel, type ValorDeTarjeta } from "../tarjetas/valor";
import { nombreEscrito } from "../textoDeResultado";
import { midePorCuotas, midePorDia, type PlanDeTarjeta, type RetoDeTarjeta } from "./planDeTarjeta";
import { retoComercial, seMidePorDia } from "./preguntas";

/** What a card's figure is measured against. */

type Calcular = (clave: string, contexto: KpiMetricContext) => KpiMetricValue;

export interface MetasDeTarjeta
  extends Pick<
    CifrasDeTarjeta,
    "progressTarget" | "commercialChallengeGoal" | "isMoney" | "isPct" | "challengeTarget"
  > {
  /**
   * 0 stands for no goal, also where a daily goal can't be told yet.
   */
  target: number;
  /**
   * Tells mostly of the card's own or its quota's base, not of target: with a base of 0 and an
   * assigned quota of 500, target is 500 and this stays false.
   */
  targetConfigured: boolean;
  /** The goal of which the points of a chart tell their share; 0 without one. */
  contributionTarget: number;
  /** Pesos that each remaining day of the card's challenge has to bring. */
  challengeDailyTarget: number;
  /** As the card announces them. */
  diasHabiles: number;
}

/**
 * They are the goal, or what it still lacks: measured against it, the first would always look reached, and the second
 * most of all where nothing was sold.
 */
export const DE_LA_META: ReadonlySet<string> = new Set<ClaveDeIndicador>([
  "meta_asignada",
  "ven_meta_asignada",
  "ven_brecha_meta",
]);

export function metasDeTarjeta(plan: PlanDeTarjeta, entrada: Entrada): MetasDeTarjeta {
  const { contexto, ciclo, antes, calcular } = entrada;
  const { tarjeta, clave, reto, diasHabiles } = plan;
  const isMoney =
    tarjeta.type === "CURRENCY" || tarjeta.fieldKey === "meta_mensual" || isMoneyChartMetric(clave);
  const meta = metaDe(plan, entrada);
  const esResumen = (tarjeta.chartDisplayType || tarjeta.chartType).toUpperCase() === "METRIC_SPOTLIGHT";
  // The quota is asked for only where a money spotlight has no target of its own. It serves
  // contributionTarget alone, so target stays 0 and the card doesn't claim a goal.
  const asignada = meta.target <= 0 && isMoney && esResumen ? calcular("meta_asignada", contexto) : 0;
  return {
    ...meta,
    contributionTarget: Math.max(meta.target, aNumero(asignada), 0),
    challengeTarget: reto?.meta ?? 0,
    challengeDailyTarget: clave === "meta_diaria" && reto ? porDia(reto, contexto.hoy, antes?.reto) : 0,
    commercialChallengeGoal:
      clave === "meta_diaria" ? metaComercial(ciclo, contexto.hoy, antes?.comercial) : undefined,
    isMoney,
    isPct: tarjeta.type === "PERCENTAGE",
    diasHabiles,
  };
}

type Meta = Pick<MetasDeTarjeta, "target" | "targetConfigured" | "progressTarget">;

/**
 * What the goals need besides the plan; valor is the figure already calculated, from which the
 * leader's name or today's sales are read.
 */
interface Entrada {
  contexto: KpiMetricContext;
  ciclo: CommercialCycle;
  valor: ValorDeTarjeta;
  /** What had been reached when the day began; absent while nobody knows it. */
  antes: KpiCardResult["antes"];
  /** For quotas. */
  calcular: Calcular;
}

/**
 * The order of the cases matters: a cycle card counts business days whatever its base is, and a
 * daily measure is settled before the general one by quotas, which would give the goal of the
 * whole period.
 */
function metaDe(plan: PlanDeTarjeta, entrada: Entrada): Meta {
  const { tarjeta, clave, diasHabiles } = plan;
  const { contexto, calcular, valor } = entrada;
  if (DE_LA_META.has(clave)) return { target: 0, targetConfigured: false };
  const deCuotas = tarjeta.targetSource && targetKindOfMetric(clave);
  const base = deCuotas ? resolveKpiTarget(clave, contexto) : tarjeta.targetValue;
  const targetConfigured = base > 0;
  if (tarjeta.isCommercialCycle) return { target: diasHabiles, targetConfigured };
  if (tarjeta.fieldKey === "ven_top_vendedor") {
    // A leader without a known goal gives 0, and the card's base is used instead.
    return { target: metaDelMejorVendedor(tarjeta.targetValue, valor, contexto) || base, targetConfigured };
  }
  if (midePorDia(plan)) return metaDelDia(entrada, targetConfigured);
  if (!midePorCuotas(plan)) return { target: base, targetConfigured };
  const asignada = aNumero(calcular("meta_asignada", contexto));
  return { target: asignada > 0 ? asignada : base, targetConfigured };
}

/** What today must bring, so that the rest of the cycle's goal spreads evenly over the days that are left. */
function metaDelDia({ contexto, ciclo, valor, antes, calcular }: Entrada, targetConfigured: boolean): Meta {
  const { hoy } = contexto;
  const { startDate, endDate } = ciclo;
  // Spread after the context, these replace the card's own period and custom dates, so that the
  // quota is asked for today.
  const deHoy = {
    startDate: hoy,
    endDate: hoy,
    kpiPeriod: "TODAY",
    kpiCustomStartDate: "",
    kpiCustomEndDate: "",
  };
  const asignada = aNumero(calcular("meta_asignada", { ...contexto, ...deHoy }));
  const enCiclo = ciclo.kpi && hoy >= startDate && hoy <= endDate;
  // Both ends of the cycle count as inside. An undefined antes.ciclo means not known, unlike 0,
  // which means nothing sold yet and goes on to the calculation.
  if (!enCiclo || asignada <= 0 || antes?.ciclo === undefined) return { target: 0, targetConfigured };
  // What was reached before today and today's figure go in separately; a negative figure for today
  // counts as 0.
  const { dailyGoal } = computeDailyGoalProgress(
    asignada,
    antes.ciclo,
    Math.max(0, numeroDeValor(valor)),
    countBusinessDays(startDate, endDate, contexto),
    businessDayNumber(startDate, hoy, contexto),
  );
  // The goal comes from quotas here, so it counts as configured even if the card's base is 0.
  return { target: dailyGoal, progressTarget: dailyGoal, targetConfigured: true };
}

function nombresEn(registro: object, campos: readonly string[]): string[] {
  // Empty names must go: every text includes the empty one, so a person with a blank field would
  // match any name in the partial search.
  return campos
    .map((campo) => plegar(nombreEscrito(primerTexto(registro, [campo]))))
    .filter((nombre) => nombre !== "");
}

/** What whoever leads was to sell in these days: the name on the card, else who sold most. */
function metaDelMejorVendedor(propia: number, valor: ValorDeTarjeta, contexto: KpiMetricContext): number {
  if (propia > 0) return propia;
  const { adminUsers = [], globalPeds = [], startDate = "", endDate = "" } = contexto;
  const nombre = nombreDelLider(valor);
  if (nombre === "") return 0;
  // Sales are counted only if the name on the card matches nobody.
  const persona =
    vendedorLlamado(nombre, adminUsers) ??
    buscarPersona(adminUsers, quienMasVendio(globalPeds, startDate, endDate));
  if (!persona) return 0;
  // The leader replaces the context's person, so the quota is the leader's and not that of whoever
  // the card is about.
  const meta = sumIncentiveTargets("SALES", { ...contexto, userContext: persona });
  return meta || Math.max(0, aNumero(primerTexto(persona, ["metaMensual"])));
}

/** "Ana - $ 1.200.000" is Ana; also where nothing was sold. */
export function nombreDelLider(valor: ValorDeTarjeta): string {
  const texto = aTexto(valor).trim();
  if (texto === "" || texto.toLowerCase() === "sin datos") return "";
  const { zoneLabel, zoneAmount } = parseZoneLabel(texto);
  // Without a recognised amount the text is cut at the first " - ", and a plain "Ana" stays whole.
  return zoneAmount === "" ? (texto.split(" - ")[0] ?? "").trim() : zoneLabel;
}

const CAMPOS_DE_NOMBRE = ["nombre", "name", "username", "usuario", "displayName"];

function vendedorLlamado(nombre: string, usuarios: readonly UsuarioKpi[]): UsuarioKpi | undefined {
  const buscado = plegar(nombreEscrito(nombre));
  // Whoever took over somebody's name is meant by it.
  const vendedores = [
    ...usuarios.filter(vendeHoy),
    ...usuarios.filter((uno) => haVendido(uno) && !vendeHoy(uno)),
  ];
  const con = (coincide: (suyo: string) => boolean) =>
    vendedores.find((vendedor) => nombresEn(vendedor, CAMPOS_DE_NOMBRE).some(coincide));
  // Exact matches are tried on all sellers before partial ones. Otherwise "ana" could find
  // "mariana" first, since either name may contain the other.
  return con((suyo) => suyo === buscado) ?? con((suyo) => suyo.includes(buscado) || buscado.includes(suyo));
}

function quienMasVendio(pedidos: readonly PedidoKpi[], desde: Dia, hasta: Dia): string {
  const ventas = new Map<string, number>();
  for (const pedido of pedidos) {
    if (!esVendido(pedido) || !isDateInPeriod(pedido.fecha, desde, hasta)) continue;
    const quien = vendedorDePedido(pedido);
    ventas.set(quien, (ventas.get(quien) ?? 0) + aNumero(pedido.total));
  }
  // Orders without a seller may add up to the largest sum, but they name nobody, so they leave
  // before the largest is chosen.
  ventas.delete("");
  const mayor = grupoMayor(ventas) ?? "";
  // A largest sum of 0 or less makes no leader; the empty text then finds no person and the goal
  // falls back to the base.
  return (ventas.get(mayor) ?? 0) > 0 ? mayor : "";
}

function buscarPersona(usuarios: readonly UsuarioKpi[], clave: string): UsuarioKpi | undefined {
  if (clave === "") return undefined;
  // The key may be an id or a username. All ids are tried first, so a username that equals
  // somebody's id doesn't win.
  return (
    usuarios.find(({ id }) => aTexto(id) === clave) ?? usuarios.find(({ username }) => username === clave)
  );
}

/** What each remaining day of a challenge has to bring, as it stood last night. */
function porDia(reto: RetoDeTarjeta, hoy: Dia, logrado = 0): number {
  const { start, end, meta, regla } = reto;
  // An unknown logrado counts as 0, which spreads the whole goal over the days left. Those days
  // follow the challenge's own rule for Saturdays and excluded dates, not the context's.
  return seMidePorDia(reto)
    ? dailyTargetForRemaining(meta, logrado, businessDaysLeft(start, end, hoy, regla))
    : 0;
}

/** The day's share of what the company wants to reach in its cycle besides its goals. */
function metaComercial(
  { challenge }: CommercialCycle,
  hoy: Dia,
  logrado: number | undefined,
): MetaComercial | undefined {
  if (!challenge) return undefined;
  const targetValue = porDia(retoComercial(challenge), hoy, logrado);
  // With nothing left to bring per day there is no goal to announce, so the card gets undefined
  // and not a goal of 0.
  if (targetValue <= 0) return undefined;
  const { fieldKey, fieldLabel } = challenge;
  const { title, displayMode, barHeight, textAlign, showValues, showPercentage, showGap } = challenge;
  const aspecto = { title, displayMode, barHeight, textAlign, showValues, showPercentage, showGap };
  return { label: fieldLabel || fieldKey || "Reto comercial", targetValue, type: "CURRENCY", ...aspecto };
}
