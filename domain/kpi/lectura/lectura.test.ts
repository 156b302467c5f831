/*
 * Pins the rules by which orders, visits and their lines are read for figures: which state counts
 * where, whose client, route, zone or contact a record is, how a delivery ended and what the goods
 * amount to. The list of clients and its alias map are built once as the module loads, and the
 * tests on clients, routes, zones and contacts share them. A change to one of those two clients
 * therefore shifts expected values in several tests. Other cases bring their own small records and
 * compare exact results, so keys and rounding are fixed as well.
 */
import { expect, test } from "vitest";
import {
  buildClientAliasMap,
  clientRouteName,
  clientsFingerprint,
  findClientForRecord,
  resolveOrderRouteName,
} from "./clientes";
import { saleTouchKey, userAliasMap, vendedorConocido, visitTouchKey } from "./contactos";
import {
  isDeliveredOrder,
  isPartialDelivery,
  isPerfectDelivery,
  isPunctualDelivery,
  isResendOrder,
  orderDeclaredValue,
} from "./entregas";
import { esCompra, isCancelledStatus, isSaleContactStatus, isValidOrderStatus } from "./estados";
import { countBoxes, lineAmount } from "./lineas";
import { isNoSaleVisit } from "./textosDeRegistro";
import { buildClientZoneMap, zoneOfSale } from "./zonas";

test("each question about an order's state has its own answer", () => {
  // Answers stand in this order: voided, counts towards a goal, shows that the client was called
  // on.
  const respuestas = (estado: string) => [
    isCancelledStatus(estado),
    isValidOrderStatus(estado),
    isSaleContactStatus(estado),
  ];
  // "ANULACION" and "ANULADO_TOTAL" stand only in the list that isCancelledStatus asks, so the
  // other two questions still answer true for them.
  expect(respuestas("Anulación")).toEqual([true, true, true]);
  expect(respuestas("anulado_total")).toEqual([true, true, true]);
  expect(respuestas("ANULADO")).toEqual([true, false, false]);
  // A rejected order remains a sale that was made, hence not voided, yet it counts neither for a
  // goal nor as a contact.
  expect(respuestas("Rechazado")).toEqual([false, false, false]);
  expect(respuestas("PENDIENTE")).toEqual([false, true, false]);
  // An empty state is in none of the three lists, so it passes as valid and as a contact.
  expect(respuestas("")).toEqual([false, true, true]);
});

// A boolean conVenta decides before total is looked at, which is why -10,000 can still be a
// purchase. Without it, a total above zero or a missing one counts as a sale, and a zero doesn't.
test.each([
  ["an exchange", { conVenta: false, total: 0 }, false],
  ["less sold than taken back", { conVenta: true, total: -10_000 }, true],
  ["older, and worth nothing", { total: 0 }, false],
  ["older, and paid for", { total: 500 }, true],
  ["nobody noted what it cost", {}, true],
])("what a client bought something by: %s", (_caso, pedido, compra) => {
  expect(esCompra({ estado: "ENTREGADO", ...pedido })).toBe(compra);
  // Being voided outweighs whatever the order says that it sold.
  expect(esCompra({ estado: "ANULADO", ...pedido })).toBe(false);
});

/**
 * The second client has no coordinates and a route name that folds to "SIN ASIGNAR", which counts
 * as no route. Zone and route tests rely on both.
 */
const clientes = [
  { id: "c1", codigo: "C-1", nit: "900.1", ruta: "Ruta 1", gps_lat: "4.43", gps_lon: -75.21 },
  { id: "c2", codigo: "C-2", ruta: "sin_asignar", zona: "Sur" },
];
const porAlias = buildClientAliasMap(clientes);

test("an order finds its client by code, id or NIT, however it was written", () => {
  const quien = (registro: object) => findClientForRecord(registro, porAlias)?.id;
  expect(quien({ clienteId: "c-1 " })).toBe("c1");
  // The unknown code finds nobody, so the search goes on to the NIT: the number 9001 meets "900.1"
  // once its dot is folded away.
  expect(quien({ clienteId: "desconocido", clienteNit: 9001 })).toBe("c1");
  expect(quien({ cliente: { codigo: "C2" } })).toBe("c2");
  expect(quien({ clienteId: "otro" })).toBeUndefined();
});

test("one client's sales count for nobody else, whatever the other's NIT or code looks like", () => {
  // The names collide on purpose: two NITs fold to the first shop's id, "T-4" folds to another
  // shop's code, and "555-1" and "5551" fold to one number.
  const tiendas = [
    { id: "900123", codigo: "900123", nit: "1" },
    { id: "T2", codigo: "T2", nit: "900.123" },
    { id: "T3", codigo: "T3", nit: "900123" },
    { id: "T-4", codigo: "T-4", nit: "555-1" },
    { id: "T4", codigo: "T4", nit: "5551" },
  ];
  // Both directions are tried because the alias map is filled in list order, and that order must
  // not decide who gets a sale.
  for (const lista of [tiendas, tiendas.toReversed()]) {
    const quien = (registro: object) => findClientForRecord(registro, buildClientAliasMap(lista))?.id;
    expect(lista.map(({ id }) => quien({ clienteId: id }))).toEqual(lista.map(({ id }) => id));
    expect(quien({ clienteId: "900123", clienteNit: "900.123" })).toBe("900123");
    // Two have it: it is nobody's.
    expect(quien({ clienteNit: "5551" })).toBeUndefined();
    // A code of his own says more than a number in the wrong place.
    expect(quien({ clienteId: "1", clienteCodigo: "T3" })).toBe("T3");
    // "1" is nobody's id or code, only the first shop's NIT. With no own code among the names to
    // overrule it, that weaker match is returned.
    expect(quien({ clienteId: "1" })).toBe("900123");
  }
});

