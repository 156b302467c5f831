/*
 * Works out dashboard figures from small sets of orders, visits, users, routes and other records
 * and compares them with values that can be checked by hand. A test hands its records to `figura`,
 * which lays them over the window of March 2026 and asks for a figure by its key. The tests about
 * remembered results, pauses and failures create an engine of their own, because they watch what
 * it keeps and what it reports. Charts come back as text, a line for each point with label, value
 * and details separated by `::`, so several tests match or parse that text.
 */
import { expect, test, vi } from "vitest";
import { etapasTras } from "../identidad/etapasDeVenta";
import type { Usuario } from "../identidad/usuario";
import type { IncentiveRule } from "../incentivos/incentivo";
import { fusionarRemuneracionUsuarios } from "../incentivos/remuneracion";
import { avanceDeIncentivo } from "./calculo/remuneracion";
import type { KpiMetricContext, PedidoKpi, ProductoKpi } from "./contexto";
import { KPI_METRIC_KEYS } from "./indicadores";
import { calculateMetric, createKpiMetricEngine, type KpiMetricValue } from "./motor";

/**
 * A Tuesday, the 7th of March's 21 working days. Expected shares, projections and days of stock
 * below rest on that, so another date would change them.
 */
const HOY = "2026-03-10";
const marzo: KpiMetricContext = { hoy: HOY, startDate: "2026-03-01", endDate: "2026-03-31" };

/** As the reader sees it: amounts have a blank of their own kind. */
function figura(clave: string, contexto: Partial<KpiMetricContext>): KpiMetricValue {
  // The test's own fields come last, so it can replace the window and today as well.
  const valor = calculateMetric(clave, { ...marzo, ...contexto });
  // Without this an expected text typed with ordinary blanks would not match. Numbers pass
  // untouched, so a figure that turns from a number into text is noticed.
  return typeof valor === "string" ? valor.replaceAll("\u00a0", " ") : valor;
}

/**
 * One object for several keys, so that a failed comparison shows every figure that differs, with
 * its name.
 */
const figuras = (claves: readonly string[], contexto: Partial<KpiMetricContext>) =>
  Object.fromEntries(claves.map((clave) => [clave, figura(clave, contexto)]));

/**
 * A delivered order of today from `u1` to `C1`, unless `datos` says otherwise. The id comes from
 * the total, so orders with equal totals share an id: pass one where they must be told apart.
 */
const pedido = (total: number, datos: Partial<PedidoKpi> = {}): PedidoKpi => ({
  id: `p-${total}`,
  fecha: HOY,
  estado: "ENTREGADO",
  clienteId: "C1",
  clienteNombre: "Tienda Uno",
  vendedorId: "u1",
  vendedorNombre: "ana",
  total,
  ...datos,
});

const linea = (sku: string, precio: number, unidades: number) => ({
  sku,
  precio,
  unidades,
  subtotal: precio * unidades,
});

/**
 * The quota is chosen for the daily goal: less the 700,000 sold before, it leaves 1,500,000 for 15
 * days, 100,000 a day.
 */
const ana = { id: "u1", username: "ana", roleId: "vendedor", salesQuota: 2_200_000 };
const luis = { id: "u2", username: "luis", roleId: "vendedor", salesQuota: 1_000_000 };

test("a delivered, a voided and a rejected order with a visit that sold nothing", () => {
  const contexto = {
    peds: [pedido(100_000), pedido(50_000, { estado: "ANULADO" }), pedido(30_000, { estado: "RECHAZADO" })],
    visits: [{ usuario: "Ana", clienteCodigo: "C2", fecha: HOY, tipo: "NO VENTA" }],
    adminUsers: [ana],
  };
  // Figures differ in which orders they take. Sales leave out the voided order but keep the
  // rejected one: 100,000 + 30,000, and a mean of 65,000 over those two. Purchases, invoices and
  // commission take the delivered one alone, so 1 % gives 1000 on top of the usual salary of
  // 1,300,000. Returns join the voided and the rejected one, 80,000. The visit to `C2` makes two
  // clients visited, of whom one bought: 50 %.
  const esperadas = {
    ventas_totales: 130_000,
    fin_ticket_promedio: 65_000,
    op_pedidos_total: 3,
    op_visitas_total: 2,
    op_tasa_efectividad: 50,
    ven_conteo_no_ventas: 1,
    ven_conteo_anulaciones: 1,
    cli_total_facturas: 1,
    cli_compras_totales: 100_000,
    cli_total_devoluciones: 2,
    cli_devoluciones: 80_000,
    des_total_devoluciones: 2,
    des_valor_devoluciones: 80_000,
    des_pedidos_entregados: 1,
    ven_comisiones: 1000,
    ven_sueldo_actual: 1_301_000,
  };
  expect(figuras(Object.keys(esperadas), contexto)).toEqual(esperadas);
});

test("who only brings goods back is no buyer, and what he gives back counts", () => {
  const peds = [
    pedido(100_000),
    pedido(60_000, { clienteId: "C2" }),
    pedido(-10_000),
    pedido(-30_000, { clienteId: "C3" }),
  ];
  // Negative orders lower the amounts but not the number of purchases. 160,000 less 40,000 is
  // 120,000, divided by the two real sales. The best client has one invoice and 100,000 - 10,000 =
  // 90,000. Yet all four count as orders, and three clients as visited.
  const esperadas = {
    ventas_totales: 120_000,
    fin_ticket_promedio: 60_000,
    ven_best_client_invoices: 1,
    ven_best_client_ticket: 90_000,
    op_pedidos_total: 4,
    op_visitas_total: 3,
  };
  expect(figuras(Object.keys(esperadas), { peds })).toEqual(esperadas);
  expect(figura("op_tasa_efectividad", { peds })).toBeCloseTo((2 / 3) * 100);
  // `C3` only gave back, so two clients are active, and the return of `C1` doesn't make him one
  // who bought twice.
  expect(figura("chart_clientes_activos", { peds })).toMatch(/^Mar 26::2::/);
  expect(figura("chart_frecuencia_compra", { peds })).toMatch(/^1 compra::2\n2-3 compras::0\n/);

  const bono = { id: "b", metricType: "ORDER_COUNT", assignedUserId: "u1", targetValue: 3 } as const;
  const vigencia = { startDate: "2026-03-01", endDate: "2026-03-31" };
  // Four orders are his, but the two returns bring him no nearer to the bonus.
  expect(avanceDeIncentivo({ ...bono, ...vigencia }, { ...marzo, peds, adminUsers: [ana] })).toMatchObject({
    logrado: 2,
    meta: 3,
  });
});

