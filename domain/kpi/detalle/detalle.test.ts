/*
 * Fixes the facts behind a chart's point with small hand-checked figures, from the choice of
 * orders through sums and buyer analysis to the tiles and their icons. Most cases share one list
 * of six orders, two clients and one product, and build selections for March 2026 or for one
 * element within it. Where the orders can't be read, the facts come from the point's own details,
 * and the later cases fix how far those may be believed.
 */
import { expect, test } from "vitest";
import type { PedidoKpi } from "../contexto";
import type { ChartSelection } from "../graficos/punto";
import { analyzeSelectionCustomers } from "./compradores";
import { computeSelectionFacts, filterSelectionRecords } from "./hechosDePedidos";
import { factsFromDetails } from "./hechosSinPedidos";
import { assignUniqueKpiIcons } from "./iconos";
import { factsToDetailTiles } from "./teselas";

/**
 * The value is 0 and the details are empty, so the figures expected from the orders can't have
 * come from the point itself.
 */
const marzo = { startDate: "2026-03-01", endDate: "2026-03-31", numericValue: 0, details: {} };
const periodo = (category: ChartSelection["category"]): ChartSelection => ({
  ...marzo,
  category,
  label: "Mar 26",
  temporal: true,
});
const elemento = (category: ChartSelection["category"], label: string, details = {}): ChartSelection => ({
  ...marzo,
  category,
  label,
  details,
  temporal: false,
});

/**
 * The second client has neither route nor segment, which is what the "Sin Segmento" case looks
 * for.
 */
const clientes = [
  { id: "C1", codigo: "C1", nombre: "Uno", ruta: "Norte", segmento: "Oro" },
  { id: "C2", codigo: "C2", nombre: "Dos" },
];
const catalogo = [{ sku: "A", nombre: "Café", categoria: "Bebidas", presentacion: "Bolsa" }];
const fuentes = { clientes, catalogo };

/**
 * The single line carries the full total, so orders and products sum to the same figure and each
 * order brings one unit; `extra` is spread last and may replace state or lines.
 */
const pedido = (
  id: string,
  fecha: string,
  clienteId: string,
  total: number,
  extra: Partial<PedidoKpi> = {},
) => ({
  id,
  fecha,
  clienteId,
  total,
  estado: "ENTREGADO",
  items: [{ sku: "A", precio: total, unidades: 1, subtotal: total }],
  ...extra,
});
/**
 * In March, without the voided 900, these come to 100 + 300 + 50 + 20 = 470. Order 6 lies in
 * February and serves as history.
 */
const pedidos: PedidoKpi[] = [
  pedido("1", "2026-03-02", "C1", 100),
  pedido("2", "2026-03-03", "C1", 300),
  pedido("3", "2026-03-03", "C2", 50),
  pedido("4", "2026-03-04", "C2", 900, { estado: "ANULADO" }),
  pedido("5", "2026-03-05", "C2", 20, { estado: "rechazado" }),
  pedido("6", "2026-02-10", "C2", 80),
];
const ids = (seleccion: ChartSelection, clave: string) =>
  filterSelectionRecords(seleccion, pedidos, fuentes, clave).map(({ id }) => id);

// Names, codes and states are written in differing case on purpose. In the frequency case both
// clients have two purchases in March, so the orders of both return.
test.each([
  [
    "a month of sales, without voided orders",
    periodo("ventas"),
    "chart_historico_ventas",
    ["1", "2", "3", "5"],
  ],
  [
    "a month of routes, with the same orders",
    periodo("rutas"),
    "chart_rutas_comparativo",
    ["1", "2", "3", "5"],
  ],
  [
    "a month of deliveries, with all of them",
    periodo("entregas"),
    "chart_historico_entregas",
    ["1", "2", "3", "4", "5"],
  ],
  ["one client", elemento("clientes", "Dos", { clientId: "c2" }), "chart_clientes_top", ["3", "5"]],
  ["one route", elemento("rutas", "NORTE"), "chart_rutas_comparativo", ["1", "2"]],
  ["one segment", elemento("segmentos", "Sin Segmento"), "chart_segmentos", ["3", "5"]],
  [
    "clients who bought twice",
    elemento("clientes", "2-3 compras"),
    "chart_frecuencia_compra",
    ["1", "2", "3", "5"],
  ],
])("behind a point stands %s", (_caso, seleccion, clave, esperados) => {
  expect(ids(seleccion, clave)).toEqual(esperados);
});

test("a period tells its sales, its days and what was bought", () => {
  const hechos = computeSelectionFacts(periodo("ventas"), pedidos, fuentes, "chart_historico_ventas");
  // The best day joins two clients: 300 + 50 = 350 on March 3. The voided order of March 4 leaves
  // three days with sales.
  expect(hechos).toMatchObject({
    sales: 470,
    orders: 4,
    customers: 2,
    units: 4,
    references: 1,
    firstDate: "2026-03-02",
    lastDate: "2026-03-05",
    daysWithSales: 3,
    bestDay: { date: "2026-03-03", amount: 350 },
    listTitle: "Productos comprados",
    rows: [{ id: "A", name: "Café", description: "Bolsa", amount: 470, orders: 4, lastDate: "2026-03-05" }],
  });
});

