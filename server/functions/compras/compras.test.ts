/*
 * Drives purchase invoices through the server's functions and checks what they do to stock,
 * product costs, payments and the cost kept in orders already sold. One company is opened for the
 * whole file, so goods, costs and invoices that a test leaves behind are there for the next; tests
 * therefore use invoice ids of their own and often read the present stock or cost before they
 * start. Saving or deleting an invoice changes the product, while a second call, the
 * reconciliation, carries the cost into orders. Throughout, a unit costs its price plus 19 %, so
 * 1,000 becomes 1,190.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, test } from "vitest";
import { removeField } from "#domain/documents";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { diaEnBogota, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import type { Person } from "../../testing/testCompany";

const empresa = await forThisFile(openDistribuidora);
/**
 * She may enter and correct purchases but not receive goods, so the default invoice below, which
 * is marked as received, is refused to her.
 */
const compradora = await empresa.addPerson({ permissions: ["compras:crear", "compras:editar"] });
// Runs after each test, so a document that points to something gone shows up in the test that
// caused it.
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

const producto = (sku: string) => empresa.read("productos", sku);
const linea = (sku: string, cantidad: number, precioUnitario = 1_000) => ({ sku, cantidad, precioUnitario });

/**
 * Saves a received purchase of 10 ARROZ for 11,900 unless told otherwise. What is in factura
 * replaces parts of the invoice, what is in campos stands beside it in the request. Mind that a
 * call which names only a state still sends the default total and lines. A fresh requestId each
 * time keeps a second save from being taken for a repeat of the first.
 */
function guardar(
  facturaId: string,
  factura: object,
  campos: object = {},
  quien: Person | null = empresa.admin,
) {
  return empresa.call(quien, "operarComprasInventario", {
    accion: "GUARDAR_COMPRA",
    requestId: randomUUID(),
    facturaId,
    factura: { total: 11_900, mercanciaRecibida: true, lineas: [linea("ARROZ", 10)], ...factura },
    ...campos,
  });
}

const eliminar = (facturaId: string, campos: object = {}, quien: Person = empresa.admin) =>
  empresa.call(quien, "operarComprasInventario", {
    accion: "ELIMINAR_COMPRA",
    requestId: randomUUID(),
    facturaId,
    ...campos,
  });

test("a purchase brings goods into its warehouse and tells what they cost", async () => {
  // Stock is compared with what was there before, not with a fixed number.
  const antes = Number((await producto("ARROZ")).stock_disponible);
  const requestId = randomUUID();
  const respuesta = await guardar("FC-1", { bodegaId: "norte" }, { requestId });
  expect(respuesta).toMatchObject({
    repetido: false,
    inventoryChanged: true,
    lineasChanged: true,
    deltaBySku: { ARROZ: 10 },
    skusSinCompraActual: [],
    advertencias: [],
    facturaId: "FC-1",
    factura: { id: "FC-1", estado: "PENDIENTE", saldoPendiente: 11_900, creadoPorId: "ana" },
    bodegas: [{ id: "norte", revision: 2 }],
    productos: [{ id: "ARROZ", data: { costo: 1_190 } }],
  });
  // Sent again under the same requestId, it gets the first answer back, although this form names
  // no warehouse. The stock below has grown by 10 and not by 20.
  expect(await guardar("FC-1", {}, { requestId })).toEqual({ ...respuesta, repetido: true });
  // The margin follows from the new cost: (2,000 - 1,190) / 2,000 is 40.5 %.
  expect(await producto("ARROZ")).toMatchObject({
    stock_disponible: antes + 10,
    stock_bodegas: { norte: 10 },
    stock_en_bodegas: 10,
    costo: 1_190,
    bodegas_asignadas: ["principal", "norte"],
    precios: { General: { precio_base: 2_000, costo: 1_190, margen: 40.5 } },
  });

  // Warehouse and quantity change in one save: norte gives back its 10 and principal gets 4, which
  // makes -6 in all.
  const otraBodega = await guardar("FC-1", { bodegaId: "principal", lineas: [linea("ARROZ", 4)] });
  expect(otraBodega).toMatchObject({ deltaBySku: { ARROZ: -6 }, advertencias: [] });
  // It was never carried there: no till of that warehouse offers it.
  expect(await producto("ARROZ")).toMatchObject({
    stock_disponible: antes + 4,
    stock_en_bodegas: 0,
    stock_bodegas: {},
    bodegas_asignadas: ["principal"],
  });
});

