/*
 * Sells and returns goods at a till, and reads back the order, the stock, the session, the client
 * and the programme accounts. The tests share one store, and beforeEach opens one till for all of
 * them; two tests add a till of their own. Stock, invoice numbers and sessions pass from one test
 * to the next, so their order matters, and a test that changes a price, a minimum or the clock
 * puts it back. Sales at the shared till go through `vender`, which pays exactly what the lines
 * add up to unless a case says otherwise.
 */
import { randomUUID } from "node:crypto";
import { afterAll, beforeEach, expect, test } from "vitest";
import { leerTabla } from "#domain/cargue/tabla";
import type { LineaPedido } from "#domain/pedidos/pedido";
import type { VentaEnviada } from "#domain/punto-venta/funciones";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { enEfectivo, openMostrador, unaVenta } from "../../testing/mostrador";
import { moveServerClock } from "../../testing/moveServerClock";

let cajaId: string;
const tienda = await forThisFile(openMostrador);
// A second till needs a cash account of its own to be configured with; the discount test takes
// this one.
await tienda.write("tesoreria_cuentas", "1199", {
  codigo: "1199",
  nombre: "Otra",
  tipo: "CAJA",
  activa: true,
});
// Looks at the whole store once the last test is done, so a broken relation that any test above
// leaves behind shows up here and not in that test.
afterAll(async () => expect(await relacionesRotas(tienda.store)).toEqual([]));

beforeEach(async () => {
  // Only the first test finds this empty. The later ones go on with the same till and its open
  // session, whose totals keep growing.
  if (cajaId) return;
  cajaId = await tienda.configurar({ configuracion: { ventas: { descuentoMaximo: 8 } } });
  await tienda.operar(tienda.cajera, { accion: "ABRIR", cajaId, base: 100_000, aceptarRelevo: false });
});

/**
 * `venta` is spread last, so a case can replace the payment or the price list and add a client or
 * an agreed time. Each call is a new sale unless the caller passes the `requestId` of an earlier
 * one.
 */
const vender = (
  items: LineaPedido[],
  venta: Partial<VentaEnviada> & { acordadaMs?: number } = {},
  requestId: string = randomUUID(),
) => {
  // Adds up the subtotals as given, even wrong ones. A line with a false subtotal of 10 is paid
  // with 10, so it is refused for its price and not for its payment.
  const total = items.reduce((suma, { subtotal }) => suma + subtotal, 0);
  return tienda.operar(tienda.cajera, {
    accion: "VENDER",
    requestId,
    cajaId,
    listaPrecioId: "lista-1",
    items,
    pago: enEfectivo(total),
    ...venta,
  });
};

const producto = (sku: string) => tienda.read("productos", sku);

test("a sale is an invoice that is paid and taken away, and its return undoes all of it", async () => {
  // Read before the sale, because the return at the end must bring the stock back to exactly this.
  const antes = await producto("ARROZ");
  // Two ARROZ at 2,000 and one ACEITE at 10,000 make 14,000: 4,000 in cash and 10,000 by card. The
  // client hands over 5,000, so 1,000 goes back as change.
  const vendida = await vender([unaVenta("ARROZ", 2), unaVenta("ACEITE", 1)], {
    clienteId: "C1",
    pago: enEfectivo(4_000, { tarjeta: 10_000, entregado: 5_000, referencia: " Voucher 12 " }),
  });
  expect(vendida.pedido).toMatchObject({
    id: vendida.pedidoId,
    facturaNum: vendida.numeroFactura,
    estado: "ENTREGADO",
    total: 14_000,
    clienteId: "C1",
    clienteNombre: "Tienda C1",
    vendedorId: "caro",
    formaDePagoNombre: "Mixto",
    inventarioFuera: { ARROZ: 2, ACEITE: 1 },
    items: [{ qty: 2, costoContableSnapshot: 1_000 }, {}],
    puntoVenta: { pago: { cambio: 1_000, referencia: "Voucher 12" }, cajaNombre: "Caja 1" },
  });
  // The answer itself carries the new stock of the products sold. The fixed 999 holds only while
  // no earlier test sells ACEITE.
  expect(vendida.productos?.map(({ id, data }) => [id, data.stock_disponible])).toEqual([
    ["ARROZ", Number(antes.stock_disponible) - 2],
    ["ACEITE", 999],
  ]);
  // The sale took number 1, which is true only of the first sale in the store: this test has to
  // stay the first.
  expect(vendida.numeraciones?.[0]?.siguienteNum).toBe(2);
  // Cash counts as 4,000, without the change that was handed back and without the 100,000 the till
  // was opened with.
  expect(vendida.cambios?.sesion).toMatchObject({
    efectivo: 4_000,
    tarjeta: 10_000,
    ventas: 1,
    totalVentas: 14_000,
  });
  expect(await tienda.read("clientes", "C1")).toMatchObject({ numeroFacturas: 1, last_order_total: 14_000 });

  const devolver = (motivo = "Producto abierto") =>
    tienda.operar(tienda.cajera, {
      accion: "DEVOLVER",
      cajaId,
      pedidoId: vendida.pedidoId,
      motivo,
      confirmarReembolso: true,
    });
  const devuelta = await devolver();
  expect(devuelta.pedido).toMatchObject({ estado: "ANULADO", inventarioFuera: {} });
  // The card's share is returned to the card. The session still counts one sale, since a return is
  // added up apart and doesn't take the sale away.
  expect(devuelta.cambios?.sesion).toMatchObject({
    devolucionesTarjeta: 10_000,
    totalDevoluciones: 14_000,
    ventas: 1,
  });
  expect(await producto("ARROZ")).toMatchObject({ stock_disponible: antes.stock_disponible });
  expect(await tienda.read("clientes", "C1")).toMatchObject({ numeroFacturas: 0 });
  // A second return would put the goods back into stock twice.
  await expect(devolver()).rejects.toThrow("Esta venta ya fue devuelta.");
});

