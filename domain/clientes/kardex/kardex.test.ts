/*
 * Pins down the figures drawn from a client's orders: which orders are his, which of them count,
 * what he favours, gives back and is due to buy. Small builders fill in a plain order or line, so
 * a case spells out what it depends on. The index ties orders to clients, the history and its
 * summary build on that, and the prediction takes both; the sheet is checked against the same
 * rules. The moment is passed in, so results don't depend on the day the tests run.
 */
import { describe, expect, test } from "vitest";
import type { LineaPedido } from "../../pedidos/pedido";
import { DIA_MS, momentoEnBogota } from "../../tiempo";
import { filasClientes360 } from "./clientes360";
import { summarizeClientReturns } from "./devoluciones";
import { formatKardexCurrency, formatKardexDate, formatKardexShortDate } from "./formato";
import {
  clientOrderHistory,
  latestInvoiceDateBySku,
  rankFavoriteProducts,
  suggestCrossSell,
  summarizeClientOrders,
} from "./historial";
import { buildClientIndex, type PedidoKardex, resolveOrderClient } from "./indice";
import { clientPurchasePrediction } from "./prediccion";

/**
 * Noon UTC is seven in the morning in Bogota, so it is 30 June in both and counts of days agree.
 */
const AHORA = Date.parse("2026-06-30T12:00:00Z");
const hace = (dias: number) => new Date(AHORA - dias * DIA_MS).toISOString();

const ana = { codigo: "C1", nombre: "Ana", nit: "900" };
/**
 * His id, trimmed and in lower case, equals Ana's code, yet a search for " c1 " must give Ana: a
 * code wins over another client's id. He also shares his NIT with Eva, so that NIT finds neither.
 */
const luis = { codigo: "C2", id: " c1 ", nombre: "Luis", nit: "800" };
const eva = { codigo: "C3", nombre: "Eva", nit: "800" };
const indice = buildClientIndex([ana, luis, eva]);

/**
 * The changes are spread last, so an explicit undefined replaces the default: `id: undefined`
 * makes an order without an id.
 */
function pedido(cambios: Partial<PedidoKardex> = {}): PedidoKardex {
  return { id: "p", clienteId: "C1", estado: "ENTREGADO", fecha: "2026-06-01", total: 1000, ...cambios };
}

/**
 * The subtotal is worked out from a price of 100 before the changes apply. A case that changes
 * precio has to give its own subtotal too, as the returns at -100 do.
 */
function linea(sku: string, unidades = 1, cambios: Partial<LineaPedido> = {}): LineaPedido {
  return { sku, nombre: sku.toLowerCase(), precio: 100, unidades, subtotal: 100 * unidades, ...cambios };
}

test.each([
  ["by code, whatever its case", { clienteId: " c1 " }, ana],
  ["by an older name of the field", { codigo_cliente: "C3" }, eva],
  ["by the record inside it", { cliente: { codigo: "C2" } }, luis],
  ["by a NIT that only one carries", { nit: "900" }, ana],
  ["by a NIT where the code belongs", { clienteId: "900" }, ana],
  ["not by a NIT of two", { nit: "800" }, undefined],
])("an order finds its client %s", (_caso, suyo, cliente) => {
  // toBe compares identity: the index has to hand back the very object it was built from, not a
  // copy.
  expect(resolveOrderClient(suyo, indice)?.client).toBe(cliente);
});

test("the history holds what counts, once, newest first", () => {
  const pedidos = [
    pedido({ id: "1", fecha: "2026-05-01" }),
    pedido({ id: "2", fecha: "2026-06-01" }),
    pedido({ id: "1", fecha: "2026-06-15" }),
    pedido({ id: "3", estado: " anulado" }),
    pedido({ id: "4", deleted: true }),
    pedido({ id: "5", clienteId: "C2" }),
    pedido({ id: undefined, fecha: "2026-04-01" }),
  ];
  // Order 1 is listed twice, and its copy of 15 June wins over that of 1 May. The cancelled order
  // drops out despite the space before its state, as do the deleted one and Luis's, while the one
  // without an id stays. Three orders of 1000 remain.
  const historial = clientOrderHistory(pedidos, indice, ana);
  expect(historial.map(({ fecha }) => fecha)).toEqual(["2026-06-15", "2026-06-01", "2026-04-01"]);
  expect(summarizeClientOrders(historial)).toMatchObject({
    totalCompras: 3000,
    ticketPromedio: 1000,
    ultimaCompra: "2026-06-15",
  });
});