// Norte holds 3, then 8, then 5 and at last 0 units. It was FC-OTRA that first brought JABON
// there, so taking back FC-MIA empties the warehouse but doesn't strike it from the product,
// unlike in the test before.
test("a warehouse goes on carrying what another purchase has brought there", async () => {
  await guardar("FC-OTRA", { bodegaId: "norte", lineas: [linea("JABON", 3)] });
  await guardar("FC-MIA", { bodegaId: "norte", lineas: [linea("JABON", 5)] });
  await eliminar("FC-OTRA");
  await guardar("FC-MIA", { bodegaId: "norte", lineas: [linea("JABON", 5)], mercanciaRecibida: false });
  expect(await producto("JABON")).toMatchObject({
    stock_bodegas: { norte: 0 },
    bodegas_asignadas: ["principal", "norte"],
  });
});

test("what a correction doesn't name stays as somebody else has made it", async () => {
  await guardar("FC-0", { numeroFactura: "M-7" });
  // Goes without the defaults of guardar, which would name total and lines in every correction.
  const corregir = (factura: object, campos: object = {}) =>
    empresa.call(empresa.admin, "operarComprasInventario", {
      accion: "GUARDAR_COMPRA",
      requestId: randomUUID(),
      facturaId: "FC-0",
      factura,
      ...campos,
    });
  await corregir({ estado: "ANULADO", total: 12_000 });
  const { factura } = await corregir({ numeroRemision: "R-9" });
  expect(factura).toMatchObject({
    numeroFactura: "M-7",
    numeroRemision: "R-9",
    estado: "ANULADO",
    total: 12_000,
    mercanciaRecibida: true,
    lineas: [linea("ARROZ", 10)],
    updatedAt: expect.anything(),
  });
  // The stored total is 12,000 by now, so a page that still expects 11,900 is turned away.
  await expect(corregir({ total: 11_900 }, { expectedTotal: 11_900 })).rejects.toThrow(
    "La factura cambió en otro dispositivo.",
  );
});

test("whoever enters an invoice that a colleague has just entered is told", async () => {
  const papel = { numeroFactura: "R-1", proveedor: "Molino" };
  // Both are sent at once and either may come first, so the answers are sorted: the empty list
  // goes before the one with the warning. Exactly one of the two has to be warned.
  const [una, otra] = await Promise.all([guardar("FC-R1", papel), guardar("FC-R2", papel)]);
  expect([una.advertencias, otra.advertencias].toSorted()).toEqual([
    [],
    ["Ya había una factura R-1 de este proveedor. Si es la misma, elimina una de las dos."],
  ]);
  // A later save of the same invoice doesn't repeat the warning, and the same number from another
  // provider is no double.
  expect(await guardar("FC-R2", { total: 12_000 })).toMatchObject({ advertencias: [] });
  expect(await guardar("FC-R3", { ...papel, proveedor: "Otro" })).toMatchObject({ advertencias: [] });
});

test("what a warehouse received before it closed can be annulled, and nothing more comes there", async () => {
  await guardar("FC-N", { bodegaId: "norte" });
  const abrir = (activa: boolean) =>
    empresa.store.commit(async (tx) => tx.update("inventario_bodegas", "norte", { activa }));
  await abrir(false);
  // The invoice keeps norte as its warehouse, since the form names none; its 10 units leave even
  // though norte is closed.
  expect(await guardar("FC-N", { estado: "ANULADO" })).toMatchObject({ deltaBySku: { ARROZ: -10 } });
  await expect(guardar("FC-M", { bodegaId: "norte" })).rejects.toThrow("Revisa los productos y la bodega");
  // The company is shared, so norte is left open for the tests that follow.
  await abrir(true);
});

test("a purchase takes no day more than a year ahead", async () => {
  const hoy = diaEnBogota(Date.now());
  // The border is exact: 367 days ahead is refused, 366 is still taken.
  await expect(guardar("FC-L", { fecha: sumarDias(hoy, 367) })).rejects.toThrow("a más de un año");
  await guardar("FC-L", { fecha: sumarDias(hoy, 366) });
});

test("the history of a product names the invoice that moved it, also when that is deleted", async () => {
  await guardar("FC-H", { numeroFactura: "H-1", lineas: [linea("ACEITE", 3)] });
  await eliminar("FC-H");
  const movidas = await empresa.store.query({
    collection: "historial_cambios_inventario",
    filters: [{ field: "sku", operator: "==", value: "ACEITE" }],
  });
  // Other tests move ACEITE too, so only the movements of this invoice count: one for the arrival
  // and one for the return, both under the invoice's number.
  const deLaFactura = movidas
    .filter(({ data }) => data.documentoId === "FC-H")
    .map(({ data }) => data.motivo);
  expect(deLaFactura).toEqual(["H-1", "H-1"]);
});

