/*
 * Pins down how a card goes from its definition and figures to what is drawn. Most cases build a
 * model through one helper with a fixed day, then check its texts, progress and colours, or hand
 * it on to the functions that choose the body and fill the bars of goals and challenges. The
 * others call the readers of amounts, zones, lists and clients directly with texts as metrics
 * write them. No state is shared but constants, so the tests can run in any order.
 */
import { expect, test } from "vitest";
import { formatCop } from "../../dinero";
import { leerTarjeta } from "../definiciones/lectura";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import { barraDeMeta, barraDeReto } from "./barras";
import { type CuerpoDeTarjeta, cuerpoDeTarjeta } from "./cuerpo";
import { parseChartResultText } from "./graficoDeTarjeta";
import { type CifrasDeTarjeta, enteroPorCiento, modeloDeTarjeta } from "./modelo";
import { filasDeSubMetricas } from "./submetricas";
import { leerFichaDeCliente } from "./ubicacion";
import { parseKpiNumber, parseZoneLabel, type ValorDeTarjeta } from "./valor";
import { projectZonePolygon, zonaDeEtiqueta } from "./zona";

/**
 * The cases with days left or elapsed count from this day unless they pass their own; moving it
 * changes the challenge's "2 días".
 */
const hoy = "2026-02-12";

/**
 * The definition goes through leerTarjeta first, so the cases see the same normalised form that
 * modeloDeTarjeta expects.
 */
const modelo = (definicion: DefinicionKpi, cifras: CifrasDeTarjeta = {}, dia = hoy) =>
  modeloDeTarjeta(leerTarjeta(definicion), cifras, dia);

test("the day of the month is told among all days of that month", () => {
  const dia = (cual: string) => modelo({ showSalesDays: true }, {}, cual).diaDeVentas;
  // February 2026 has 28 days, so a fixed length of 30 or 31 would fail here.
  expect([dia("2026-01-31"), dia("2026-02-12")]).toEqual(["Dia 31/31", "Dia 12/28"]);
});

// With a "$" the last run of digits counts, so the 2 of "Juan 2" is passed over. "1.5" gives 15
// because a dot parts thousands. In "- $ 1.234" the hyphen doesn't touch the digits, so the sign
// is lost here; importeEscrito is what restores it.
test.each([
  ["$ 1.234.567", 1_234_567],
  ["Juan 2 - $ 500.000", 500_000],
  ["1.234,5", 1234.5],
  ["1.5", 15],
  ["12,5%", 0],
  ["- $ 1.234", 1234],
  ["abc", 0],
  ["", 0],
])("the figure %j counts as %d", (texto, numero) => {
  expect(parseKpiNumber(texto)).toBe(numero);
});

// One hyphen on the name's line only parts it from the amount. The amount is below zero after a
// second hyphen, or after a single one that begins a new line. A hyphen inside "Ana-María" stays,
// because only the end of the text before the "$" is looked at.
test.each([
  ["Ruta Norte - $ 1.250.000", "Ruta Norte", "$ 1.250.000"],
  ["Ruta Norte\n$ 1.250.000", "Ruta Norte", "$ 1.250.000"],
  ["Ruta Norte - - $ 50.000", "Ruta Norte", "- $ 50.000"],
  ["Ruta Norte\n- $ 50.000", "Ruta Norte", "- $ 50.000"],
  ["Ana-María - $ 5", "Ana-María", "$ 5"],
  ["Ruta Norte", "Ruta Norte", ""],
  ["", "Sin Zona", ""],
])("%j names %j with %j", (texto, zoneLabel, zoneAmount) => {
  expect(parseZoneLabel(texto)).toEqual({ zoneLabel, zoneAmount });
});

// Each row gives the figures, the definition and the expected percentage. progressTarget wins over
// target: 50 of 100 is 50, where 50 of 1000 would be 5.
test.each([
  ["nothing to measure against", { val: 5 }, {}, 0],
  ["a goal of which nothing is left", { val: 5, targetConfigured: true }, {}, 100],
  ["more than the goal", { val: 135, target: 100 }, {}, 135],
  ["the day's goal instead of the month's", { val: 50, target: 1000, progressTarget: 100 }, {}, 50],
  ["a percentage without a goal", { val: 45, isPct: true }, {}, 45],
  ["returns, of which there may be five", { val: 3, target: 5 }, { fieldKey: "des_total_devoluciones" }, 60],
])("progress of %s", (_, cifras, definicion, porcentaje) => {
  const { porcentaje: medido, parte } = modelo(definicion, cifras);
  expect(medido).toBe(porcentaje);
  // The percentage may pass 100, but the share that is drawn stops there: 135 fills 100.
  expect(parte).toBe(Math.min(100, porcentaje));
});

