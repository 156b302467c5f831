/*
 * Checks how a dashboard card goes from its stored definition to what it shows, with fixed days,
 * people and orders. A definition is first chosen for a view, then read and planned into a period
 * and its working days. From there it is measured for the records it needs, given its goals, and
 * signed so that its result can be remembered. Small helpers run the real functions of that path
 * with defaults that each test overrides. The expected amounts are worked out by hand from one
 * March cycle and one seller's quota, so changing those shared constants moves figures in many
 * tests.
 */
import { expect, test } from "vitest";
import type { IncentiveRule, MetricaIncentivo } from "../../incentivos/incentivo";
import { type CommercialCycle, resolveCommercialCycle } from "../calendario/cicloComercial";
import { GLOBAL_START } from "../calendario/periodos";
import type { KpiMetricContext } from "../contexto";
import { cardFieldKeys } from "../definiciones/claves";
import { INICIO_SUMMARY_DEFINITIONS, resumenDeInicio } from "../definiciones/inicio";
import { leerTarjeta } from "../definiciones/lectura";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import { claveDeGrafico } from "../graficos/clavesDeGrafico";
import { prepararPuntos } from "../graficos/preparacion";
import { calculateMetric } from "../motor";
import type { KpiCardResult } from "../resultadoDeTarjeta";
import { parseChartResultText } from "../tarjetas/graficoDeTarjeta";
import { estadoDeCifra, sabeDeSusDias } from "./cifraMostrada";
import { firmaDeTarjeta } from "./firmaDeTarjeta";
import { medirTarjeta, type SituacionDeMedida } from "./medidaDeTarjeta";
import { metasDeTarjeta, nombreDelLider } from "./metas";
import { type Disponibilidad, disponibilidadDeListas, peorDe } from "./necesidades";
import { peticionDeResumen } from "./peticionDeResumen";
import { contextoDeTarjeta, periodoDe, planDeTarjeta } from "./planDeTarjeta";
import { preguntasDeTarjeta } from "./preguntas";
import { CARD_RESULT_MAX_AGE_MS, recortarResultados, resultadoParecido } from "./resultadosRecordados";
import { type SituacionDeVista, selectDashboardCards } from "./tarjetasDeVista";
import { kpiPeriodLabel, resolveWorkingDayConfig } from "./textosDeTarjeta";
import { estadisticasDelMes } from "./ventasDelMes";

/**
 * A Tuesday. The working-day counts further down rest on it, as the 7th working day of the cycle.
 */
const HOY = "2026-03-10";
/**
 * It covers the same days as the calendar month, so cards of the month and cards of the cycle
 * agree unless a test gives a cycle with other dates.
 */
const CICLO: CommercialCycle = {
  kpi: { id: "ciclo" },
  startDate: "2026-03-01",
  endDate: "2026-03-31",
  includeSaturdays: false,
  excludedDates: [],
  label: "Ciclo Comercial",
  challenge: null,
};

/**
 * The plan comes from the definition as it was read, while the field keys are taken from the raw
 * one. Nobody is signed in and there are no pay rules, so whatever differs between two plans comes
 * from the definition or the cycle.
 */
function planear(definicion: DefinicionKpi, ciclo = CICLO) {
  const situacion = { hoy: HOY, ciclo, usuario: null, remuneracionRules: [] };
  return planDeTarjeta(leerTarjeta(definicion), cardFieldKeys(definicion), situacion);
}

/**
 * By default summaries are at hand and counters aren't, which is why a sales card may need no
 * orders here. A test that wants to see which orders are read turns the summaries off.
 */
function medida(definicion: DefinicionKpi, cambios: Partial<SituacionDeMedida> = {}) {
  return medirTarjeta(
    { definicion, tarjeta: leerTarjeta(definicion) },
    {
      hoy: HOY,
      ciclo: CICLO,
      usuario: null,
      remuneracionRules: [],
      ambito: "GLOBAL",
      conResumenes: true,
      conContadores: false,
      incentivos: [],
      enAnalisis: false,
      ...cambios,
    },
  );
}