test("a deleted purchase takes its goods back and leaves the cost of the one before", async () => {
  await empresa.store.commit(async (tx) => tx.update("productos", "JABON", { nombre: "Jabón de coco" }));
  await guardar("FC-2", { lineas: [linea("JABON", 5, 500)] });
  // 2,000 units at 700 plus 19 % make 1,666,000. A total too far from its lines would be refused.
  await guardar("FC-3", { total: 1_666_000, lineas: [linea("JABON", 2_000, 700)] });
  await empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([unaLinea("JABON", 2_500)]));
  // The deletion goes through although the goods are sold already, and only warns. With 1,000 in
  // stock at first, 1,000 + 5 + 2,000 - 2,500 leaves 505, and taking 2,000 away gives -1,495.
  expect(await eliminar("FC-3")).toMatchObject({
    facturaEliminada: "FC-3",
    lineasChanged: true,
    deltaBySku: { JABON: -2_000 },
    advertencias: [expect.stringContaining('"Jabón de coco" queda con -1.495 unidades en Bodega principal')],
  });
  // Back to what FC-2 says: 500 plus 19 % is 595.
  expect(await producto("JABON")).toMatchObject({ costo: 595 });
});

test("who may only receive goods puts them into their warehouse, and changes nothing of the paper", async () => {
  const bodega = await empresa.addPerson({ permissions: ["compras:ver", "compras:recibir_mercancia"] });
  const antes = Number((await producto("ACEITE")).stock_disponible);
  const papel = { lineas: [linea("ACEITE", 10)], mercanciaRecibida: false };
  // Both wait for their goods; FC-A is then annulled, so that only FC-R may still be received.
  for (const id of ["FC-R", "FC-A"]) await guardar(id, papel);
  await guardar("FC-A", { ...papel, estado: "ANULADO" });
  // Sends no more than a receipt needs: the id, the mark and the day.
  const recibir = (facturaId: string, factura: object = {}) =>
    empresa.call(bodega, "operarComprasInventario", {
      accion: "GUARDAR_COMPRA",
      requestId: randomUUID(),
      facturaId,
      factura: { id: facturaId, mercanciaRecibida: true, fechaRecepcion: "2026-03-05", ...factura },
    });
  // Three refusals before the one that works: a receipt that also names a total, one for an
  // annulled invoice, and one for an invoice that doesn't exist.
  await expect(recibir("FC-R", { total: 1 })).rejects.toMatchObject({ code: "permission-denied" });
  await expect(recibir("FC-A")).rejects.toMatchObject({ code: "permission-denied" });
  await expect(recibir("FC-X")).rejects.toMatchObject({ code: "permission-denied" });
  expect(await recibir("FC-R")).toMatchObject({ deltaBySku: { ACEITE: 10 }, lineasChanged: false });
  expect(Number((await producto("ACEITE")).stock_disponible)).toBe(antes + 10);
  // The page asks for this next: what was sold before gets its cost.
  await empresa.call(bodega, "reconciliarAjustesCostoPedidoSeguro", { facturaCompraId: "FC-R" });
  // Receiving is a single step for this person: it can neither be done twice nor be undone by him.
  await expect(recibir("FC-R")).rejects.toThrow("ya se recibió");
  await expect(recibir("FC-R", { mercanciaRecibida: false })).rejects.toMatchObject({
    code: "permission-denied",
  });
  for (const id of ["FC-R", "FC-A"]) await eliminar(id);
});

/**
 * The request is wrapped in a function so that it is sent inside its own test and not while the
 * table is built.
 */
type Caso = [caso: string, pedir: () => Promise<unknown>, rechazo: { code: string; message?: string }];