test("an order's route is the one that it names, else its client's", () => {
  expect(clientRouteName({ clienteId: "C-1", ruta: "Norte" }, porAlias)).toBe("Ruta 1");
  expect(resolveOrderRouteName({ clienteId: "C-1", ruta: "Norte" }, porAlias)).toBe("Norte");
  // "N/A" counts as no route, and no index of routes is passed, so the client's own route answers.
  expect(resolveOrderRouteName({ clienteId: "C-1", ruta: "N/A" }, porAlias)).toBe("Ruta 1");
  expect(clientRouteName({ clienteId: "C-2" }, porAlias)).toBe("Sin ruta");
});

test("a list of clients is known by its codes and routes", () => {
  // With no clients nothing is mixed in, and the hash keeps its starting value.
  expect(clientsFingerprint([])).toBe("0:2166136261");
  // The exact number holds the serialised fields, their order and the 32-bit arithmetic in place;
  // changing any of them would give unchanged clients a new fingerprint.
  expect(clientsFingerprint([{ id: "C1", codigo: "C1", nit: "900", ruta: "R1" }])).toBe("1:3429043357");
});

/**
 * A square in degrees whose lowest latitude and longitude are 4.4 and -75.3. With side 0.1 it
 * reaches 4.5 and -75.2, so the first client, at 4.43 and -75.21, lies inside both this one and
 * the one with side 0.2.
 */
const cuadrado = (lado: number) => [
  { lat: 4.4, lng: -75.3 },
  { lat: 4.4 + lado, lng: -75.3 },
  { lat: 4.4 + lado, lng: -75.3 + lado },
  { lat: 4.4, lng: -75.3 + lado },
];

test("a client belongs to the smallest zone around him, before any list that names him", () => {
  const zonas = [
    { nombre: "Todo", coordenadas: cuadrado(0.2), clientes_incluidos: ["C-2"] },
    { nombre: "Centro", coordenadas: cuadrado(0.1) },
    { nombre: "Sur", clientes_incluidos: ["c-1"] },
  ];
  const porCliente = buildClientZoneMap(clientes, zonas);
  expect([porCliente.get("c-1"), porCliente.get("c2"), porCliente.get("c-2")]).toEqual([
    "Centro",
    undefined,
    "Todo",
  ]);
  expect(zoneOfSale({ clienteId: "c2" }, clientes[1], porCliente, zonas)).toBe("Sur");
  expect(zoneOfSale({ clienteId: "x", zona: "Ibagué" }, undefined, porCliente, [])).toBe("");
  // No zone in the list is called "Oriente", so the result is empty rather than the name that the
  // sale carries.
  expect(zoneOfSale({ clienteId: "x", zona: "Oriente" }, undefined, porCliente, zonas)).toBe("");
});

test("what was sold under an id is its person's, whoever else is called so", () => {
  const jefa = { id: "administrador", displayName: "Ana Gómez" };
  const auxiliar = { id: "U2", displayName: "Administrador" };
  for (const personas of [
    [jefa, auxiliar],
    [auxiliar, jefa],
  ]) {
    // The assistant's display name folds to the manager's id. Ids are entered last and overwrite
    // names, so the sale stays with the manager in either order.
    expect(vendedorConocido({ vendedorId: "administrador" }, userAliasMap(personas))).toBe("administrador");
  }
});

test("a sale and a visit by one person to one client on one day are one contact", () => {
  const personas = userAliasMap([{ id: "U1", username: "ana", displayName: "Ana Gómez" }]);
  const directorio = { personas, clientes: porAlias };
  const venta = saleTouchKey({ vendedorId: "U1", clienteId: "c1", fecha: "2026-03-10" }, directorio);
  const visita = visitTouchKey(
    { usuario: "ANA GOMEZ", clienteCodigo: "C-1", fecha: "2026-03-10" },
    directorio,
  );
  // The id "c1" and the code "C-1" both end as the client's code, and "ANA GOMEZ" folds to the
  // same alias as "Ana Gómez", so the two keys agree letter for letter.
  expect([venta, visita]).toEqual(["u1||c-1||2026-03-10", "u1||c-1||2026-03-10"]);
  // With neither person nor client, the record's own id keeps such visits of one day apart.
  expect(visitTouchKey({ id: "v1", fecha: "2026-03-10" }, directorio)).toBe("evt||2026-03-10||v1");
  expect(visitTouchKey({ usuario: "ana" }, directorio)).toBe("");
  // usuarioId is read before usuario, so a name that the directory doesn't know does no harm.
  const conOtroNombre = {
    usuario: "Ana Soltera",
    usuarioId: "U1",
    clienteCodigo: "C-1",
    fecha: "2026-03-10",
  };
  expect(visitTouchKey(conOtroNombre, directorio)).toBe(venta);
});