/**
 * The changes are spread last, so an explicit undefined, as for vistaFija, really takes the
 * default away.
 */
function vista(cambios: Partial<SituacionDeVista> = {}): SituacionDeVista {
  return {
    vista: "VENTAS",
    contexto: "GLOBAL",
    ambito: "GLOBAL",
    vistaFija: "VENTAS",
    editando: false,
    puedeEditar: false,
    enCelular: false,
    usuarioId: "ana",
    ...cambios,
  };
}

test("a view shows the cards that are for it, for the reader, his device and his role", () => {
  const base = { showInVentasView: true };
  const definiciones: DefinicionKpi[] = [
    { ...base, id: "todos", order: 2 },
    { ...base, id: "de-ana", order: 1, specificUserIds: ["ana"] },
    { ...base, id: "de-luis", specificUserIds: ["luis"] },
    { ...base, id: "apagada", active: false },
    { ...base, id: "de-telefono", hideOnDesktop: true },
    { ...base, id: "de-vendedores", targetRole: "vendedor" },
    { id: "de-otra-vista", showInInicio: true },
  ];
  const ids = (cambios?: Partial<SituacionDeVista>) =>
    selectDashboardCards(definiciones, vista(cambios)).map(({ tarjeta }) => tarjeta.id);
  // The card for luis falls out by person, the one for sellers by role, since the global context
  // stands for ADMIN, and the other three by being inactive, hidden on desktop or without the flag
  // of this view.
  expect(ids()).toEqual(["de-ana", "todos"]);
  // The phone card has no order and comes before those with 1 and 2, which keep their desktop
  // order because they have no mobile one.
  expect(ids({ enCelular: true })).toEqual(["de-telefono", "de-ana", "todos"]);
  // An empty user is in no list of people, so the card for ana goes, while the seller context now
  // lets the seller card in.
  expect(ids({ contexto: "USER", usuarioId: "" })).toEqual(["de-vendedores", "todos"]);
  // Whoever may edit sees cards of other people and roles, but still none that is inactive or
  // hidden on this device. The two cards without an order tie and stay as they came.
  expect(ids({ puedeEditar: true, vistaFija: undefined })).toEqual([
    "de-luis",
    "de-vendedores",
    "de-ana",
    "todos",
  ]);
});

test("the home view begins with its four summaries, unless there is no card at all", () => {
  const enInicio = vista({ vista: "INICIO", vistaFija: "INICIO" });
  // An empty list stays empty: the summaries are added to cards, not shown in place of them.
  expect(selectDashboardCards([], enInicio)).toEqual([]);
  const ids = selectDashboardCards([{ id: "una", showInInicio: true, order: 9 }], enInicio);
  expect(ids.map(({ tarjeta }) => tarjeta.id)).toEqual([
    ...INICIO_SUMMARY_DEFINITIONS.map(({ id }) => id),
    "una",
  ]);
});

test("a card that stands nowhere is found in the home view while that is arranged", () => {
  const definiciones: DefinicionKpi[] = [
    { id: "sin-vista", fieldKey: "fin_ticket_promedio" },
    // A single figure has no place among the charts.
    { id: "entre-graficos", fieldKey: "ventas_totales", showInChartsView: true },
    { id: "grafico", fieldKey: "chart_historico_ventas", showInChartsView: true },
    { id: "retirada", fieldKey: "fin_ticket_promedio", active: false },
  ];
  // The summaries are taken out of the answer, because the home view adds them to whatever cards
  // it is given.
  const ids = (cambios: Partial<SituacionDeVista>) =>
    selectDashboardCards(definiciones, vista({ puedeEditar: true, vistaFija: undefined, ...cambios }))
      .filter(({ definicion }) => !resumenDeInicio(definicion))
      .map(({ tarjeta }) => tarjeta.id);
  // The flag for charts doesn't help a single figure, so that card counts as standing nowhere.
  // Without an order of their own the two are sorted by id in this view. The retired card is left
  // out even while arranging.
  expect(ids({ vista: "INICIO", editando: true })).toEqual(["entre-graficos", "sin-vista"]);
  expect(ids({ vista: "INICIO" })).toEqual([]);
  // Only the home view takes in stray cards; here the single figure is refused although its flag
  // is set.
  expect(ids({ vista: "CHARTS", editando: true })).toEqual(["grafico"]);
});