// No case may leave FC-9 behind: the one that deletes it expects "not-found". The default lines
// are worth 10 × 1,000 plus 19 %, that is 11,900, so totals of 5 and of 119,000 are both out of
// proportion. A discount under its older name, descuento, is held to the same limit.
test.each<Caso>([
  ["nobody", () => guardar("FC-9", {}, {}, null), { code: "unauthenticated" }],
  ["a seller", () => guardar("FC-9", {}, {}, empresa.vendedora), { code: "permission-denied" }],
  [
    "somebody who may not receive goods",
    () => guardar("FC-9", {}, {}, compradora),
    { code: "permission-denied" },
  ],
  [
    "an invoice that he believes to exist",
    () => guardar("FC-9", {}, { expectedFacturaExists: true }),
    {
      code: "failed-precondition",
      message: "La factura cambió en otro dispositivo. Ábrela de nuevo antes de guardar.",
    },
  ],
  [
    "an unknown product",
    () => guardar("FC-9", { lineas: [linea("X", 1)] }),
    { code: "invalid-argument", message: "Revisa los productos y la bodega de la compra." },
  ],
  [
    "no quantity",
    () => guardar("FC-9", { lineas: [linea("ARROZ", 0)] }),
    { code: "invalid-argument", message: "Revisa los productos y la bodega de la compra." },
  ],
  [
    "an unknown warehouse",
    () => guardar("FC-9", { bodegaId: "sur" }),
    { code: "invalid-argument", message: "Revisa los productos y la bodega de la compra." },
  ],
  [
    "a total that is no amount",
    () => guardar("FC-9", { total: -1 }),
    { code: "invalid-argument", message: "El importe no es válido." },
  ],
  ...[{ descuentoPorcentaje: 500 }, { descuento: 101 }, { ivaPorcentaje: 1e9 }].map(
    (campos): Caso => [
      `absurd per cent ${JSON.stringify(campos)}`,
      () => guardar("FC-9", { lineas: [{ ...linea("ARROZ", 10), ...campos }] }),
      { code: "invalid-argument", message: "El descuento y el IVA van de 0 a 100 %." },
    ],
  ),
  ...[5, 119_000].map(
    (total): Caso => [
      `11,900 of goods for a total of ${total}`,
      () => guardar("FC-9", { total }),
      {
        code: "invalid-argument",
        message:
          "El total de la factura no corresponde a sus productos. Revisa las cantidades, los precios y el total.",
      },
    ],
  ),
  [
    "deletes what is gone",
    () => eliminar("FC-9", { expectedPreviousLineas: [linea("ARROZ", 10)] }),
    { code: "not-found" },
  ],
  ["deletes without the right", () => eliminar("FC-1", {}, compradora), { code: "permission-denied" }],
])("no purchase is saved or deleted: %s", async (_caso, pedir, rechazo) => {
  await expect(pedir()).rejects.toMatchObject(rechazo);
});

test("what was paid for a purchase stays paid", async () => {
  await guardar("FC-4", {});
  // Written straight into the store, since a payment doesn't come in with the invoice; the 0 sent
  // next is ignored for the same reason. 11,900 - 5,000 leaves 6,900 to pay.
  await empresa.store.commit(async (tx) => tx.update("facturas_compra", "FC-4", { montoPagado: 5_000 }));
  expect((await guardar("FC-4", { montoPagado: 0 })).factura).toMatchObject({
    estado: "PARCIAL",
    montoPagado: 5_000,
    saldoPendiente: 6_900,
  });
  // One peso below the 5,000 already paid is enough to be refused.
  await expect(guardar("FC-4", { total: 4_999 })).rejects.toThrow("por debajo del valor ya pagado");
  await expect(eliminar("FC-4")).rejects.toThrow("La factura tiene pagos registrados.");
  const anular = () => guardar("FC-4", { estado: "ANULADO", proveedor: "Molino" });
  // A paid invoice can't be deleted but can be annulled, with a word about the money the provider
  // has had. The \s also matches a no-break space after the currency sign.
  expect((await anular()).advertencias).toEqual([expect.stringMatching(/^Molino ya recibió \$\s5\.000 por/)]);
  // It was annulled already, so there is nothing new to warn about.
  expect((await anular()).advertencias).toEqual([]);
});

test("a purchase of an earlier system stays paid, and can be corrected by what its page holds", async () => {
  // Stored in the old manner: lines under items with qty and precio, the receipt as a text, the
  // state in small letters, and no amount paid.
  const antigua = {
    numeroFactura: "7",
    estado: "pagado",
    total: 11_900,
    fecha: "2025-01-15",
    mercanciaRecibida: "true",
    items: [{ sku: "ARROZ", qty: 10, precio: 1_000 }],
  };
  await empresa.write("facturas_compra", "FC-VIEJA", antigua);
  // The state alone has to count as a payment here.
  await expect(eliminar("FC-VIEJA")).rejects.toThrow("La factura tiene pagos registrados.");
  // The day is left out to show that it stays as stored, and the lines go back under their present
  // name with their old fields.
  const { fecha: _fecha, items, ...enviada } = antigua;
  const { factura, ...respuesta } = await guardar("FC-VIEJA", {
    ...enviada,
    numeroFactura: "8",
    estado: "PAGADO",
    lineas: items,
  });
  // The same line under newer field names is no change, so the 10 units are not brought in a
  // second time.
  expect(respuesta).toMatchObject({ inventoryChanged: false, lineasChanged: false });
  expect(factura).toMatchObject({
    numeroFactura: "8",
    fecha: "2025-01-15",
    estado: "PAGADO",
    montoPagado: 11_900,
    saldoPendiente: 0,
    lineas: [{ sku: "ARROZ", cantidad: 10, precioUnitario: 1_000 }],
  });
  await expect(eliminar("FC-VIEJA")).rejects.toThrow("La factura tiene pagos registrados.");
});