test("an order of the counter changes at the counter only", async () => {
  const { pedidoId } = await vender([unaVenta("ARROZ", 1)]);
  // No order has version 0, yet the refusals below are about the till: that rule speaks before any
  // complaint about an outdated version.
  const opciones = { expectedUpdatedAtMs: 0 };
  const anular = { pedidoId, nuevoEstado: "ANULADO", extras: {}, opciones };
  // Changing the state, editing and deleting are the office's three ways to an order. Each is
  // closed even to the admin.
  for (const [nombre, solicitud] of [
    ["actualizarEstadoPedidoSeguro", anular],
    ["editarPedidoSeguro", { pedidoId, patch: { notas: "x" }, opciones }],
    ["eliminarPedidoSeguro", { pedidoId }],
  ] as const) {
    await expect(tienda.call(tienda.admin, nombre, solicitud)).rejects.toThrow("se devuelven desde la caja");
  }
});

test("goods that the office has taken back already don't come back at the till as well", async () => {
  const { pedidoId } = await vender([unaVenta("ARROZ", 2)], { clienteId: "C1" });
  // Only one of the two units comes back, with a negative price. That is enough to block the
  // return at the till, which would take back both.
  const vuelta = unaVenta("ARROZ", 1, { tag: "Devolución", precio: -2_000, subtotal: -2_000 });
  // Also when it has only written down so far what will come back.
  const anotada = unPedido([vuelta], { pedidoOrigenId: pedidoId, clienteId: "C1", estado: "PENDIENTE" });
  // `pedidoOrigenId` ties this order to the sale; the till finds the office's return by it.
  const { pedidoId: vueltaId } = await tienda.call(tienda.admin, "crearPedidoSeguro", anotada);
  const devolver = () =>
    tienda.operar(tienda.cajera, {
      accion: "DEVOLVER",
      cajaId,
      pedidoId,
      motivo: "Otra vez",
      confirmarReembolso: true,
    });
  await expect(devolver()).rejects.toThrow("ya tiene una devolución registrada en la oficina");
  // Once the office's return is void nothing of the sale has come back, and the till may return
  // all of it.
  await tienda.mover(vueltaId, "ANULADO");
  expect(await devolver()).toMatchObject({ pedido: { estado: "ANULADO" } });
});