test("bonuses for sales are counted by the summaries, others from the records", () => {
  const unIncentivo = (metricType: MetricaIncentivo): IncentiveRule => ({
    id: metricType,
    metricType,
    assignedUserId: "ALL",
  });
  const deVentas = unIncentivo("SALES_VOLUME");
  const porProducto = unIncentivo("STRATEGY");
  const deVisitas = unIncentivo("VISITS_COUNT");
  // Gives the range of orders that is asked for, null when none are needed, and whether the list
  // of visits is needed too. An empty range sets no limit of days.
  const leer = (...incentivos: IncentiveRule[]) => {
    const { pedidos, listas } = medida({ fieldKey: "inc_bonos_ganados" }, { incentivos }).necesidades;
    return [pedidos, listas.has("visitas")];
  };
  expect(leer(deVentas)).toEqual([null, false]);
  // What comes back is counted on the day of its sale, whenever that was.
  expect(leer(deVentas, porProducto)).toEqual([{}, false]);
  // Bonuses for visits need the orders without their lines, and the visits themselves.
  expect(leer(deVisitas)).toEqual([
    { dateFrom: "2026-03-01", dateTo: "2026-03-31", headersOnly: true },
    true,
  ]);
  // It may have begun a month earlier.
  expect(leer({ ...deVisitas, startDate: "2026-02-18", endDate: "2026-03-17" })[0]).toMatchObject({
    dateFrom: "2026-02-18",
    dateTo: "2026-03-31",
  });
});

test("a card reads the orders of its days, and no lines that it doesn't need", () => {
  // With the summaries off, the orders have to bring the whole figure, so the range and the need
  // for lines show.
  const leer = (definicion: DefinicionKpi, cambios: Partial<SituacionDeMedida> = {}) =>
    medida(definicion, { conResumenes: false, ...cambios }).necesidades.pedidos;
  const marzo = { dateFrom: "2026-03-01", dateTo: "2026-03-31" };
  expect(leer({ fieldKey: "ventas_totales" })).toEqual({ ...marzo, headersOnly: true });
  expect(leer({ fieldKey: "prod_best_seller" })).toEqual(marzo);
  // Without a first day the range is open backwards, but it still ends today.
  expect(leer({ fieldKey: "ventas_totales", period: "ALL_TIME" })).toEqual({
    dateTo: HOY,
    headersOnly: true,
  });
  // In analysis the chart drops the bounds of its period and asks for orders of whatever day.
  expect(leer({ fieldKey: "chart_historico_ventas" }, { enAnalisis: true })).toEqual({});
  expect(leer({ fieldKey: "prod_cobertura" })).toEqual({});
  expect(leer({ fieldKey: "inv_valor_total" })).toBeNull();
  // A day's goal goes by what the cycle has sold before.
  const desdeFebrero = { ...CICLO, startDate: "2026-02-26", endDate: "2026-03-25" };
  const diaria = { fieldKey: "ventas_totales", period: "DAY" };
  // The range starts with the cycle in February, not with the day of the card: what was sold
  // earlier in the cycle lowers the goal of today.
  expect(leer(diaria, { ciclo: desdeFebrero })).toMatchObject({ dateFrom: "2026-02-26" });
  expect(leer(diaria, { ciclo: desdeFebrero, conResumenes: true })).toBeNull();
  expect(leer({ fieldKey: "op_visitas_total" }, { conContadores: true })).toBeNull();
});

test("a card waits for the lists without which it has no figure", () => {
  // Puts each list the card asks about in the same state, so the answer shows whether that state
  // holds the card back.
  const de = (fieldKey: string, estado: Disponibilidad) =>
    disponibilidadDeListas(medida({ fieldKey }).necesidades, () => estado);
  expect(de("ven_top_ruta", "espera")).toBe("espera");
  expect(de("cal_audit_pdv", "vedada")).toBe("vedada");
  // A failed list doesn't stop this chart, unlike the cards above, which take on the state of
  // their lists.
  expect(de("chart_segmentos", "fallo")).toBe("lista");
  expect(de("ven_comisiones", "espera")).toBe("espera");
  expect(peorDe(["lista", "espera", "fallo"])).toBe("fallo");
});

