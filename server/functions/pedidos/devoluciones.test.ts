/*
 * Runs returns, exchanges and loyalty rewards through the server functions against one test
 * company, from making the order to delivering, cancelling or correcting it. Most tests sell and
 * deliver an order, then send goods back against it and compare the client's balance, the invoice
 * and the stored order. The company is opened once and shared, so balances, rewards and client
 * settings carry over from test to test. For that reason some tests measure a balance before they
 * start, and some undo what they did at the end.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, onTestFinished, test } from "vitest";
import { CLIENTE_DE_MOSTRADOR } from "#domain/clientes/cliente";
import { calcularTotalACobrar } from "#domain/entregas/recaudo";
import { lineasDeEntrega } from "#domain/entregas/registroEntrega";
import type { RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import { porCobrarCorregido } from "#domain/pedidos/correccion";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { aMilisegundos } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { unAbono, unAnticipo } from "../../testing/cartera";
import { conTodo } from "../../testing/conTodo";
import { openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { jornadaDe, unaEntrega } from "../../testing/jornadaDePrueba";
import type { Person } from "../../testing/testCompany";

/** What comes back, and what becomes of its worth. */

const empresa = await conTodo(await forThisFile(openDistribuidora));
// Runs after every test, so each one must also leave the stored records consistent with one
// another; a broken relation fails the test that caused it.
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

const llamar = (nombre: string, solicitud: object, quien: Person = empresa.admin) =>
  empresa.call(quien, nombre, solicitud);
const factura = (id: string) => empresa.read("cartera_facturas", id);
/**
 * A client who never had a balance has no such field, which counts as 0.
 */
const saldoDe = async (id: string) => Number((await empresa.read("clientes", id)).saldoFavorDisponible ?? 0);

/**
 * Leaving out `quien` passes undefined on to `llamar`, whose default then makes the admin the
 * caller. Tests about a seller's limits must therefore name `empresa.vendedora`.
 */
async function facturar(
  items: readonly LineaPedido[],
  campos: { [campo: string]: unknown } = {},
  quien?: Person,
): Promise<string> {
  return String((await llamar("crearPedidoSeguro", unPedido(items, campos), quien)).pedidoId);
}

const mover = (id: string, nuevoEstado: string, recaudo?: object) =>
  empresa.mover(id, nuevoEstado, { recaudo });

/** The client gets all of it, and pays what isn't on credit. */
async function entregar(id: string): Promise<string> {
  // The order is read back from the store because the amount depends on what the server saved, not
  // on what the test sent. Ten rice at 2,000 collect 20,000 in cash, but 0 when the order is on
  // credit.
  const pedido = await empresa.pedido(id);
  const debido = pedido.creditoUsar ? 0 : calcularTotalACobrar(pedido, lineasDeEntrega(pedido));
  await mover(id, "ENTREGADO", { montoEfectivo: debido });
  return id;
}

/**
 * Units stay positive and the price carries the sign: `vuelve(2)` has a price of -2,000 and a
 * subtotal of -4,000. `campos` is spread last and nothing is worked out again, so whoever
 * overrides `precio` must give the matching `subtotal` too.
 */
const vuelve = (unidades: number, campos: Partial<LineaPedido> = {}) =>
  unaLinea("ARROZ", unidades, {
    precio: -2_000,
    clase: "devolucion",
    subtotal: -2_000 * unidades,
    ...campos,
  });

test("what is sold without a name leaves nothing for the next who has none", async () => {
  const clienteId = CLIENTE_DE_MOSTRADOR;
  const pedidoOrigenId = await entregar(await facturar([unaLinea("ARROZ", 3)], { clienteId }));
  const devolver = (...items: LineaPedido[]) => facturar(items, { clienteId, pedidoOrigenId });
  // Two rice alone come to -4,000, which would have to stay as a balance for a client nobody can
  // identify.
  await expect(devolver(vuelve(2))).rejects.toThrow("no deja saldo a favor. Corrige o anula ese pedido");
  // With three soaps at 1,500 the order comes to 4,500 - 4,000 = 500 to pay, so nothing is left
  // over and the same return is accepted.
  await devolver(vuelve(2), unaLinea("JABON", 3));
  const sinNombre = {
    code: "failed-precondition",
    message: expect.stringContaining("sin conocer su nombre"),
  };
  // An advance and a credit line are refused for the same reason: both would tie money to a client
  // without a name.
  const anticipo = unAnticipo(clienteId, 5_000);
  await expect(llamar("registrarSaldoFavorCliente", anticipo)).rejects.toMatchObject(sinNombre);
  const credito = { clienteId, habilitado: true, cupo: 50_000, dias: 30, version: 0 };
  await expect(llamar("configurarCreditoCliente", credito)).rejects.toMatchObject(sinNombre);
});

