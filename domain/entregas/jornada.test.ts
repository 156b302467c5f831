/*
 * Follows the orders of a delivery route through its figures: those of the running day, the pay,
 * and those kept at its close. The other tests look at single orders: how their state is shown,
 * where their client is, how they are sorted and what remains of an earlier visit. Most build on
 * `unPedido`, whose orders are worth 200 with one piece delivered; `ruta` turns them into the rows
 * that the day's figures take.
 */
import { describe, expect, test } from "vitest";
import type { Pedido } from "../pedidos/pedido";
import { calcularCierreManifiesto } from "./cierreManifiesto";
import { calcularEstadisticasJornada, calcularProgresoJornada, manifiestoConRecaudo } from "./jornada";
import { calcularPagoManifiesto, contarPedidosManifiesto } from "./pagoManifiesto";
import {
  avisoDeRutaCerrada,
  contactoDeCliente,
  crearPedidoRuta,
  entregadoAntes,
  estadoVisibleDePedido,
  pedidoGestionado,
  sinUltimaVisita,
  ultimosPrimero,
} from "./pedidoRuta";
import type { EstadoFinalEntrega, RecaudoEntrega, RegistroEntrega } from "./registros";

/**
 * `estado` is the order's own state and `status` the outcome of its last visit. They are set apart
 * so that tests can make them disagree.
 */
function unPedido(
  estado: string,
  status?: EstadoFinalEntrega | "",
  recaudo: Partial<RecaudoEntrega> = {},
): Pedido & { id: string } {
  const items = [{ sku: "A", precio: 100, unidades: 2, subtotal: 200 }];
  // The cast lets the record hold just the money and the pieces, which are what these figures read
  // from it.
  const registroEntrega = { recaudo, items: [{ cantidadEntregada: 1 }] } as RegistroEntrega;
  return { id: "p", estado, items, entregaInfo: { status }, registroEntrega };
}

const sinContacto = contactoDeCliente(undefined);
const ruta = (...pedidos: (Pedido & { id: string })[]) =>
  pedidos.map((pedido) => crearPedidoRuta(pedido, sinContacto));

const entero = unPedido("ENTREGADO", "ENTREGADO_TOTAL", { monto: 1000, metodo: "EFECTIVO" });
const parcial = unPedido("PARCIAL", "ENTREGADO_PARCIAL", { monto: 500, metodo: "TRANSFERENCIA" });
const reenvio = unPedido("NO ENTREGADO", "NO_ENTREGADO");
const rechazado = unPedido("RECHAZADO", "RECHAZADO");
const anulado = unPedido("ANULADO");

describe("figures of the day", () => {
  test("a delivery in part counts half, the pay follows", () => {
    // Six whole deliveries and two halves make 7 of 10, so 70 percent, and 70 percent of 50,000 is
    // 35,000. The money is 6 times 1000 in cash and 2 times 500 by transfer.
    const pedidos = ruta(...Array(6).fill(entero), parcial, parcial, reenvio, rechazado);
    expect(calcularEstadisticasJornada(pedidos, { pagoBase: 50_000 })).toEqual({
      total: 10,
      entregadosTotal: 6,
      entregadosParcial: 2,
      reenvios: 1,
      anulados: 1,
      dineroRecaudado: 7000,
      recaudoEfectivo: 6000,
      recaudoTransferencia: 1000,
      porcentajeEfectividad: 70,
      gananciaEstimada: 35_000,
    });
  });

  test("an order that its client refused counts as such, also once the office has voided it", () => {
    // One half out of 4 is 12.5 percent, rounded up to 13. The voided order has no visit at all
    // and still counts among `anulados`. Without a manifest there is nothing to earn.
    const estadisticas = calcularEstadisticasJornada(ruta(anulado, parcial, reenvio, reenvio), null);
    expect(estadisticas).toMatchObject({
      total: 4,
      anulados: 1,
      porcentajeEfectividad: 13,
      gananciaEstimada: 0,
    });
  });

  test("progress counts what is handled; an empty route has none", () => {
    // Two of three are handled, 66.7 percent, shown as 67; the voided one needs nobody any more.
    // The empty route must give 0 and not the result of a division by zero.
    expect(calcularProgresoJornada(ruta(entero, anulado, unPedido("EN RUTA")))).toBe(67);
    expect(calcularProgresoJornada([])).toBe(0);
  });

  test("the pay by percentage follows the money collected", () => {
    // With nothing collected the pay is the base rate, 45,000. With 500,000 collected, 10 percent
    // gives 50,000.
    const manifiesto = { porcentajeRecaudo: 10, tarifaBase: 45_000 };
    const vivo = manifiestoConRecaudo(manifiesto, ruta({ ...entero, registroEntrega: undefined }));
    expect(calcularPagoManifiesto(vivo)).toBe(45_000);
    const cobrado = unPedido("ENTREGADO", "ENTREGADO_TOTAL", { monto: 500_000 });
    expect(calcularPagoManifiesto(manifiestoConRecaudo(manifiesto, ruta(cobrado)))).toBe(50_000);
  });
});