test("bonuses are for whoever knows the incentives; without any they are part of the pay", () => {
  const bono = { id: "b", metricType: "SALES_VOLUME", assignedUserId: "ALL" } as const;
  // Only the list of pay is forbidden here, so a forbidden card proves that it depends on that
  // list.
  const sinPagos = (...incentivos: IncentiveRule[]) =>
    disponibilidadDeListas(medida({ fieldKey: "inc_bonos_ganados" }, { incentivos }).necesidades, (lista) =>
      lista === "pagos" ? "vedada" : "lista",
    );
  expect([sinPagos(bono), sinPagos()]).toEqual(["lista", "vedada"]);
});

test("cards from before there was a choice take their own goal, else the quotas of the sellers", () => {
  expect(planear({ fieldKey: "ventas_totales", targetValue: 500_000 }).tarjeta.targetSource).toBe("MANUAL");
  expect(planear({ fieldKey: "ventas_totales" }).tarjeta.targetSource).toBe("INCENTIVES");
  // A metric that isn't a sales amount gets no source made up for it.
  expect(planear({ fieldKey: "fin_ticket_promedio" }).tarjeta.targetSource).toBeUndefined();
});

test("a card that ranks the sellers of today says so, whatever period it was given", () => {
  // The period given is last month on purpose: the metric itself fixes both the range and the
  // label to today.
  const plan = planear({ fieldKey: "ven_ranking_diario", period: "LAST_MONTH" });
  expect([plan.rango, kpiPeriodLabel(periodoDe(plan), HOY)]).toEqual([{ start: HOY, end: HOY }, "Hoy"]);
  expect(kpiPeriodLabel(periodoDe(planear({ fieldKey: "meta_diaria" })), HOY)).toBe("Hoy");
  expect(kpiPeriodLabel(periodoDe(planear({ fieldKey: "ventas_totales" })), HOY)).toBe("Marzo 2026");
});

test("a cycle card takes the days of the company's cycle", () => {
  const ciclo = { fieldKey: "sys_ciclo_comercial", period: "TODAY" };
  // 22 weekdays less the holiday of the 23rd.
  expect(planear(ciclo).diasHabiles).toBe(21);
  // The four Saturdays, the 7th, 14th, 21st and 28th, are added to the 21 days.
  expect(planear(ciclo, { ...CICLO, includeSaturdays: true }).diasHabiles).toBe(25);
});

/**
 * Her quota is the goal of the whole company in these tests, as she is the only seller. Over the
 * 21 working days of the cycle it comes to 100,000 a day.
 */
const VENDEDORA = { id: "ana", roleId: "vendedor", username: "Ana", salesQuota: 2_100_000 };

/**
 * Follows the order the goals need: plan, context, the figures that must be known beforehand, and
 * then the goals. The value of the card is handed in, not calculated, so it needn't match the
 * orders. The plan is made for the fixed day even when the data bring another one.
 */
function medir(definicion: DefinicionKpi, valor: number | string, datos: Partial<KpiMetricContext> = {}) {
  const plan = planear(definicion);
  const contexto = contextoDeTarjeta(plan, CICLO, { hoy: HOY, adminUsers: [VENDEDORA], ...datos });
  const preguntas = Object.entries(preguntasDeTarjeta(plan, CICLO, contexto).antes);
  // Each answer is kept under the name of the goal that asked for it, as a number, since a metric
  // may also give text.
  const antes = Object.fromEntries(
    preguntas.map(([meta, pregunta]) => [meta, Number(calculateMetric(pregunta.clave, pregunta.contexto))]),
  );
  return metasDeTarjeta(plan, { contexto, ciclo: CICLO, valor, antes, calcular: calculateMetric });
}

