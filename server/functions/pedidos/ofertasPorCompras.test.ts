/*
 * Checks that offers earned by earlier purchases come out the same on the seller's card and on the
 * server. conOferta builds an order as the card would, from the purchase history that the server
 * reports, and vender sends those lines to the server, which has to accept or refuse them by
 * itself. All tests share one company, so purchases pile up per client; most tests therefore use
 * client ids of their own, while C1 and C2 come back in several.
 */
import { expect, test } from "vitest";
import { CLIENTE_DE_MOSTRADOR } from "#domain/clientes/cliente";
import type { ComprasDeCliente } from "#domain/ofertas/comprasDeCliente";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { agregarOferta, type ContextoComposicion, totalDeLineas } from "#domain/pedidos/composicion";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { aMilisegundos, diaEnBogota, sumarDias } from "#domain/tiempo";
import { openDistribuidora, PRECIOS, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";

/** What the editor of offers promises for earlier purchases happens, on the card and on the server. */

const HOY = diaEnBogota(Date.now());
/**
 * The amounts fit the test prices, where one ARROZ costs 2,000: three units (6,000) pass the
 * minimum of 5,000 and two (4,000) don't. "pasaporte" and "tarjeta" differ mainly in frecuencia,
 * once against each time the goal is reached. The offers with fecha_inicio start today, which the
 * test with a purchase of three days ago relies on.
 */
const OFERTAS: (EstrategiaComercial & { id: string })[] = [
  {
    id: "pasaporte",
    nombre: "Pasaporte",
    activo: true,
    estrategia_id: "PASAPORTE",
    fecha_inicio: HOY,
    beneficio: {
      compras_requeridas: 2,
      monto_minimo_compra: 5_000,
      pasaporte: {
        compraInsuficiente: "CONSERVAR",
        frecuencia: "UNA_VEZ",
        productos: [{ sku: "JABON", cantidad: 2 }],
        bodegaId: "principal",
      },
    },
  },
  {
    id: "tarjeta",
    nombre: "Tarjeta de sellos",
    activo: true,
    estrategia_id: "PASAPORTE",
    fecha_inicio: HOY,
    beneficio: {
      compras_requeridas: 2,
      monto_minimo_compra: 5_000,
      pasaporte: {
        compraInsuficiente: "CONSERVAR",
        frecuencia: "CADA_META",
        productos: [{ sku: "JABON", cantidad: 1 }],
        bodegaId: "principal",
      },
    },
  },
  {
    id: "surtido",
    nombre: "Surtido",
    activo: true,
    estrategia_id: "PLAN_SEMILLA",
    fecha_inicio: HOY,
    beneficio: {
      tipo_display: "De mesa",
      micro_exhibidor: {
        alcance: "PRODUCTOS",
        productos: [{ sku: "ARROZ", cantidad: 10 }],
        periodo: "VIGENCIA",
        frecuencia: "CADA_META",
        sku: "JABON",
        cantidad: 1,
        bodegaId: "principal",
      },
    },
  },
  {
    id: "exhibidor",
    nombre: "Exhibidor",
    activo: true,
    estrategia_id: "PLAN_SEMILLA",
    fecha_inicio: HOY,
    beneficio: {
      tipo_display: "De mesa",
      micro_exhibidor: {
        alcance: "PRODUCTOS",
        productos: [{ sku: "ARROZ", cantidad: 2 }],
        periodo: "FACTURA",
        frecuencia: "UNA_VEZ",
        sku: "JABON",
        cantidad: 1,
        bodegaId: "principal",
      },
    },
  },
  {
    id: "fieles",
    nombre: "Buenos compradores",
    activo: true,
    estrategia_id: "REMATAZO",
    beneficio: { skus_remate: ["ARROZ"], descuento_agresivo: 10, motivo_remate: "Fidelidad" },
    regla_activacion: [{ criterio: "CLIENTE_TICKET_PROMEDIO", operador: ">=", valor: 9_000 }],
  },
];

const empresa = await forThisFile(openDistribuidora);
// The server gets the same offers that conOferta hands to the card, so a difference in outcome
// can't come from the data.
for (const oferta of OFERTAS) await empresa.write("ofertas", oferta.id, oferta);

/**
 * Makes a purchase that counts: the order is created, then delivered and paid in full. The amount
 * is read back from the saved order, so a price isn't repeated here.
 */
async function comprar(unidades: number, clienteId = "C1"): Promise<string> {
  const solicitud = unPedido([unaLinea("ARROZ", unidades)], { clienteId });
  const { pedidoId } = await empresa.call(empresa.admin, "crearPedidoSeguro", solicitud);
  const { total } = await empresa.read("pedidos", String(pedidoId));
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: total } });
  return String(pedidoId);
}

