/*
 * Checks the charts from the outside: orders, people and visits go through calculateMetric, and
 * the text that comes back is read into points again. Small builders supply an ordinary order, two
 * clients and two sellers, so that a test states only what differs. The lazy details behind points
 * and the product label are also called directly. Two pieces of state outlive a single test, the
 * counter for order ids and the registry of lazy details.
 */
import { expect, test } from "vitest";
import type { KpiMetricContext, PedidoKpi } from "../../contexto";
import type { ChartSelection } from "../../graficos/punto";
import { calculateMetric } from "../../motor";
import { readResultPoints } from "../../textoDeResultado";
import { registerLazyDetail, resolveLazyDetail, resolveLazyVendorFacts } from "./detallesPerezosos";
import { productLabelWithPresentation } from "./productos";

/**
 * The day is handed in as hoy, and the expected labels and windows below are worked out from it.
 */
const HOY = "2026-03-10";
const marzo: KpiMetricContext = { hoy: HOY, startDate: "2026-03-01", endDate: "2026-03-31" };

/**
 * The subtotal is what remains after the discount: a price of 100, one unit and 10 percent off
 * give 90.
 */
const linea = (sku: string, precio: number, unidades: number, descuento = 0) => ({
  sku,
  nombre: `Producto ${sku}`,
  precio,
  unidades,
  descuento,
  subtotal: precio * unidades * (1 - descuento / 100),
});

/**
 * Runs on through the whole file, so no two orders share an id. The number an order gets depends
 * on what ran before, so no test should expect a particular one.
 */
let numero = 0;
/**
 * By default a delivered order of today, from C1 through u1, with a single line worth the whole
 * total. datos is spread last and replaces whole fields: a test that gives its own items must make
 * them agree with total itself.
 */
const pedido = (total: number, datos: Partial<PedidoKpi> = {}): PedidoKpi => ({
  id: `p${++numero}`,
  fecha: HOY,
  estado: "ENTREGADO",
  clienteId: "C1",
  vendedorId: "u1",
  total,
  items: [linea("A", total, 1)],
  ...datos,
});

/**
 * Dos has neither segment nor zone, which is what brings "Sin Segmento" into the expectations.
 */
const clientes = [
  { id: "C1", codigo: "C1", nombre: "Uno", segmento: "Oro", ruta: "Norte", zona: "Centro" },
  { id: "C2", codigo: "C2", nombre: "Dos", ruta: "Sur" },
];
/**
 * Only ana has a quota; her 400 is the base for the 75 percent in the ranking.
 */
const adminUsers = [
  { id: "u1", username: "ana", roleId: "vendedor", salesQuota: 400 },
  { id: "u2", username: "luis", roleId: "vendedor" },
];

/**
 * contexto is spread last, so a test can replace the March window, the clients or the sellers.
 */
function puntos(clave: string, contexto: Partial<KpiMetricContext>) {
  return readResultPoints(String(calculateMetric(clave, { ...marzo, clientes, adminUsers, ...contexto })));
}

const barras = (clave: string, contexto: Partial<KpiMetricContext>) =>
  puntos(clave, contexto).map(({ label, value }) => [label, value]);

test("sellers are ranked by what they sold, with what is behind it", () => {
  const peds = [
    pedido(100, { fecha: "2026-02-20" }),
    pedido(100),
    pedido(200, { clienteId: "C2", fecha: "2026-03-09", items: [] }),
    pedido(500, { vendedorId: "U2" }),
    pedido(900, { vendedorId: "u2", estado: "ANULADO" }),
  ];
  // ana sold 100 + 200 in March, her February order being outside the window. The 500 under "U2"
  // reach luis although his id is written u2, and his cancelled 900 don't count.
  const [luis, ana] = puntos("chart_vendedores_ranking", { peds });
  expect([luis?.label, luis?.value, ana?.label, ana?.value]).toEqual(["luis", 500, "ana", 300]);
  // 300 of 400 is 75 percent, and 300 over two orders is 150 each. Uno already bought in February,
  // so Dos is the one new client. The day of the order without items has an amount but 0 units.
  expect(ana?.details[0]).toMatchObject({
    vendorId: "u1",
    meta: 400,
    cumplimiento: 75,
    pedidos: 2,
    clientesAtendidos: 2,
    clientesNuevos: 1,
    topCliente: "Dos",
    topSegmento: "Sin Segmento",
    zona: "Centro",
    ticketPromedio: 150,
    seriesByDate: [
      { date: "2026-03-09", amount: 200, units: 0 },
      { date: HOY, amount: 100, units: 1 },
    ],
  });
  // The point carries only a reference, and the rows come from the registry. An order without
  // items still gives a row with its total.
  const filas = resolveLazyDetail(String(ana?.details[0]?.lazyDetailRef));
  expect(filas.map(({ productName, amount, clientName }) => [productName, amount, clientName])).toEqual([
    ["Producto A", 100, "Uno"],
    ["Pedido sin detalle", 200, "Dos"],
  ]);
});