test("nor does an exchange of which its nameless client keeps nothing, whether it names an invoice or not", async () => {
  const clienteId = CLIENTE_DE_MOSTRADOR;
  const pedidoOrigenId = await entregar(await facturar([unaLinea("ARROZ", 3)], { clienteId }));
  // Worth 500 to pay as agreed, so both orders can be made. The trouble comes only at the door, if
  // the soap stays behind.
  const cambio = [vuelve(2), unaLinea("JABON", 3)];
  const cambios = [
    await facturar(cambio, { clienteId, pedidoOrigenId }),
    await facturar(cambio, { clienteId }),
  ];
  const jornada = jornadaDe(() => empresa);
  const manifiestoId = String((await jornada.despachar(cambios)).manifiestoId);
  // Writes the state straight to the store, so that the route can be put under way and back again
  // without going through a server function.
  const ponerRuta = (estado: string) =>
    empresa.store.commit(async (tx) => tx.update("manifiestos_entrega", manifiestoId, { estado }));
  await ponerRuta("EN_CURSO");
  for (const id of cambios) {
    // The client keeps no soap but still hands over the rice, which turns the 500 to pay into
    // -4,000. The delivery has to be refused at this point, since the check made when ordering saw
    // a positive total.
    const items = lineasDeEntrega(await empresa.pedido(id)).map((linea) =>
      linea.sku === "JABON" ? { ...linea, cantidadEntregada: 0, causaNovedad: "CLIENTE_SIN_DINERO" } : linea,
    );
    const entrega = { ...unaEntrega(id, 3), clienteId, items };
    await expect(jornada.entregar(entrega)).rejects.toThrow("no deja saldo a favor");
  }
  expect(await saldoDe(clienteId)).toBe(0);
  // Both deliveries were refused, so the route is set back rather than left under way in the
  // company that the next tests share.
  await ponerRuta("ASIGNADO");
});

test("what comes back lowers the debt for its invoice, as far as there is one; the rest is the client's", async () => {
  // Other tests may have left something on this client, so the balance is compared with this
  // starting point and not with 0.
  const antes = await saldoDe("CREDITO");
  const venta = { clienteId: "CREDITO", creditoUsar: true };
  const pedidoOrigenId = await entregar(await facturar([unaLinea("ARROZ", 10)], venta));
  const devolver = async (unidades: number) =>
    entregar(await facturar([vuelve(unidades)], { clienteId: "CREDITO", pedidoOrigenId }, empresa.vendedora));
  // The debt starts at 10 × 2,000 = 20,000; five units back take off 10,000. All of it fits within
  // the debt, so nothing becomes balance.
  await devolver(5);
  expect(await factura(pedidoOrigenId)).toMatchObject({ estado: "ABIERTA", importe: 10_000 });
  expect(await empresa.pedido(pedidoOrigenId)).toMatchObject({ creditoSaldoPendiente: 10_000 });

  // The payment leaves 3,000 of the 10,000 owed.
  await llamar("registrarAbonoCliente", { ...unAbono(7_000), pedidoId: pedidoOrigenId });
  // Money that a seller has reported is set aside: it may have been paid already.
  const reporte = { ...unAbono(1_000), pedidoId: pedidoOrigenId, clienteId: "CREDITO" };
  await llamar("reportarCobroCliente", reporte);
  // Three units are worth 6,000. Of the 3,000 still owed, 1,000 is set aside for the reported
  // payment, so 2,000 lowers the debt and the other 4,000 becomes balance. The invoice falls to
  // 8,000 with 1,000 pending.
  const devolucion = await devolver(3);
  expect(await empresa.pedido(devolucion)).toMatchObject({ sobranteAbonado: { deuda: 2_000, saldo: 4_000 } });
  expect(await factura(pedidoOrigenId)).toMatchObject({ importe: 8_000, saldoPendiente: 1_000 });
  expect(await saldoDe("CREDITO")).toBe(antes + 4_000);

  // Cancelling the return undoes both halves: the 2,000 goes back on the debt, making 3,000
  // pending again, and the 4,000 leaves the balance.
  await mover(devolucion, "ANULADO");
  expect(await empresa.pedido(devolucion)).not.toHaveProperty("sobranteAbonado.saldo");
  expect(await factura(pedidoOrigenId)).toMatchObject({ importe: 10_000, saldoPendiente: 3_000 });
  expect(await saldoDe("CREDITO")).toBe(antes);
});