test("a quota is not measured against itself, nor is what it still lacks", () => {
  // Zero stands for no goal. Measuring the quota or its gap against the quota would say nothing
  // about sales.
  expect(medir({ fieldKey: "ven_brecha_meta", targetSource: "INCENTIVES" }, 2_000_000).target).toBe(0);
  expect(medir({ fieldKey: "ven_meta_asignada", targetSource: "INCENTIVES" }, 2_100_000).target).toBe(0);
  expect(medir({ fieldKey: "ventas_totales", targetSource: "INCENTIVES" }, 1).target).toBe(2_100_000);
});

test("a day's goal spreads what the cycle still lacks over the days that are left", () => {
  // The voided order counts for nothing, and the one of today isn't taken off either: 2,100,000
  // less 300,000 leaves 1,800,000. Were today's sale taken off, the goal would shrink while it is
  // being met.
  const pedidos = [
    { fecha: "2026-03-02", total: 300_000, estado: "ENTREGADO", vendedorId: "ana" },
    { fecha: "2026-03-03", total: 900_000, estado: "ANULADO", vendedorId: "ana" },
    { fecha: HOY, total: 50_000, estado: "FACTURADO", vendedorId: "ana" },
  ];
  const diaria = { fieldKey: "meta_diaria", period: "DAY", targetSource: "INCENTIVES" };
  // The 10th is the 7th of 21 working days: 1,800,000 over 15 days.
  expect(medir(diaria, 50_000, { peds: pedidos })).toMatchObject({
    target: 120_000,
    progressTarget: 120_000,
    targetConfigured: true,
  });
  // On a Sunday it falls on the 16 days to come, as the cycle's challenge says beside it.
  expect(medir(diaria, 0, { peds: pedidos, hoy: "2026-03-08" }).target).toBe(112_500);
  // With the period of a month the quota stands whole, without being spread or lowered by sales.
  expect(medir({ ...diaria, fieldKey: "ventas_totales", period: "MONTH" }, 1).target).toBe(2_100_000);
});

test("the days of a goal are those of whoever works for it, unless the card offers a choice of them", () => {
  const conSabados = { ...CICLO, includeSaturdays: true };
  // The card says no and the cycle says yes, so the result tells which of them won.
  const sabados = (definicion: DefinicionKpi) =>
    planear({ includeSaturdays: false, ...definicion }, conSabados).regla.includeSaturdays;
  expect(sabados({ fieldKey: "ventas_totales", period: "DAY" })).toBe(true);
  expect(sabados({ fieldKey: "ven_sueldo_actual" })).toBe(true);
  expect(sabados({ fieldKey: "op_pedidos_proyectados" })).toBe(false);
});

test("a challenge says what each remaining day has to bring, as it stood last night", () => {
  const reto = {
    fieldKey: "meta_diaria",
    isChallenge: true,
    challengeTargetValue: 1_000_000,
    challengeStartDate: "2026-03-09",
    challengeDeadline: "2026-03-13",
  };
  const pedidos = [{ fecha: "2026-03-09", total: 200_000, estado: "ENTREGADO" }];
  // What is missing after the 9th is 800,000, and from the 10th to the 13th there are 4 working
  // days, which makes 200,000 each.
  expect(medir(reto, 0, { peds: pedidos }).challengeDailyTarget).toBe(200_000);
  // A deadline that has passed leaves no days to divide by, and the daily amount is 0.
  expect(medir({ ...reto, challengeDeadline: "2026-03-09" }, 0).challengeDailyTarget).toBe(0);
});

// The name ends where the dash and the figure begin, whether that is money or a count. A text
// without that separator names nobody.
test.each([
  ["Ana María - $ 1.200.000", "Ana María"],
  ["Ana - 3 pedidos", "Ana"],
  ["Sin datos", ""],
])("%s is led by %j", (valor, nombre) => expect(nombreDelLider(valor)).toBe(nombre));

