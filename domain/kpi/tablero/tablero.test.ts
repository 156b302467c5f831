import { expect, test } from "vitest";
import type { IncentiveRule, MetricaIncentivo } from "../../incentivos/incentivo";
import type { CommercialCycle } from "../calendario/cicloComercial";
import type { KpiMetricContext } from "../contexto";
import { cardFieldKeys } from "../definiciones/claves";
import { INICIO_SUMMARY_DEFINITIONS } from "../definiciones/inicio";
import { leerTarjeta } from "../definiciones/lectura";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import { calculateMetric } from "../motor";
import type { KpiCardResult } from "../resultadoDeTarjeta";
import { estadoDeCifra, resultadoMostrado, type SituacionDeCifra } from "./cifraMostrada";
import { coberturaDeResumenes } from "./coberturaDeResumenes";
import { claveDeInicio, firmaDeTarjeta } from "./firmaDeTarjeta";
import { metasDeTarjeta, nombreDelLider } from "./metas";
import { cardDataSources, headerOnlyOrderQuery } from "./necesidades";
import { contextoDeTarjeta, planDeTarjeta } from "./planDeTarjeta";
import { type DatosLocales, type DatosPublicados, disponibilidadDe } from "./preparacion";
import { CARD_RESULT_MAX_AGE_MS, recortarResultados, resultadoParecido } from "./resultadosRecordados";
import { type SituacionDeVista, selectDashboardCards } from "./tarjetasDeVista";
import { kpiPeriodLabel, resolveWorkingDayConfig } from "./textosDeTarjeta";

const HOY = "2026-03-10";
const CICLO: CommercialCycle = {
  kpi: { id: "ciclo" },
  startDate: "2026-03-01",
  endDate: "2026-03-31",
  includeSaturdays: false,
  excludedDates: [],
  label: "Ciclo Comercial",
  challenge: null,
};

function planear(definicion: DefinicionKpi, ciclo = CICLO) {
  const situacion = { hoy: HOY, ciclo, usuario: null, remuneracionRules: [] };
  return planDeTarjeta(leerTarjeta(definicion), cardFieldKeys(definicion), situacion);
}

function vista(cambios: Partial<SituacionDeVista> = {}): SituacionDeVista {
  return {
    vista: "VENTAS",
    contexto: "GLOBAL",
    ambito: "GLOBAL",
    vistaFija: "VENTAS",
    yaElegidas: false,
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
  expect(ids()).toEqual(["de-ana", "todos"]);
  expect(ids({ enCelular: true })).toEqual(["de-telefono", "de-ana", "todos"]);
  expect(ids({ contexto: "USER", usuarioId: "" })).toEqual(["de-vendedores", "todos"]);
  expect(ids({ puedeEditar: true, vistaFija: undefined })).toEqual([
    "de-luis",
    "de-vendedores",
    "de-ana",
    "todos",
  ]);
});

test("the home view begins with its four summaries, unless there is no card at all", () => {
  const enInicio = vista({ vista: "INICIO", vistaFija: "INICIO" });
  expect(selectDashboardCards([], enInicio)).toEqual([]);
  const ids = selectDashboardCards([{ id: "una", showInInicio: true, order: 9 }], enInicio);
  expect(ids.map(({ tarjeta }) => tarjeta.id)).toEqual([
    ...INICIO_SUMMARY_DEFINITIONS.map(({ id }) => id),
    "una",
  ]);
});

test("cards that need no lines of orders read only their headers, of the days that are shown", () => {
  const hoy = { fieldKey: "ventas_totales", period: "TODAY", targetSource: "MANUAL" };
  const semana = { ...hoy, period: "LAST_WEEK" };
  expect(headerOnlyOrderQuery([hoy, semana], HOY)).toEqual({
    headersOnly: true,
    dateFrom: "2026-03-02",
    dateTo: HOY,
  });
  expect(headerOnlyOrderQuery([hoy, { fieldKey: "prod_best_seller" }], HOY)).toEqual({});
  expect(headerOnlyOrderQuery([{ ...hoy, period: "ALL_TIME" }], HOY)).toEqual({ headersOnly: true });
});