test("returns are good while they are few, and perfect deliveries while they are many", () => {
  const devoluciones = (val: number, target?: number) =>
    modelo({ fieldKey: "des_total_devoluciones" }, { val, target }).acento;
  // In order: within the limit, over it, some returns without a limit, and none at all.
  expect([devoluciones(3, 5), devoluciones(6, 5), devoluciones(2), devoluciones(0)]).toEqual([
    "#10b981",
    "#ef4444",
    "#f59e0b",
    "#10b981",
  ]);
  // 89.6 is written as "90%" while its colour is still amber, so text and colour are checked
  // together.
  const perfectas = modelo({ fieldKey: "des_entrega_perfecta" }, { val: 89.6, isPct: true });
  expect([enteroPorCiento(perfectas.porcentaje), perfectas.acento]).toEqual(["90%", "#f59e0b"]);
});

test("a card may take its colour from the value instead of the progress", () => {
  // The last digit of each colour is the index of its range. 450,000 lies in the second range as a
  // value, but as progress it is 90, which lies in the first.
  const dynamicColorRanges = [0, 100_000, 500_000].map((min, i) => ({ min, color: `#00000${i}` }));
  const cifras = { val: 450_000, target: 500_000 };
  expect(modelo({ dynamicColorMode: "value", dynamicColorRanges }, cifras).acento).toBe("#000001");
  expect(modelo({ dynamicColorMode: "PERCENTAGE", dynamicColorRanges }, cifras).acento).toBe("#000000");
});

test("figures are written as what they are", () => {
  expect(modelo({}, { val: -1500, isMoney: true }).texto).toBe(formatCop(-1500));
  expect(modelo({}, { val: 12.345, isPct: true }).texto).toBe("12.3%");
  // Plain quantities take the decimal comma of es-CO, while the percentage above keeps a point.
  expect(modelo({}, { val: 1234.56 }).texto).toBe("1.234,6");
  expect(modelo({}, { val: "Sin datos" }).texto).toBe("Sin datos");
  expect(modelo({}, { val: "Venta|||08/03/2026 15:32" }).texto).toBe("Venta · 08/03/2026 15:32");
  // The leader's amount is measured against the goal: 500 of 1000 is 50. A negative amount keeps
  // its sign, so progress can be -50 and isn't raised to 0.
  const mejor = (val: string) => modelo({ fieldKey: "ven_top_vendedor" }, { val, target: 1000 });
  expect(mejor("Ana - $ 500")).toMatchObject({ lider: { nombre: "Ana" }, porcentaje: 50 });
  const soloDevolvieron = { lider: { nombre: "Ana", importe: formatCop(-500) }, porcentaje: -50 };
  expect(mejor(`Ana - ${formatCop(-500)}`)).toMatchObject(soloDevolvieron);
});

test("a cycle card tells the working days that are left, and turns red at the end", () => {
  const cycleConfig = {
    workingDays: 0,
    includeSaturdays: false,
    excludedDates: [],
    startDate: "2026-02-02",
    endDate: "2026-02-27",
  };
  const ciclo = (dia: string, workingDays = 20) =>
    modelo({ isCommercialCycle: true }, { cycleConfig: { ...cycleConfig, workingDays } }, dia);
  // 23 February is a Monday and the cycle ends that Friday. Today counts as still left, which
  // makes 5 days left and 15 of 20 gone, or 75%.
  expect(ciclo("2026-02-23")).toMatchObject({ texto: "5 Dias", porcentaje: 75, acento: "#ef4444" });
  expect(ciclo("2026-01-30")).toMatchObject({ texto: "20 Dias", porcentaje: 0, acento: "#10b981" });
  // After the end the elapsed days stop at the 20 of the cycle, and those left at 0.
  expect(ciclo("2026-03-01").ciclo).toMatchObject({ daysElapsed: 20, daysLeft: 0, statusText: "Cierre" });
  // Without cycleConfig there is nothing to measure, so the value 5 must not turn into progress.
  const sinDias = modelo({ isCommercialCycle: true, period: "ALL_TIME" }, { val: 5 });
  expect(sinDias.porcentaje).toBe(0);
});

const LISTA = "Ana::100\nLuis::50";