test("the best seller is measured against what she was to sell in those days", () => {
  expect(medir({ fieldKey: "ven_top_vendedor" }, "Ana - $ 900.000").target).toBe(2_100_000);
  // The old quota held until the 1st of March, so it is the one for February, while the current
  // one serves the month of today.
  const adminUsers = [{ ...VENDEDORA, quotaHistory: [{ until: "2026-03-01", val: 1_000_000 }] }];
  const deFebrero = { fieldKey: "ven_top_vendedor", period: "LAST_MONTH" };
  expect(medir(deFebrero, "Ana - $ 900.000", { adminUsers }).target).toBe(1_000_000);
});

test("over the sales view stand the amounts and orders of its cards, those that were voided as there", () => {
  const pedidos = [
    { fecha: HOY, total: 40_000, estado: "ENTREGADO" },
    { fecha: HOY, total: 25_000, estado: "ANULADO" },
    { fecha: "2026-02-28", total: 9_000, estado: "ENTREGADO" },
  ];
  const { totalVentas, totalFacturas } = estadisticasDelMes(pedidos, [], HOY);
  const delMes = { peds: pedidos, hoy: HOY, startDate: CICLO.startDate, endDate: CICLO.endDate };
  // The voided order adds no amount but is still counted, hence 40,000 and 2. The order of
  // February is in neither.
  expect([totalVentas, totalFacturas]).toEqual([40_000, 2]);
  expect(calculateMetric("ventas_totales", delMes)).toBe(totalVentas);
  expect(calculateMetric("op_pedidos_total", delMes)).toBe(totalFacturas);
});

test("a person's own rule for Saturdays stands over the cycle's, and free days add up", () => {
  const ciclo = { includeSaturdays: true, excludedDates: ["2026-03-05"] };
  // The id is written in capitals, yet the rule reaches her: case makes no difference. The 5th is
  // free in both lists and must come out once.
  const reglas = [{ userId: "ANA", includeSaturdays: false, excludedDates: ["2026-03-05", "2026-03-06"] }];
  expect(resolveWorkingDayConfig(VENDEDORA, ciclo, reglas)).toEqual({
    includeSaturdays: false,
    excludedDates: ["2026-03-05", "2026-03-06"],
  });
  expect(resolveWorkingDayConfig(VENDEDORA, ciclo).includeSaturdays).toBe(true);
});

test("a period is read as people name it", () => {
  expect(kpiPeriodLabel({ period: "DAY" }, HOY)).toBe("Hoy");
  // The month before January lies in the year before, and the 31st mustn't push the label into
  // another month.
  expect(kpiPeriodLabel({ period: "LAST_MONTH" }, "2026-01-31")).toBe("Diciembre 2025");
  const propio = { period: "CUSTOM", customStartDate: "2026-01-05", customEndDate: "2026-01-09" };
  expect(kpiPeriodLabel(propio, HOY)).toBe("05/01/2026 — 09/01/2026");
});

test("a chart with its controls on the card reads all orders, and shows its period until another is chosen", () => {
  const definicion = { fieldKey: "chart_clientes_top", period: "MONTH", chartControlsMode: "SHOW" };
  expect(medida(definicion, { conResumenes: false }).necesidades.pedidos).toEqual({});
  const plan = planear(definicion);
  const pedido = (fecha: string, total: number) => ({ id: fecha, clienteId: "C1", fecha, total });
  // One order lies within the month and one only within the year, so the sums show which period
  // was applied.
  const peds = [pedido(HOY, 100), pedido("2026-01-05", 900)];
  const contexto = contextoDeTarjeta(plan, CICLO, { hoy: HOY, peds });
  const { allDataPoints } = parseChartResultText(calculateMetric(plan.clave, contexto));
  // Filters the same points anew for each period. This works because the points were calculated
  // from orders of all dates, not just those of the month on the card.
  const en = (period: string) =>
    prepararPuntos(allDataPoints, {
      clave: claveDeGrafico(plan.clave),
      periodo: { period, hoy: HOY },
      analisis: false,
    }).map(({ numericValue }) => numericValue);
  expect([en("MONTH"), en("YEAR")]).toEqual([[100], [1000]]);
});