test("whoever buys without a name is one client for the books, and collects nothing", async () => {
  // The programme enrols by itself and asks for no minimum purchase, so the sales below could earn
  // points. Without it the count of zero at the end would prove nothing.
  await tienda.write("fidelizacion_programas", "club", {
    id: "club",
    nombre: "Club",
    estado: "ACTIVO",
    fechaInicio: "2020-01-01",
    fechaFin: "2999-12-31",
    acumulacion: { momento: "CONFIRMACION", base: "IMPORTE", cada: 100, puntos: 1, caducidadDias: 0 },
    compraMinima: 0,
    skus: [],
    periodoNivel: "HISTORICO",
    niveles: [],
    recompensas: [],
    version: 1,
    inscripcion: "AUTOMATICA",
  });
  const { pedido } = await vender([unaVenta("JABON", 1)]);
  expect(pedido).toMatchObject({ clienteId: "MOSTRADOR", clienteNombre: "Consumidor final" });
  // The shared client gathers no figures of its own, unlike C1 in the first test.
  expect(await tienda.read("clientes", "MOSTRADOR")).not.toHaveProperty("numeroFacturas");
  const vuelta = unaVenta("JABON", 1, { tag: "Devolución", precio: -1_500, subtotal: -1_500 });
  const porLaOficina = (lineas: LineaPedido[]) =>
    tienda.call(
      tienda.admin,
      "crearPedidoSeguro",
      unPedido(lineas, { clienteId: "MOSTRADOR", pedidoOrigenId: pedido?.id, estado: "PENDIENTE" }),
    );
  // What it is worth would be left to the next who has no name.
  await expect(porLaOficina([vuelta])).rejects.toThrow("no deja saldo a favor. Devuélvelo en la caja");
  // The same return passes when something is bought along with it: 2,000 for ARROZ less 1,500 for
  // JABON leaves 500 to pay, and so no balance in favour.
  await porLaOficina([vuelta, unaVenta("ARROZ", 1)]);
  // An order from the office for the nameless client must earn nothing either, so it belongs
  // before the count.
  await tienda.call(
    tienda.admin,
    "crearPedidoSeguro",
    unPedido([unaVenta("ARROZ", 10)], { clienteId: "MOSTRADOR" }),
  );
  expect(await tienda.store.count("fidelizacion_cuentas")).toBe(0);
});

// Each case is wrong in one way and right in the rest, so that it meets the refusal it names. The
// discount of 5 has the matching subtotal, 2,000 less 5% being 1,900, and stays under the till's
// 8: it is refused because this cashier may not give it. The lines come from a function and are
// built only when their test runs.
test.each<[que: string, items: () => LineaPedido[], venta: Partial<VentaEnviada>, mensaje: string]>([
  [
    "a price of its own",
    () => [unaVenta("ARROZ", 1, { precio: 1_999, subtotal: 1_999 })],
    {},
    "El precio de ARROZ cambió.",
  ],
  ["a subtotal of its own", () => [unaVenta("ARROZ", 2, { subtotal: 10 })], {}, "La venta cambió de precio."],
  [
    "a discount that nobody allowed",
    () => [unaVenta("ARROZ", 1, { descuento_manual: 5, subtotal: 1_900 })],
    {},
    "El descuento de ARROZ supera el permitido.",
  ],
  [
    "a gift",
    () => [unaVenta("ARROZ", 1), unaVenta("JABON", 1, { esBonificacion: true, subtotal: 0 })],
    {},
    "cambió de precio",
  ],
  [
    "an unknown offer",
    () => [unaVenta("ARROZ", 1, { oferta_aplicada_id: "x", oferta_nombre: "Gran" })],
    {},
    "La oferta Gran ya no está",
  ],
  [
    "more than there is",
    () => [unaVenta("ACEITE", 100_000)],
    {},
    "No hay existencias suficientes para ACEITE",
  ],
  [
    "less than nothing",
    () => [unaVenta("ARROZ", -1)],
    { pago: enEfectivo(0) },
    "Revisa los productos de la venta.",
  ],
  [
    "one product twice",
    () => [unaVenta("ARROZ", 1), unaVenta("ARROZ", 1)],
    {},
    "Revisa los productos de la venta.",
  ],
  ["nothing", () => [], {}, "Revisa los productos de la venta."],
  [
    "a client who is gone",
    () => [unaVenta("ARROZ", 1)],
    { clienteId: "C9" },
    "Selecciona un cliente activo.",
  ],
  [
    "a list without prices",
    () => [unaVenta("ARROZ", 1)],
    { listaPrecioId: "otra" },
    "El precio de ARROZ cambió.",
  ],
  [
    "too little money",
    () => [unaVenta("ARROZ", 1)],
    { pago: enEfectivo(1_999) },
    "Revisa el pago y el cambio.",
  ],
  [
    "less cash than it says",
    () => [unaVenta("ARROZ", 1)],
    { pago: enEfectivo(2_000, { entregado: 1_000 }) },
    "Revisa el pago",
  ],
  [
    "a transfer that nobody has verified",
    () => [unaVenta("ARROZ", 1)],
    { pago: enEfectivo(0, { transferencia: 2_000, referencia: " x " }) },
    "escribe su referencia",
  ],
])("a till can't sell with %s", async (_que, items, venta, mensaje) => {
  // A string given to `toThrow` need only be part of the message, which is why some cases name
  // just a piece of it.
  await expect(vender(items(), venta)).rejects.toThrow(mensaje);
});