// Several rows would fit more than one body, so they fix which condition wins. A leading zone
// keeps its own body while loading, where a pie gives way to "cargando". A list beats the chart
// type NUMBER, and "pie" in small letters isn't taken for PIE.
test.each<[CuerpoDeTarjeta, DefinicionKpi, ValorDeTarjeta, object?]>([
  ["barras", { challengePlacement: "PRIMARY" }, 1, { conBarras: true }],
  ["valor", { challengePlacement: "PRIMARY" }, 1],
  ["mejorZona", { fieldKey: "ven_top_zona" }, "", { cargando: true }],
  ["cargando", { chartType: "PIE" }, 1, { cargando: true }],
  ["sinMovimientos", { fieldKey: "chart_segmentos" }, 0],
  ["grafico", { fieldKey: "chart_segmentos" }, 0, { enAnalisis: true }],
  ["grafico", { chartType: "DONUT" }, LISTA],
  ["filas", { chartType: "NUMBER" }, LISTA],
  ["filas", { chartType: "NONE", fieldKey: "ven_ranking_diario" }, LISTA],
  ["dosLineas", {}, "Ana\n$ 5"],
  ["torta", { chartType: "PIE" }, 1],
  ["valor", { chartType: "pie" }, 1],
  ["balaDeCiclo", { chartType: "BULLET", isCommercialCycle: true }, 1],
  ["bala", { chartType: "BULLET" }, 1],
  ["donaSimple", { type: "CURRENCY", simpleDataStyle: "ROUND" }, 1],
  ["barraSimple", { type: "CURRENCY", simpleDataStyle: "BAR" }, 1],
  ["datoSimple", { type: "CURRENCY" }, 1],
  ["entregaPerfecta", { type: "PERCENTAGE", fieldKey: "des_entrega_perfecta" }, 1],
  ["ciclo", { isCommercialCycle: true, type: "NUMBER" }, 1],
  ["valor", { type: "STRING" }, "Hola"],
  ["valor", { fieldKey: "ven_brecha_meta", type: "CURRENCY", chartType: "SOLID_BAR" }, 1],
])("%s shows %j with %j", (cuerpo, definicion, val, situacion = {}) => {
  // The row's situation is spread last, so it overrides these defaults.
  const caso = { conBarras: false, cargando: false, enAnalisis: false, ...situacion };
  expect(cuerpoDeTarjeta({ modelo: modelo(definicion, { val }), ...caso })).toBe(cuerpo);
});

test("a list is read into points and rows, and one without numbers still has its rows", () => {
  const { dynamicTitle, allDataPoints, rows } = parseChartResultText(
    '__TITLE__::Ventas\nAna::$ 2.500::{"a":"x::y"}\nLuis::N/A\nsuelta',
  );
  expect(dynamicTitle).toBe("Ventas");
  // Only Ana has a number to plot, while the rows below keep all three lines. The "::" inside her
  // JSON must not split it.
  expect(allDataPoints).toMatchObject([{ label: "Ana", numericValue: 2500, details: [{ a: "x::y" }] }]);
  expect(rows).toEqual([
    { label: "Ana", value: "$ 2.500" },
    { label: "Luis", value: "N/A" },
    { label: "suelta", value: "-" },
  ]);
});

/**
 * The 60 total days don't match the dates on purpose of no case: the days left expected below
 * follow from the deadline.
 */
const RETO: DefinicionKpi = {
  label: "Ventas",
  isChallenge: true,
  challengeType: "CURRENCY",
  challengeTargetValue: 1_000_000,
  challengeStartDate: "2026-02-02",
  challengeDeadline: "2026-02-13",
  challengeTotalDays: 60,
};

test("a challenge tells what is missing and how many days are left, until it is won", () => {
  const reto = (challengeVal: number, cambios: DefinicionKpi = {}) =>
    barraDeReto(modelo({ ...RETO, ...cambios }, { challengeVal }));
  // 12 and 13 February both count, hence two days; 250,000 of 1,000,000 is 25%.
  expect(reto(250_000)).toMatchObject({
    titulo: "Reto · Ventas",
    parte: 25,
    falta: `Falta ${formatCop(750_000)}`,
    estado: { tipo: "urgente", texto: "2 días" },
  });
  // The deadline is the same as above, yet being won replaces the days left. The bar stops at 100
  // while the text tells 120%.
  expect(reto(1_200_000)).toMatchObject({
    parte: 100,
    porcentaje: "120%",
    falta: "",
    logrado: true,
    estado: { color: "#059669", texto: "LOGRADO" },
  });
  expect(reto(0, { challengeDeadline: "2026-02-11" })?.estado?.texto).toBe("Finalizado");
  expect(reto(0, { challengeShowStatus: false, challengeShowGap: false })).toMatchObject({
    estado: null,
    falta: "",
  });
  // Without a deadline or a goal above zero there is no bar at all, not an empty one.
  expect(reto(0, { challengeDeadline: "" })).toBeNull();
  expect(reto(0, { challengeTargetValue: 0 })).toBeNull();
});