describe("products", () => {
  const historial = [
    pedido({ items: [linea("A", 2), linea("B", 5), linea("A", 1)] }),
    pedido({
      estado: "ENTREGADO_PARCIAL",
      fecha: "2026-06-09",
      items: [linea("A", 3), linea("B", 1, { tag: "Cambio" })],
    }),
  ];
  const favoritos = rankFavoriteProducts(historial, [{ sku: "A", presentacion: "Caja" }]);

  test("the favourites are those of most units", () => {
    // A has 2 + 1 + 3 units and B has 5 + 1, a tie that A leads. The third figure counts lines,
    // not orders: A is in two orders but on three lines. B's exchange line counts here.
    expect(favoritos.map(({ sku, qty, pedidos }) => [sku, qty, pedidos])).toEqual([
      ["A", 6, 3],
      ["B", 6, 2],
    ]);
    expect(favoritos[0]).toMatchObject({ presentacion: "Caja", total: 600 });
  });

  test("what came back is no favourite, nor a purchase", () => {
    const vuelve = linea("A", 6, { clase: "devolucion", precio: -100, subtotal: -600 });
    const conDevolucion = [pedido({ total: -600, items: [vuelve] }), ...historial];
    // The 6 units of A that came back equal the 6 bought, so A has to vanish from the ranking
    // rather than stay with 0.
    expect(rankFavoriteProducts(conDevolucion, [])).toMatchObject([{ sku: "B", qty: 6 }]);
    // The return lowers the money, -600 + 1000 + 1000 = 1400, but is no order of its own, so the
    // average is 1400 / 2.
    expect(summarizeClientOrders(conDevolucion)).toMatchObject({
      totalCompras: 1400,
      totalPedidos: 2,
      ticketPromedio: 700,
    });
  });

  test("the last sale of each, without exchanges", () => {
    const sinAprobar = pedido({ estado: "PARCIAL", fecha: "2026-06-12", items: [linea("C")] });
    // B's line of 9 June is an exchange, so B keeps 1 June. C counts although its order is
    // PARCIAL.
    expect([...latestInvoiceDateBySku([...historial, sinAprobar])]).toEqual([
      ["A", "2026-06-09"],
      ["B", "2026-06-01"],
      ["C", "2026-06-12"],
    ]);
  });

  test("what others buy beside them is suggested", () => {
    const deOtros = [
      pedido({ clienteId: "C2", items: [linea("A"), linea("X"), linea("Y")] }),
      pedido({ clienteId: "nadie", items: [linea("B"), linea("Y")] }),
      pedido({ clienteId: "C2", items: [linea("Z")] }),
      // An offer's combo has another code in every order, and nobody can ask for it by that.
      pedido({
        clienteId: "C2",
        items: [
          linea("A"),
          { ...linea("COMBO-1"), oferta_aplicada_id: "o", componentes: [{ sku: "X", cantidad: 1 }] },
        ],
      }),
      pedido({ clienteId: "C1", items: [linea("A"), linea("W")] }),
      pedido({ clienteId: "C2", estado: "ANULADO", items: [linea("A"), linea("V")] }),
    ];
    // Y stands beside a favourite in two orders, one of them from a client the index doesn't know.
    // X counts once, since its place inside the combo adds nothing. Z shares its order with no
    // favourite, W is in Ana's own order and V in a cancelled one.
    expect(suggestCrossSell(favoritos, deOtros, indice, ana)).toEqual([
      { sku: "Y", nombre: "y", cnt: 2 },
      { sku: "X", nombre: "x", cnt: 1 },
    ]);
    expect(suggestCrossSell([], deOtros, indice, ana)).toEqual([]);
  });
});