test("what the counter has decided of a product holds however its code was written then", async () => {
  // Writes the entry under "aceite" in small letters, while the product and the sale say ACEITE.
  // The minimum must be found all the same.
  const minimo = (unidades: number) =>
    tienda.write("pos_catalogo", "aceite", {
      sku: "aceite",
      minimo: unidades,
      activo: true,
      imagenUrl: "",
      revision: 1,
    });
  await minimo(6);
  await expect(vender([unaVenta("ACEITE", 2)])).rejects.toThrow(/El mínimo del POS para .* es 6/);
  // The store is shared: with a minimum of 6 left behind, the sale of 3 ACEITE in the last test
  // would be refused.
  await minimo(1);
});

test("a supervisor may give a discount, up to the lower of two limits", async () => {
  // The shared till already has its session with the cashier, so the supervisor gets a till and a
  // session of her own.
  const otra = await tienda.configurar({
    nombre: "Caja 2",
    cuentaEfectivo: "1199",
    configuracion: { ventas: { descuentoMaximo: 8 } },
  });
  await tienda.operar(tienda.supervisora, { accion: "ABRIR", cajaId: otra, base: 0, aceptarRelevo: false });
  const conDescuento = (descuento: number) => {
    // For 8 this is 4,500 × 0.92 = 4,140. The subtotal always fits the discount, so 8.5 can be
    // refused only for being over the limit.
    const subtotal = 1_500 * 3 * (1 - descuento / 100);
    return tienda.operar(tienda.supervisora, {
      accion: "VENDER",
      cajaId: otra,
      listaPrecioId: "lista-1",
      pago: enEfectivo(subtotal),
      items: [unaVenta("JABON", 3, { descuento_manual: descuento, descuento, subtotal })],
    });
  };
  await expect(conDescuento(8.5)).rejects.toThrow("supera el permitido");
  // The limit itself is still allowed.
  expect((await conDescuento(8)).pedido).toMatchObject({ total: 4_140 });
});

test("a sale whose answer was lost is sold once, and never refused for what has changed since", async () => {
  const requestId = randomUUID();
  const items = [unaVenta("JABON", 2)];
  const una = await vender(items, {}, requestId);
  const precios = { General: { precio_base: 9_999 } };
  const jabon = await tienda.store.get("productos", "JABON");
  // At the new price these same lines would be refused as a new sale, so the repeat below can
  // succeed only by being recognised.
  await tienda.write("productos", "JABON", { ...jabon, precios });
  // The request is known by its `requestId` and answered with the first order, before prices are
  // compared.
  expect(await vender(items, {}, requestId)).toMatchObject({ repetido: true, pedidoId: una.pedidoId });
  // Puts the old price back for whatever runs after.
  await tienda.write("productos", "JABON", { ...jabon });
  // The receipt isn't bound to whoever sold: another cashier may ask for it.
  await expect(
    tienda.operar(tienda.otraCajera, { accion: "COMPROBANTE", pedidoId: una.pedidoId }),
  ).resolves.toMatchObject({ pedido: { id: una.pedidoId } });
  // With `posVersion` 2 in the role, `pos:ver` alone doesn't open the receipt.
  const sinHistorial = await tienda.addPerson({ permissions: ["pos:ver"], rol: { posVersion: 2 } });
  await expect(
    tienda.operar(sinHistorial, { accion: "COMPROBANTE", pedidoId: una.pedidoId }),
  ).rejects.toThrow("No tienes permiso para esta operación del punto de venta.");
});