test("what a return has left to a client changes through that return only, and not once he has spent it", async () => {
  const pedidoOrigenId = await entregar(await facturar([unaLinea("ARROZ", 3)], { clienteId: "C2" }));
  const devolucion = await entregar(await facturar([vuelve(2)], { clienteId: "C2", pedidoOrigenId }));
  expect(await saldoDe("C2")).toBe(4_000);
  const { movimientos } = await llamar("consultarSaldoFavorCliente", { clienteId: "C2", cursor: "" });
  const [movimiento] = movimientos as { id: string; version: number; motivoTipo: string }[];
  expect(movimiento).toMatchObject({ motivoTipo: "COMPENSACION" });
  // Tries to cancel the balance movement directly. It is refused because the movement belongs to a
  // return, and taking it away alone would leave that return without its worth.
  const corregir = {
    clienteId: "C2",
    accion: "ANULAR",
    movimientoId: movimiento?.id,
    version: 0,
    anticipo: 4_000,
    motivo: "",
    motivoTipo: "",
    explicacion: "",
    documentoOrigen: "",
    requestId: randomUUID(),
  };
  await expect(llamar("corregirSaldoFavorCliente", corregir)).rejects.toThrow(
    /lo dejó la devolución de la factura FV\d+/,
  );
  // Two rice cost 4,000, exactly the balance, so this order uses up all that the return had left.
  const conSaldo = { clienteId: "C2", saldoFavorUsar: true, saldoFavorMaximo: 4_000 };
  const gasta = await facturar([unaLinea("ARROZ", 2)], conSaldo);
  await expect(mover(devolucion, "ANULADO")).rejects.toThrow("El cliente ya usó el saldo a favor");
  // The order matters: cancelling the purchase gives the 4,000 back first, and only then can the
  // return be undone and take it away.
  await mover(gasta, "ANULADO");
  await mover(devolucion, "FACTURADO");
  expect(await saldoDe("C2")).toBe(0);
});

test("goods that have come by another return don't come again by the visit of the first", async () => {
  const pedidoOrigenId = await entregar(await facturar([unaLinea("ARROZ", 3)], { clienteId: "C3" }));
  const devolver = async () => entregar(await facturar([vuelve(3)], { clienteId: "C3", pedidoOrigenId }));
  const primera = await devolver();
  // Kept before the return is cancelled, so that its own visit can be named again further down.
  const registroEntregaId = (await empresa.pedido(primera)).registroEntrega?.id;
  await mover(primera, "ANULADO");
  // Cancelling the first return freed the three units on the invoice; this one takes them all, so
  // the first has nothing left to bring back.
  const segunda = await devolver();
  await expect(empresa.mover(primera, "ENTREGADO", { registroEntregaId })).rejects.toThrow(
    "Lo que devuelve este pedido ya no está en la factura de la que viene.",
  );
  // Leaves C3 without the 6,000 of this return. A later test expects that client's balance to be
  // exactly 7.
  await mover(segunda, "ANULADO");
});