test("each return counts once, wherever it is written", () => {
  const corta = { cantidadSolicitada: 5, cantidadEntregada: 2, precio: 100 };
  const resumen = summarizeClientReturns(
    [
      pedido({ id: "1", estado: "RECHAZADO", total: 9999 }),
      pedido({ id: "2", estado: "anulado", total: 50 }),
      pedido({ id: "3", items: [linea("A", 1, { tag: "Devolución", subtotal: -70 })] }),
      pedido({ id: "4", estado: "NO_ENTREGADO" }),
      pedido({ id: "5", estado: "DEVOLUCION", total: -20 }),
      // Entered twice, and voided before anybody drove there.
      pedido({ id: "6", estado: "ANULADO", total: 5000 }),
    ],
    [
      { id: "m1", estado: "aprobada", montoDevuelto: 3 },
      { id: "m2", estado: "PENDIENTE", montoDevuelto: 900 },
    ],
    [
      { id: "e0", pedidoId: "1", estadoFinal: "RECHAZADO", montoDevuelto: 1 },
      { id: "e1", pedidoId: "1", estadoFinal: "ENTREGADO_PARCIAL", items: [corta, null] },
      { id: "e2", pedidoId: "9", estadoFinal: "RECHAZADO", montoDevuelto: 7 },
      { id: "e3", pedidoId: "2", estadoFinal: "ENTREGADO_TOTAL" },
    ],
  );
  // For order 1 the 3 undelivered units of e1 count, 300, in place of both e0 and the order's
  // 9999. Then come 7 of e2, though order 9 isn't listed, 50 of order 2, which is void but has a
  // delivery, 70 of the line in order 3, 20 of order 5 and 3 of m1. Orders 4 and 6 have no
  // delivery and add nothing, nor does the pending m2.
  expect(resumen).toEqual({ count: 6, total: 300 + 7 + 50 + 70 + 20 + 3 });
});

test("what a client gave back of an earlier order counts, also where not all of the new one was delivered", () => {
  const vuelve = linea("B", 2, { clase: "devolucion", precio: -100, subtotal: -200 });
  const suyo = pedido({ id: "2", estado: "PARCIAL", pedidoOrigenId: "1", items: [linea("A", 5), vuelve] });
  const items = [
    { cantidadSolicitada: 5, cantidadEntregada: 2, precio: 100 },
    { cantidadSolicitada: 2, cantidadEntregada: 1, precio: -100 },
  ];
  const entrega = { id: "e", pedidoId: "2", estadoFinal: "ENTREGADO_PARCIAL", items };
  // The 3 undelivered units of A make 300 and the return line adds its 200. The second delivered
  // item is one short at -100, which must not pull the sum down to 400.
  expect(summarizeClientReturns([suyo], [], [entrega])).toEqual({ count: 2, total: 300 + 200 });
});

test("an older order that says nothing of its lines' delivery doesn't hold up its client's history", () => {
  // JSON.parse gives an `any`, so a record without items can stand where the type asks for a
  // complete one.
  const vieja = JSON.parse('{ "id": "e", "estadoFinal": "ENTREGADO_PARCIAL" }');
  const suyo = pedido({ id: "1", estado: "ENTREGADO", registroEntrega: vieja, items: [linea("A", 2)] });
  const corta = { cantidadSolicitada: 5, cantidadEntregada: 2, precio: 100 };
  const entrega = { id: "e", pedidoId: "1", estadoFinal: "ENTREGADO_PARCIAL", items: [corta] };
  expect(summarizeClientReturns([suyo], [], [entrega])).toEqual({ count: 1, total: 300 });
});