test("a company without records has figures, too, and none fails", () => {
  const fallos = vi.fn();
  const { calculate } = createKpiMetricEngine(fallos);
  // The key is given as the message, since the loop would otherwise not tell which figure failed.
  for (const clave of KPI_METRIC_KEYS) expect(calculate(clave, marzo), clave).toBeDefined();
  // Needed beside the check above: a figure that fails still has a value, 0, and only the callback
  // tells it from a real one.
  expect(fallos).not.toHaveBeenCalled();
  // Every kind of figure has its own wording or empty line for the lack of data, and cards rely on
  // these exact texts. A key that nobody knows, such as `otra_cosa`, gives 0 instead of failing.
  const esperadas = {
    ventas_totales: 0,
    ven_mejor_cliente: "Sin ventas",
    ven_peor_cliente: "N/A",
    ven_top_vendedor: "Sin datos",
    ven_top_ruta: "Sin ventas por ruta",
    ven_top_zona: "Sin Zona Configurada",
    ven_ranking_diario: "Sin vendedores configurados",
    cli_historico_compras: "Sin Movimiento::0::[]",
    cli_canal: "Sin Canal",
    prod_best_seller: "Sin ventas",
    prov_gastos_por_dia: "Sin gastos::0::[]",
    prov_comparacion_periodos: "Período actual::0::[]\nPeríodo anterior::0::[]",
    chart_pdv_presencia: "Sin datos::0",
    op_ventas_totales: 0,
    otra_cosa: 0,
  };
  expect(figuras(Object.keys(esperadas), {})).toEqual(esperadas);
  // The weekly history keeps its eight lines also when there is nothing to draw.
  expect(String(figura("ven_historico_semanal", {})).split("\n")).toHaveLength(8);
  expect(JSON.parse(String(figura("cli_datos_ubicacion", {})))).toMatchObject({
    nombre: "Cliente Desconocido",
    codigo: "S/C",
    lat: 0,
  });
});

test("the same records give the same result without computing; new ones and a new day don't", () => {
  const { calculate } = createKpiMetricEngine(() => {});
  const peds = [pedido(100)];
  const contexto = { ...marzo, peds };
  expect(calculate("VENTAS_TOTALES", contexto)).toBe(100);
  // Changing the list in place goes unnoticed on purpose of the test: results are kept by the
  // identity of the list, not by its content. Hence records must be replaced by a new list, as the
  // copy below does, for 150 to appear.
  peds.push(pedido(50));
  // A new context object around the same list doesn't count as new records.
  expect(calculate("ventas_totales", { ...contexto })).toBe(100);
  expect(calculate("ventas_totales", { ...contexto, peds: [...peds] })).toBe(150);
  const manana = { ...contexto, peds: [...peds], hoy: "2026-03-11" };
  expect(calculate("meta_diaria", manana)).toBe(0);
  // Both calls below share one list and differ only in where the cycle starts, so that date has to
  // be part of what a result is remembered by.
  const ciclo = { ...manana, kpiPeriod: "TODAY", targetValue: 1000 };
  const brecha = (commercialCycleStartDate: string) =>
    calculate("ven_brecha_meta", { ...ciclo, commercialCycleStartDate, startDate: "2026-03-11" });
  // The 150 were sold on the 10th. A cycle from the 1st includes them, 1000 - 150 = 850; one that
  // starts on the 11th doesn't.
  expect([brecha("2026-03-01"), brecha("2026-03-11")]).toEqual([850, 1000]);
});

test("a chart that stops for the page ends as one that doesn't", async () => {
  const fallos = vi.fn();
  const { calculate, calculateInSteps } = createKpiMetricEngine(fallos);
  // It ends at once, but waiting for it still gives way to other work, so the two runs below can
  // interleave.
  const pausar = vi.fn(async () => {});
  const contexto = { ...marzo, peds: [pedido(100), pedido(50, { fecha: "2026-03-02" })] };
  const claves = [
    "chart_historico_ventas",
    "chart_productos_top",
    "chart_vendedores_ranking",
    "ventas_totales",
  ];
  for (const clave of claves) {
    // Two requests for the same chart at the same time: neither may disturb the other or end with
    // half a result.
    const porPasos = await Promise.all([0, 1].map(() => calculateInSteps(clave, contexto, pausar)));
    // A new engine, as the first one might answer from what it remembers and the comparison would
    // prove nothing.
    const deUnaVez = createKpiMetricEngine(fallos).calculate(clave, { ...contexto });
    expect(porPasos, clave).toEqual([deUnaVez, deUnaVez]);
    expect(calculate(clave, contexto)).toBe(porPasos[0]);
  }
  // Otherwise the test would also pass if no chart ever stopped.
  expect(pausar).toHaveBeenCalled();
  expect(fallos).not.toHaveBeenCalled();
});

test("a record that can't be read costs its card the value and is reported once", () => {
  const fallos = vi.fn();
  const { calculate } = createKpiMetricEngine(fallos);
  // The incentive is of the kind `STRATEGY` but brings no `strategy`. The same context is used for
  // both calls, as when a card is drawn again.
  const contexto = {
    ...marzo,
    globalPeds: [pedido(100, { items: [] })],
    achievements: [
      {
        id: "i",
        metricType: "STRATEGY" as const,
        assignedUserId: "u1",
        rewardType: "MONEY" as const,
        startDate: HOY,
        endDate: HOY,
      },
    ],
  };
  expect([calculate("inc_bonos_ganados", contexto), calculate("inc_bonos_ganados", contexto)]).toEqual([
    0, 0,
  ]);
  // The second request gets its 0 without another report, so redrawing a card doesn't repeat the
  // message.
  expect(fallos).toHaveBeenCalledOnce();
});

test("each seller's day is measured against what his quota still asks of it", () => {
  // Of March's 21 working days the 10th is the 7th: 15 are left, today among them.
  const peds = [
    pedido(700_000, { fecha: "2026-03-09" }),
    pedido(50_000),
    pedido(200_000, { vendedorId: "u2", vendedorNombre: "" }),
    pedido(900_000, { estado: "ANULADO" }),
    pedido(10_000, { vendedorId: "u9", vendedorNombre: "retirado" }),
  ];
  // The order of `u2` names nobody, so its id has to lead to the display name. `u9` sold today but
  // is inactive and must not be listed.
  const adminUsers = [
    ana,
    { ...luis, username: "luis.r", displayName: "Luis Ríos" },
    { id: "u9", username: "retirado", roleId: "vendedor", activo: false },
  ];
  const contexto = { peds, adminUsers };
  // Ana: (2,200,000 - 700,000) / 15 = 100,000 for today, of which 50,000 is 50 %. Luis: 1,000,000
  // / 15 is about 66,667, and 200,000 is three times that. Ana's voided 900,000 count neither as
  // sold today nor against her quota.
  expect(figura("ven_ventas_por_vendedor_hoy", contexto)).toBe(
    "Luis Ríos::200000::PCT::300\nana::50000::PCT::50",
  );
  expect(figura("ven_ranking_diario", contexto)).toBe(
    "1. Luis Ríos ($ 200.000) ::PCT::300\n2. ana ($ 50.000) ::PCT::50",
  );
});

/**
 * `Ruta 1` and `ruta-1` are one route in two spellings. `C3` lies on a second round but has a
 * zone, so his sales count for zones and not for routes.
 */