test("an old purchase that is corrected doesn't bring its costs back", async () => {
  const costo = async () => (await producto("JABON")).costo;
  const [enero, junio] = [linea("JABON", 10, 600), linea("JABON", 10, 1_200)];
  await guardar("FC-ENERO", { lineas: [enero, linea("ARROZ", 1, 800)] });
  await guardar("FC-JUNIO", { lineas: [junio] });
  expect(await costo()).toBe(1_428);
  // Only the ARROZ line changes, so only ARROZ gets a new cost, 900 plus 19 % or 1,071. JABON
  // keeps the 1,428 of June, though January was saved last.
  await guardar("FC-ENERO", { numeroFactura: "E-2", lineas: [enero, linea("ARROZ", 1, 900)] });
  expect(await costo()).toBe(1_428);
  expect((await producto("ARROZ")).costo).toBe(1_071);

  // Nor when another purchase goes, and the newest word is looked for again.
  await guardar("FC-JULIO", { lineas: [linea("JABON", 10, 2_000)] });
  // The payment makes January the invoice that was written last. When July goes, the search must
  // still find June, whose 1,200 gives 1,428, and not January's 714.
  await empresa.store.commit(async (tx) => tx.update("facturas_compra", "FC-ENERO", { montoPagado: 100 }));
  await eliminar("FC-JULIO");
  expect(await costo()).toBe(1_428);
});

test("a purchase that was entered for the wrong product leaves it at its own cost", async () => {
  const { store, write } = empresa;
  // The cost stands twice, on the product and in its price list, and both must agree.
  const conCosto = (costo: number) => ({ costo, precios: { General: { costo } } });
  const comprada = (precio: number) => ({ lineas: [linea("SAL", 10, precio)], total: 11.9 * precio });
  // The price list starts as a bare number, the older form, and has to end up as an object with
  // its cost.
  await write("productos", "SAL", { sku: "SAL", nombre: "Sal", costo: 800, precios: { General: 1_200 } });
  await guardar("FC-SAL-1", comprada(9_000));
  await guardar("FC-SAL-2", comprada(7_000));
  expect(await producto("SAL")).toMatchObject(conCosto(8_330));
  // One purchase goes by deletion and the other by annulment; with both gone the product returns
  // to the 800 it had before them.
  await eliminar("FC-SAL-1");
  await guardar("FC-SAL-2", { ...comprada(7_000), estado: "ANULADO" });
  expect(await producto("SAL")).toMatchObject(conCosto(800));

  // What somebody has typed since is no purchase's word, and stays.
  await guardar("FC-SAL-3", comprada(7_000));
  // 850 is typed over the 8,330 of FC-SAL-3. From here on it is the cost to return to, also after
  // FC-SAL-4, and not the old 800.
  await store.commit(async (tx) => tx.update("productos", "SAL", { costo: 850 }));
  await eliminar("FC-SAL-3");
  expect(await producto("SAL")).toMatchObject({ costo: 850 });
  await guardar("FC-SAL-4", comprada(7_000));
  await eliminar("FC-SAL-4");
  expect(await producto("SAL")).toMatchObject({ costo: 850 });
});

test("a cost that somebody has typed stays when the purchase that he corrected goes, whatever older ones say", async () => {
  const { store, write } = empresa;
  const comprada = (precio: number) => ({ lineas: [linea("MIEL", 10, precio)], total: 11.9 * precio });
  const costo = async () => (await producto("MIEL")).costo;
  await write("productos", "MIEL", { sku: "MIEL", nombre: "Miel", costo: 800, precios: { General: 1_200 } });
  await guardar("FC-MIEL-1", comprada(700));
  await guardar("FC-MIEL-2", comprada(9_000));
  await store.commit(async (tx) => tx.update("productos", "MIEL", { costo: 850 }));
  // FC-MIEL-1 is still there and would say 833, but the typed 850 is newer than both purchases and
  // stands.
  await eliminar("FC-MIEL-2");
  expect(await costo()).toBe(850);
  await guardar("FC-MIEL-3", comprada(1_000));
  expect(await costo()).toBe(1_190);
  // Nor does the older one speak again when the one after it goes.
  await eliminar("FC-MIEL-3");
  expect(await costo()).toBe(850);
  await eliminar("FC-MIEL-1");
  expect(await costo()).toBe(850);
});