test("the summaries spare a dashboard the orders, but for goals of a day, zones and challenges", () => {
  const fuentes = (definicion: DefinicionKpi, conResumenes = true) =>
    cardDataSources(definicion, "GLOBAL", conResumenes);
  expect(fuentes({ fieldKey: "ventas_totales" })).toEqual([]);
  expect(fuentes({ fieldKey: "ventas_totales" }, false)).toEqual(["pedidos"]);
  expect(fuentes({ fieldKey: "meta_diaria" })).toEqual(["pedidos"]);
  expect(fuentes({ fieldKey: "ven_top_zona" })).toEqual(["pedidos"]);
  expect(fuentes({ fieldKey: "ventas_totales", isChallenge: true })).toEqual(["pedidos"]);
});

test("bonuses for sales are counted by the summaries, others from the records", () => {
  const definicion = { fieldKey: "inc_bonos_ganados" };
  const unIncentivo = (metricType: MetricaIncentivo): IncentiveRule => ({
    id: metricType,
    metricType,
    assignedUserId: "ALL",
  });
  const deVentas = unIncentivo("SALES_VOLUME");
  const porProducto = unIncentivo("STRATEGY");
  const deVisitas = unIncentivo("VISITS_COUNT");
  const seCuentaAqui = (incentivos: readonly IncentiveRule[]) => ({
    fuentes: cardDataSources(definicion, "GLOBAL", true, incentivos),
    resumenes: coberturaDeResumenes(planear(definicion), cardFieldKeys(definicion), {
      ambito: "GLOBAL",
      disponibles: true,
      incentivos,
    }).principal,
  });
  expect(seCuentaAqui([deVentas])).toEqual({ fuentes: [], resumenes: true });
  expect(seCuentaAqui([deVentas, porProducto])).toEqual({ fuentes: ["pedidos"], resumenes: false });
  expect(seCuentaAqui([deVisitas, porProducto])).toEqual({
    fuentes: ["pedidos", "visitas"],
    resumenes: false,
  });
});

test("a card waits for what it needs, and says so when that can't be had", () => {
  const datos: DatosPublicados = {
    tipo: "publicada",
    ambito: "GLOBAL",
    conResumenes: true,
    incentivos: [],
    fuentes: { pedidos: "fallo", visitas: "espera" },
  };
  expect(disponibilidadDe({ fieldKey: "ventas_totales" }, datos, "lista")).toBe("lista");
  expect(disponibilidadDe({ fieldKey: "prod_cobertura" }, datos, "lista")).toBe("fallo");
  expect(disponibilidadDe({ fieldKey: "chart_rutas_visitas" }, datos, "lista")).toBe("espera");
  expect(disponibilidadDe({ fieldKey: "ven_top_ruta" }, datos, "espera")).toBe("fallo");
});

test("cards from before there was a choice take their own goal, else the quotas of the sellers", () => {
  expect(planear({ fieldKey: "ventas_totales", targetValue: 500_000 }).tarjeta.targetSource).toBe("MANUAL");
  expect(planear({ fieldKey: "ventas_totales" }).tarjeta.targetSource).toBe("INCENTIVES");
  expect(planear({ fieldKey: "fin_ticket_promedio" }).tarjeta.targetSource).toBeUndefined();
});

test("a cycle card takes the days of the company's cycle", () => {
  const ciclo = { fieldKey: "sys_ciclo_comercial", period: "TODAY" };
  // 22 weekdays less the holiday of the 23rd.
  expect(planear(ciclo).diasHabiles).toBe(21);
  expect(planear(ciclo, { ...CICLO, includeSaturdays: true }).diasHabiles).toBe(25);
});

const VENDEDORA = { id: "ana", roleId: "vendedor", username: "Ana", salesQuota: 2_100_000 };

function medir(definicion: DefinicionKpi, valor: number | string, datos: Partial<KpiMetricContext> = {}) {
  const plan = planear(definicion);
  const contexto = contextoDeTarjeta(plan, CICLO, { hoy: HOY, adminUsers: [VENDEDORA], ...datos });
  return metasDeTarjeta(plan, { contexto, ciclo: CICLO, valor, calcular: calculateMetric });
}