test("of each buyer stands the first day on which he bought, in whatever order his purchases come", () => {
  // The earliest day stands in the middle, so taking the first or the last order for the first
  // purchase would fail.
  const compras = ["2026-03-12", "2026-03-02", "2026-03-20"].map((dia) => pedido(dia, dia, "C1", 100));
  const { rows } = computeSelectionFacts(periodo("clientes"), compras, fuentes, "chart_clientes_activos");
  expect(rows).toMatchObject([
    { description: expect.stringContaining("02/03/2026"), lastDate: "2026-03-20" },
  ]);
});

test("a product tells who bought it, less what came back", () => {
  const devuelto = { sku: "A", precio: 100, unidades: 1, subtotal: -100, clase: "devolucion" } as const;
  // The returned line lowers the first client to 100 + 300 - 100 = 300, but his orders stay at 2
  // because a return is no purchase. With 50 + 20 = 70 of the second client, sales are 370.
  const conDevolucion = [...pedidos, pedido("7", "2026-03-06", "C1", -100, { items: [devuelto] })];
  const seleccion = elemento("productos", "Café", { sku: "a" });
  expect(computeSelectionFacts(seleccion, conDevolucion, fuentes, "chart_productos_top")).toMatchObject({
    sales: 370,
    listTitle: "Clientes compradores",
    rows: [
      { id: "C1", name: "Uno", amount: 300, orders: 2 },
      { id: "C2", name: "Dos", amount: 70, orders: 2 },
    ],
  });
  const bebidas = elemento("productos", "bebidas");
  expect(computeSelectionFacts(bebidas, pedidos, fuentes, "chart_categorias_venta").sales).toBe(470);
});

test("what can't be told fails with a reason", () => {
  const sinLineas = [pedido("9", "2026-03-02", "C1", 10, { items: [] })];
  // Returns a function because toThrow has to make the call itself.
  const contar = (seleccion: ChartSelection, clave: string) => () =>
    computeSelectionFacts(seleccion, sinLineas, fuentes, clave);
  // The same order without lines serves three reasons: the missing SKU and the unknown frequency
  // group are noticed before any order's lines are checked.
  expect(contar(periodo("ventas"), "chart_historico_ventas")).toThrow("El pedido 9 tiene importe");
  expect(contar(elemento("productos", "?"), "chart_productos_top")).toThrow("Falta el SKU");
  expect(contar(elemento("clientes", "3 compras"), "chart_frecuencia_compra")).toThrow("Rango de frecuencia");
});

test("buyers are compared with the window of the same length before", () => {
  // Order 7 lies before the compared window, yet makes the first client returning. Order 9 came
  // back, so C4 counts as new in March.
  const historia = [
    ...pedidos,
    pedido("7", "2026-01-02", "C1", 10),
    pedido("8", "2026-02-11", "C3", 40),
    pedido("9", "2025-12-01", "C4", 10, { estado: "DEVOLUCION" }),
    pedido("10", "2026-03-09", "C4", 10),
  ];
  const clave = "chart_clientes_activos";
  const { customerAnalysis, rows } = analyzeSelectionCustomers(
    periodo("clientes"),
    historia,
    fuentes,
    clave,
    {},
  );
  // March has 31 days, so the window before runs from January 29 to February 28. Its sales are 80
  // + 40 = 120 against 480 in March, which is a change of 300 percent; buyers go from 2 to 3,
  // which is 50. Only one repeat buyer remains because the second client's rejected order isn't a
  // purchase he kept.
  expect(customerAnalysis).toMatchObject({
    individual: false,
    buyers: 3,
    firstRecorded: 1,
    returning: 2,
    repeatBuyers: 1,
    comparison: {
      startDate: "2026-01-29",
      endDate: "2026-02-28",
      previousBuyers: 2,
      retained: 1,
      notRepeated: 1,
      salesChange: 300,
      buyerChange: 50,
    },
  });
  // The second part of the description is the buyer's situation. Rows come by amount, 400, 70, 10
  // and 0, so the client who stopped buying stands last.
  expect(rows?.map(({ name, description = "" }) => [name, description.split(" · ")[1]])).toEqual([
    ["Uno", "Recurrente"],
    ["Dos", "Recurrente"],
    ["C4", "Primera compra registrada"],
    ["C3", "No compró en el período"],
  ]);
});