test("of products whose cost was noted by an earlier version, the purchase before tells it", async () => {
  const { store, write } = empresa;
  const comprada = (precio: number) => ({ lineas: [linea("PANELA", 10, precio)], total: 11.9 * precio });
  await write("productos", "PANELA", { sku: "PANELA", nombre: "Panela", precios: { General: 1_200 } });
  await guardar("FC-PANELA-1", comprada(700));
  await guardar("FC-PANELA-2", comprada(9_000));
  // Takes away the note on the product that tells its purchase cost from a typed one, as if it had
  // been stored before there was such a note.
  await store.commit(async (tx) => tx.update("productos", "PANELA", { costoDeCompras: removeField }));
  // The first deletion falls back on FC-PANELA-1, 700 plus 19 % or 833. After the second no
  // purchase is left to tell another cost, and 833 stays.
  for (const id of ["FC-PANELA-2", "FC-PANELA-1"]) {
    await eliminar(id);
    expect(await producto("PANELA")).toMatchObject({ costo: 833 });
  }
});

test("goods that were ordered tell their cost when they arrive", async () => {
  const { costo } = await producto("JABON");
  const pedida = { lineas: [linea("JABON", 10, 900)], total: 10_710 };
  // Saved without its goods, the invoice must leave the cost alone; once received it gives 900
  // plus 19 %, or 1,071.
  await guardar("FC-8", { ...pedida, mercanciaRecibida: false });
  expect(await producto("JABON")).toMatchObject({ costo });
  await guardar("FC-8", { ...pedida, mercanciaRecibida: true });
  expect(await producto("JABON")).toMatchObject({ costo: 1_071 });
  await eliminar("FC-8");
  expect(await producto("JABON")).toMatchObject({ costo });
});

test("goods sold before their cost was known get it from the purchase, and lose it with it", async () => {
  // A cost of 0 stands for unknown, so the order made next is stored without one.
  await empresa.store.commit(async (tx) => tx.update("productos", "ACEITE", { costo: 0 }));
  const solicitud = unPedido([unaLinea("ACEITE", 1)]);
  const { pedidoId } = await empresa.call(empresa.admin, "crearPedidoSeguro", solicitud);
  await guardar("FC-5", { lineas: [linea("ACEITE", 1, 5_000)] });
  // The customer brings the same unit back in an order of its own, which points to the first one;
  // its cost has to follow that of the sale.
  const vuelta = unaLinea("ACEITE", 1, { clase: "devolucion", precio: -10_000, subtotal: -10_000 });
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 10_000 } });
  const devolucion = unPedido([vuelta], { pedidoOrigenId: pedidoId });
  const { pedidoId: vueltaId } = await empresa.call(empresa.admin, "crearPedidoSeguro", devolucion);
  const costo = async () => (await empresa.read("pedidos", String(pedidoId))).items;
  const alVolver = async () => (await empresa.read("pedidos", String(vueltaId))).items;
  const reconciliar = (soloRevertir?: boolean) =>
    empresa.call(empresa.admin, "reconciliarAjustesCostoPedidoSeguro", {
      facturaCompraId: "FC-5",
      soloRevertir,
    });
  // Run twice to show that a repeat changes nothing: the cost stays at 5,950 and there is still
  // one adjustment, not two.
  for (let i = 0; i < 2; i++) {
    expect(await reconciliar()).toEqual({});
    expect(await costo()).toMatchObject([{ costoContableSnapshot: 5_950 }]);
    expect(await alVolver()).toMatchObject([{ costoContableSnapshot: 5_950 }]);
    expect(await empresa.store.count("ajustes_costo_pedido")).toBe(1);
  }
  const porLlegar = () => guardar("FC-5", { lineas: [linea("ACEITE", 1, 5_000)], mercanciaRecibida: false });
  // Two ways to lose the cost again: reverting outright, or saving the invoice as not received and
  // reconciling. Each round first puts the cost back, so that the second has something to take
  // away.
  for (const quitar of [() => reconciliar(true), () => porLlegar().then(() => reconciliar())]) {
    await reconciliar();
    await quitar();
    expect(await costo()).toMatchObject([{ costoContableSnapshot: 0 }]);
    expect(await alVolver()).toMatchObject([{ costoContableSnapshot: 0 }]);
    expect(await empresa.store.count("ajustes_costo_pedido")).toBe(0);
  }
});