test("an order that was delivered in the end came back from nobody, however its visits are listed", () => {
  const visita = (fecha: string, estadoFinal: string) => ({
    id: fecha,
    pedidoId: "1",
    fecha,
    estadoFinal,
    items: [
      { cantidadSolicitada: 2, cantidadEntregada: estadoFinal === "NO_ENTREGADO" ? 0 : 2, precio: 100 },
    ],
  });
  const visitas = [visita("2026-06-02", "ENTREGADO_TOTAL"), visita("2026-06-01", "NO_ENTREGADO")];
  expect(summarizeClientReturns([pedido({ id: "1" })], [], visitas)).toEqual({ count: 0, total: 0 });
  // Here the failed visit comes first, above it came last, so only a choice by date passes both.
  // reverse() turns the array round in place, which is why this check has to follow the other.
  expect(summarizeClientReturns([pedido({ id: "1" })], [], visitas.reverse()).count).toBe(0);
});

describe("prediction", () => {
  function predecir(...compras: [dias: number, total: number][]) {
    // conVenta marks each order as a sale, so that one with a total of 0 still counts in the gap
    // between purchases.
    const historial = compras.map(([dias, total]) => pedido({ fecha: hace(dias), total, conVenta: true }));
    return clientPurchasePrediction(historial, summarizeClientOrders(historial), AHORA);
  }
  const avisos = (...compras: [number, number][]) =>
    predecir(...compras)?.alertas.map(({ mobile }) => mobile);

  test("the next purchase follows the usual gap", () => {
    // The gap is (26 - 5) / 2 = 10.5 days, rounded to 11; counted from the purchase 5 days ago,
    // that is 6 days ahead. The trend is 0 because the 28 days before hold nothing to compare
    // with.
    expect(predecir([5, 400], [15, 400], [26, 400])).toMatchObject({
      total4sem: 1200,
      comprasSem: 300,
      frecuenciaPromedio: 11,
      diasSinCompra: 5,
      tend: 0,
      proximaCompra: AHORA + 6 * DIA_MS,
    });
    expect(predecir([5, 100])).not.toHaveProperty("proximaCompra");
    expect(clientPurchasePrediction([], summarizeClientOrders([]), AHORA)).toBeNull();
  });

  test("a client's figures stay the same all day long", () => {
    const historial = ["2026-06-30", "2026-06-03", "2026-06-02"].map((fecha) =>
      pedido({ fecha, total: 100 }),
    );
    // Starts at minute 1 because the window includes its lower bound: at midnight exactly, 28 days
    // back is the start of 2 June, and that order would make it 300.
    for (let minuto = 1; minuto < 24 * 60; minuto++) {
      const momento = momentoEnBogota("2026-06-30") + minuto * 60_000;
      expect(clientPurchasePrediction(historial, summarizeClientOrders(historial), momento)).toMatchObject({
        diasSinCompra: 0,
        total4sem: 200,
      });
      expect(filasClientes360([ana], historial, buildClientIndex([ana]), momento)[0]).toMatchObject({
        "Dias Sin Compra": 0,
        "Compras 4Sem": 200,
      });
    }
  });

  test("who only brought goods back since has not bought since", () => {
    const historial = [pedido({ fecha: "2026-06-29", total: -500 }), pedido({ fecha: "2026-04-11" })];
    const resumen = summarizeClientOrders(historial);
    // From 11 April to 30 June are 19 + 31 + 30 = 80 days. The return of 29 June is no sale, and a
    // single sale leaves no gap to measure.
    expect(clientPurchasePrediction(historial, resumen, AHORA)).toMatchObject({
      diasSinCompra: 80,
      frecuenciaPromedio: 0,
    });
    const [fila] = filasClientes360([ana], historial, indice, AHORA);
    expect(fila).toMatchObject({ "Ult. Compra": "2026-04-11", "Total Compras": 500, ALERTA: "INACTIVO" });
  });

  // Totals are picked so that one rule speaks at a time. Sales 17, 28 and 39 days ago give a gap
  // of 11, and 17 exceeds 1.5 × 11 = 16.5; day 28 still belongs to the current window, so both
  // windows hold 100 and the trend is 0. Math.round takes 19.5 to 20, which reaches the limit, but
  // -29.5 to -29, which misses -30. The ten orders share one moment, so their gap is 0.
  test.each<[string, [number, number][], string[]]>([
    ["30 days are quiet", [[30, 0]], []],
    ["31 ask for a call", [[31, 0]], ["31 días sin comprar · Dar seguimiento"]],
    ["60 still do", [[60, 1]], ["60 días sin comprar · Dar seguimiento"]],
    ["61 are a loss", [[61, 1]], ["Inactivo · 61 días sin comprar"]],
    [
      "late for this client",
      [
        [17, 100],
        [28, 0],
        [39, 100],
      ],
      ["Compra atrasada · Habitual: cada 11 días"],
    ],
    [
      "up by 19.5 %",
      [
        [1, 1195],
        [30, 1000],
      ],
      ["Compras +20% vs mes anterior"],
    ],
    [
      "down by 29.5 %",
      [
        [1, 705],
        [30, 1000],
      ],
      [],
    ],
    [
      "down by 30 %",
      [
        [1, 700],
        [30, 1000],
      ],
      ["Compras \u221230% vs mes anterior"],
    ],
    ["ten orders", Array.from({ length: 10 }, () => [1, 1]), ["Cliente frecuente · 10 pedidos"]],
  ])("%s", (_caso, compras, esperados) => {
    expect(avisos(...compras)).toEqual(esperados);
  });
});