/**
 * Asks as the seller, because her card has to work with what she is allowed to see.
 */
async function comprasDe(clienteId: string): Promise<ComprasDeCliente> {
  const respuesta: unknown = await empresa.call(empresa.vendedora, "consultarComprasCliente", { clienteId });
  return respuesta as ComprasDeCliente;
}

/** The order with an offer, as the seller's card shows it with what the server answers of her client. */
async function conOferta(id: string, clienteId = "C1"): Promise<LineaPedido[] | null> {
  const { compras, ticketPromedio } = await comprasDe(clienteId);
  // Built from the same PRECIOS as the test company, so that the card and the server reach the
  // same totals.
  const catalogo = Object.entries(PRECIOS).map(([sku, precio_base]) => ({
    sku,
    nombre: sku,
    categoria: "Granos",
    precios: { General: { precio_base } },
  }));
  const contexto: ContextoComposicion = {
    catalogo,
    ofertas: OFERTAS,
    empaques: [],
    elegidas: [],
    cliente: { codigo: clienteId, ticket_promedio: ticketPromedio },
    historialComprasCliente: compras,
    fechaHora: Date.now(),
    listaPrecioNombre: "General",
    producto: (sku) => catalogo.find((uno) => uno.sku === sku),
  };
  // The base order is three ARROZ, 6,000 in all. The result is null when the offer can't be added,
  // which is how the tests see that it hasn't been earned or is used up.
  return agregarOferta([unaLinea("ARROZ", 3)], id, contexto);
}

/**
 * Sends the lines as they are, without asking the card again, so a test can offer the server a
 * prize that the card would no longer give.
 */
const vender = (items: readonly LineaPedido[], clienteId = "C1") =>
  empresa.call(empresa.vendedora, "crearPedidoSeguro", unPedido(items, { clienteId }));

test("a client gets what his purchases have earned him, once, and not before", async () => {
  // One purchase of 8,000: enough for the passport's minimum but only the first of two, and below
  // the average of 9,000 that "fieles" asks for.
  await comprar(4);
  expect(await conOferta("pasaporte")).toBeNull();
  expect(await conOferta("fieles")).toBeNull();
  // The second purchase, of 12,000, completes the passport.
  await comprar(6);

  const conPremio = await conOferta("pasaporte");
  expect(conPremio).toMatchObject([{ sku: "ARROZ" }, { sku: "JABON", unidades: 2, subtotal: 0 }]);
  const { pedidoId } = await vender(conPremio ?? []);
  // The prize counts as given once an order carries it, though that order hasn't been delivered
  // yet.
  expect(await conOferta("pasaporte")).toBeNull();
  // The same lines sent once more, past the card, are refused by the server too.
  await expect(vender(conPremio ?? [])).rejects.toMatchObject({ code: "failed-precondition" });

  // The order that brought it keeps it.
  const { items, updatedAt } = await empresa.read("pedidos", String(pedidoId));
  // The stored lines go back with the prize among them and one ACEITE more. The edit must not take
  // the prize for a second one.
  await empresa.call(empresa.vendedora, "editarPedidoSeguro", {
    pedidoId,
    patch: { items: [...(items as LineaPedido[]), unaLinea("ACEITE", 1)] },
    opciones: { expectedUpdatedAtMs: aMilisegundos(updatedAt), cambioRelacionadoVersion: 2 },
  });
  // 6,000 for the ARROZ plus 10,000 for the ACEITE; the prize adds nothing.
  expect(await empresa.read("pedidos", String(pedidoId))).toMatchObject({ total: 16_000 });
});

test("what a client spends on average is what he has spent", async () => {
  // A purchase of 60,000 lifts the average far above 9,000, whatever C1 bought before.
  await comprar(30);
  const rebajado = await conOferta("fieles");
  // Three ARROZ at 2,000 make 6,000, and 10 percent off leaves 5,400.
  expect(totalDeLineas(rebajado ?? [])).toBe(5_400);
  await expect(vender(rebajado ?? [])).resolves.toMatchObject({ repetido: false });
});