test("who may set prices brings nothing into stock out of nothing", async () => {
  // May set prices and discounts but has no permission to adjust stock, which is the one that
  // bringing in goods without an invoice asks for.
  const jefe = await empresa.addPerson({
    userId: "jefa",
    roleId: "asistente",
    permissions: ["pedidos:crear", "pedidos:editar", "pedidos:editar_precios", "pedidos:editar_descuentos"],
  });
  const sinFactura = /sin ella solo la devuelve al inventario quien puede ajustar existencias/;
  // An exchange can bring in stock as well: one rice goes out and a million of oil would come in,
  // at a subtotal of 0 that shows nothing odd in the money.
  const cambio = unaLinea("ARROZ", 1, {
    clase: "cambio",
    subtotal: 0,
    cambioRecibido: { sku: "ACEITE", unidades: 1_000_000 },
  });
  for (const linea of [vuelve(1_000), cambio]) {
    await expect(facturar([linea], {}, jefe)).rejects.toThrow(sinFactura);
  }
  // Negative units may only take back what the same order sells: 2 - 3 is below zero and is
  // refused, while 3 - 1 further down leaves 2 and passes.
  const quitar = [unaLinea("ARROZ", 2), unaLinea("ARROZ", -3)];
  await expect(facturar(quitar, {}, jefe)).rejects.toThrow('quita más unidades de "ARROZ" de las que vende');
  await facturar([unaLinea("ARROZ", 3), unaLinea("ARROZ", -1)], {}, jefe);
  // What is thrown away adds nothing to the stock, and what stands on an order may stay.
  await facturar([vuelve(1, { reintegrarInventario: false })], {}, jefe);
  // Made by the admin, who may bring in these five without an invoice. The edits below are then
  // made by `jefe`, who may not.
  const pedidoId = await facturar([vuelve(5), unaLinea("ARROZ", 5)]);
  const editar = async (items: LineaPedido[]) =>
    llamar(
      "editarPedidoSeguro",
      {
        pedidoId,
        patch: { items },
        opciones: { expectedUpdatedAtMs: aMilisegundos((await empresa.pedido(pedidoId)).updatedAt) },
      },
      jefe,
    );
  // Selling one more leaves the five returned units as they were, so it passes. Raising the return
  // to six would bring in one more unit without an invoice, and that is refused.
  await editar([vuelve(5), unaLinea("ARROZ", 6)]);
  await expect(editar([vuelve(6), unaLinea("ARROZ", 6)])).rejects.toThrow(sinFactura);
});

test("nothing that a page makes up comes back, and the refusal says why", async () => {
  const propias = { clienteId: "C3" };
  // Given free with the order, so its two units can be returned but are worth 0.
  const regalado = unaLinea("JABON", 2, { empaque: "Obsequio", precio: 0, subtotal: 0 });
  const entregada = await entregar(await facturar([unaLinea("ARROZ", 3), regalado], propias));
  const enCamino = await facturar([unaLinea("ARROZ", 3)], propias);
  await mover(enCamino, "EN RUTA");
  const devolver = (linea: LineaPedido, pedidoOrigenId = entregada) =>
    facturar([linea], { ...propias, pedidoOrigenId }, empresa.vendedora);
  const jabon = { clase: "devolucion", precio: -1_500, subtotal: -3_000 } as const;

  // Each case is a function so that its request is sent only when its turn comes in the loop. All
  // are refused, so the delivered order keeps its three rice for every case, and the limits in the
  // messages stay the same. The `\s` after the currency sign also matches a non-breaking space.
  const rechazadas: [string, () => Promise<unknown>, string | RegExp][] = [
    ["goods on the way", () => devolver(vuelve(1), enCamino), "Esa factura todavía no se ha entregado"],
    ["goods never sold", () => devolver(unaLinea("ACEITE", 1, { clase: "devolucion" })), "como máximo 0"],
    ["more than was sold", () => devolver(vuelve(4)), 'De "ARROZ" se puede devolver como máximo 3'],
    [
      "more than was paid",
      () => devolver(vuelve(1, { precio: -9_000, subtotal: -9_000 })),
      /Por 1 de "ARROZ" se pagaron \$\s2.000: no se puede devolver más/,
    ],
    [
      "money for what was free",
      () => devolver(unaLinea("JABON", 2, jabon)),
      /Por 2 de "JABON" se pagaron \$\s0: no se puede devolver más/,
    ],
    [
      "more than the whole order, by somebody who sets prices",
      () =>
        facturar([vuelve(1, { precio: -9_000, subtotal: -9_000 })], {
          ...propias,
          pedidoOrigenId: entregada,
        }),
      "La devolución vale más que lo que queda de esa factura.",
    ],
    [
      "stock out of nothing",
      () => facturar([vuelve(1_000)], propias, empresa.vendedora),
      "Elige la factura de la que viene la devolución.",
    ],
  ];
  for (const [caso, pedir, motivo] of rechazadas) await expect(pedir(), caso).rejects.toThrow(motivo);

  // Only an edit can try this: the id of an order is made while it is being created, so a new
  // order can't name itself as its origin.
  const pedidoId = await facturar([unaLinea("ARROZ", 3)], propias, empresa.vendedora);
  const patch = { items: [unaLinea("ARROZ", 3), vuelve(3)], pedidoOrigenId: pedidoId };
  const opciones = { expectedUpdatedAtMs: aMilisegundos((await empresa.pedido(pedidoId)).updatedAt) };
  await expect(
    llamar("editarPedidoSeguro", { pedidoId, patch, opciones }, empresa.vendedora),
  ).rejects.toThrow("Un pedido no devuelve su propia mercancía");
});