test("whoever touches a seller learns what he did best in those days", () => {
  const peds = [
    pedido(100, { items: [linea("A", 10, 10)] }),
    pedido(300, { clienteId: "C2", clienteNombre: "Dos", items: [linea("B", 150, 2)] }),
    pedido(70, { estado: "ANULADO" }),
    pedido(900, { fecha: "2026-02-01", items: [linea("C", 900, 1)] }),
    pedido(5, { vendedorId: "u2" }),
  ];
  // The order of 1 February is among the orders, but the selection below has its own March window,
  // and the facts are expected for that one.
  const [ana] = puntos("chart_vendedores_ranking", { peds, chartAnalysis: true });
  const seleccion: ChartSelection = {
    category: "vendedores",
    label: "ana",
    temporal: false,
    numericValue: 400,
    startDate: "2026-03-01",
    endDate: "2026-03-31",
    details: ana?.details[0] ?? {},
  };
  // 100 + 300 make the 400, and 10 + 2 the units. The cancelled 70 are reported apart, and the 5
  // sold by u2 belong to somebody else.
  const hechos = resolveLazyVendorFacts(seleccion);
  expect(hechos).toMatchObject({
    sales: 400,
    cancelled: 1,
    cancelledAmount: 70,
    units: 12,
    effectiveCustomers: 2,
  });
  // Units and money name different winners: A sold 10 units for 100, B only 2 for 300. The best
  // route is Sur because Dos, who spent the 300, belongs to it.
  expect(hechos?.leaders?.map(({ label, name }) => [label, name])).toEqual([
    ["Mejor ruta", "Sur"],
    ["Producto más vendido por cantidad", "Producto A"],
    ["Producto con mayor venta en dinero", "Producto B"],
    ["Mejor cliente", "Dos"],
  ]);
  // toBe asks for the very same object, which shows that the second call is answered from
  // vendorFactsCache. The key includes numericValue, so another value would be worked out anew.
  expect(resolveLazyVendorFacts(seleccion)).toBe(hechos);
  // Another category is turned away even though its reference leads to an entry with facts.
  expect(resolveLazyVendorFacts({ ...seleccion, category: "ventas" })).toBeUndefined();
});

test("rows behind points are made once, and the oldest references go", () => {
  let veces = 0;
  // Returns a new array on each call, so identical results can only mean that it ran once.
  const filas = () => {
    veces++;
    return [];
  };
  registerLazyDetail("primera", filas);
  expect(resolveLazyDetail("primera")).toBe(resolveLazyDetail("primera"));
  // The registry holds 240 references. These 240 newer ones fill it, so "primera" goes, and so
  // does whatever earlier tests had registered.
  for (let i = 0; i < 240; i++) registerLazyDetail(`otra-${i}`, filas);
  // The empty list now comes from the absent entry, not from the function, which is why the count
  // below stays at 1. The other references were never resolved, so they add nothing to it either.
  expect(resolveLazyDetail("primera")).toEqual([]);
  expect(veces).toBe(1);
});

test("months add up sales, orders and how many visits sold", () => {
  const peds = [
    pedido(100, { fecha: "2026-02-03" }),
    pedido(50),
    pedido(30),
    pedido(9, { estado: "ANULADO" }),
  ];
  // Three of the four visits fall in March; the one of 1 April lies past the end of the window.
  const visits = ["2026-03-02", "2026-03-03", "2026-03-04", "2026-04-01"].map((fecha) => ({ fecha }));
  const contexto = { peds, visits, startDate: "2026-02-01", catalogo: [{ sku: "A", costo: 30 }] };
  expect(barras("chart_historico_ventas", contexto)).toEqual([
    ["Feb 26", 100],
    ["Mar 26", 80],
  ]);
  // Two orders that count over three visits give 67 percent. With a cost of 30, the line sold at
  // 50 leaves something and the one sold at 30 nothing, hence half and half. The "Mar" here is
  // Tuesday, the weekday of 10 March 2026, not the month.
  expect(puntos("chart_historico_ventas", contexto)[1]?.details[0]).toMatchObject({
    totalPedidos: 2,
    strikeRate: "67% (2/3)",
    mixProductos: "50% Rentables / 50% Tráfico",
    diaMayorVenta: "Mar",
    topVendedor: "ana",
  });
  // In the view of a single client the label spells out the year in full.
  const deCliente = { ...contexto, forcedContextId: "C1", clientData: clientes[0] };
  expect(barras("chart_historico_ventas", deCliente)[0]).toEqual(["Feb 2026", 100]);
});