test("a sale that was long on its way costs what was agreed, and no page names a price of its own", async () => {
  const HORA_MS = 3_600_000;
  const inicio = Date.now();
  // One price change is a direct write by the admin and the other a loaded list. The server must
  // remember the earlier price in both cases.
  const costara = (precio_base: number) =>
    tienda.writeAs(tienda.admin, {
      type: "merge",
      collection: "productos",
      id: "ARROZ",
      data: { precios: { General: { precio_base } } },
    });
  // The hours count from the real clock and not from the last move: `aLas(3)` after `aLas(1)` is
  // three hours ahead, not four.
  const aLas = (horas: number) => moveServerClock(horas * HORA_MS);
  const sesionId = String((await tienda.read("pos_cajas", cajaId)).sesionActual);
  const llega = async (precio: number, horas?: number) => {
    // The sale before was dated by a clock that ran ahead: it doesn't say that somebody else was served since.
    const ultimaVentaMs = inicio + 24 * HORA_MS;
    // Written again before every arrival, since a sale in between may have set its own time.
    await tienda.store.commit(async (tx) => tx.update("pos_sesiones", sesionId, { ultimaVentaMs }));
    // Without `horas` the field is left out altogether, and the sale is measured by the price of
    // the moment it arrives.
    return vender([unaVenta("ARROZ", 1, { precio, subtotal: precio })], {
      ...(horas !== undefined && { acordadaMs: inicio + horas * HORA_MS }),
    });
  };
  try {
    aLas(1);
    await costara(2_500);
    aLas(3);
    await tienda.call(tienda.admin, "cargarListaSeguro", {
      requestId: randomUUID(),
      lista: "PRODUCTOS",
      tabla: leerTabla("Código;Precio General\nARROZ;3.000"),
    });
    // All the sales arrive at hour 5, when ARROZ costs 3,000. It cost 2,000 until hour 1 and 2,500
    // until hour 3.
    aLas(5);
    // Each agreed time gets the price that held then: 2 lies between the changes at 1 and 3, so
    // 2,500 is right.
    for (const [precio, horas] of [
      [2_000, 0.5],
      [2_500, 2],
      [3_000, 4],
      [3_000, undefined],
    ] as const) {
      expect((await llega(precio, horas)).pedido).toMatchObject({ total: precio });
    }
    // A price that was true at another time is no better than an invented one. An agreed time from
    // before the test, at -1, doesn't bring back the old price either.
    for (const [precio, horas] of [
      [1_999, 0.5],
      [2_000, 2],
      [2_500, 4],
      [2_000, undefined],
      [2_000, -1],
    ] as const) {
      await expect(llega(precio, horas)).rejects.toThrow("El precio de ARROZ cambió.");
    }
  } finally {
    // Clock and price belong to the whole file and are put back even when a sale above fails. The
    // clock goes first, so that the price is restored at the present time.
    moveServerClock(0);
    await costara(2_000);
  }
});

test("the goods come from the till's warehouse, and a product that it doesn't carry isn't sold there", async () => {
  await tienda.write("tesoreria_cuentas", "1198", {
    codigo: "1198",
    nombre: "Norte",
    tipo: "CAJA",
    activa: true,
  });
  const norte = await tienda.configurar({ nombre: "Norte", cuentaEfectivo: "1198", bodegaId: "norte" });
  await tienda.operar(tienda.otraCajera, { accion: "ABRIR", cajaId: norte, base: 0, aceptarRelevo: false });
  const enNorte = (unidades: number) =>
    tienda.operar(tienda.otraCajera, {
      accion: "VENDER",
      cajaId: norte,
      listaPrecioId: "lista-1",
      items: [unaVenta("ACEITE", unidades)],
      pago: enEfectivo(10_000 * unidades),
    });
  // The company has plenty of ACEITE, but none of it has ever been in this warehouse.
  await expect(enNorte(1)).rejects.toThrow("El producto ACEITE ya no está disponible en esta caja.");
  const lineas = [{ sku: "ACEITE", cantidad: 5, precioUnitario: 5_000 }];
  const factura = { total: 25_000, mercanciaRecibida: true, bodegaId: "norte", lineas };
  // Receiving the purchase is what makes the warehouse carry the product: 5 units at 5,000 are the
  // 25,000 of the invoice.
  await tienda.call(tienda.admin, "operarComprasInventario", {
    accion: "GUARDAR_COMPRA",
    requestId: randomUUID(),
    facturaId: "FC-1",
    factura,
  });
  // `stock_disponible` counts all warehouses together, so taking off the 5 just received leaves
  // what lies elsewhere.
  const principal = Number((await producto("ACEITE")).stock_disponible) - 5;
  await enNorte(3);
  expect(await producto("ACEITE")).toMatchObject({
    stock_bodegas: { norte: 2 },
    stock_disponible: principal + 2,
  });
  // Two are left in this warehouse. The stock of the others doesn't help, however large the total
  // is.
  await expect(enNorte(3)).rejects.toThrow("No hay existencias suficientes para ACEITE");
});