// A `pagoBase` of 0 or less gives way to `tarifaBase`, a positive one goes before it. A negative
// `tarifaKm` is taken off: 10,000 less 3000 is 7000.
test.each([
  [{ pagoBase: 0, tarifaBase: 45_000 }, 45_000],
  [{ pagoBase: 20_000, tarifaBase: 45_000 }, 20_000],
  [{ pagoBase: -5, tarifaBase: 45_000 }, 45_000],
  [{ pagoBase: 10_000, tarifaKm: -3000 }, 7000],
])("the manifest %o pays %d", (manifiesto, pago) => {
  expect(calcularPagoManifiesto(manifiesto)).toBe(pago);
});

test("a manifest counts its own orders, or its list when it doesn't say", () => {
  expect(contarPedidosManifiesto({ totalPedidosRuta: 12, pedidosIds: ["a"] })).toBe(12);
  // A stored count of 0 is read as not said, so the length of the list stands in.
  expect(contarPedidosManifiesto({ totalPedidosRuta: 0, pedidosIds: ["a"] })).toBe(1);
});

// Handled and shown are two questions: an order still en route isn't handled though its visit says
// delivered, yet it is shown as delivered. Where the order's own state is final, it goes before
// the visit, as in the row with ENTREGADO and ENTREGADO_PARCIAL.
test.each([
  ["Facturado", undefined, false, "PENDIENTE"],
  ["EN_RUTA", "ENTREGADO_TOTAL", false, "ENTREGADO"],
  ["PARCIAL", "ENTREGADO_PARCIAL", true, "PARCIAL"],
  ["ENTREGADO", "ENTREGADO_PARCIAL", true, "ENTREGADO"],
  ["NO ENTREGADO", "NO_ENTREGADO", true, "REENVIO"],
  ["ANULADO", undefined, true, "ANULADO"],
] as const)("%s with %s: handled %s, shown as %s", (estado, status, gestionado, visible) => {
  const pedido = unPedido(estado, status);
  expect(pedidoGestionado(pedido)).toBe(gestionado);
  expect(estadoVisibleDePedido(pedido)).toBe(visible);
});

test("an order on its way again shows nothing of its last visit", () => {
  const [pedido] = ruta(unPedido("EN RUTA", "NO_ENTREGADO"));
  // Were the row missing, this would fail on undefined; the next expectation alone would pass
  // without one.
  expect(pedido && estadoVisibleDePedido({ ...pedido, entregaInfo: undefined })).toBe("PENDIENTE");
  expect(pedido?.estadoDetallado).toBeUndefined();
});

// The same place in four forms: after the @ of a map link, as its query, as a bare pair, and in
// two fields of their own.
test.each([
  { gps_url: "https://mapas/x/@4.4389,-75.2322,17z" },
  { gps_url: "https://mapas/?q=4.4389,-75.2322" },
  { gps_url: "4.4389, -75.2322" },
  { gps_lat: 4.4389, gps_lon: -75.2322 },
])("a client is placed by whatever tells where he is: %o", (cliente) => {
  expect(contactoDeCliente(cliente)).toMatchObject({ lat: 4.4389, lng: -75.2322 });
});