test("clients are new, stay or come back, month by month", () => {
  const peds = [
    pedido(1, { fecha: "2026-01-05", clienteId: "C1" }),
    pedido(1, { fecha: "2026-01-06", clienteId: "C2" }),
    pedido(1, { fecha: "2026-02-05", clienteId: "C2" }),
    pedido(1, { fecha: "2026-03-05", clienteId: "C1" }),
    pedido(1, { fecha: "2026-03-06", clienteId: "C2" }),
    pedido(1, { fecha: "2026-03-07", clienteId: "C3" }),
  ];
  // Takes the window, so that the same orders can be read twice. When it starts on 15 January,
  // both January orders fall out and February has nobody to retain, hence 0%; yet C2 isn't new,
  // since he had bought before.
  const meses = (startDate: string, endDate: string) =>
    puntos("chart_clientes_activos", { peds, startDate, endDate }).map(({ label, details: [detalle] }) => [
      label,
      detalle?.clientesNuevos,
      detalle?.clientesRecuperados,
      detalle?.tasaRetencion,
    ]);
  // In January both clients are new. One of the two buys again in February, so 50%. In March C2
  // stays, 1 of 1, C1 returns after a month away and C3 is new.
  expect(meses("2026-01-01", "2026-03-31")).toEqual([
    ["Ene 26", 2, 0, "0%"],
    ["Feb 26", 0, 0, "50%"],
    ["Mar 26", 1, 1, "100%"],
  ]);
  // Only days of the window count.
  expect(meses("2026-01-15", "2026-02-14")).toEqual([["Feb 26", 0, 0, "0%"]]);
});

test("an order that names no client adds none to its month or its day", () => {
  // The February order has an empty client id, and the March one belongs to C1.
  const peds = [pedido(1, { fecha: "2026-02-05", clienteId: "" }), pedido(1, { fecha: "2026-03-05" })];
  const [febrero, siguiente] = puntos("chart_clientes_activos", { peds, startDate: "2026-02-01" });
  // The order still makes its month and day appear, but with a value of 0 and no ids.
  expect(febrero).toMatchObject({ value: 0, details: [{ seriesByDate: [{ amount: 0, clientIds: [] }] }] });
  // February left nobody to retain, so the rate is 0% and not a division by zero.
  expect(siguiente).toMatchObject({ value: 1, details: [{ tasaRetencion: "0%" }] });
});

test("a line sells what it cost after its discount, and goods that came back take it back", () => {
  const peds = [
    pedido(90, { items: [linea("A", 100, 1, 10)] }),
    pedido(200, { items: [linea("B", 100, 2)] }),
    pedido(-100, { items: [{ ...linea("B", -100, 1), clase: "devolucion" }] }),
    pedido(50, { items: [linea("C", 50, 1)], estado: "RECHAZADO" }),
    pedido(400, { items: [linea("A", 100, 4)], fecha: "2026-02-01" }),
  ];
  // Only A is in the catalogue, so B and C end up without a category.
  const catalogo = [{ sku: "A", categoria: "Cafés", presentacion: "Bolsa", stock_disponible: 8 }];
  // B is 200 less the 100 that came back. C counts with its 50 though the order was rejected, and
  // the 400 of February are outside the window.
  expect(barras("chart_productos_top", { peds, catalogo })).toEqual([
    ["Producto B", 100],
    ["Producto A", 90],
    ["Producto C", 50],
  ]);
  // The leading comma skips B, which ranks first. Units, orders and best month keep to the window,
  // while seriesByDate also reaches back to 1 February.
  const [, a] = puntos("chart_productos_top", { peds, catalogo });
  expect(a?.details[0]).toMatchObject({
    categoria: "Cafés",
    unidades: 1,
    stock: 8,
    pedidos: 1,
    topZona: "Centro",
    topMes: "Mar",
    seriesByDate: [{ date: "2026-02-01", amount: 400 }, { date: HOY }],
  });
  // By units, though its bars show pesos.
  const baratos = [...peds, pedido(20, { items: [linea("D", 10, 2)] })];
  // D leads with 2 units for only 20, ahead of B with 100.
  expect(barras("chart_productos_top_mes", { peds: baratos, catalogo })).toEqual([
    ["Producto D", 20],
    ["Producto B", 100],
    ["Producto A", 90],
    ["Producto C", 50],
  ]);
  // 200 - 100 + 50 make the 150 without a category.
  expect(barras("chart_categorias_venta", { peds, catalogo })).toEqual([
    ["Sin Categoría", 150],
    ["Cafés", 90],
  ]);
});