test("a price with a zero too many is put right in what was sold entretanto, and doesn't come back", async () => {
  const vender = async (campos: { [campo: string]: unknown } = {}, ...lineas: LineaPedido[]) => {
    const pedido = unPedido(lineas.length > 0 ? lineas : [unaLinea("JABON", 2)], campos);
    return String((await empresa.call(empresa.admin, "crearPedidoSeguro", pedido)).pedidoId);
  };
  // Saves the same invoice under a new price and then reconciles, as the page does after a save.
  const comprar = async (precio: number) => {
    await guardar("FC-CERO", { total: precio * 11.9, lineas: [linea("JABON", 10, precio)] });
    await empresa.call(empresa.admin, "reconciliarAjustesCostoPedidoSeguro", { facturaCompraId: "FC-CERO" });
  };
  const costo = async (id: string) => (await empresa.pedido(id)).items ?? [];
  const { costo: deAntes } = await producto("JABON");
  const devuelta = unaLinea("JABON", 1, { clase: "devolucion", precio: -1_500, subtotal: -1_500 });
  // Sold before the purchase at a known cost, so no later price may touch it.
  const temprano = await vender();
  await empresa.mover(temprano, "ENTREGADO", { recaudo: { montoEfectivo: 3_000 } });
  await comprar(8_000);
  // It also takes back what an order before it had sold.
  const entretanto = await vender({ pedidoOrigenId: temprano }, unaLinea("JABON", 2), devuelta);
  await empresa.mover(entretanto, "ENTREGADO", { recaudo: { montoEfectivo: 1_500 } });
  const vuelta = await vender({ pedidoOrigenId: entretanto }, devuelta);
  // The sold line has the wrong 8,000 plus 19 %, or 9,520. The returned line belongs to the
  // earlier order and keeps the cost of that one.
  expect(await costo(entretanto)).toMatchObject([
    { costoContableSnapshot: 9_520 },
    { costoContableSnapshot: deAntes },
  ]);

  // Two corrections follow each other, so the second meets orders that were put right once
  // already. 810 plus 19 % is 963.9, and the extra reconciliation must not move it.
  await comprar(800);
  expect(await costo(temprano)).toMatchObject([{ costoContableSnapshot: deAntes }]);
  await comprar(810);
  await empresa.call(empresa.admin, "reconciliarAjustesCostoPedidoSeguro", { facturaCompraId: "FC-CERO" });
  for (const id of [entretanto, vuelta]) {
    expect((await costo(id))[0]).toMatchObject({ costoContableSnapshot: 963.9 });
  }
  await eliminar("FC-CERO");
  // The invoice is gone, so the reconciliation is asked only to take back what it had done.
  const borrada = { facturaCompraId: "FC-CERO", soloRevertir: true };
  await empresa.call(empresa.admin, "reconciliarAjustesCostoPedidoSeguro", borrada);
  for (const id of [entretanto, vuelta]) {
    expect((await costo(id))[0]).toMatchObject({ costoContableSnapshot: deAntes });
  }
});

test.each(["deleted", "annulled"])(
  "a wrong purchase that is %s and entered anew is put right in what was sold meanwhile",
  async (como) => {
    // Number and provider are what links the new invoice to the wrong one. The variant is part of
    // the number, so the second run doesn't find the papers of the first.
    const papel = { numeroFactura: `P-${como}`, proveedor: "Molino" };
    const reconciliar = (facturaCompraId: string, soloRevertir = false) =>
      empresa.call(empresa.admin, "reconciliarAjustesCostoPedidoSeguro", { facturaCompraId, soloRevertir });
    const comprar = async (id: string, precio: number) => {
      await guardar(id, { ...papel, total: precio * 11.9, lineas: [linea("JABON", 10, precio)] });
      await reconciliar(id);
    };
    const vender = async () => {
      const pedido = unPedido([unaLinea("JABON", 2)]);
      return String((await empresa.call(empresa.admin, "crearPedidoSeguro", pedido)).pedidoId);
    };
    const costo = async (id: string) => (await empresa.read("pedidos", id)).items;
    const [mala, buena] = [`FC-MALA-${como}`, `FC-BUENA-${como}`];
    const { costo: deAntes } = await producto("JABON");
    await comprar(mala, 7_000);
    const entretanto = await vender();
    if (como === "deleted") await eliminar(mala);
    else await guardar(mala, { estado: "ANULADO" });
    // A deleted invoice can only be reverted, while an annulled one is still stored and is
    // reconciled in the usual way.
    await reconciliar(mala, como === "deleted");
    expect(await costo(entretanto)).toMatchObject([{ costoContableSnapshot: deAntes }]);

    // Same number but another provider: this is not the wrong purchase entered anew, so the sold
    // goods keep the cost they had before.
    await guardar("FC-OTRO", {
      numeroFactura: papel.numeroFactura,
      proveedor: "Otro",
      lineas: [linea("JABON", 10, 1_000)],
    });
    await reconciliar("FC-OTRO");
    expect(await costo(entretanto)).toMatchObject([{ costoContableSnapshot: deAntes }]);
    await eliminar("FC-OTRO");
    await comprar(buena, 700);
    // Number and provider match now, and the order takes over 700 plus 19 %, or 833, though it was
    // sold before this invoice came.
    expect(await costo(entretanto)).toMatchObject([{ costoContableSnapshot: 833 }]);
    await eliminar(buena);
  },
);