test.each(["chart_productos_top", "chart_clientes_top", "chart_clientes_compras"])(
  "%s gets all days, for its reader chooses among them",
  (fieldKey) => {
    const plan = planear({ fieldKey, period: "MONTH" });
    const contexto = contextoDeTarjeta(plan, CICLO, { hoy: HOY });
    // The card says month, but the request runs from the first day there is to today; otherwise a
    // reader who picks a longer period would find it cut short.
    const peticion = peticionDeResumen(fieldKey, contexto, { ambito: "GLOBAL", ambitoId: "" });
    expect([peticion.startDate, peticion.endDate]).toEqual([GLOBAL_START, HOY]);
  },
);

const resultado = (value: number, updatedAt: number): KpiCardResult => ({ value, updatedAt, subMetrics: [] });
// A known figure outlives a failure to read its records, but not the loss of the right to see
// them. An unknown one shows the state of its records.
test.each<[boolean, Disponibilidad, string]>([
  [false, "espera", "cargando"],
  [false, "fallo", "error"],
  [true, "fallo", "lista"],
  [true, "vedada", "vedada"],
])("a figure that is known (%s) while its records are %s is %s", (esConocida, registros, estado) => {
  expect(estadoDeCifra(esConocida, registros)).toBe(estado);
});

test("an answer from before its first day is none, and an older one of days that had begun still is", () => {
  // Noon at this offset is the same date in UTC, so the day of the answer doesn't depend on the
  // machine that runs the test.
  const de = (dia: string) => resultado(5, Date.parse(`${dia}T12:00:00-05:00`));
  expect(sabeDeSusDias(de("2026-03-09"), "2026-03-01", HOY)).toBe(true);
  // An answer of yesterday can't know anything about a period that begins today.
  expect(sabeDeSusDias(de("2026-03-09"), HOY, HOY)).toBe(false);
  expect(sabeDeSusDias(de("2026-02-28"), "2026-03-01", HOY)).toBe(false);
  // The period lies wholly ahead, so there is no day yet that the answer could have missed.
  expect(sabeDeSusDias(de("2026-03-09"), "2026-04-01", HOY)).toBe(true);
});

/**
 * The plan can't be overridden, since it follows from the definition. It is made with the fixed
 * cycle even when a test signs with another, so a change of cycle reaches the signature by its own
 * field alone.
 */
function firmar(
  definicion: DefinicionKpi,
  cambios: Partial<Omit<Parameters<typeof firmaDeTarjeta>[0], "definicion" | "plan">> = {},
) {
  return firmaDeTarjeta({
    definicion,
    plan: planear(definicion),
    ciclo: resolveCommercialCycle([], HOY),
    indice: 0,
    hoy: HOY,
    firmaDeMeta: undefined,
    incentivos: [],
    personas: [],
    clientes: [],
    catalogo: [],
    fichas: {
      usuario: "user:ana",
      proveedor: "",
      ambito: "scope:PERSONAL",
      fuente: "source:local",
      rutas: "",
    },
    revisionDePedidos: "r1",
    ...cambios,
  });
}

test("a result is found again under another goal, but not for somebody else", () => {
  const definicion = { id: "k1", fieldKey: "ventas_totales", targetValue: 1 };
  const ahora = 10 * CARD_RESULT_MAX_AGE_MS;
  // The broken key holds the newest result. It must be passed over without an error, or one bad
  // entry would keep the others from being found.
  const guardados = new Map([
    [firmar(definicion), resultado(7, ahora - 1000)],
    [firmar(definicion, { firmaDeMeta: "[1,2]" }), resultado(8, ahora - 500)],
    ["{no es una firma", resultado(9, ahora)],
  ]);
  // Among results that differ only in their goal the latest wins, here 8 over 7. The user is
  // compared without regard to case.
  const buscar = (usuario: string) =>
    resultadoParecido(guardados, { cardId: "k1", fieldKey: "", fichas: [usuario], dia: HOY }, ahora)?.value;
  expect(buscar("USER:ana")).toBe(8);
  expect(buscar("user:luis")).toBeUndefined();
  // Stored signatures are read back by place, so adding or dropping a part changes what older ones
  // mean; the length gives notice of that.
  expect(JSON.parse(firmar(definicion))).toHaveLength(28);
});