test("deliveries are told by day in a short window, and returned orders count as rejected", () => {
  const peds = [
    pedido(1, { fecha: "2026-03-02", entregaInfo: { fechaEntrega: "2026-03-03T12:00:00-05:00" } }),
    pedido(1, { fecha: "2026-03-02", estado: "Devolución", motivoRechazo: "Vencido" }),
    pedido(1, { fecha: "2026-03-03", estado: "ANULADO" }),
    pedido(1, { fecha: "2026-03-03", estado: "PENDIENTE" }),
    pedido(1, { fecha: "2026-03-03", estado: "PARCIAL", entregaInfo: { status: "ENTREGADO_PARCIAL" } }),
  ];
  // March has 31 days, few enough for day bars. Each day has one delivered order: on the 2nd
  // beside a return, on the 3rd beside a cancelled and a pending one.
  const [primero, segundo] = puntos("chart_historico_entregas", { peds });
  expect([primero?.label, primero?.value, segundo?.label, segundo?.value]).toEqual([
    "02 Mar",
    1,
    "03 Mar",
    1,
  ]);
  expect(primero?.details[0]).toMatchObject({
    tasaRechazo: "50%",
    topMotivosDevolucion: "Vencido",
    tiempoPromedio: "36.0h",
  });
  // A partial delivery counts as delivered, and is counted here a second time under its own name.
  expect(segundo?.details[0]).toMatchObject({ rechazoParcial: 1 });
  // From 1 January the window has 90 days, so all orders share one month bar with its two
  // deliveries.
  expect(barras("chart_historico_entregas", { peds, startDate: "2026-01-01" })).toEqual([["Mar 26", 2]]);
});

test("clients stand in the range of how often they bought", () => {
  // Who stands for all strangers at a counter buys thousands of times.
  const peds = [...Array.from({ length: 1200 }, () => pedido(1)), pedido(1, { clienteId: "C2" })];
  // Ranges without clients stay in the list with 0, and the last one has to reach up to 1200.
  expect(barras("chart_frecuencia_compra", { peds })).toEqual([
    ["1 compra", 1],
    ["2-3 compras", 0],
    ["4-6 compras", 0],
    ["7-10 compras", 0],
    ["+10 compras", 1],
  ]);
  expect(barras("chart_clientes_compras", { peds })).toEqual([
    ["Uno", 1200],
    ["Dos", 1],
  ]);
});

test("who explores a chart gets all days of it, and one client under one code", () => {
  // c1 and C1 must end up as one client. One of his orders is from 2025, far outside the March
  // window.
  const peds = [
    pedido(10, { clienteId: "c1", fecha: "2025-01-02" }),
    pedido(20, { clienteId: "C1" }),
    pedido(99, { clienteId: "C2", estado: "RECHAZADO" }),
  ];
  const explorado = { peds, chartAnalysis: true };
  // The second place is his: 10 + 20 make 30, behind the 99 of Dos, whose rejected order counts
  // here.
  expect(puntos("chart_clientes_top", explorado)[1]).toMatchObject({
    label: "Uno",
    value: 30,
    details: [{ clientId: "C1", seriesByDate: [{ date: "2025-01-02" }, { date: HOY }] }],
  });
  expect(barras("chart_rutas_comparativo", explorado)).toEqual([
    ["Sur", 99],
    ["Norte", 30],
  ]);
  expect(barras("chart_segmentos", explorado)).toEqual([
    ["Sin Segmento", 99],
    ["Oro", 30],
  ]);
});

test("visits that took place are counted on the route of the day, each once", () => {
  const visita = { id: "v1", estado: "FINALIZADA", clienteCodigo: "C1", fecha: HOY };
  // v1 comes twice with the same id and may count once. v2 names its own route, and v3 has no
  // state that says it took place.
  const globalVisits = [
    visita,
    visita,
    { ...visita, id: "v2", ruta: "Oriente" },
    { ...visita, id: "v3", estado: "" },
  ];
  expect(barras("chart_rutas_visitas", { globalVisits })).toEqual([
    ["Norte", 1],
    ["Oriente", 1],
  ]);
  // The day's assignment lists C1, so v1 moves from his usual Norte to this route. v2 keeps the
  // route it names itself.
  const routeAssignments = [
    { id: "r", data: { nombre_ruta: "De hoy", fecha: HOY, clientes: [{ codigo: "C1" }] } },
  ];
  expect(barras("chart_rutas_visitas", { globalVisits, routeAssignments, chartAnalysis: true })).toEqual([
    ["De hoy", 1],
    ["Oriente", 1],
  ]);
});