const clientes = [
  { id: "C1", codigo: "C1", ruta: "Ruta 1", segmento: "Oro" },
  { id: "C2", codigo: "C2", ruta: "ruta-1" },
  { id: "C3", codigo: "C3", ruta: "Repaso norte", zona: "Sur" },
];

test("the best route joins spellings and leaves out second rounds, the best zone is one that exists", () => {
  const peds = [
    pedido(100, { clienteId: "C1" }),
    pedido(150, { clienteId: "C2" }),
    pedido(900, { clienteId: "C3" }),
  ];
  // 100 + 150 of the joined route win, although the second round sold 900.
  expect(figura("ven_top_ruta", { peds, clientes })).toBe("Ruta 1 - $ 250");
  expect(figura("ven_top_zona", { peds, clientes, zonasDistribucion: [{ nombre: "SUR" }] })).toBe(
    "Sur - $ 900",
  );
  // A zone that clients name but that isn't configured is no candidate, whatever it sold.
  expect(figura("ven_top_zona", { peds, clientes, zonasDistribucion: [{ nombre: "Norte" }] })).toBe(
    "Ventas sin zona asignada",
  );
  // The cycle starts five days after today, which the card has to say instead of claiming that
  // nothing was sold.
  const porEmpezar = { peds: [], clientes, commercialCycleStartDate: "2026-03-15" };
  expect(figura("ven_top_ruta", porEmpezar)).toBe("El ciclo comercial aún no inicia");
});

test("what a goal of today still lacks counts what the cycle has sold before", () => {
  const peds = [
    pedido(300, { fecha: "2026-03-02" }),
    pedido(45),
    pedido(70, { fecha: "2026-03-03", estado: "RECHAZADO" }),
  ];
  const contexto = { peds, targetValue: 1200 };
  // Over the whole window the rejected order counts as in total sales: 300 + 45 + 70 = 415.
  expect(figura("ven_brecha_meta", contexto)).toBe(1200 - 415);
  // The window is today alone, and the 300 come from the days of the cycle before it: 1200 - 300 -
  // 45 = 855. The rejected 70 aren't taken off here.
  expect(
    figura("ven_brecha_meta", {
      ...contexto,
      period: "HOY",
      startDate: HOY,
      endDate: HOY,
      commercialCycleStartDate: "2026-03-01",
      commercialCycleEndDate: "2026-03-31",
    }),
  ).toBe(855);
});

test("a bonus is won once, where its threshold is reached, also when a month ends meanwhile", () => {
  // It runs across the end of a month, and 80 % of 1000 is enough, so 800 win it.
  const bono = {
    id: "b",
    metricType: "SALES_VOLUME" as const,
    assignedUserId: "u1",
    startDate: "2026-03-05",
    endDate: "2026-04-30",
    targetValue: 1000,
    winningThreshold: 80,
    rewardType: "MONEY" as const,
    bonusAmount: 50_000,
  };
  // Only the first order counts for the bonus: the second was made before it began and the third
  // is somebody else's.
  const peds = [
    pedido(800),
    pedido(500, { fecha: "2026-03-01" }),
    pedido(500, { vendedorId: "u2", vendedorNombre: "luis" }),
  ];
  const bonos = (achievements: object[], extra = {}) =>
    figura("inc_bonos_ganados", {
      peds,
      adminUsers: [ana, luis],
      achievements: achievements as never,
      ...extra,
    });
  expect(bonos([bono])).toBe(50_000);
  // A threshold of 0 doesn't mean that nothing is needed: the 80 % that won above are then too
  // little.
  expect(bonos([{ ...bono, winningThreshold: 0 }])).toBe(0);
  expect(bonos([bono], { startDate: "GLOBAL_START" })).toBe(50_000);
  // Without incentives the bonuses entered by hand remain: 7 + 1.
  expect(bonos([], { userContext: { ...ana, manualBonus: 7, challengesBonus: 1 } })).toBe(8);

  const abril = { startDate: "2026-04-01", endDate: "2026-04-30" };
  const enAbril = [...peds, pedido(900, { fecha: "2026-04-02" })];
  // April sold 900 more, but the bonus was won in March and must not be paid a second time.
  expect(bonos([bono], { ...abril, peds: enAbril })).toBe(0);
  // 1700 need both months: 800 in March don't reach it, 800 + 900 in April do. The bonus therefore
  // belongs to April, and the sales of April must not leak into March's result.
  const entero = { ...bono, targetValue: 1700, winningThreshold: 100 };
  expect(bonos([entero], { peds: enAbril })).toBe(0);
  expect(bonos([entero], { ...abril, peds: enAbril })).toBe(50_000);
  // Without an end each month stands for itself: 800 win it in March and 900 win it again in
  // April.
  const sinFin = { ...bono, endDate: "" };
  expect([bonos([sinFin]), bonos([sinFin], { ...abril, peds: enAbril })]).toEqual([50_000, 50_000]);

  // A salary is projected with what its month may still bring: not with what March has paid, nor March with April's.
  const sueldo = (achievements: object[], extra = {}) =>
    Number(
      figura("ven_sueldo_proyectado", {
        hoy: "2026-04-02",
        peds,
        adminUsers: [ana],
        userContext: ana,
        achievements: achievements as never,
        ...abril,
        ...extra,
      }),
    );
  // Comparing with and without the incentive leaves just its share in the salary. This one was won
  // in March, so April can't bring it any more.
  expect(sueldo([bono]) - sueldo([])).toBe(0);
  // 800 of 1700 are there and April has just begun, so the bonus is still expected.
  expect(sueldo([entero]) - sueldo([])).toBe(50_000);
  const deMarzo = { startDate: "2026-03-01", endDate: "2026-03-31" };
  // A bonus that begins in April has no part in a salary for March.
  expect(sueldo([{ ...entero, startDate: "2026-04-01" }], deMarzo) - sueldo([], deMarzo)).toBe(0);
});