test("a quota is not measured against itself", () => {
  expect(medir({ fieldKey: "ven_meta_asignada", targetSource: "INCENTIVES" }, 2_100_000).target).toBe(0);
  expect(medir({ fieldKey: "ventas_totales", targetSource: "INCENTIVES" }, 1).target).toBe(2_100_000);
});

test("a day's goal spreads what the cycle still lacks over the days that are left", () => {
  const pedidos = [
    { fecha: "2026-03-02", total: 300_000, estado: "ENTREGADO", vendedorId: "ana" },
    { fecha: "2026-03-03", total: 900_000, estado: "ANULADO", vendedorId: "ana" },
    { fecha: HOY, total: 50_000, estado: "FACTURADO", vendedorId: "ana" },
  ];
  const diaria = { fieldKey: "meta_diaria", period: "DAY", targetSource: "INCENTIVES" };
  // The 10th is the 7th of 21 working days: 1,800,000 over 15 days.
  expect(medir(diaria, 50_000, { globalPeds: pedidos })).toMatchObject({
    target: 120_000,
    progressTarget: 120_000,
    targetConfigured: true,
  });
  expect(medir({ ...diaria, fieldKey: "ventas_totales", period: "MONTH" }, 1).target).toBe(2_100_000);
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
  expect(medir(reto, 0, { peds: pedidos, globalPeds: pedidos }).challengeDailyTarget).toBe(200_000);
  expect(medir({ ...reto, challengeDeadline: "2026-03-09" }, 0).challengeDailyTarget).toBe(0);
});

test.each([
  ["Ana María - $ 1.200.000", "Ana María"],
  ["Ana - 3 pedidos", "Ana"],
  ["Sin datos", ""],
])("%s is led by %j", (valor, nombre) => expect(nombreDelLider(valor)).toBe(nombre));

test("the best seller is measured against her own quota", () => {
  expect(medir({ fieldKey: "ven_top_vendedor" }, "Ana - $ 900.000").target).toBe(2_100_000);
});

test("a person's own rule for Saturdays stands over the cycle's, and free days add up", () => {
  const ciclo = { includeSaturdays: true, excludedDates: ["2026-03-05"] };
  const reglas = [{ userId: "ANA", includeSaturdays: false, excludedDates: ["2026-03-05", "2026-03-06"] }];
  expect(resolveWorkingDayConfig(VENDEDORA, ciclo, reglas)).toEqual({
    includeSaturdays: false,
    excludedDates: ["2026-03-05", "2026-03-06"],
  });
  expect(resolveWorkingDayConfig(VENDEDORA, ciclo).includeSaturdays).toBe(true);
});

test("a period is read as people name it", () => {
  expect(kpiPeriodLabel({ period: "DAY" }, HOY)).toBe("Hoy");
  expect(kpiPeriodLabel({ period: "LAST_MONTH" }, "2026-01-31")).toBe("Diciembre 2025");
  expect(kpiPeriodLabel({ period: "YESTERDAY" }, HOY)).toBe("");
});

const resultado = (value: number, updatedAt: number): KpiCardResult => ({ value, updatedAt, subMetrics: [] });
const NADA: SituacionDeCifra = {
  inmediato: null,
  calculado: null,
  recordado: null,
  deInicio: null,
  local: null,
  anterior: null,
  usaResumenes: false,
  fallaronResumenes: false,
  fallaronPedidos: false,
  contadores: "no",
  fallaronVisitas: false,
  fallaronDatos: false,
  soloHistoria: false,
  hayHistoria: false,
};

test("what is known is shown at once, and what was computed since takes its place", () => {
  const recordado = resultado(5, 100);
  expect(resultadoMostrado({ ...NADA, recordado }, true)).toBe(recordado);
  expect(resultadoMostrado({ ...NADA, recordado, calculado: resultado(6, 200) }, true).value).toBe(6);
  expect(resultadoMostrado({ ...NADA, recordado, calculado: resultado(4, 50) }, true).value).toBe(5);
});