// A reason such as "Cerrado" is enough, a bare "no" isn't. For a "Mercaderista" a comment about a
// closed shop doesn't count, while the isNoVenta flag does.
test.each<[visita: object, sinVenta: boolean]>([
  [{ tipo: "no_venta" }, true],
  [{ motivo: "Cerrado" }, true],
  [{ motivo: "no" }, false],
  [{ comentario: "Dice que no tiene dinero" }, true],
  [{ tipo: "Mercaderista", motivo: "Surtir la nevera" }, false],
  [{ tipo: "Mercaderista", comentario: "El local estaba cerrado" }, false],
  [{ tipo: "Mercaderista", comentario: "El local estaba cerrado", isNoVenta: true }, true],
])("a visit without a sale says so or gives its reason: %o", (visita, sinVenta) => {
  expect(isNoSaleVisit(visita)).toBe(sinVenta);
});

test("what the delivery person reported counts before the state of the order", () => {
  // Gives the names of the checks that hold, in the order of the array, so one comparison also
  // shows which ones don't.
  const como = (pedido: Parameters<typeof isDeliveredOrder>[0]) =>
    [isDeliveredOrder, isPerfectDelivery, isPunctualDelivery, isPartialDelivery, isResendOrder]
      .filter((prueba) => prueba(pedido))
      .map(({ name }) => name);
  expect(como({ estado: "ENTREGADO", entregaInfo: { status: "reenvío" } })).toEqual(["isResendOrder"]);
  expect(
    como({ estado: "EN RUTA", entregaInfo: { status: "ENTREGADO PARCIAL", reprogramado: true } }),
  ).toEqual(["isDeliveredOrder", "isPartialDelivery"]);
  // As the order's own state this isn't among the delivered ones; a partial delivery counts as
  // delivered only when one of the two reports says so.
  expect(como({ estado: "ENTREGADO_PARCIAL" })).toEqual(["isPartialDelivery"]);
  expect(como({ registroEntrega: { estadoFinal: "ENTREGADO_TOTAL" } })).toEqual([
    "isDeliveredOrder",
    "isPerfectDelivery",
    "isPunctualDelivery",
  ]);
});

test("an order declares what its lines are worth, else its amount", () => {
  // "3.000" is read as three thousand, and the second line, having no subtotal, adds 2 × 500.
  expect(orderDeclaredValue({ items: [{ subtotal: "3.000" }, { cantidad: 2, precio: 500 }] })).toBe(4000);
  // A total of 0 doesn't end the search: the next amounts are tried until one is above zero.
  const sinLineas = { items: [], total: 0, montoTotal: 900 };
  expect(orderDeclaredValue(sinLineas)).toBe(900);
});

test("boxes are rounded up once, over all lines", () => {
  const productos = [
    { sku: "A", presentacion: "Caja x 24" },
    { sku: "B", presentacion: "Caja x 24" },
    { sku: "C" },
  ];
  // 30/24 + 18/24 = 1.25 + 0.75 = 2 boxes; rounding each line up by itself would give 3.
  expect(
    countBoxes(
      [
        { sku: "A", qty: 30 },
        { sku: "B", unidades: 18 },
      ],
      productos,
    ),
  ).toBe(2);
  // Without a box size, or without a known product, each unit counts as a box: 3 + 2.
  expect(
    countBoxes(
      [
        { sku: "C", qty: 3 },
        { sku: "otro", qty: 2 },
      ],
      productos,
    ),
  ).toBe(5);
  // Three full ones: thirds and twelfths must not add up to a crumb more.
  const deDoce = ["A", "B", "C"].map((sku) => ({ sku, presentacion: "Caja x 12" }));
  // 1/12 + 25/12 + 10/12 is exactly 3, but a floating-point sum may land just above it, and
  // rounding up would then give 4.
  const lineas = [1, 25, 10].map((qty, numero) => ({ sku: "ABC"[numero], qty }));
  expect(countBoxes(lineas, deDoce)).toBe(3);
});

test("goods that came back take back what they had sold", () => {
  expect(lineAmount({ sku: " a1 ", qty: 2, precio: 500 })).toEqual({
    sku: "A1",
    units: 2,
    amount: 1000,
  });
  expect(lineAmount({ sku: "A1", qty: 2, precio: 500, clase: "devolucion" })).toEqual({
    sku: "A1",
    units: -2,
    amount: -1000,
  });
  // A negative subtotal turns the units negative too, even where the line isn't marked as a
  // return.
  expect(lineAmount({ sku: "A1", qty: 2, subtotal: -1000 }).units).toBe(-2);
  // Without a quantity the units come from the amount: 1000 / 300, rounded to two decimals.
  expect(lineAmount({ subtotal: 1000, precio: 300 })).toEqual({
    sku: "UNKNOWN",
    units: 3.33,
    amount: 1000,
  });
});