test("what somebody earned stays the company's cost after he has left, and his salary ends with his last day", () => {
  const persona = (id: string, datos: object = {}) => ({
    id,
    username: id,
    roleId: "vendedor",
    baseSalary: 2_800_000,
    salesCommissionRate: 0.1,
    manualBonus: 1,
    createdAt: "2026-01-05",
    ...datos,
  });
  const seFue = { activo: false, inactivoDesde: "2026-03-10" };
  const peds = ["2026-02-10", "2026-03-02"].map((fecha) => pedido(1000, { fecha }));
  // All three windows end on the 28th, so a month has 28 days here and a day of salary is a round
  // 100,000.
  const meses = [2, 3, 4].map((mes) => ({ startDate: `2026-0${mes}-01`, endDate: `2026-0${mes}-28` }));
  const pagado = (clave: string, ...adminUsers: object[]) =>
    meses.map((mes) => figura(clave, { ...mes, hoy: "2026-03-20", peds, adminUsers: adminUsers as never }));
  // A whole month is 2,800,000 and the bonus of 1. Up to and including the 10th it is 10 / 28 of
  // the salary, 1,000,000, while the bonus isn't divided.
  const [entero, parte] = [2_800_001, 1_000_001];
  // The 100 is the commission of 10 % on the month's single order of 1000, which isn't divided
  // either. April has no order, so who stays has only salary and bonus there.
  const casos = [
    [{}, [entero + 100, entero + 100, entero]],
    [seFue, [entero + 100, parte + 100, 0]],
    // Only his sales tell when he was here.
    [{ activo: false }, [entero + 100, entero + 100, 0]],
    [{ deletedAt: "2026-03-10" }, [entero + 100, parte + 100, 0]],
  ] as const;
  for (const [datos, esperado] of casos) {
    expect(pagado("ven_sueldo_actual", persona("u1", datos)), JSON.stringify(datos)).toEqual(esperado);
  }
  // Without sales his days decide: also those before he came.
  expect(pagado("ven_sueldo_actual", persona("u2", seFue))).toEqual([entero, parte, 0]);
  // Coming during a month isn't leaving: March is paid whole though he began on the 5th, and
  // February not at all.
  expect(pagado("ven_sueldo_actual", persona("u2", { createdAt: "2026-03-05" }))).toEqual([
    0,
    entero,
    entero,
  ]);
  // With a colleague who stays: nobody's leaving changes an earlier month.
  const colega = persona("u3");
  // The colleague sold nothing, so February is two whole salaries and one commission.
  expect(pagado("ven_sueldo_actual", colega, persona("u1", seFue))[0]).toBe(2 * entero + 100);
  expect(pagado("ven_comisiones", colega, persona("u1", seFue))).toEqual([100, 100, 0]);
  // He sells no more: nothing is projected beyond what he sold, nor up to his quota.
  const conCuota = { salesQuota: 50_000, ...seFue };
  // February is projected on his quota, 10 % of 50,000 = 5000. In March, when he left, only the
  // 100 on what he really sold remain.
  expect(pagado("ven_sueldo_proyectado", persona("u1", conCuota))).toEqual([entero + 5000, parte + 100, 0]);
});

test("who sold and delivers by now keeps what he earned, by the rules of those who sell", () => {
  const reglas = [
    { roleId: "vendedor", baseSalary: 2_800_000, salesCommissionRate: 0.1, salesQuota: 1000 },
    { roleId: "entregador", baseSalary: 1_400_000 },
  ];
  const pedro = { id: "u1", username: "u1", roleId: "vendedor", createdAt: "2026-01-05" };
  const entrega = { ...pedro, roleId: "entregador" };
  // The change of work is recorded on the 10th, as it is when a profile is saved. His time as a
  // seller then stays known although `roleId` no longer tells it.
  const etapasDeVenta = etapasTras(pedro, entrega, "2026-03-10") ?? [];
  const peds = ["2026-02-10", "2026-03-02"].map((fecha) => pedido(1000, { fecha }));
  const pagado = (persona: Usuario) =>
    ["2026-02-28", "2026-03-31", "2026-04-30"].map((endDate) =>
      figura("ven_sueldo_actual", {
        startDate: `${endDate.slice(0, 7)}-01`,
        endDate,
        hoy: "2026-04-30",
        peds,
        adminUsers: fusionarRemuneracionUsuarios([{ ...persona }, { id: "u2", roleId: "vendedor" }], reglas),
      }),
    );
  // The second seller never sells and is paid in all three months, so he is a constant part. The
  // windows here are whole months, hence 10 / 31 and not 10 / 28.
  const [colega, entero, parte] = [2_800_000, 2_800_100, (2_800_000 * 10) / 31 + 100];
  expect(pagado(pedro)).toEqual([colega + entero, colega + entero, 2 * colega]);
  // These are results, not windows: `marzo` hides the shared context of that name within this
  // test.
  const [febrero, marzo, abril] = pagado({ ...entrega, etapasDeVenta });
  // By April only the colleague is left. The 1,400,000 of the new role aren't part of this figure,
  // which is about those who sell.
  expect([febrero, abril]).toEqual([colega + entero, colega]);
  // 10 / 31 of the salary has no exact decimal form, so the sum is compared approximately.
  expect(marzo).toBeCloseTo(colega + parte, 1);
});

test("no figure of last month changes when people leave, come back, begin or get other work today", () => {
  // The old quotas of 1 ended before February. If one of them were used, the goal would drop from
  // 2000 to almost nothing and the test would show it.
  const reglas = [
    { roleId: "vendedor", salesCommissionRate: 0.1, salesQuota: 1000, ordersQuota: 5 },
    { roleId: "jefe de ventas", baseSalary: 9_000_000, salesCommissionRate: 0.2, salesQuota: 7000 },
  ].map((regla) => ({
    ...regla,
    quotaHistory: [{ until: "2026-01-01", val: 1 }],
    ordersQuotaHistory: [{ until: "2026-01-01", val: 1 }],
  }));
  const personas: Usuario[] = ["vendedor", "vendedor", "entregador"].map((roleId, numero) => ({
    id: `u${numero}`,
    username: `persona ${numero}`,
    roleId,
    createdAt: "2026-01-05",
  }));
  // The two sellers have one order each, 900 and 950, on days of their own in February. The third
  // delivers and has none, so an unexpected goal or salary for him would stand out.
  const peds = personas.flatMap(({ id = "", username = "" }, numero) =>
    numero === 2
      ? []
      : pedido(900 + 50 * numero, {
          fecha: `2026-02-1${numero}`,
          vendedorId: id,
          vendedorNombre: username,
          items: [linea("A", 900 + 50 * numero, 1)],
        }),
  );
  const febrero = {
    startDate: "2026-02-01",
    endDate: "2026-02-28",
    period: "LAST_MONTH",
    peds,
    globalPeds: peds,
  };
  // Applies the changes one after another, each to the result of the one before, so that leaving
  // and coming back leaves the same traces as two separate edits of a profile.
  const deFebrero = (cambios: readonly [quien: number, cambio: Usuario][]) => {
    const hoy = [...personas];
    for (const [quien, cambio] of cambios) {
      const antes = hoy[quien] ?? {};
      const despues = { ...antes, ...cambio };
      const etapasDeVenta = etapasTras(antes, despues, HOY);
      // Stages are written only if the change made some. Otherwise those from an earlier change
      // stay, as they came along in `despues`.
      hoy[quien] = { ...despues, ...(etapasDeVenta && { etapasDeVenta }) };
    }
    const adminUsers = fusionarRemuneracionUsuarios(hoy, reglas);
    // The daily ranking leaves out who is inactive now, so it may well change with the list of
    // users.
    const claves = KPI_METRIC_KEYS.filter((clave) => clave !== "ven_ranking_diario");
    // Goals can come from the incentives or from elsewhere, and both ways have to stay the same.
    return ["INCENTIVES", ""].map((targetSource) =>
      figuras(claves, {
        ...febrero,
        adminUsers,
        remuneracionRules: reglas,
        ...(targetSource && { targetSource }),
      }),
    );
  };
  const seVa = { activo: false };
  const antes = deFebrero([]);
  // Anchors the comparison, as empty results would equal each other too: two quotas of 1000, and
  // 10 % of 900 + 950.
  expect(antes[0]).toMatchObject({ meta_asignada: 2000, ven_comisiones: 185 });
  expect(deFebrero([[0, seVa]])).toEqual(antes);
  expect(
    deFebrero([
      [0, seVa],
      [0, { activo: true }],
    ]),
  ).toEqual(antes);
  expect(deFebrero([[1, { roleId: "entregador" }]])).toEqual(antes);
  // His quota as a new seller must not be added to a month in which he only delivered.
  expect(deFebrero([[2, { roleId: "vendedor" }]])).toEqual(antes);
  // The higher role has a rate of 0.2 and a quota of 7000. Applied to February, commission and
  // goal would both jump.
  const asciende = { roleId: "jefe de ventas" };
  expect(deFebrero([[1, asciende]])).toEqual(antes);
  expect(
    deFebrero([
      [1, asciende],
      [1, { roleId: "vendedor" }],
    ]),
  ).toEqual(antes);
});