test("the sheet puts first who needs attention", () => {
  const clientes = [
    { codigo: "A", nombre: "Activo", ruta: "Centro" },
    { codigo: "B", nombre: "Nunca" },
    { codigo: "C", nombre: "En riesgo" },
    { codigo: "D", nombre: "Inactivo" },
  ];
  const pedidos = [
    pedido({ clienteId: "A", fecha: hace(30), total: 100 }),
    pedido({ clienteId: "A", fecha: hace(40), total: 101 }),
    pedido({ clienteId: "B", estado: "ANULADO" }),
    pedido({ clienteId: "C", fecha: hace(31) }),
    pedido({ clienteId: "D", fecha: hace(61) }),
    pedido({ clienteId: "nadie" }),
    pedido({ clienteId: "A", fecha: hace(35), total: -50 }),
  ];
  const filas = filasClientes360(clientes, pedidos, buildClientIndex(clientes), AHORA);
  // The clients went in with the active one first, so this order is the sheet's own. A bought 30
  // days ago, C 31 and D 61; B's one order is cancelled, which equals no purchase. The order of an
  // unknown client gets no row.
  expect(filas.map((fila) => fila.ALERTA)).toEqual(["INACTIVO", "EN RIESGO", "SIN COMPRAS", "ACTIVO"]);
  expect(filas[2]).toMatchObject({ "Total Compras": 0, "Ult. Compra": "Nunca", "Dias Sin Compra": "N/A" });
  // (100 + 101 - 50) / 2 = 75.5, rounded to 76: the return lowers the sum but not the number of
  // orders. The latest purchase, 30 days ago, lies outside the four weeks.
  expect(filas[3]).toMatchObject({ Zona: "Centro", "Ticket Prom": 76, "Num Pedidos": 2, "Compras 4Sem": 0 });
});

test("dates are read by their day, money with the cents it has", () => {
  expect(formatKardexDate("2026-03-05T23:59:00Z")).toBe(formatKardexDate("2026-03-05"));
  // JavaScript reads a bare date as midnight UTC, when it is still 4 March in Bogota; the 5 has to
  // survive.
  expect(formatKardexShortDate("2026-03-05")).toMatch(/5.*mar/);
  expect(formatKardexDate("pronto")).toBe("pronto");
  // Currency formatting may put a no-break space after the sign, which wouldn't equal the plain
  // one written here.
  expect(formatKardexCurrency(1500).replace(/\s/g, " ")).toBe("$ 1.500");
  expect(formatKardexCurrency(0.5)).toContain("0,5");
});