test.each<[string, Partial<SituacionDeCifra>, string]>([
  ["nothing is known yet", {}, "cargando"],
  ["the records can't be had", { fallaronDatos: true }, "error"],
  [
    "the records can't be had, but yesterday's figure is there",
    { fallaronDatos: true, deInicio: resultado(1, 1) },
    "lista",
  ],
  ["the summaries don't answer", { usaResumenes: true, fallaronResumenes: true }, "error"],
  ["the orders can't be read", { fallaronPedidos: true, calculado: resultado(1, 1) }, "error"],
])("when %s: %s", (_cuando, cambios, estado) => {
  expect(estadoDeCifra({ ...NADA, ...cambios })).toBe(estado);
});

function firmar(definicion: DefinicionKpi, cambios: { hoy?: string; firmaDeMeta?: string } = {}) {
  return firmaDeTarjeta({
    definicion,
    plan: planear(definicion),
    indice: 0,
    hoy: HOY,
    firmaDeMeta: undefined,
    incentivos: [],
    fichas: {
      usuario: "user:ana",
      cliente: "",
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
  const guardados = new Map([
    [firmar(definicion), resultado(7, ahora - 1000)],
    [firmar(definicion, { firmaDeMeta: "[1,2]" }), resultado(8, ahora - 500)],
    ["{no es una firma", resultado(9, ahora)],
  ]);
  const buscar = (usuario: string) =>
    resultadoParecido(guardados, { cardId: "k1", fieldKey: "", fichas: [usuario], dia: HOY }, ahora)?.value;
  expect(buscar("USER:ana")).toBe(8);
  expect(buscar("user:luis")).toBeUndefined();
  expect(JSON.parse(firmar(definicion))).toHaveLength(28);
});

test("the home view keeps one result of a card whatever the day and the goal", () => {
  const clave = (cambios: { hoy?: string; firmaDeMeta?: string }) =>
    claveDeInicio(firmar({ id: "k1", fieldKey: "ventas_totales" }, cambios), false);
  expect(clave({ hoy: "2026-03-11", firmaDeMeta: "[1,2]" })).toBe(clave({}));
});

test("of the remembered results the oldest go first, and one that is too long makes room for others", () => {
  const ahora = 10 * CARD_RESULT_MAX_AGE_MS;
  const largo = { ...resultado(1, ahora), value: "x".repeat(800_000) };
  const guardados = new Map<string, KpiCardResult>([
    ["viejo", resultado(1, ahora - CARD_RESULT_MAX_AGE_MS - 1)],
    ["justo", resultado(1, ahora - CARD_RESULT_MAX_AGE_MS)],
    ["largo", largo],
    ["nuevo", resultado(1, ahora - 1)],
  ]);
  const { paraGuardar, enMemoria } = recortarResultados(guardados, 3, ahora);
  expect(paraGuardar.map(([firma]) => firma)).toEqual(["nuevo", "justo"]);
  expect(enMemoria.map(([firma]) => firma)).toEqual(["largo", "nuevo", "justo"]);
});

test("without orders on the device its cards say so at once, but for those that count the stock", () => {
  const datos: DatosLocales = {
    tipo: "local",
    leenSusPedidos: true,
    sinCopia: true,
    cabeceras: "espera",
    pedidos: "espera",
    visitas: "espera",
    catalogo: "lista",
    contadores: "espera",
  };
  const de = (fieldKey: string, sinCopia = true) =>
    disponibilidadDe({ fieldKey }, { ...datos, sinCopia }, "lista");
  expect(["ventas_totales", "op_visitas_total", "prod_cobertura"].map((clave) => de(clave))).toEqual([
    "fallo",
    "fallo",
    "fallo",
  ]);
  expect(de("inv_valor_total")).toBe("lista");
  expect(de("ventas_totales", false)).toBe("lista");
});

test("zones and routes follow the clients of today, not the summaries", () => {
  const cobertura = (definicion: DefinicionKpi) =>
    coberturaDeResumenes(planear(definicion), cardFieldKeys(definicion), {
      ambito: "GLOBAL",
      disponibles: true,
      incentivos: [],
    });
  expect(cobertura({ fieldKey: "ventas_totales" }).principal).toBe(true);
  expect(cobertura({ fieldKey: "ven_top_zona" }).usa).toBe(false);
  expect(cobertura({ fieldKey: "ven_brecha_meta", period: "DAY" }).principal).toBe(false);
});