test("of equal ones every figure names the same as the best, in whichever order a device met them", () => {
  // `a` comes last here and first in the reversed list. If it is named as the best either way, the
  // name has decided and not the position.
  const letras = ["b", "c", "a"];
  // Nine orders on nine days, 1 to 9 March, since `numero * 3 + vez + 1` doesn't repeat. Each
  // letter has the same three prices, so clients, sellers, routes, segments and products all tie.
  const peds = letras.flatMap((letra, numero) =>
    // 0.1 + 0.2 is more than 0.3: added in another order, equal sums aren't.
    [100.1, 100.2, 100.3].map((precio, vez) =>
      pedido(precio, {
        id: `${letra}${vez}`,
        fecha: `2026-03-0${numero * 3 + vez + 1}`,
        clienteId: `C${letra}`,
        clienteNombre: `Tienda ${letra}`,
        vendedorId: `u${letra}`,
        vendedorNombre: `Vendedor ${letra}`,
        items: [linea(`S${letra}`, precio, 1)],
      }),
    ),
  );
  const clientes = letras.map((letra) => ({
    id: `C${letra}`,
    codigo: `C${letra}`,
    nombre: `Tienda ${letra}`,
    ruta: `Ruta ${letra}`,
    segmento: `Segmento ${letra}`,
  }));
  const catalogo = letras.map((letra) => ({
    id: `S${letra}`,
    sku: `S${letra}`,
    nombre: `Producto ${letra}`,
    categoria: `Grupo ${letra}`,
  })) as never;
  const adminUsers = letras.map((letra) => ({
    id: `u${letra}`,
    displayName: `Vendedor ${letra}`,
    roleId: "vendedor",
  }));
  /** Line by line, as a card draws it; what is listed behind a line may come in any order. */
  const dicho = (clave: string, pedidos: readonly PedidoKpi[]) =>
    String(figura(clave, { peds: pedidos, globalPeds: pedidos, clientes, catalogo, adminUsers }))
      .replace(/\d+\.\d+/g, (numero) => Number(numero).toFixed(1))
      .split("\n")
      .map((renglon) => renglon.split(/[[\]{},]+/).sort());
  // Amounts are rounded to one decimal and the parts within a line sorted before comparing, but
  // the order of the lines counts: that is where a tie shows.
  for (const clave of KPI_METRIC_KEYS) {
    // A soft check goes on after a failure, so one run lists all figures that depend on the order.
    // `toReversed` makes a new list and leaves `peds` as it is.
    expect.soft(dicho(clave, peds.toReversed()), clave).toEqual(dicho(clave, peds));
  }
  expect(figura("ven_top_vendedor", { peds, adminUsers })).toMatch(/^Vendedor a - /);
});

test("an order stays an invoice from its first day until the client has it, on every figure; a delivery only counts once it has arrived", () => {
  const reto = { id: "r", assignedUserId: "ALL", startDate: "2026-03-05", endDate: "2026-03-31" };
  // Gives three answers for a single order in that state: whether it counts as an order, whether
  // as a delivery, and what the client has bought.
  const enEstado = (estado: string) => {
    const peds = [pedido(300, { estado })];
    const contexto = { ...marzo, peds, globalPeds: peds, adminUsers: [ana], userContext: ana };
    const bonos = (["ORDER_COUNT", "DELIVERIES_COMPLETED"] as const).map(
      (metricType) => avanceDeIncentivo({ ...reto, metricType, targetValue: 1 }, contexto)?.logrado,
    );
    return [...bonos, figura("cli_compras_totales", { peds })];
  };
  // On its way the order is already a purchase of 300 and counts for the challenge of orders, but
  // not yet for the one of deliveries.
  for (const estado of ["FACTURADO", "EN RUTA", "ENVIADO", "EN TRANSITO"])
    expect(enEstado(estado), estado).toEqual([1, 0, 300]);
  expect(enEstado("ENTREGADO")).toEqual([1, 1, 300]);
  // Before it is invoiced, or once it has failed, it counts nowhere.
  for (const estado of ["PENDIENTE", "NO ENTREGADO", "ANULADO"])
    expect(enEstado(estado), estado).toEqual([0, 0, 0]);
});

test("who delivers and sells nothing is as far as his closed routes have brought him", () => {
  const bono = {
    id: "b",
    assignedUserId: "ALL",
    metricType: "DELIVERIES_COMPLETED",
    targetValue: 20,
  } as const;
  const ruta = { estado: "FINALIZADO", entregadorId: "d1", fecha: "2026-03-09", entregadosTotal: 8 };
  // Only the first route counts, with 8 whole and 2 partial deliveries. The others are still under
  // way, from February, or somebody else's. 10 of 20 make 50 %.
  const manifiestos = [
    { ...ruta, entregadosParcial: 2 },
    { ...ruta, estado: "EN_CURSO" },
    { ...ruta, fecha: "2026-02-27" },
    { ...ruta, entregadorId: "d2" },
  ];
  const dora = { id: "d1", roleId: "entregador" };
  const avance = (contexto: Partial<KpiMetricContext>) =>
    avanceDeIncentivo({ ...bono, startDate: "2026-03-01", endDate: "2026-03-31" }, { ...marzo, ...contexto });
  expect(avance({ userContext: dora, manifiestos })).toMatchObject({ logrado: 10, porcentaje: 50 });
  // Until they have come it isn't 0.
  expect(avance({ userContext: dora })).toBeNull();
  // Who sells is measured by his own delivered orders, so the routes in the context don't matter
  // for her.
  expect(avance({ userContext: ana, peds: [pedido(300)], manifiestos })).toMatchObject({ logrado: 1 });
});