test("what was sold before any cost was known has that of the first true purchase, whatever was told between", async () => {
  await empresa.write("productos", "TE", { sku: "TE", nombre: "Té", precios: { General: 5_000 } });
  const comprar = async (id: string, precio: number) => {
    await guardar(id, { lineas: [linea("TE", 10, precio)], total: 11.9 * precio });
    await empresa.call(empresa.admin, "reconciliarAjustesCostoPedidoSeguro", { facturaCompraId: id });
  };
  const quitar = async (facturaCompraId: string) => {
    await eliminar(facturaCompraId);
    const borrada = { facturaCompraId, soloRevertir: true };
    await empresa.call(empresa.admin, "reconciliarAjustesCostoPedidoSeguro", borrada);
  };
  // The order is made while this purchase sets the cost, 4,000 plus 19 % or 4,760.
  await comprar("FC-AJENA", 4_000);
  const te = { sku: "TE", precio: 5_000, unidades: 1, subtotal: 5_000 };
  const { pedidoId } = await empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([te]));
  const costo = async () => (await empresa.read("pedidos", String(pedidoId))).items;
  expect(await costo()).toMatchObject([{ costoContableSnapshot: 4_760 }]);
  await comprar("FC-TE", 1_000);
  // Without FC-AJENA no cost was known at the time of the sale, so the order takes that of FC-TE,
  // 1,190, though it came later. When that goes too, the order is back at 0.
  await quitar("FC-AJENA");
  expect(await costo()).toMatchObject([{ costoContableSnapshot: 1_190 }]);
  await quitar("FC-TE");
  expect(await costo()).toMatchObject([{ costoContableSnapshot: 0 }]);
});

test("an order is made while a purchase tells many others their cost", async () => {
  await empresa.store.commit(async (tx) => tx.update("productos", "ACEITE", { costo: 0 }));
  const vender = () => empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([unaLinea("ACEITE", 1)]));
  // So many orders without a cost give the reconciliation enough work for a new order to come in
  // meanwhile.
  const vendidos = await Promise.all(Array.from({ length: 160 }, vender));
  await guardar("FC-6", { lineas: [linea("ACEITE", 1, 5_000)] });
  const terminado: string[] = [];
  await Promise.all([
    empresa
      .call(empresa.admin, "reconciliarAjustesCostoPedidoSeguro", { facturaCompraId: "FC-6" })
      .then(() => terminado.push("purchase")),
    vender().then(() => terminado.push("order")),
  ]);
  // The order was sent second and must finish first: it may not have to wait until the purchase
  // has gone through all the others.
  expect(terminado).toEqual(["order", "purchase"]);
  // Being overtaken must not cost the purchase any order: each of the 160 has its 5,950.
  for (const { pedidoId } of vendidos) {
    expect(await empresa.read("pedidos", String(pedidoId))).toMatchObject({
      items: [{ costoContableSnapshot: 5_950 }],
    });
  }
});

test("everybody may see the warehouses, and nothing else is asked for here", async () => {
  const { bodegas, updatedAtMs } = await empresa.call(empresa.nadie, "operarInventarioBodegas", {
    accion: "ESTADO",
  });
  expect(bodegas).toMatchObject([{ id: "norte" }, { id: "principal", activa: true }]);
  expect(updatedAtMs).toBeGreaterThan(0);
  // Even the admin gets no other action than the state from this function.
  await expect(
    empresa.call(empresa.admin, "operarInventarioBodegas", { accion: "TRASLADAR" }),
  ).rejects.toMatchObject({ code: "invalid-argument", message: "Operación de inventario no disponible." });
});