test("a reward that took nothing off at the door can be used again, and what was collected stays", async () => {
  const premio: RecompensaFidelizacion = {
    id: "r",
    nombre: "Jabón",
    tipo: "PRODUCTO",
    sku: "JABON",
    cantidad: 2,
    puntos: 1,
    valor: 3_000,
    tope: 3_000,
    vigenciaDias: 30,
  };
  await empresa.store.commit(async (tx) =>
    tx.update("fidelizacion_programas", "p1", { recompensas: [premio] }),
  );
  await facturar([unaLinea("ARROZ", 20)], { clienteId: "C3" });
  const { codigo } = await llamar("canjearRecompensaFidelizacion", {
    clienteId: "C3",
    programaId: "p1",
    recompensaId: "r",
    requestId: randomUUID(),
  });
  // Of each line three tenths are 3.015: rounded one by one they are a cent more than rounded together.
  const impar = { precio: 1.005, subtotal: 10.05 };
  // Rice and oil come to 10.05 each, and the coupon pays the 3,000 of the two soaps. That leaves
  // 20.10, of which 5 is paid from the balance.
  const lineas = [unaLinea("ARROZ", 10, impar), unaLinea("ACEITE", 10, impar), unaLinea("JABON", 2)];
  await llamar("registrarSaldoFavorCliente", unAnticipo("C3", 12));
  const pago = { fidelizacionCupon: codigo, saldoFavorUsar: true, saldoFavorMaximo: 5 };
  const pedidoId = await facturar(lineas, { clienteId: "C3", ...pago });
  const jornada = jornadaDe(() => empresa);
  const { manifiestoId } = await jornada.despachar([pedidoId]);
  await empresa.writeAs(empresa.entregador, {
    type: "update",
    collection: "manifiestos_entrega",
    id: String(manifiestoId),
    data: { estado: "EN_CURSO" },
  });
  // Three of each of the first two lines are kept and none of the soap, the product that the
  // reward pays for. The choice goes by position, in the order of `lineas`.
  const items = lineasDeEntrega(await empresa.pedido(pedidoId)).map((linea, i) => ({
    ...linea,
    cantidadEntregada: i < 2 ? 3 : 0,
    causaNovedad: "CLIENTE_SIN_DINERO",
  }));
  // Each line is rounded by itself: 3.015 becomes 3.02, twice that is 6.04, and less the 5 of
  // balance it is 1.04. Rounding the sum would give 6.03 and collect 1.03.
  await jornada.entregar({ ...unaEntrega(pedidoId, 3, { efectivo: 1.04 }), clienteId: "C3", items });
  expect(await empresa.read("fidelizacion_cupones", String(codigo))).toMatchObject({ estado: "DISPONIBLE" });
  const entregado = await empresa.pedido(pedidoId);
  expect(entregado).toMatchObject({ fidelizacionCupon: "", descuentoFidelizacion: 0 });
  expect(calcularTotalACobrar(entregado, items)).toBe(1.04);
  // The next visit finds the order as its client had agreed it.
  await mover(pedidoId, "EN RUTA");
  // The coupon and the agreed quantities are back, so the total is 20.10 again with 5 from the
  // balance. The client therefore holds 12 - 5 = 7.
  const deNuevo = { fidelizacionCupon: codigo, totalAntesSaldo: 20.1, saldoFavorAplicado: 5 };
  expect(await empresa.pedido(pedidoId)).toMatchObject(deNuevo);
  expect(await empresa.read("clientes", "C3")).toMatchObject({ saldoFavorDisponible: 7 });
});

type Premio = Pick<RecompensaFidelizacion, "tipo" | "valor" | "alcance">;