test("an incentive comes as far as its days, its seller and its measure allow", () => {
  const reto = {
    id: "r",
    assignedUserId: "ALL",
    startDate: "2026-03-05",
    endDate: "2026-03-31",
    targetValue: 1000,
  };
  // The four orders differ in one respect each: delivered, merely invoiced, before the first day,
  // and sold by somebody else.
  const peds = [
    pedido(800),
    pedido(300, { estado: "FACTURADO" }),
    pedido(500, { fecha: "2026-03-01" }),
    pedido(600, { vendedorId: "u2", vendedorNombre: "luis" }),
  ];
  const contexto = { ...marzo, peds, globalPeds: peds, adminUsers: [ana, luis], userContext: ana };
  const avance = (metricType: IncentiveRule["metricType"], campos: Partial<IncentiveRule> = {}) =>
    avanceDeIncentivo({ ...reto, metricType, ...campos }, contexto);
  // Money counts when it is delivered, so the 300 are missing here, whereas the count of orders
  // below includes them.
  expect(avance("SALES_VOLUME")).toEqual({ logrado: 800, meta: 1000, porcentaje: 80 });
  expect(avance("ORDER_COUNT")).toMatchObject({ logrado: 2, meta: 1000 });
  // Somebody in the office decides on this one.
  expect(avance("PERFECT_ORDER")).toBeNull();
  const strategy = {
    userId: "u1",
    startDate: "2026-03-01",
    endDate: "2026-03-31",
    targets: [
      { sku: "ARROZ", units: 10 },
      { sku: "PAN", units: 10 },
    ],
  };
  // This changes the list that `contexto` already holds, so the next line builds a new one, with
  // just the orders that have items.
  peds.push(pedido(690, { items: [linea("ARROZ", 30, 3), linea("PAN", 30, 20)] }));
  const conProductos = { ...contexto, globalPeds: peds.filter(({ items }) => items) };
  // 3 of 10 units of rice are 30 %, 20 of 10 of bread are more than enough. The result is the
  // weakest product, 30, not a mean.
  const deProductos = { ...reto, metricType: "STRATEGY", assignedUserId: "u1", strategy } as const;
  // More than enough of one product doesn't make up for another.
  expect(avanceDeIncentivo(deProductos, conProductos)).toMatchObject({
    porcentaje: 30,
    productos: [
      { sku: "ARROZ", actual: 3, assigned: 10 },
      { sku: "PAN", actual: 20, assigned: 10 },
    ],
  });
});

test("routes that were closed tell how deliveries ended; without them the orders do", () => {
  // One order arrived, one came back although its state still says that it is on its way, and six
  // are open.
  const peds = [
    pedido(10, { id: "a", estado: "ENTREGADO" }),
    pedido(20, { id: "b", estado: "EN RUTA", entregaInfo: { status: "NO_ENTREGADO" } }),
    ...["PENDIENTE", "REVISION", "EN ESPERA", "FACTURADO", "EN RUTA", "EN TRANSITO"].map((estado) =>
      pedido(30, { id: estado, estado }),
    ),
  ];
  const claves = ["des_pedidos_entregados", "des_reenvio_count", "des_reenvio_pct", "des_entrega_perfecta"];
  // Only finished deliveries form the base: one of two failed, so 50 %. With the six open ones it
  // would be 12.5 %.
  expect(Object.values(figuras(claves, { peds }))).toEqual([1, 1, 50, 50]);
  const ruta = {
    fecha: HOY,
    totalPedidosRuta: 12,
    entregadosTotal: 8,
    entregadosParcial: 2,
    noEntregados: 2,
    estado: "FINALIZADO",
  };
  // A closed route in the window takes over for the second deliveries, which drop to 0, while the
  // delivered orders are still counted from the orders.
  expect(Object.values(figuras(claves, { peds, manifiestos: [ruta] }))).toEqual([1, 0, 0, 50]);
  expect(figura("des_total_pedidos_manifiesto", { peds, manifiestos: [ruta] })).toBe(12);
  const sinCifras = {
    fecha: HOY,
    efectividadPct: 75,
    estado: "FINALIZADO",
    pedidosIds: ["x", "y", "z", "w"],
  };
  // Without numbers of its own a route is reckoned from its percentage and its list of orders: 75
  // % of 4 is 3.
  expect(figura("des_conteo_puntuales", { peds, manifiestos: [sinCifras] })).toBe(3);
  const deOtroMes = { ...ruta, fecha: "2026-02-10" };
  // A route outside the window is as good as none, so the orders answer again.
  expect(figura("des_reenvio_count", { peds, manifiestos: [deOtroMes] })).toBe(1);
});

test("a route on which nothing was delivered kept no time, although another one has delivered its orders since", () => {
  const peds = [pedido(10, { id: "a", estado: "ENTREGADO" })];
  const ruta = { fecha: HOY, estado: "FINALIZADO", pedidosIds: ["a"], totalPedidosRuta: 1 };
  const puntuales = (cierre: object) =>
    figura("des_conteo_puntuales", { peds, manifiestos: [{ ...ruta, ...cierre }] });
  // The route's own numbers go before the present state of its order, which says delivered.
  expect(puntuales({ entregadosTotal: 0, noEntregados: 1 })).toBe(0);
  // If the route closed without numbers, the state of its orders is all there is.
  expect(puntuales({})).toBe(1);
});

test("visits of merchandisers count once they were made, at the clients of a person whatever names him", () => {
  const visita = { fecha: HOY, tipo: "Mercaderista" };
  const visits = [
    { ...visita, clienteCodigo: "C1", estado: "FINALIZADA" },
    { ...visita, clienteCodigo: "C2", estado: "PENDIENTE" },
    { ...visita, clienteCodigo: "C3", estado: "CANCELADA" },
  ];
  expect(figura("mer_total_visitas", { visits })).toBe(1);
  // The name differs from the username on purpose of the case, so only `vendedor_id` can connect
  // these clients with her.
  const clientes = ["C1", "C2"].map((codigo) => ({ codigo, vendedor_id: "u1", vendedor: "Ana María" }));
  // One of her two clients was visited; the pending visit to the other doesn't count.
  expect(figura("mer_cumplimiento_ruta", { visits, clientes, userContext: ana })).toBe(50);
});

test("a line that nobody can read is left out, and the others of its order count", () => {
  // The cast lets through what the type forbids but stored data may hold: a null and a bare text
  // among the lines.
  const items = [null, "roto", linea("A", 100, 2)] as unknown as PedidoKpi["items"];
  const claves = ["prod_best_seller_qty", "log_total_bultos", "cli_rentabilidad_historica"];
  expect(figuras(claves, { peds: [pedido(200, { items })] })).toEqual({
    prod_best_seller_qty: 2,
    log_total_bultos: 2,
    cli_rentabilidad_historica: 100,
  });
});