test("who has left keeps his place among the sellers of his time, measured by what he was to sell then", () => {
  const peds = [
    pedido(300, { fecha: "2026-02-10" }),
    pedido(200, { vendedorId: "u2", fecha: "2026-02-11" }),
    pedido(50, { vendedorId: "u2", fecha: "2026-03-02" }),
  ];
  // The 600 hold until 1 March; after that each seller's salesQuota applies.
  const quotaHistory = [{ until: "2026-03-01", val: 600 }];
  const [ana, luis] = adminUsers;
  const personas = [
    { ...ana, quotaHistory, activo: false, inactivoDesde: "2026-03-04" },
    { ...luis, quotaHistory, salesQuota: 1000 },
  ];
  const febrero = { startDate: "2026-02-01", endDate: "2026-02-28", peds, adminUsers: personas };
  // 300 of 600 is 50 percent and 200 of 600 is 33. ana is in the ranking although she is inactive
  // from 4 March, because the window is February.
  expect(
    puntos("chart_vendedores_ranking", febrero).map(({ label, details: [detalle] }) => [
      label,
      detalle?.meta,
      detalle?.cumplimiento,
    ]),
  ).toEqual([
    ["ana", 600, 50],
    ["luis", 600, 33],
  ]);
  // Over two months there is no single quota: meta is 0 and metas gives one for each month.
  const dosMeses = { ...febrero, endDate: "2026-03-31" };
  expect(puntos("chart_vendedores_ranking", dosMeses)[0]?.details[0]).toMatchObject({
    vendorId: "u1",
    meta: 0,
    metas: { "2026-02": 600 },
  });
  expect(puntos("chart_historico_ventas", febrero)[0]?.details[0]).toMatchObject({ topVendedor: "ana" });
  expect(calculateMetric("ven_top_vendedor", { ...marzo, ...febrero })).toMatch(/^ana - /);
  // Both were to sell 600 in February; in March ana was there for four days of 31, with a quota of 400.
  const cumplimiento = Object.fromEntries(
    barras("chart_cumplimiento_historico", { peds, adminUsers: personas }),
  );
  // February is 500 of 1200, or 42 percent. For March, 400 × 4 / 31 is about 52, which with the
  // 1000 of luis makes 1052; the 50 sold are 5 percent of that.
  expect(cumplimiento).toMatchObject({ Feb: 42, Mar: 5 });
});

test("the last days, weeks and months stand whole, whatever the card's window", () => {
  const peds = [pedido(5), pedido(7, { fecha: "2026-03-03" }), pedido(100_000_000, { fecha: "2025-12-01" })];
  // Weeks are counted back from today: the last runs from 4 to 10 March and holds the 5, the one
  // before from 25 February to 3 March and holds the 7.
  const semanas = barras("chart_ventas_semanal", { peds });
  expect([semanas.length, semanas.at(-2), semanas.at(-1)]).toEqual([
    8,
    ["Semana 25 Feb", 7],
    ["Semana 4 Mar", 5],
  ]);
  // The months end with March, so this slice takes December and January. A month without sales
  // keeps its bar with 0.
  expect(barras("chart_ventas_mensual", { peds }).slice(-4, -2)).toEqual([
    ["Dic 2025", 100_000_000],
    ["Ene 2026", 0],
  ]);
  // From 9 February to 10 March there are 30 days; without four Saturdays and today, 25 remain.
  // The last bar is then the 9th, which sold nothing.
  const dias = barras("chart_ventas_diario", { peds, excludedDates: [HOY], includeSaturdays: false });
  expect([dias.length, dias.at(-1)]).toEqual([25, ["09 Mar", 0]]);
  // The empty adminUsers replaces the default sellers, so no quota comes in. December, with its
  // 100 million, is expected at 100 and January, without sales, at 0.
  expect(barras("chart_cumplimiento_historico", { peds, adminUsers: [] }).slice(2, 4)).toEqual([
    ["Dic", 100],
    ["Ene", 0],
  ]);
});

test("a product's packing is named once", () => {
  expect(productLabelWithPresentation("Café", "Bolsa 500 g")).toBe("Café - Bolsa 500 g");
  // The packing is already part of the name, and the difference in capitals doesn't matter.
  expect(productLabelWithPresentation("Café bolsa", "Bolsa")).toBe("Café bolsa");
  // A name of blanks counts as none, and "Estándar" isn't added to the label.
  expect(productLabelWithPresentation(" ", "Estándar")).toBe("Sin nombre");
});