test("a day's goal is asked for anew when the company measures itself in other days", () => {
  const definicion = { id: "k1", fieldKey: "meta_diaria" };
  const ciclo = { ...resolveCommercialCycle([], HOY), startDate: "2026-02-26" };
  expect(firmar(definicion, { ciclo })).not.toBe(firmar(definicion));
});

test("pay is asked for anew when a bonus or a salary becomes another one, and sales aren't", () => {
  const bono = { id: "b", metricType: "SALES_VOLUME", assignedUserId: "ALL", bonusAmount: 100 } as const;
  const ana = { id: "u1", baseSalary: 100 };
  // The first signature is the base and each of the others changes one amount. Three different
  // ones mean that both amounts count, a single one that neither does.
  const firmas = (fieldKey: string) => [
    firmar({ fieldKey }, { incentivos: [bono], personas: [ana] }),
    firmar({ fieldKey }, { incentivos: [{ ...bono, bonusAmount: 200 }], personas: [ana] }),
    firmar({ fieldKey }, { incentivos: [bono], personas: [{ ...ana, baseSalary: 200 }] }),
  ];
  expect(new Set(firmas("ven_sueldo_proyectado")).size).toBe(3);
  expect(new Set(firmas("inc_bonos_ganados")).size).toBe(3);
  expect(new Set(firmas("ventas_totales")).size).toBe(1);
});

test("charts of clients and categories are asked for anew when these have come, or are called otherwise", () => {
  // Three stages: lists still empty, records without a name or category, and the same records with
  // them.
  const firmas = (fieldKey: string) =>
    new Set([
      firmar({ fieldKey }),
      firmar({ fieldKey }, { clientes: [{ id: "c" }], catalogo: [{ sku: "a" }] }),
      firmar(
        { fieldKey },
        { clientes: [{ id: "c", nombre: "Uno" }], catalogo: [{ sku: "a", categoria: "X" }] },
      ),
    ]).size;
  const deListas = ["chart_clientes_top", "chart_clientes_compras", "chart_categorias_venta"];
  expect([...deListas, "chart_productos_top"].map(firmas)).toEqual([3, 3, 3, 1]);
});

test("of the remembered results the oldest go first, and one that is too long makes room for others", () => {
  const ahora = 10 * CARD_RESULT_MAX_AGE_MS;
  // Too long to be stored, but the newest of all, so it would come first if length didn't matter.
  const largo = { ...resultado(1, ahora), value: "x".repeat(800_000) };
  // The two old ones lie on either side of the limit: exactly the maximum age is kept, one
  // millisecond more is dropped.
  const guardados = new Map<string, KpiCardResult>([
    ["viejo", resultado(1, ahora - CARD_RESULT_MAX_AGE_MS - 1)],
    ["justo", resultado(1, ahora - CARD_RESULT_MAX_AGE_MS)],
    ["largo", largo],
    ["nuevo", resultado(1, ahora - 1)],
  ]);
  const { paraGuardar, enMemoria } = recortarResultados(guardados, 3, ahora);
  // Newest first, and the long one is left out without ending the list, so smaller results behind
  // it are still stored.
  expect(paraGuardar.map(([firma]) => firma)).toEqual(["nuevo", "justo"]);
  // In memory the length is no obstacle, and the long result stays at hand for as long as the page
  // lives.
  expect(enMemoria.map(([firma]) => firma)).toEqual(["largo", "nuevo", "justo"]);
});

test("zones and routes follow the clients of today, not the summaries", () => {
  const cobertura = (definicion: DefinicionKpi) => medida(definicion).cobertura;
  expect(cobertura({ fieldKey: "ventas_totales" }).principal).toBe(true);
  // Here summaries play no part at all, whereas for the daily gap below they just can't give the
  // main figure.
  expect(cobertura({ fieldKey: "ven_top_zona" }).usa).toBe(false);
  expect(cobertura({ fieldKey: "ven_brecha_meta", period: "DAY" }).principal).toBe(false);
});