test("the last word on a client comes from whoever wrote last", () => {
  // The returned order of the 8th is the latest word on `C1`. The comment on `C2` is later still,
  // but it belongs to another client and must not show up.
  const contexto = {
    forcedContextId: "C1",
    adminUsers: [{ id: "u5", username: "eva", roleId: "administrador" }, ana],
    peds: [
      pedido(10, {
        estado: "DEVOLUCION",
        fecha: "2026-03-08",
        motivoRechazo: "Vencido",
        comentario: "Dos cajas",
      }),
    ],
    allComentarios: [
      { clienteCodigo: "C1", usuario: "EVA", comentario: "Paga los lunes", fecha: "2026-03-07" },
      {
        clienteCodigo: "C1",
        usuario: "ana",
        comentario: "Está de viaje",
        fecha: "2026-03-07T10:00:00-05:00",
      },
      { clienteCodigo: "C2", usuario: "eva", comentario: "De otro", fecha: "2026-03-09" },
    ],
  };
  expect(figura("ven_ultimo_feedback", contexto)).toBe("DEVOLUCIÓN: Vencido - Dos cajas|||08/03/2026 00:00");
  // Without the order two comments of the 7th remain. A date without an hour counts as midnight,
  // so the one from 10:00 is later, and the label comes from the role of who wrote it.
  expect(figura("ven_ultimo_feedback", { ...contexto, peds: [] })).toBe(
    "VENDEDOR: Está de viaje|||07/03/2026 10:00",
  );
  expect(figura("cli_ultimo_comentario", contexto)).toBe("Paga los lunes|||eva • 7/3/2026");
  expect(figura("cli_ultimo_estado_pedido", contexto)).toBe("DEVOLUCION|||08/03/2026");
  // The returned order is still reported as a sale here, in contrast to the feedback above.
  expect(figura("cli_ultima_interaccion", contexto)).toBe("Venta|||08/03/2026 00:00");
});

test("of all clients the latest word counts, and it says whose it is", () => {
  // No client is chosen, so the figures look at all of them and put a name before the date. `C2`
  // is named as in the list of clients, not as in his order, and `C9`, who isn't in that list, by
  // his code.
  const contexto = {
    clientes: [{ id: "C2", codigo: "C2", nombre_negocio: "La Esquina" }],
    peds: [pedido(10, { fecha: "2026-03-05" }), pedido(20, { clienteId: "C2", fecha: "2026-03-07" })],
    visits: [{ clienteCodigo: "C9", fecha: "2026-03-08", tipo: "NO VENTA", comentario: "Cerrado" }],
    allComentarios: [
      { clienteCodigo: "C1", usuario: "eva", comentario: "Paga los lunes", fecha: "2026-03-01" },
      { clienteCodigo: "C2", usuario: "eva", comentario: "Llamar antes", fecha: "2026-03-02" },
    ],
  };
  const esperadas = {
    cli_ultimo_estado_pedido: "ENTREGADO|||La Esquina • 07/03/2026",
    cli_ultimo_comentario: "Llamar antes|||La Esquina • eva • 2/3/2026",
    cli_ultima_interaccion: "No Venta: No Venta|||C9 • 08/03/2026 00:00",
    ven_ultimo_feedback: "NO VENTA: Cerrado|||C9 • 08/03/2026 00:00",
  };
  expect(figuras(Object.keys(esperadas), contexto)).toEqual(esperadas);
});

test("what was written in the evening belongs to its day", () => {
  // 01:30 in UTC on the 11th is 20:30 on the 10th at five hours behind UTC. Cutting the day out of
  // the text would file it under the wrong one.
  const allComentarios = [
    { clienteCodigo: "C1", comentario: "Abre tarde", fecha: "2026-03-11T01:30:00.000Z" },
  ];
  const delDia = (dia: string) =>
    figura("ven_ultimo_feedback", { forcedContextId: "C1", allComentarios, startDate: dia, endDate: dia });
  expect(delDia("2026-03-10")).toBe("COMENTARIO: Abre tarde|||10/03/2026 20:30");
  expect(delDia("2026-03-11")).toBe("Sin feedback reciente en el periodo");
});

test("stock is low below what a product needs, and five where nobody said what it needs", () => {
  // `A` has no minimum, so five applies and 4 is low. `B` has exactly its minimum of 10 and counts
  // as low too. `C` is inactive and left out although it has none.
  const catalogo: ProductoKpi[] = [
    {
      sku: "A",
      activo: true,
      stock_disponible: 4,
      min_pedido: 0,
      precios: { lista1: { precio_base: 100, costo: 60 } },
    },
    { sku: "B", activo: true, stock_disponible: 10, min_pedido: 10, precios: { lista1: 50, lista2: 150 } },
    { sku: "C", activo: false, stock_disponible: 0 },
  ];
  const peds = [pedido(500, { items: [linea("A", 100, 5)] })];
  // The value in stock takes the mean of a product's price lists: 4 × 100 + 10 × 100 = 1400. Only
  // `B` had no sale. Days of stock use cost instead: 4 × 60 = 240, and for `B`, which has no cost,
  // 70 % of the first list's 50, so 10 × 35 = 350. The 5 units sold cost 300.
  const esperadas = {
    inv_low_stock: 2,
    inv_stock_critico: 2,
    inv_salud_inventario: 100,
    inv_valor_total: 1400,
    prod_sin_rotacion: 1,
    // 240 + 350 in stock; 300 sold in the 7 working days until today.
    log_dias_inventario: 590 / (300 / 7),
  };
  expect(figuras(Object.keys(esperadas), { catalogo, peds })).toEqual(esperadas);
});

test("goods without a cost last as long whatever their price list is called", () => {
  const peds = [pedido(500, { items: [linea("A", 100, 5)] })];
  const conLista = (nombre: string) => [
    { sku: "A", activo: true, stock_disponible: 10, precios: { [nombre]: { precio_base: 100 } } },
  ];
  // Without a cost 70 % of the price stands in: 10 × 70 = 700 in stock and 5 × 70 = 350 sold in 7
  // working days, which lasts 14 days.
  const dias = 700 / (350 / 7);
  expect(figura("log_dias_inventario", { catalogo: conLista("lista1"), peds })).toBe(dias);
  expect(figura("log_dias_inventario", { catalogo: conLista("Precio de venta"), peds })).toBe(dias);
});

test("records are counted by week in a short window and by month in a long one", () => {
  const peds = ["2026-03-01", "2026-03-02", "2026-03-08"].map((fecha) => pedido(1, { fecha }));
  // Weeks begin on Monday. 1 March is a Sunday and still belongs to the week of 23 February, while
  // the 2nd and the 8th are the two ends of the next one.
  expect(figura("des_historico_entregas", { peds })).toBe("Semana 23 Feb::1\nSemana 02 Mar::2");
  // Three months are drawn by month. The three orders are from one client, so one is active.
  expect(figura("cli_historico_activos", { peds, startDate: "2026-01-01" })).toBe("Mar 2026::1");
});