test("the cycle's goal is money unless it says otherwise", () => {
  const meta = { label: "Ventas", targetValue: 200 };
  // The bar compares the card's own value, 50, with the goal's targetValue.
  const conMeta = (cambios: object) =>
    barraDeMeta(modelo({}, { val: 50, commercialChallengeGoal: { ...meta, ...cambios } }));
  expect(conMeta({})).toMatchObject({
    titulo: "Meta del reto · Ventas",
    valores: `${formatCop(50)} de ${formatCop(200)}`,
  });
  expect(conMeta({ type: "NUMBER" })?.valores).toBe("50 de 200");
  expect(conMeta({ targetValue: 0 })).toBeNull();
});

test("secondary figures are values or rankings", () => {
  const lista = [
    { id: "1", label: "Más Vendido: # Queso", fieldKey: "prod_best_seller_qty", value: 3 },
    { id: "2", label: "Tasa", fieldKey: "x", type: "PERCENTAGE" as const, value: 12.345 },
    { id: "3", label: "Venta", fieldKey: "x", type: "CURRENCY" as const, value: "abc" },
    { id: "4", label: "Segmento", fieldKey: "cli_segmento", value: 4 },
    {
      id: "5",
      label: "Vendedores",
      fieldKey: "x",
      value: "1. Ana Pérez ($ 1.200.000) ::PCT::85\nNorte::300000::PCT::102\nnada\n3. Luis (- $ 5.000)",
    },
    { id: "6", label: "Nada", fieldKey: "x", value: "A::0" },
  ];
  // Black is none of the goal colours, so it shows which entries fell back to the card's accent.
  const filas = filasDeSubMetricas(lista, { fieldKey: "prod_best_seller", acento: "#000000" });
  expect(filas.slice(0, 4)).toMatchObject([
    { label: "Queso", valor: "3" },
    { valor: "12.3%" },
    { valor: "-" },
    { forma: "clasificacion", valor: "-" },
  ]);
  // "nada" has neither form and vanishes without spoiling its neighbours. Bars are against
  // 1,200,000: 300,000 gives 25, and the negative amount is held at 0.
  expect(filas[4]).toMatchObject({
    puestos: [
      { nombre: "Ana Pérez", importe: "$ 1.200.000", cumplimiento: 85, color: "#4ade80", parte: 100 },
      { nombre: "Norte", importe: formatCop(300_000), color: "#16a34a", parte: 25 },
      { nombre: "Luis", importe: "- $ 5.000", parte: 0 },
    ],
  });
  // A single entry of 0 is still a ranking, and its bar is 0 rather than NaN.
  expect(filas[5]).toMatchObject({ puestos: [{ parte: 0, color: "#000000" }] });
});

test("a zone is found by its name or a part of it, and fills its box", () => {
  const zonas = [{ nombre: "Zona Ñuñoa Centro" }, { nombre: "Centro" }, {}];
  expect(zonaDeEtiqueta("zona nunoa", zonas)).toBe(zonas[0]);
  // "Centro" is also part of the first zone's name, so this fails if a partial match is taken
  // before an exact one.
  expect(zonaDeEtiqueta("CENTRO", zonas)).toBe(zonas[1]);
  expect(zonaDeEtiqueta("Sur", zonas)).toBeUndefined();
  // A number written as text counts and "x" is dropped, which leaves exactly the three corners
  // that an outline needs.
  const vertices = [
    { lat: 0, lng: 0 },
    { lat: 0, lng: 10 },
    { lat: "1", lng: 10 },
    { lat: "x", lng: 3 },
  ];
  // With a margin of 5, longitudes 0 to 10 run from 5 to 95 and latitudes 0 to 1 from 45 up to 5.
  expect(projectZonePolygon(vertices, 100, 50, 5)).toMatchObject({ minX: 5, maxX: 95, minY: 5, maxY: 45 });
  expect(projectZonePolygon(vertices.slice(0, 2), 100, 50, 5)).toBeNull();
});

test("a client without particulars is shown as one", () => {
  // The opening brace lets this text reach JSON.parse, whose failure must end in placeholders and
  // not in an exception.
  expect(leerFichaDeCliente("{roto")).toMatchObject({
    codigo: "S/C",
    nombre: "N/A",
    telefono: "Sin celular",
  });
  expect(leerFichaDeCliente('{"nombre":"Ana","contacto":"Ana","codigo":7}')).toMatchObject({
    codigo: "7",
    nombre: "Ana",
    contacto: "",
  });
});