test("a point's own rows serve while nobody has read the orders", () => {
  const transactions = [
    { date: "2026-03-02", amount: 10, units: 1, clientId: "C1", sku: "A", productName: "Café", orderId: "1" },
    { date: "2026-03-03", amount: 30, units: 2, clientId: "C2", sku: "A", productName: "Café" },
    { date: "2026-04-01", amount: 99, units: 9, clientId: "C3", sku: "B", orderId: "3" },
  ];
  // The April transaction falls outside the selection, which leaves 10 + 30 = 40 and 3 units of
  // one product.
  const hechos = factsFromDetails({ ...periodo("ventas"), details: { transactions, pedidos: 5 } }, []);
  expect(hechos).toMatchObject({ sales: 40, units: 3, customers: 2, references: 1, daysWithSales: 2 });
  // One of the two transactions has no order id, so orders stay unknown; neither the single known
  // id nor the point's own count of 5 is taken instead.
  expect([hechos.orders, hechos.rows?.length]).toEqual([undefined, 1]);
  expect(factsFromDetails({ ...periodo("ventas"), details: { ventas: 7 } }, [])).toMatchObject({
    sales: 7,
    note: expect.stringContaining("no incluye transacciones"),
  });
});

test("a point read out of a longer history says nothing of the other days", () => {
  const seriesByDate = [{ date: "2025-07-01" }, { date: "2026-03-02" }];
  const details = { seriesByDate, ventasPeriodo: 900, pedidos: 30 };
  // The series starts before March, so `ventasPeriodo` and `pedidos` cover more than the
  // selection. The point's value of 40 is used and the orders stay undefined.
  const hechos = factsFromDetails({ ...periodo("vendedores"), numericValue: 40, details }, []);
  expect([hechos.sales, hechos.orders]).toEqual([40, undefined]);
});

test("audits are weighed by how many there were", () => {
  const dias = [
    {
      fecha: "2026-03-02",
      auditorias: 3,
      promedio: 80,
      clientesVisitados: ["Uno", "Dos"],
      aspectos: [{ id: "p", label: "Precio", puntaje: 60, auditorias: 1 }],
    },
    {
      fecha: "2026-03-03",
      auditorias: 1,
      promedio: 40,
      clientesVisitados: ["Uno"],
      aspectos: [{ id: "p", puntaje: 90, auditorias: 2 }],
    },
  ];
  // The score is (3 * 80 + 1 * 40) / 4 = 70, not the plain mean of 60. The criterion is (1 * 60 +
  // 2 * 90) / 3 = 80 and takes its name from the day that has a label. A client visited on both
  // days counts once.
  expect(factsFromDetails(periodo("pdv"), dias)).toEqual({
    score: 70,
    audits: 4,
    customers: 2,
    minimum: 40,
    maximum: 80,
    criteria: [{ name: "Precio", score: 80, samples: 3 }],
  });
});

const titulos = (...[categoria, hechos]: Parameters<typeof factsToDetailTiles>) =>
  factsToDetailTiles(categoria, hechos).map(({ label }) => label);

test("tiles tell what is known, and no more", () => {
  // Progress equals the sales here, so no separate tile for the accumulated sales appears; with 90
  // below, the two differ and it does.
  const ventas = { sales: 100, orders: 4, goal: 80, goalProgressSales: 100 };
  expect(titulos("ventas", ventas)).toEqual([
    "Venta de la selección",
    "Pedidos",
    "Venta promedio por pedido",
    "Meta asignada",
    "Cumplimiento",
    "Faltante para la meta",
  ]);
  // A goal of 0 means that there is none.
  expect(titulos("ventas", { ...ventas, goal: 0 })).not.toContain("Meta asignada");
  expect(titulos("ventas", { ...ventas, goalProgressSales: 90 })).toContain("Venta acumulada del período");
  const analisis = { individual: true, buyers: 1, firstRecorded: 0, returning: 1, repeatBuyers: 0 };
  // For a single client, figures about how many buyers there were would say nothing, so those
  // tiles are missing.
  expect(titulos("clientes", { ...ventas, customerAnalysis: analisis })).toEqual([
    "Ventas del período",
    "Compra promedio por pedido",
    "Pedidos",
  ]);
  // Where visits are known, the sales of a route point get no tile.
  expect(titulos("rutas", { visits: 3, sales: 1 })).toEqual(["Visitas finalizadas"]);
  expect(factsToDetailTiles("vendedores", { leaders: [{ label: "Mejor ruta", name: "Norte" }] })).toEqual([
    { label: "Mejor ruta", value: "Norte" },
  ]);
});

test("no two tiles have one icon", () => {
  const iconos = (...etiquetas: string[]) => assignUniqueKpiIcons(etiquetas).join(" ");
  expect(
    iconos(
      "Venta de la selección",
      "Participación en el período",
      "Pedidos",
      "Venta promedio por pedido",
      "Clientes compradores",
      "Unidades vendidas",
      "Días con venta",
      "Mejor día por venta",
    ),
  ).toBe("DollarSign ChartPie Clipboard Coins Users Package CalendarRange Trophy");
  expect(
    iconos(
      "Ventas del período",
      "Clientes compradores",
      "Primera compra registrada",
      "Clientes recurrentes",
      "Clientes con varias compras",
    ),
  ).toBe("CheckCircle Users CalendarPlus ClipboardCheck ListChecks");
  // Both labels begin with the same word, so the second must give way to another icon.
  expect(iconos("Precio visible", "Precio correcto")).toBe("Tags ClipboardCheck");
});