test("products are known by what their lines sold", () => {
  // `A` sold 3 + 2 units and `B` one. The returned order counts, but the 9 units in the voided one
  // don't, or `B` would win.
  const peds = [
    pedido(1, { clienteId: "C1", items: [linea("A", 10, 3), linea("B", 20, 1)] }),
    pedido(2, { clienteId: "C2", clienteNombre: "Dos", items: [linea("A", 10, 2)], estado: "DEVOLUCION" }),
    pedido(3, { clienteId: "C1", items: [linea("B", 20, 9)], estado: "ANULADO" }),
  ];
  const contexto = { peds, clientes, catalogo: [{ sku: "A", nombre: "Café molido de origen" }] };
  // `A` brings 50 and `B` 20. Its top client bought 3 of the 5 units, and his route follows from
  // the list of clients. Two clients with three different pairs of client and product give a
  // coverage of 1.5. `B` isn't in the catalogue, so its code serves as name, and the chart
  // shortens long names.
  const esperadas = {
    prod_best_seller: "Café molido de origen\n$ 50",
    prod_worst_seller: "B\n$ 20",
    prod_best_seller_qty: 5,
    prod_best_seller_inv_count: 2,
    prod_best_seller_cli_count: 2,
    prod_best_seller_top_client: "Tienda Uno",
    prod_best_seller_top_route: "Ruta 1",
    prod_cobertura: 1.5,
    prod_pareto_count: 2,
    prod_historico_unidades: "Café molido de ...::50\nB::20",
  };
  expect(figuras(Object.keys(esperadas), contexto)).toEqual(esperadas);
});

test("expenses are compared with the window of the same length before", () => {
  const gasto = (fecha: string, monto: unknown, cuentaContable = "Fletes") => ({
    fecha,
    monto: monto as number,
    cuentaContable,
  });
  // The window has ten days, so the one before runs from 28 February to 9 March and holds just the
  // 825.25. `1.250,5` is text with a point for thousands and a comma for decimals.
  const gastos = [
    gasto("2026-03-10", 300),
    gasto("2026-03-13T10:00", "1.250,5", "Arriendo"),
    gasto("2026-03-19", 100),
    gasto("2026-03-09", 825.25),
  ];
  // 1650.5 is twice 825.25, so the change is 100 %. Three expenses from the 10th to the 19th leave
  // two gaps in nine days, 4.5 on average. The last one lies after today, and the days since then
  // stay at 0 instead of becoming negative.
  const esperadas = {
    prov_gastos_total: 1650.5,
    prov_variacion_periodo: 100,
    prov_frecuencia_dias: 4.5,
    prov_top_cuenta: "Arriendo",
    prov_gasto_maximo: 1250.5,
    prov_gasto_minimo: 100,
    prov_ultima_fecha: "2026-03-19",
    prov_dias_ultimo_gasto: 0,
  };
  const ventana = { gastos, startDate: "2026-03-10", endDate: "2026-03-19" };
  expect(figuras(Object.keys(esperadas), ventana)).toEqual(esperadas);
  // The second point adds 300 and 1250.5, and its label is the day without the hour.
  expect(String(figura("prov_gasto_acumulado", ventana)).split("\n")[1]).toMatch(
    /^2026-03-13::1550\.5::\[\{/,
  );
  // The provider that is asked for has none of these expenses, so they must not be shown as his.
  expect(figura("prov_gastos_total", { ...ventana, providerId: "p1", providerName: "Otro" })).toBe(0);
});

test("audits tell how a point of sale changes from one day to the next", () => {
  // The three questions cover a score with a weight, a yes or no, and one without text. Scores are
  // out of 5: 4 is 80 and 2 is 40.
  const auditoria = (fecha: string, puntajeTotal: number, valor: number) => ({
    tipo: "pdv",
    fecha,
    puntajeTotal,
    clienteNombre: "Uno",
    checklist: [
      { id: "orden", pregunta: "¿El producto está ordenado y a la vista del cliente?", valor, peso: 2 },
      { id: "precio", pregunta: "Precio", tipo: "BOOLEAN", valor: true },
      { id: "vacio", valor: 0 },
    ],
  });
  const auditorias = [auditoria("2026-03-02", 70, 4), auditoria("2026-03-03", 73, 2)];
  expect(figura("cal_audit_pdv", { auditorias })).toBe(71.5);
  // Reads the details behind label and value. The rest is joined again, as the JSON itself may
  // contain `::`.
  const detalles = (clave: string) =>
    String(figura(clave, { auditorias }))
      .split("\n")
      .map((linea) => JSON.parse(linea.split("::").slice(2).join("::"))[0]);
  // The day as a whole rose from 70 to 73 while order on the shelf fell from 80 to 40, so a
  // growing average must still name the critical aspect. Nothing improved, hence no positive one.
  expect(detalles("chart_pdv_presencia")[1]).toMatchObject({
    tendencia: "CRECE",
    deltaPromedio: 3,
    aspectoCritico: { id: "orden", puntaje: 40, puntajeAnterior: 80, delta: -40, estado: "CRITICO" },
    topPositivo: null,
  });
  // Seen by question: the mean of 80 and 40 is 60, it falls, and its best day was the first. The
  // question marks are dropped from the name.
  expect(detalles("chart_pdv_aspectos")[0]).toMatchObject({
    pregunta: "El producto está ordenado y a la vista del cliente",
    promedio: 60,
    tendencia: "CAE",
    mejorHito: { fecha: "2026-03-02" },
  });
  // The label is cut for the chart, while the details above keep the whole question.
  expect(String(figura("chart_pdv_aspectos", { auditorias }))).toMatch(
    /^El producto está ordenado y a la v…::60::/,
  );
});

test("a cycle's last day is one, and half a window's orders are projected to twice as many", () => {
  const ciclo = { startDate: "2026-03-02", endDate: "2026-03-13" };
  // The cycle ends today, and today still counts: 1 day is left, not 0.
  expect(figura("sys_ciclo_comercial", { ...ciclo, endDate: HOY })).toBe(1);
  // Seven orders by the 7th working day make one a day, so the ten working days of the window come
  // to 10.
  const peds = Array.from({ length: 7 }, () => pedido(1));
  // The 7th of 10 working days.
  expect(figura("op_pedidos_proyectados", { ...ciclo, peds })).toBe(10);
  // If the window ends today there is nothing left to project.
  expect(figura("op_pedidos_proyectados", { ...ciclo, peds, endDate: HOY })).toBe(7);
  // A Sunday: no working day has gone yet, but something was sold.
  const domingo = { hoy: "2026-03-01", startDate: "2026-03-01", endDate: "2026-03-31" };
  const delDomingo = peds.map((uno) => ({ ...uno, fecha: "2026-03-01" }));
  // With no working day gone, a daily mean would divide by zero. What was sold stays as it is.
  expect(figura("op_pedidos_proyectados", { ...domingo, peds: delDomingo })).toBe(7);
});

test("a client's cycle is that of the visits that were made", () => {
  const visita = (fecha: string, estado: string, tipo = "Mercaderista") => ({ fecha, estado, tipo });
  // Two visits were made, on the 2nd and the 4th, so the cycle is 2 days. One without a state
  // counts as made; the cancelled and the planned one would stretch the mean if they did.
  const visits = [
    visita("2026-03-02", "FINALIZADA"),
    visita("2026-03-04", "", "Visita"),
    visita("2026-03-09", "CANCELADA"),
    visita("2026-03-30", "PROGRAMADA"),
  ];
  expect(figura("op_ciclo_visita", { visits })).toBe(2);
});