test("what a client gets once he doesn't get twice, whatever becomes of the order that brings it", async () => {
  await comprar(5, "C2");
  await comprar(5, "C2");
  const conPremio = (await conOferta("pasaporte", "C2")) ?? [];
  const { pedidoId: primero } = await vender(conPremio, "C2");
  // The shop was closed: it goes out again, with the prize.
  await empresa.mover(primero, "NO ENTREGADO");
  // An order that wasn't delivered still holds its prize, so the card offers no other.
  expect(await conOferta("pasaporte", "C2")).toBeNull();
  await empresa.mover(primero, "ANULADO");
  // Voiding the first order set the prize free, and the second one takes it.
  const { pedidoId: segundo, numeroFactura } = await vender(conPremio, "C2");
  // Bringing the void order back would give the prize twice, so the change of state is refused and
  // the message names the order that holds it now.
  await expect(empresa.mover(primero, "FACTURADO")).rejects.toThrow(
    `El cliente ya recibe con el pedido ${numeroFactura} lo que "Pasaporte" da una sola vez.`,
  );
  // The same the other way round: with the second order void the first may return, and then the
  // second can't.
  await empresa.mover(segundo, "ANULADO");
  await empresa.mover(primero, "FACTURADO");
  await expect(empresa.mover(segundo, "EN RUTA")).rejects.toThrow("da una sola vez");
  // Nor does he get it with another client's order.
  await comprar(5, "C3");
  await comprar(5, "C3");
  // C3 has earned the prize with two purchases of his own, so creating this order is allowed. What
  // is refused below is handing it to C2, whose first order has the prize again.
  const { pedidoId: ajeno, updatedAtMs } = await vender(conPremio, "C3");
  const opciones = { expectedUpdatedAtMs: updatedAtMs };
  // The patch names only the client and sends no lines, so the refusal can't depend on lines being
  // sent again.
  const pasar = { pedidoId: ajeno, patch: { clienteId: "C2" }, opciones };
  await expect(empresa.call(empresa.admin, "editarPedidoSeguro", pasar)).rejects.toThrow("da una sola vez");
});

test.each(["tarjeta", "surtido"])(
  "what a client's purchases earn again and again is given as often as they do (%s)",
  async (oferta) => {
    // Each offer gets a fresh client, or the purchases of the first run would count in the second.
    const clienteId = `C-${oferta}`;
    await empresa.write("clientes", clienteId, {
      codigo: clienteId,
      nombre: "Tienda",
      lista_precios: "lista-1",
    });
    // Two purchases of five ARROZ reach both goals once: two purchases of at least 5,000 for
    // "tarjeta", and ten units for "surtido".
    await comprar(5, clienteId);
    await comprar(5, clienteId);
    const conPremio = (await conOferta(oferta, clienteId)) ?? [];
    const { pedidoId: primero } = await vender(conPremio, clienteId);
    await empresa.mover(primero, "ANULADO");
    const { pedidoId: segundo } = await vender(conPremio, clienteId);
    // One prize has been earned and the second order holds it, so the first can't come back with
    // another.
    await expect(empresa.mover(primero, "FACTURADO")).rejects.toThrow("ya recibe con otros pedidos");
    // Four purchases have earned two.
    await comprar(5, clienteId);
    await comprar(5, clienteId);
    // With four purchases and twenty units two prizes are earned, which leaves room for both
    // orders.
    await empresa.mover(primero, "FACTURADO");
    // Both prizes are now taken; voiding one order below gives one back.
    expect(await conOferta(oferta, clienteId)).toBeNull();
    await empresa.mover(segundo, "ANULADO");
    expect(await conOferta(oferta, clienteId)).toMatchObject([
      { sku: "ARROZ" },
      { sku: "JABON", unidades: 1 },
    ]);
  },
);

test("a purchase that was given back earns nothing, and doesn't lower the average either", async () => {
  await empresa.write("clientes", "C4", { codigo: "C4", nombre: "Tienda C4", lista_precios: "lista-1" });
  await comprar(4, "C4");
  const pedidoOrigenId = await comprar(8, "C4");
  // 8,000 and 16,000 average 12,000.
  expect(await comprasDe("C4")).toMatchObject({ ticketPromedio: 12_000 });
  const vuelve = unaLinea("ARROZ", 8, { clase: "devolucion", precio: -2_000, subtotal: -16_000 });
  const devuelto = unPedido([vuelve], { clienteId: "C4", pedidoOrigenId });
  const { pedidoId } = await empresa.call(empresa.admin, "crearPedidoSeguro", devuelto);
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: {} });
  // With the larger purchase returned one is left, and the passport needs two.
  expect(await conOferta("pasaporte", "C4")).toBeNull();
  // The returned purchase drops out altogether. Counted as a purchase of zero it would have pulled
  // the average down to 4,000.
  expect(await comprasDe("C4")).toMatchObject({ ticketPromedio: 8_000 });
});