// The order is 10 × 2,000 + 4 × 1,500 = 26,000. Ten per cent of it is 2,600; the whole price of
// the cheapest product is one soap, 1,500. Neither reaches the `tope` of 5,000.
test.each<[nombre: string, premio: Premio, descuento: number]>([
  ["a part of the whole order", { tipo: "PORCENTAJE", valor: 10 }, 2_600],
  ["its cheapest product", { tipo: "PORCENTAJE", valor: 100, alcance: "MENOR_PRECIO" }, 1_500],
])(
  "goods that were taken off a delivered order by mistake come back with their reward: %s",
  async (...caso) => {
    const [, premio, descuento] = caso;
    const recompensa = { id: "r", nombre: "Premio", puntos: 1, tope: 5_000, vigenciaDias: 30, ...premio };
    await empresa.store.commit(async (tx) =>
      tx.update("fidelizacion_programas", "p1", { recompensas: [recompensa] }),
    );
    await entregar(await facturar([unaLinea("ARROZ", 20)], { clienteId: "C3" }));
    const canje = { clienteId: "C3", programaId: "p1", recompensaId: "r", requestId: randomUUID() };
    const { codigo } = await llamar("canjearRecompensaFidelizacion", canje);
    const lineas = [unaLinea("ARROZ", 10), unaLinea("JABON", 4)];
    const pedidoId = await entregar(await facturar(lineas, { clienteId: "C3", fidelizacionCupon: codigo }));
    const vendido = await empresa.pedido(pedidoId);
    expect(vendido).toMatchObject({ descuentoFidelizacion: descuento });

    // Reads the order anew each time, because both the cash to declare and `expectedUpdatedAtMs`
    // must match the order as the previous correction left it. Every original line is sent, with 0
    // units for one taken off.
    const corregir = async (arroz: number, jabon: number) => {
      const pedido = await empresa.pedido(pedidoId);
      const unidades = [arroz, jabon];
      const corregidas = lineas.map(({ precio }, i) => ({ precio, unidades: unidades[i] ?? 0 }));
      const montoEfectivo = porCobrarCorregido(pedido, corregidas);
      const correccion = {
        lineas: corregidas,
        recaudo: { montoEfectivo, montoTransferencia: 0 },
        quedaDebiendo: false,
        motivo: "Se contó mal",
      };
      const opciones = { modo: "CORRECCION", expectedUpdatedAtMs: aMilisegundos(pedido.updatedAt) };
      await llamar("editarPedidoSeguro", { pedidoId, patch: { correccion }, opciones });
    };
    // The soap goes first, then two rice, then all of it comes back in one step. The final amounts
    // must equal those of the first sale, 23,400 or 24,500, however the reward changed in between.
    await corregir(10, 0);
    await corregir(8, 0);
    await corregir(10, 4);
    const { total, items, totalAntesSaldo, registroEntrega } = await empresa.pedido(pedidoId);
    expect(items).toMatchObject([{ unidades: 10 }, { unidades: 4 }]);
    expect({ total, totalAntesSaldo }).toEqual({ total: vendido.total, totalAntesSaldo: 26_000 - descuento });
    expect(registroEntrega?.recaudo.montoEfectivo).toBe(26_000 - descuento);
    expect(await empresa.read("fidelizacion_cupones", String(codigo))).toMatchObject({
      estado: "APLICADO",
      descuentoAplicado: descuento,
    });
  },
);

test("who buys no more can still give back what he has, and nothing is sold to him with it", async () => {
  const clienteId = "C2";
  const pedidoOrigenId = await entregar(await facturar([unaLinea("ARROZ", 3)], { clienteId }));
  // This client may hold something from earlier tests, so the end is checked as an increase of
  // 4,000 and not as a fixed amount.
  const saldo = await saldoDe(clienteId);
  const cambiarActivo = (activo: boolean) =>
    empresa.store.commit(async (tx) => tx.update("clientes", clienteId, { activo }));
  await cambiarActivo(false);
  // Registered as a hook so that the client is made active again even if an expectation below
  // fails; other tests sell to the same client.
  onTestFinished(() => cambiarActivo(true));
  const deEl = { clienteId, pedidoOrigenId };
  const noCompra = "no está disponible para facturar";
  // Comes to -4,000 + 1,500, so the client would pay nothing, yet it is still refused: a single
  // sold line is enough.
  const conVenta = [vuelve(2), unaLinea("JABON", 1)];
  await expect(facturar(conVenta, deEl, empresa.vendedora)).rejects.toThrow(noCompra);
  const pedidoId = await facturar([vuelve(2)], deEl, empresa.vendedora);
  // The same sale is tried by editing the accepted return, since otherwise a pure return could be
  // used to add goods afterwards.
  const opciones = { expectedUpdatedAtMs: aMilisegundos((await empresa.pedido(pedidoId)).updatedAt) };
  const patch = { items: conVenta };
  await expect(
    llamar("editarPedidoSeguro", { pedidoId, patch, opciones }, empresa.vendedora),
  ).rejects.toThrow(noCompra);
  await entregar(pedidoId);
  expect(await saldoDe(clienteId)).toBe(saldo + 4_000);
});