test("a closed route keeps its figures", () => {
  const conDinero = { monto: 1000, montoEfectivo: 600, montoTransferencia: 400 };
  const tarde = unPedido("PARCIAL", "ENTREGADO_PARCIAL", conDinero);
  // Delivered, but only after being put off: it counts as a partial delivery and not as a punctual
  // one.
  tarde.entregaInfo = { ...tarde.entregaInfo, reprogramado: true };
  // The office voided it after the money was taken. The voided state wins over the visit, so its
  // 1000 stays out of what was collected.
  const cobradoYAnulado = unPedido("ANULADO", "ENTREGADO_TOTAL", conDinero);
  const pedidos = [
    unPedido("ENTREGADO", "ENTREGADO_TOTAL", conDinero),
    tarde,
    reenvio,
    rechazado,
    cobradoYAnulado,
  ];
  // Returned value is 200 each for the one to resend, the refused one and the voided one. Half of
  // a delivery added to a whole one is 1.5 of 5, so 30 percent; cash is 600 from each of the two
  // delivered.
  expect(calcularCierreManifiesto(pedidos)).toMatchObject({
    totalPedidosRuta: 5,
    entregadosTotal: 1,
    entregadosParcial: 1,
    reenviosValor: 200,
    anuladosConteo: 2,
    devolucionesValor: 600,
    puntualesTotal: 1,
    piezasTotalesEntregadas: 2,
    porcentajeEfectividad: 30,
    recaudoTotal: 2000,
    recaudoEfectivoTotal: 1200,
  });
});

// The order of the day before was created later than the morning one and still comes last: the day
// decides first, the time of creation only within it.
test("what waits for a route is listed from the newest on, also within a day", () => {
  const pedidos = [
    { facturaNum: "morning", fecha: "2026-03-05", createdAt: Date.parse("2026-03-05T08:00:00-05:00") },
    { facturaNum: "day before", fecha: "2026-03-04", createdAt: Date.parse("2026-03-05T09:00:00-05:00") },
    { facturaNum: "evening", fecha: "2026-03-05", createdAt: Date.parse("2026-03-05T20:00:00-05:00") },
  ];
  expect(pedidos.toSorted(ultimosPrimero).map(({ facturaNum }) => facturaNum)).toEqual([
    "evening",
    "morning",
    "day before",
  ]);
});

test.each([
  ["EN RUTA", "FINALIZADO", true],
  ["EN RUTA", "EN_CURSO", false],
  ["EN RUTA", undefined, false],
  ["FACTURADO", "FINALIZADO", false],
])("who sets an order to %s whose route is %s hears that nobody carries it: %s", (hacia, ruta, loOye) => {
  // Only whether there is a notice is compared, so its wording may change freely.
  expect(avisoDeRutaCerrada(hacia, ruta) !== "").toBe(loOye);
});

test.each([
  ["delivered", { status: "ENTREGADO_TOTAL" }, "2027-01-03"],
  ["delivered at the second attempt", { status: "ENTREGADO_PARCIAL", reprogramado: true }, "2027-01-03"],
  ["postponed", { status: "NO_ENTREGADO", reprogramado: true }, ""],
  ["refused", { status: "RECHAZADO" }, ""],
])("who sends an order out again is told when its client had it: %s", (_caso, visita, dia) => {
  // At eleven in the evening in Bogotá.
  const entregaInfo = { ...visita, fechaEntrega: "2027-01-04T04:00:00.000Z" };
  // The outcome of the visit is dropped but the day the client had the goods is carried along, and
  // it must survive a second pass over its own output. Four in the morning UTC on the 4th is still
  // the 3rd in Bogotá, five hours behind.
  const deshecho = { estado: "FACTURADO", entregaInfo: sinUltimaVisita({ entregaInfo }) };
  expect(entregadoAntes(deshecho)).toBe(dia);
  // It stays so while routes take it along and leave it.
  expect(entregadoAntes({ ...deshecho, entregaInfo: sinUltimaVisita(deshecho) })).toBe(dia);
});