test("a purchase that was given back with new goods is none, and the new one is worth what it sells", async () => {
  await empresa.write("clientes", "C5", { codigo: "C5", nombre: "Tienda C5", lista_precios: "lista-1" });
  const pedidoOrigenId = await comprar(8, "C5");
  const vuelve = unaLinea("ARROZ", 8, { clase: "devolucion", precio: -2_000, subtotal: -16_000 });
  const cambiado = unPedido([unaLinea("ACEITE", 3), vuelve], { clienteId: "C5", pedidoOrigenId });
  const { pedidoId } = await empresa.call(empresa.vendedora, "crearPedidoSeguro", cambiado);
  // Three ACEITE at 10,000 less the 16,000 that comes back leave 14,000 to pay.
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 14_000 } });
  // The average is the 30,000 of goods sold, not the 14,000 paid, and the returned purchase
  // doesn't count beside it.
  expect(await comprasDe("C5")).toMatchObject({ ticketPromedio: 30_000 });
  // The exchange leaves one purchase that counts; the next one of 8,000 makes the second.
  expect(await conOferta("pasaporte", "C5")).toBeNull();
  await comprar(4, "C5");
  expect(await conOferta("pasaporte", "C5")).toMatchObject([{ sku: "ARROZ" }, { sku: "JABON" }]);
});

test("nor does a purchase count as that of an earlier day because something was exchanged with it", async () => {
  await empresa.write("clientes", "C6", { codigo: "C6", nombre: "Tienda C6", lista_precios: "lista-1" });
  // Three days ago is before the offers start, so a purchase with this date can't earn "surtido".
  const deAntes = { clienteId: "C6", fecha: sumarDias(HOY, -3) };
  const viejo = unPedido([unaLinea("JABON", 2)], deAntes);
  const { pedidoId: pedidoOrigenId } = await empresa.call(empresa.admin, "crearPedidoSeguro", viejo);
  await empresa.mover(pedidoOrigenId, "ENTREGADO", { recaudo: { montoEfectivo: 3_000 } });
  const cambioRecibido = { sku: "JABON", unidades: 1 };
  // One JABON for another at price 0: the line ties the new order to the old one without changing
  // its total of 20,000.
  const cambio = unaLinea("JABON", 1, { clase: "cambio", precio: 0, subtotal: 0, cambioRecibido });
  const conCambio = unPedido([unaLinea("ARROZ", 10), cambio], { clienteId: "C6", pedidoOrigenId });
  const { pedidoId } = await empresa.call(empresa.vendedora, "crearPedidoSeguro", conCambio);
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 20_000 } });
  // The ten ARROZ bought today reach the goal. Dated by the order that the exchange came from,
  // they would fall before the offer began and earn nothing.
  expect(await conOferta("surtido", "C6")).toMatchObject([{ sku: "ARROZ" }, { sku: "JABON", unidades: 1 }]);
});

test("nobody without a name earns what others without a name have bought", async () => {
  const codigo = CLIENTE_DE_MOSTRADOR;
  await empresa.write("clientes", codigo, { codigo, nombre: "Consumidor final", lista_precios: "lista-1" });
  // Two purchases of 20,000 would complete the passport for a client with a name.
  await comprar(10, codigo);
  await comprar(10, codigo);
  expect(await conOferta("pasaporte", codigo)).toBeNull();
  expect(await comprasDe(codigo)).toMatchObject({ compras: [], numeroFacturas: 0, ultimaCompra: null });
  expect(await empresa.read("clientes", codigo)).not.toHaveProperty("last_order_total");
  // Nor what each client gets once: it would be given to everybody, and to the same one again.
  const conExhibidor = await conOferta("exhibidor", "C2");
  expect(conExhibidor).toMatchObject([{ sku: "ARROZ" }, { sku: "JABON" }]);
  expect(await conOferta("exhibidor", codigo)).toBeNull();
  // The server refuses it as well when the lines are sent directly.
  await expect(vender(conExhibidor ?? [], codigo)).rejects.toThrow("Exhibidor");
  const pedidoId = String((await vender(conExhibidor ?? [], "C2")).pedidoId);
  const { updatedAt } = await empresa.read("pedidos", pedidoId);
  const opciones = { expectedUpdatedAtMs: aMilisegundos(updatedAt) };
  // Nor can the prize reach the walk-in client by a detour, with an order made for C2 and then
  // moved to him.
  await expect(
    empresa.call(empresa.admin, "editarPedidoSeguro", { pedidoId, patch: { clienteId: codigo }, opciones }),
  ).rejects.toThrow("este pedido necesita el nombre del suyo");
});
