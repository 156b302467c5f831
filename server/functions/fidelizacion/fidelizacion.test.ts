/*
 * Exercises loyalty programmes through the server's own calls, from saving a programme to
 * redeeming, returning, voiding, correcting and the daily reminders. The tests share one company
 * and its store, so each makes its own programme and looks for records by that programme's id or
 * by ids it was given. A typical path is guardar, enrolment, an order, canjear and then a read of
 * what was stored. The sums rest on ARROZ at 2,000 a unit and one point for each 1,000: ten units
 * make 20 points.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, test } from "vitest";
import type { ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { aMilisegundos, diaEnBogota, diaEscrito, momentoEnBogota, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { avisarFidelizacion } from "../../jobs/avisarFidelizacion";
import { unAnticipo } from "../../testing/cartera";
import { openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";

const empresa = await forThisFile(openDistribuidora);
// Runs after each test, so one that leaves a broken relation in the store fails even when its own
// expectations hold.
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

const llamar = (nombre: string, solicitud: object) => empresa.call(empresa.admin, nombre, solicitud);
const programa = (id: string) => empresa.read("fidelizacion_programas", id);

/**
 * Costs 5 points and takes 3,000 off. Tests spread it and replace what they need, so a change here
 * moves the sums in many of them.
 */
const recompensa = {
  id: "r",
  nombre: "Descuento",
  tipo: "DESCUENTO_FIJO",
  puntos: 5,
  valor: 3_000,
  tope: 3_000,
  vigenciaDias: 30,
};

/** What the form of a programme holds: points for what is invoiced. */
function unPrograma(campos: object = {}) {
  // The dates are far apart so that the programme is running whenever the tests are. The fields
  // given come last and replace whole values: whoever passes acumulacion must give all its parts.
  return {
    nombre: "Club",
    estado: "ACTIVO",
    fechaInicio: "2020-01-01",
    fechaFin: "2999-12-31",
    acumulacion: { momento: "CONFIRMACION", base: "IMPORTE", cada: 1_000, puntos: 1, caducidadDias: 30 },
    compraMinima: 0,
    skus: [],
    periodoNivel: "HISTORICO",
    niveles: [],
    recompensas: [recompensa],
    ...campos,
  };
}

/**
 * Version 0 without an id makes a new programme; an id with the version last seen changes an
 * existing one. The requestId is new each time, so two calls aren't taken for one sent twice.
 */
async function guardar(campos: object = {}, guardado: object = { version: 0 }): Promise<string> {
  const solicitud = { ...guardado, programa: unPrograma(campos), requestId: randomUUID() };
  return String((await llamar("guardarProgramaFidelizacion", solicitud)).id);
}

/** A programme in which a client has 20 points. */
async function conPuntos(campos: object = {}, clienteId = "C1"): Promise<string> {
  // The client joins before he orders, because this programme gives points when the order is
  // confirmed: 10 units at 2,000 are 20,000, thus 20 points.
  const programaId = await guardar(campos);
  await llamar("inscribirClienteFidelizacion", { clienteId, programaId });
  await llamar("crearPedidoSeguro", unPedido([unaLinea("ARROZ", 10)], { clienteId }));
  return programaId;
}

/**
 * Each call is a redemption of its own unless a test passes its own requestId.
 */
const canjear = (programaId: string, campos: object = {}) =>
  llamar("canjearRecompensaFidelizacion", {
    clienteId: "C1",
    programaId,
    recompensaId: "r",
    requestId: randomUUID(),
    ...campos,
  });

test("a programme sent twice is one, and nobody overwrites what somebody else has changed", async () => {
  // The 9 must not be stored: what is reserved of the budget follows from redemptions and not from
  // the form, so 0 is expected below.
  const solicitud = {
    version: 0,
    programa: unPrograma({ presupuestoReservado: 9 }),
    requestId: randomUUID(),
  };
  // Both carry the same requestId and run at once, so this also covers a repeat that arrives
  // before the first is done.
  const [primera, otra] = await Promise.all(
    [1, 2].map(() => llamar("guardarProgramaFidelizacion", solicitud)),
  );
  expect(primera?.id).toBe(otra?.id);
  const id = String(primera?.id);
  expect(await programa(id)).toMatchObject({ version: 1, presupuestoReservado: 0, empresaVersion: 2 });

  // This moves the programme on to version 2, so the next save, which still names version 1, must
  // fail instead of replacing "Club 2".
  await guardar({ nombre: "Club 2" }, { id, version: 1 });
  await expect(guardar({ nombre: "Club 3" }, { id, version: 1 })).rejects.toMatchObject({
    code: "failed-precondition",
    message: expect.stringContaining("Otra persona actualizó"),
  });
  // Each accepted version leaves a movement with a snapshot of the programme. Two are expected:
  // neither the repeated request nor the refused save may add one.
  const versiones = await empresa.store.query({
    collection: "fidelizacion_movimientos",
    filters: [{ field: "programaId", operator: "==", value: id }],
  });
  expect(versiones.map(({ data }) => (data.programaSnapshot as ProgramaFidelizacion).nombre).sort()).toEqual([
    "Club",
    "Club 2",
  ]);
});

/**
 * Complete but for the person responsible, who isn't an active user, so that is what the refusal
 * is about.
 */
const aviso = { activa: true, responsable: "nadie-ya", hora: "09:00", diasVencimiento: 3 };
test.each([
  ["a gift that nobody sells", { recompensas: [{ ...recompensa, tipo: "PRODUCTO", sku: "X", cantidad: 1 }] }],
  ["calls for nobody", { automatizacion: aviso }],
  ["nothing to redeem", { recompensas: [] }],
])("no programme promises %s", async (_caso, campos) => {
  // The pattern holds the openings of the three messages in the order of the cases above.
  await expect(guardar(campos)).rejects.toMatchObject({
    message: expect.stringMatching(
      /^(Revisa las recompensas|Selecciona un responsable activo|Agrega al menos)/,
    ),
  });
});

test("a group joins as far as it may, and joining again changes nothing", async () => {
  const programaId = await guardar({ audiencia: { clientes: ["C1", "C2"] } });
  // C1 is there twice but answered once, where it first stands. C3 is outside the audience and
  // "nadie" doesn't exist; neither keeps C1 from joining.
  const clientes = ["C1", "C3", "C1", "nadie"];
  const { resultados } = await llamar("inscribirGrupoFidelizacion", { programaId, clientes });
  expect(resultados).toEqual([
    { clienteId: "C1", confirmado: true, motivo: "" },
    {
      clienteId: "C3",
      confirmado: false,
      motivo: "El cliente no pertenece a los participantes del programa.",
    },
    { clienteId: "nadie", confirmado: false, motivo: "No encontramos este cliente." },
  ]);
  // C1 is in already, and this must still succeed. A client enrolled alone who may not join makes
  // the call fail, whereas in a group he only gets a line with the reason.
  await llamar("inscribirClienteFidelizacion", { clienteId: "C1", programaId });
  expect((await empresa.read("clientes", "C1")).fidelizacionProgramas).toContain(programaId);
  await expect(llamar("inscribirClienteFidelizacion", { clienteId: "C3", programaId })).rejects.toThrow(
    "no pertenece",
  );
  // An empty list and a programme that is still a draft fail as a whole, without a result for each
  // client.
  await expect(llamar("inscribirGrupoFidelizacion", { programaId, clientes: [] })).rejects.toThrow(
    "Selecciona entre 1 y 100 clientes.",
  );
  const borrador = await guardar({ estado: "BORRADOR" });
  await expect(
    llamar("inscribirGrupoFidelizacion", { programaId: borrador, clientes: ["C1"] }),
  ).rejects.toThrow("Publica el programa");
});

test("of two who redeem the last coupon at once one gets it; cancelled, it can be had again", async () => {
  // Both limits leave room for exactly one coupon, as each reserves 3,000. Cancelling must
  // therefore free the count and the budget, or the last redemption here would fail.
  const programaId = await conPuntos({ maxCanjesPrograma: 1, presupuestoMaximo: 3_000 });
  // Which of the two wins isn't fixed, so the outcomes are sorted and the code is taken from the
  // one that succeeded.
  const resultados = await Promise.allSettled([canjear(programaId), canjear(programaId)]);
  expect(resultados.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
  const hecho = resultados.find((resultado) => resultado.status === "fulfilled");
  const codigo = String(hecho?.value.codigo);
  const cuenta = () => empresa.read("fidelizacion_cuentas", `${programaId}_C1`);
  // 20 points less the 5 of the reward. The loser must not have taken another 5.
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 15 }], puntosCanjeados: 5 });

  // Codes are typed by people, so a leading space and lower case must still find the coupon. The
  // second cancellation changes nothing: the account goes back to 20 points and not to 25.
  await llamar("cancelarCanjeFidelizacion", { codigo: ` ${codigo.toLowerCase()}` });
  await llamar("cancelarCanjeFidelizacion", { codigo });
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 20 }], puntosCanjeados: 0 });
  expect(await programa(programaId)).toMatchObject({ presupuestoReservado: 0 });
  await expect(canjear(programaId)).resolves.toMatchObject({ repetido: false });
});

// The requestId ties the repeat to the first answer. The coupon is spent in between, to show that
// the repeat doesn't depend on its still being available.
test("a redemption whose answer was lost gives the same coupon, also once it is used", async () => {
  const programaId = await conPuntos();
  const requestId = randomUUID();
  const { codigo } = await canjear(programaId, { requestId });
  const conCupon = { clienteId: "C1", fidelizacionCupon: codigo };
  await llamar("crearPedidoSeguro", unPedido([unaLinea("ARROZ", 5)], conCupon));
  expect(await canjear(programaId, { requestId })).toEqual({ codigo, repetido: true });
  // A coupon on an order has to be taken off there first; otherwise the points would come back
  // while the discount stays.
  await expect(llamar("cancelarCanjeFidelizacion", { codigo })).rejects.toThrow(
    "Quita el cupón de su factura",
  );
});

test("only who may redeem puts a coupon on an order; others still change the order that has one", async () => {
  const { codigo } = await canjear(await conPuntos());
  const conCupon = () => unPedido([unaLinea("ARROZ", 5)], { fidelizacionCupon: codigo, vendedorId: "vera" });
  // Refused before the coupon is taken: the same order from the administrator goes through right
  // after.
  await expect(empresa.call(empresa.vendedora, "crearPedidoSeguro", conCupon())).rejects.toMatchObject({
    message: "No tienes permiso para aplicar recompensas.",
  });
  const { pedidoId, updatedAtMs } = await llamar("crearPedidoSeguro", conCupon());
  // The patch names the coupon that the order already has. That isn't putting one on, so the
  // seller's missing permission doesn't stand in the way of a new comment.
  await empresa.call(empresa.vendedora, "editarPedidoSeguro", {
    pedidoId,
    patch: { comentario: "Por la tarde", fidelizacionCupon: codigo },
    opciones: { expectedUpdatedAtMs: updatedAtMs, cambioRelacionadoVersion: 2 },
  });
  expect(await empresa.read("pedidos", String(pedidoId))).toMatchObject({ fidelizacionCupon: codigo });
});

test("a coupon is worth on the screen what it is worth on the order, also for a category", async () => {
  // Half the price of what belongs to "granos", with a ceiling too high to matter: 50% of 8,000 is
  // 4,000.
  const deGranos = { ...recompensa, tipo: "PORCENTAJE", valor: 50, tope: 99_999, alcance: "PRODUCTOS" };
  const programaId = await conPuntos({ recompensas: [{ ...deGranos, categorias: ["granos"] }] });
  const { codigo } = await canjear(programaId);
  const items = [unaLinea("ARROZ", 4)];
  // A line on the screen calls its quantity qty and has no category, so the server must find that
  // itself.
  const enPantalla = items.map(({ sku, unidades, subtotal }) => ({ sku, qty: unidades, subtotal }));
  const consulta = { clienteId: "C1", codigo, items: enPantalla, total: 8_000, pedidoId: "" };
  expect(await llamar("consultarCuponFidelizacion", consulta)).toMatchObject({
    descuento: 4_000,
    recompensa: { categorias: ["granos"] },
  });
  const pedido = unPedido(items, { clienteId: "C1", fidelizacionCupon: codigo });
  const { pedidoId } = await llamar("crearPedidoSeguro", pedido);
  const guardado = await empresa.read("pedidos", String(pedidoId));
  // The same 4,000 as on the screen; the two must not drift apart, since the client is told the
  // first and pays by the second.
  expect(guardado).toMatchObject({ descuentoFidelizacion: 4_000, facturaNum: expect.stringMatching(/\d/) });
  // Whoever reads the coupons knows invoices by their number.
  const { facturaNum } = guardado ?? {};
  expect(await empresa.read("fidelizacion_cupones", String(codigo))).toMatchObject({ pedidoId, facturaNum });
  // The coupon is used by now, yet another client hears that it isn't his: whose it is gets
  // checked before whether it is available.
  await expect(llamar("consultarCuponFidelizacion", { ...consulta, clienteId: "C2" })).rejects.toThrow(
    "El cupón no corresponde a este cliente.",
  );
  await expect(llamar("consultarCuponFidelizacion", consulta)).rejects.toThrow(
    "El cupón no está disponible.",
  );
});

test("an order that was voided and counts again costs its client what he had agreed", async () => {
  const programaId = await conPuntos();
  const { codigo } = await canjear(programaId);
  // Gives the client 1,000 in his favour, so the order below is paid in part by a coupon and in
  // part by this balance. Both have to come back with it.
  await llamar("registrarSaldoFavorCliente", unAnticipo("C1", 1_000));
  const conTodo = { fidelizacionCupon: codigo, saldoFavorUsar: true, saldoFavorMaximo: 1_000 };
  const solicitud = unPedido([unaLinea("ARROZ", 4)], { clienteId: "C1", ...conTodo });
  const { pedidoId } = await llamar("crearPedidoSeguro", solicitud);
  const leer = () => empresa.read("pedidos", String(pedidoId));
  // Kept as first stored, to compare with what the order says once it counts again.
  const { descuentoFidelizacion, totalAntesSaldo } = await leer();
  const acordado = {
    fidelizacionCupon: codigo,
    descuentoFidelizacion,
    totalAntesSaldo,
    saldoFavorAplicado: 1_000,
  };
  // Without this the comparison further down would also hold for an order that never had a
  // discount.
  expect(descuentoFidelizacion).toBeGreaterThan(0);

  // Its last day may pass meanwhile; whoever puts the order right needs no right to give rewards.
  await empresa.mover(pedidoId, "ANULADO");
  // Written straight to the store, as no call here can make a coupon expire. The order had the
  // coupon before that day, so it may have it again.
  await empresa.store.commit(async (tx) =>
    tx.update("fidelizacion_cupones", String(codigo), { vence: "2020-01-01" }),
  );
  await empresa.mover(pedidoId, "RECHAZADO");
  await empresa.mover(pedidoId, "FACTURADO");
  expect(await leer()).toMatchObject(acordado);
  expect(await empresa.read("fidelizacion_cupones", String(codigo))).toMatchObject({
    estado: "APLICADO",
    pedidoId,
  });

  // What he has spent meanwhile can't come back: somebody asks him first.
  await empresa.mover(pedidoId, "ANULADO");
  // Voiding gave the 1,000 back, and this order spends it, so the first can no longer have what
  // was agreed.
  const otro = unPedido([unaLinea("ARROZ", 1)], {
    clienteId: "C1",
    saldoFavorUsar: true,
    saldoFavorMaximo: 1_000,
  });
  await llamar("crearPedidoSeguro", otro);
  await expect(empresa.mover(pedidoId, "FACTURADO")).rejects.toThrow("El cliente ya no tiene");
  // The refused move must leave nothing half done: the coupon stays free and isn't tied to the
  // order again.
  expect(await empresa.read("fidelizacion_cupones", String(codigo))).toMatchObject({ estado: "DISPONIBLE" });
  // With this the order counts again without coupon or balance, at its full price: 4 units at
  // 2,000 are 8,000.
  await empresa.mover(pedidoId, "FACTURADO", { sinPagoAcordado: true });
  expect(await leer()).toMatchObject({
    fidelizacionCupon: "",
    totalAntesSaldo: 8_000,
    saldoFavorAplicado: 0,
  });
  // Nothing agreed is left on the order, so it can be voided and invoiced again without the
  // option.
  await empresa.mover(pedidoId, "ANULADO");
  await empresa.mover(pedidoId, "FACTURADO");
});

test("who gives all of an order back has his reward again, and loses it should he keep something after all", async () => {
  const { codigo } = await canjear(await conPuntos({}, "C3"), { clienteId: "C3" });
  const cupon = () => empresa.read("fidelizacion_cupones", String(codigo));
  const vender = async (campos: object) =>
    String(
      (await llamar("crearPedidoSeguro", unPedido([unaLinea("ARROZ", 4)], { clienteId: "C3", ...campos })))
        .pedidoId,
    );
  const devolver = async (pedidoOrigenId: string, unidades: number) => {
    // What the client paid for each unit: 4 at 2,000 less the reward's 3,000 are 5,000, thus 1,250
    // each.
    const subtotal = -1_250 * unidades;
    const vuelta = unaLinea("ARROZ", unidades, { clase: "devolucion", precio: -1_250, subtotal });
    const solicitud = unPedido([vuelta], { clienteId: "C3", pedidoOrigenId });
    const { pedidoId } = await llamar("crearPedidoSeguro", solicitud);
    await empresa.mover(pedidoId, "ENTREGADO");
    return String(pedidoId);
  };
  const pedidoId = await vender({ fidelizacionCupon: codigo });
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 5_000 } });
  await devolver(pedidoId, 1);
  // Three of four units stay with the client, so the reward is still earned by this order.
  expect(await cupon()).toMatchObject({ estado: "APLICADO", pedidoId });
  // With the earlier one this makes four, the whole order, and only now is the coupon free again.
  const resto = await devolver(pedidoId, 3);
  expect(await cupon()).toMatchObject({ estado: "DISPONIBLE", pedidoId: "" });
  // What the goods were worth rests on it.
  expect(await empresa.read("pedidos", pedidoId)).toMatchObject({ descuentoFidelizacion: 3_000 });

  const otro = await vender({ fidelizacionCupon: codigo });
  // Without this return the client keeps three units, and the first order needs its coupon back.
  // That one is on another order, so the move fails until the other is voided.
  await expect(empresa.mover(resto, "ANULADO")).rejects.toThrow("El cliente ya usó la recompensa");
  await empresa.mover(otro, "ANULADO");
  await empresa.mover(resto, "ANULADO");
  // The coupon is tied to the first order again with its old discount, not with one worked out
  // anew.
  expect(await cupon()).toMatchObject({ estado: "APLICADO", pedidoId, descuentoAplicado: 3_000 });
});

test("where everybody takes part, what a client had ordered before his first delivery earns, too", async () => {
  // Points come with the delivery here, so an order that is only placed neither earns nor makes
  // anyone join.
  const alEntregar = { momento: "ENTREGA", base: "IMPORTE", cada: 1_000, puntos: 1, caducidadDias: 30 };
  const programaId = await guardar({ inscripcion: "AUTOMATICA", acumulacion: alEntregar });
  await empresa.write("clientes", "NUEVO", {
    codigo: "NUEVO",
    nombre: "Tienda nueva",
    activo: true,
    lista_precios: "lista-1",
  });
  // Two days back, so the orders are older than the account, which comes into being with the first
  // delivery today.
  const fecha = sumarDias(diaEnBogota(Date.now()), -2);
  for (const unidades of [10, 10, 10]) {
    const solicitud = unPedido([unaLinea("ARROZ", unidades)], { clienteId: "NUEVO", fecha });
    const { pedidoId } = await llamar("crearPedidoSeguro", solicitud);
    await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 20_000 } });
    // Each order earns its own 20 points, the first one, which makes the client join, just like
    // the later two.
    expect(await empresa.read("pedidos", String(pedidoId))).toMatchObject({
      fidelizacionPuntos: { [programaId]: { puntos: 20 } },
    });
  }
  // The company is shared, and a programme that takes everybody in would go on enrolling the
  // clients of later tests. Version 1 still fits, so earning points doesn't raise it.
  await guardar({ inscripcion: "AUTOMATICA", estado: "PAUSADO" }, { id: programaId, version: 1 });
});

test("where everybody takes part, a client joins with the first purchase that counts, also before it earns a point", async () => {
  // An order of 2,000 is far below the million for one point, so joining can't be a side effect of
  // earning.
  const porMillon = { momento: "ENTREGA", base: "IMPORTE", cada: 1_000_000, puntos: 1, caducidadDias: 30 };
  const programaId = await guardar({ inscripcion: "AUTOMATICA", acumulacion: porMillon });
  const participa = () => empresa.store.get("fidelizacion_cuentas", `${programaId}_C3`);
  const { pedidoId } = await llamar(
    "crearPedidoSeguro",
    unPedido([unaLinea("ARROZ", 1)], { clienteId: "C3" }),
  );
  // Placing the order isn't enough; the account appears with the delivery.
  expect(await participa()).toBeNull();
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 2_000 } });
  expect(await participa()).toMatchObject({ clienteId: "C3", lotes: [], puntosCalificacion: 0 });
  expect((await empresa.read("clientes", "C3")).fidelizacionProgramas).toContain(programaId);
  await guardar({ inscripcion: "AUTOMATICA", estado: "PAUSADO" }, { id: programaId, version: 1 });
});

/** Ten units of rice at half their price by a reward, of which five come back; then only so many had stayed. */
async function corregirConVuelta(premio: object, quedaron: number, pagado: number) {
  // The premio replaces fields of the usual reward; both callers choose one that takes 10,000 off
  // an order of 20,000.
  const { codigo } = await canjear(await conPuntos({ recompensas: [{ ...recompensa, ...premio }] }));
  const crear = async (items: LineaPedido[], campos: { [campo: string]: unknown }) =>
    String((await llamar("crearPedidoSeguro", unPedido(items, campos))).pedidoId);
  const pedidoId = await crear([unaLinea("ARROZ", 10)], { fidelizacionCupon: codigo });
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 10_000 } });
  // The client paid 1,000 for each unit after the reward, so five units give him 5,000 back and
  // not 10,000.
  const vuelve = { tag: "Devolución", precio: 1_000, subtotal: -5_000 };
  await empresa.mover(await crear([unaLinea("ARROZ", 5, vuelve)], { pedidoOrigenId: pedidoId }), "ENTREGADO");
  // Read after the return, so that the correction names the order as it stands now and isn't
  // refused as out of date.
  const { updatedAt } = await empresa.read("pedidos", pedidoId);
  const recaudo = { montoEfectivo: pagado, montoTransferencia: 0 };
  // The price before the reward, with the number of units that the client is now said to have
  // kept.
  const lineas = [{ precio: 2_000, unidades: quedaron }];
  await llamar("editarPedidoSeguro", {
    pedidoId,
    patch: { correccion: { lineas, recaudo, quedaDebiendo: false, motivo: "Se contó mal" } },
    opciones: { modo: "CORRECCION", expectedUpdatedAtMs: aMilisegundos(updatedAt) },
  });
  return empresa.read("fidelizacion_cupones", String(codigo));
}

test("who turns out to have kept only what he gave back has his reward again", async () => {
  const mitad = { tipo: "PORCENTAJE", valor: 50, tope: 10_000 };
  // Five units came back. Of six one remains with him, so the reward stays used; of five none
  // does, so it is free again. He pays 1,000 for each unit either way.
  expect(await corregirConVuelta(mitad, 6, 6_000)).toMatchObject({ estado: "APLICADO" });
  expect(await corregirConVuelta(mitad, 5, 5_000)).toMatchObject({ estado: "DISPONIBLE" });
});

test("an order isn't corrected so that goods which came back had cost less than their client got for them", async () => {
  // Shared out among five units, his reward would have paid for them, and he has half the money back already.
  const gratis = { valor: 10_000, tope: 10_000 };
  // Five units at 2,000 are 10,000, which the reward would cover in full. They would have cost
  // nothing, while 1,000 was given back for each, so the correction must be refused.
  await expect(corregirConVuelta(gratis, 5, 0)).rejects.toThrow("al precio anterior");
});

// The last column is the refusal expected, or null where the coupon must be accepted.
test.each([
  ["an order that was closed on that day and waited for signal takes it", "AYER", "nuevo", null],
  ["an order of the next day doesn't", "HOY", "nuevo", "El cupón venció."],
  ["nor does one of that day that is edited later", "AYER", "editado", "El cupón venció."],
] as const)("a coupon's last day: %s", async (_caso, cierre, como, motivo) => {
  const programaId = await conPuntos();
  const { codigo } = await canjear(programaId);
  const hoy = diaEnBogota(Date.now());
  // Sets the coupon's last day to yesterday and takes it off the account's list of available ones,
  // as if that day had passed.
  await empresa.store.commit(async (tx) => {
    tx.update("fidelizacion_cupones", String(codigo), { vence: sumarDias(hoy, -1) });
    tx.update("fidelizacion_cuentas", `${programaId}_C1`, { cuponesDisponibles: [] });
  });
  // One second before midnight in Bogotá is still the coupon's last day; one second ago is the day
  // after it.
  const cerradoEn = cierre === "AYER" ? momentoEnBogota(hoy) - 1000 : Date.now() - 1000;
  const crear = (campos: object) =>
    llamar("crearPedidoSeguro", unPedido([unaLinea("ARROZ", 4)], { ...campos }, { cerradoEn }));
  const conCupon = { fidelizacionCupon: codigo };
  // Either the order brings the coupon with it or an edit adds it. An edit happens today, so the
  // order's closing yesterday doesn't help it.
  const poner = async () => {
    if (como === "nuevo") return crear(conCupon);
    const { pedidoId, updatedAtMs } = await crear({});
    const opciones = { expectedUpdatedAtMs: updatedAtMs, cambioRelacionadoVersion: 2 };
    return llamar("editarPedidoSeguro", { pedidoId, patch: conCupon, opciones });
  };
  if (motivo) await expect(poner()).rejects.toThrow(motivo);
  else expect(await empresa.read("pedidos", String((await poner()).pedidoId))).toMatchObject(conCupon);
});

test("a reward can be used again when its order is voided after its last day", async () => {
  const { codigo } = await canjear(await conPuntos());
  const conCupon = () => unPedido([unaLinea("ARROZ", 4)], { clienteId: "C1", fidelizacionCupon: codigo });
  const { pedidoId } = await llamar("crearPedidoSeguro", conCupon());
  const hoy = diaEnBogota(Date.now());
  // Makes the coupon one that was applied the day before it expired, so it was good when used and
  // is long past by the time of the voiding.
  await empresa.store.commit(async (tx) =>
    tx.update("fidelizacion_cupones", String(codigo), {
      aplicadoEl: sumarDias(hoy, -9),
      vence: sumarDias(hoy, -8),
    }),
  );
  await empresa.mover(pedidoId, "ANULADO");
  // The second order is placed today, eight days after the last day, so the voiding must have made
  // the coupon usable beyond it.
  const otro = await llamar("crearPedidoSeguro", conCupon());
  expect(await empresa.read("pedidos", String(otro.pedidoId))).toMatchObject({ fidelizacionCupon: codigo });
});

test("a return is reviewed once, and the client redeems again only when nothing is left to review", async () => {
  const programaId = await conPuntos({}, "C2");
  // One unit worth 2,000, thus 2 points. The return names no order that it comes from, so somebody
  // has to say what it takes from the client's points.
  const vuelve = unaLinea("ARROZ", 1, { tag: "Devolución", subtotal: -2_000 });
  const devolver = async () => {
    const { pedidoId } = await llamar("crearPedidoSeguro", unPedido([vuelve], { clienteId: "C2" }));
    await empresa.mover(pedidoId, "ENTREGADO");
    return pedidoId;
  };
  // One after the other, so that two reviews are pending for the same account.
  const [una, otra] = [await devolver(), await devolver()];
  const revisar = (pedidoId: unknown, campos: object = {}) =>
    llamar("resolverDevolucionFidelizacion", {
      programaId,
      pedidoId,
      clienteId: "C2",
      puntos: 2,
      motivo: "Venía de la compra FV-1",
      requestId: randomUUID(),
      ...campos,
    });
  const canje = () => canjear(programaId, { clienteId: "C2" });
  // Eleven characters with the spaces but five without, so this fails only if the text is trimmed
  // before it is measured.
  await expect(revisar(una, { motivo: "   corto   " })).rejects.toThrow("una explicación de 10 a 1000");
  await revisar(una);
  await expect(revisar(una)).rejects.toThrow("Esta devolución ya fue revisada.");
  // The first return is settled, but the second still holds up redemptions.
  await expect(canje()).rejects.toThrow("pendiente de revisar");
  // Takes one point where the return was worth two: whoever reviews decides how many. 20 less 2
  // less 1 are the 17 expected below.
  await revisar(otra, { puntos: 1 });
  expect(await empresa.read("fidelizacion_cuentas", `${programaId}_C2`)).toMatchObject({
    lotes: [{ puntos: 17 }],
    puntosCalificacion: 17,
    requiereRevision: false,
  });
  await canje();
});

test("a return that is void needs no look, gives back what was taken for it, and asks anew when it counts again", async () => {
  const clienteId = "C3";
  const programaId = await conPuntos({}, clienteId);
  const vuelve = unaLinea("ARROZ", 1, { tag: "Devolución", subtotal: -2_000 });
  const { pedidoId } = await llamar("crearPedidoSeguro", unPedido([vuelve], { clienteId }));
  const cuenta = async () => {
    const { lotes, requiereRevision } = await empresa.read(
      "fidelizacion_cuentas",
      `${programaId}_${clienteId}`,
    );
    return { lotes, requiereRevision };
  };
  const mover = (nuevoEstado: string) => empresa.mover(pedidoId, nuevoEstado);
  const revisar = () =>
    llamar("resolverDevolucionFidelizacion", {
      programaId,
      pedidoId,
      clienteId,
      puntos: 2,
      motivo: "Venía de la compra FV-1",
      requestId: randomUUID(),
    });
  // A return that is only placed asks for nothing; the review is due once the goods are delivered
  // back.
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 20 }], requiereRevision: false });
  await mover("ENTREGADO");
  // Delivery marks the account but takes no points: that waits for the review.
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 20 }], requiereRevision: true });
  await mover("ANULADO");
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 20 }], requiereRevision: false });
  // A voided return counts as settled, so there is nothing to take points for.
  await expect(revisar()).rejects.toThrow("ya fue revisada");
  // The earlier settling must not stick: once the return counts again, so does the need to look at
  // it.
  await mover("ENTREGADO");
  expect(await cuenta()).toMatchObject({ requiereRevision: true });
  await revisar();
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 18 }], requiereRevision: false });
  await mover("ANULADO");
  // The order is voided and then deleted. The 2 points taken in the review come back once, to 20
  // and not to 22.
  await llamar("eliminarPedidoSeguro", { pedidoId });
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 20 }], requiereRevision: false });
});

test("goods that come back are looked into as long as the client has points, whatever his level counts", async () => {
  const programaId = await conPuntos({ periodoNivel: "ANUAL" }, "C3");
  const cuentaId = `${programaId}_C3`;
  // As it may be when a yearly count starts over: nothing counts towards a level while the 20
  // points can still be spent. A check on the level's count alone would miss this return.
  await empresa.store.commit(async (tx) =>
    tx.merge("fidelizacion_cuentas", cuentaId, { puntosCalificacion: 0 }),
  );
  const vuelve = unaLinea("ARROZ", 1, { tag: "Devolución", subtotal: -2_000 });
  const { pedidoId } = await llamar("crearPedidoSeguro", unPedido([vuelve], { clienteId: "C3" }));
  await empresa.mover(pedidoId, "ENTREGADO");
  expect(await empresa.read("fidelizacion_cuentas", cuentaId)).toMatchObject({ requiereRevision: true });
});

test("an order earns once, also when two orders leave on a route that bring some of it back", async () => {
  const clienteId = "C1";
  // The fields go to the rice line and to the order alike, so a return is marked on both. The soap
  // is sold in each case: two bars for 3,000.
  const vender = async (unidades: number, campos: object) => {
    const lineas = [unaLinea("ARROZ", unidades, campos), unaLinea("JABON", 2)];
    return String((await llamar("crearPedidoSeguro", unPedido(lineas, { clienteId, ...campos }))).pedidoId);
  };
  const compra = await vender(10, {});
  await empresa.mover(compra, "ENTREGADO", { recaudo: { montoEfectivo: 23_000 } });
  const vuelve = { tag: "Devolución", subtotal: -4_000, pedidoOrigenId: compra };
  const pedidosIds = [await vender(2, vuelve), await vender(2, vuelve)];
  // The programme starts after all three orders exist, so placing them has earned nothing in it.
  const programaId = await guardar();
  await llamar("inscribirClienteFidelizacion", { clienteId, programaId });
  const ruta = {
    entregadorId: "ener",
    fecha: diaEnBogota(Date.now()),
    tipoDespacho: "URBANO",
    zona: "Norte",
  };
  await llamar("crearManifiestoSeguro", { ...ruta, pedidosIds, requestId: randomUUID() });
  const { lotes } = await empresa.read("fidelizacion_cuentas", `${programaId}_${clienteId}`);
  // 23 for the purchase of 23,000, and 3 for the soap on each order of the route. Both orders
  // point to that purchase, yet its 23 must not be counted for each. The rice on its way back
  // takes nothing off here.
  expect(lotes).toMatchObject([{ puntos: 23 + 3 + 3 }]);
});

test("once a day somebody is asked to call those whose points are about to expire", async () => {
  // The warning reaches 30 days ahead, just as long as points last, so those earned today are due
  // for a call at once.
  const automatizacion = { activa: true, responsable: "vera", hora: "09:00", diasVencimiento: 30 };
  const programaId = await conPuntos({ automatizacion }, "C3");
  // Other tests leave calls in the same store; an activity's id begins with that of its programme.
  const llamadas = async () =>
    (await empresa.store.query({ collection: "crm_actividades" })).filter(({ id }) =>
      id.startsWith(programaId),
    );
  const hoy = diaEnBogota(Date.now());
  // One minute too early gives no call, and the minute itself does: the hour is included.
  await avisarFidelizacion(empresa.store, momentoEnBogota(hoy, "08:59"));
  expect(await llamadas()).toEqual([]);
  await avisarFidelizacion(empresa.store, momentoEnBogota(hoy, "09:00"));
  const [llamada, ...mas] = await llamadas();
  expect(mas).toEqual([]);
  expect(llamada?.data).toMatchObject({
    tipo: "LLAMADA",
    cliente_id: "C3",
    horario: "09:00",
    completada: false,
    owner_id: "vera",
    descripcion: `Club. 20 puntos vencen el ${diaEscrito(sumarDias(hoy, 30))}.`,
  });
  expect(aMilisegundos(llamada?.data.fecha)).toBe(momentoEnBogota(hoy, "09:00"));

  await empresa.store.commit(async (tx) =>
    tx.merge("crm_actividades", llamada?.id ?? "", { completada: true }),
  );
  // A later run on the same day must neither add a second call nor open the finished one again.
  await avisarFidelizacion(empresa.store, momentoEnBogota(hoy, "10:00"));
  expect((await llamadas()).map(({ data }) => data.completada)).toEqual([true]);
});

test("a client isn't warned any more of points that he has spent, or that are gone", async () => {
  const automatizacion = { activa: true, responsable: "vera", hora: "09:00", diasVencimiento: 30 };
  // The reward costs all 20 points, so redeeming it leaves C2 with none to warn about.
  const programaId = await conPuntos({ automatizacion, recompensas: [{ ...recompensa, puntos: 20 }] }, "C2");
  await llamar("inscribirClienteFidelizacion", { clienteId: "C3", programaId });
  await llamar("crearPedidoSeguro", unPedido([unaLinea("ARROZ", 10)], { clienteId: "C3" }));
  const porLlamar = async () =>
    (await empresa.store.query({ collection: "crm_actividades" }))
      .filter(({ id, data }) => id.startsWith(programaId) && data.completada === false)
      .map(({ data }) => data.cliente_id)
      .sort();
  const hoy = diaEnBogota(Date.now());
  await avisarFidelizacion(empresa.store, momentoEnBogota(hoy, "09:00"));
  expect(await porLlamar()).toEqual(["C2", "C3"]);
  // The redemption itself withdraws the open call; no daily run comes between.
  await canjear(programaId, { clienteId: "C2" });
  expect(await porLlamar()).toEqual(["C3"]);
  // Day 30 is the last on which the points are good, so the call for C3 stays. On day 31 they are
  // gone, and the call goes with them.
  await avisarFidelizacion(empresa.store, momentoEnBogota(sumarDias(hoy, 30), "09:00"));
  expect(await porLlamar()).toEqual(["C3"]);
  await avisarFidelizacion(empresa.store, momentoEnBogota(sumarDias(hoy, 31), "09:00"));
  expect(await porLlamar()).toEqual([]);
});

test("nobody is called about a level or points that went back with the goods", async () => {
  const automatizacion = {
    activa: true,
    responsable: "vera",
    hora: "09:00",
    diasVencimiento: 30,
    avisarNivel: true,
  };
  const niveles = [
    { id: "plata", nombre: "Plata", umbral: 30, multiplicador: 1 },
    { id: "oro", nombre: "Oro", umbral: 60, multiplicador: 1 },
  ];
  const programaId = await guardar({ automatizacion, niveles });
  await llamar("inscribirClienteFidelizacion", { clienteId: "C3", programaId });
  const comprar = async (unidades: number) => {
    const pedido = unPedido([unaLinea("ARROZ", unidades)], { clienteId: "C3" });
    return (await llamar("crearPedidoSeguro", pedido)).pedidoId;
  };
  // Descriptions open with the programme's name; cutting "Club. " leaves what is to be said.
  // Sorting makes the order independent of the store.
  const porDecir = async () =>
    (await empresa.store.query({ collection: "crm_actividades" }))
      .filter(({ id, data }) => id.startsWith(programaId) && data.completada === false)
      .map(({ data }) => String(data.descripcion).slice("Club. ".length))
      .sort();
  // 15 units are 30 points and reach Plata, another 15 make 60 and reach Oro. One call is left,
  // for the higher level.
  const pedidos = [await comprar(15), await comprar(15)];
  expect(await porDecir()).toEqual(["Alcanzó el nivel Oro."]);
  const hoy = diaEnBogota(Date.now());
  await avisarFidelizacion(empresa.store, momentoEnBogota(hoy, "09:00"));
  expect(await porDecir()).toEqual([expect.stringContaining("60 puntos vencen"), "Alcanzó el nivel Oro."]);

  // With both orders void the client has neither the 60 points nor the level, so both open calls
  // must go.
  for (const pedidoId of pedidos) await empresa.mover(pedidoId, "ANULADO");
  expect(await porDecir()).toEqual([]);
  // 40 points reach Plata but not Oro. Having been announced and withdrawn before doesn't keep a
  // level from being announced again.
  await comprar(20);
  expect(await porDecir()).toEqual(["Alcanzó el nivel Plata."]);
});

test("who buys again isn't asked why he doesn't", async () => {
  const automatizacion = { activa: true, responsable: "vera", hora: "09:00", diasInactividad: 30 };
  const programaId = await conPuntos({ automatizacion }, "C3");
  const hoy = diaEnBogota(Date.now());
  const ultimaCompra = sumarDias(hoy, -40);
  // Forty days without a purchase, where 30 are enough for a call.
  await empresa.store.commit(async (tx) =>
    tx.update("fidelizacion_cuentas", `${programaId}_C3`, { ultimaCompra }),
  );
  await avisarFidelizacion(empresa.store, momentoEnBogota(hoy, "09:00"));
  // The id ends with the day on which the client became inactive, his last purchase plus 30 days,
  // which here is ten days ago.
  const llamada = () =>
    empresa.read("crm_actividades", `${programaId}_C3_INACTIVIDAD_${sumarDias(ultimaCompra, 30)}`);
  expect(await llamada()).toMatchObject({ completada: false });
  // The programme gives its clients more time by now.
  await empresa.store.commit(async (tx) =>
    tx.merge("fidelizacion_programas", programaId, { automatizacion: { diasInactividad: 60 } }),
  );
  // With 60 days in force, an id worked out from today's setting would name a day that has no
  // call. The open one must be found and finished all the same.
  await llamar("crearPedidoSeguro", unPedido([unaLinea("ARROZ", 10)], { clienteId: "C3" }));
  expect(await llamada()).toMatchObject({ completada: true });
});

test("nor is who buys more on an order that is older than these calls", async () => {
  const programaId = await guardar();
  await llamar("inscribirClienteFidelizacion", { clienteId: "C3", programaId });
  const { pedidoId, updatedAtMs } = await llamar(
    "crearPedidoSeguro",
    unPedido([unaLinea("ARROZ", 10)], { clienteId: "C3" }),
  );
  const automatizacion = { activa: true, responsable: "vera", hora: "09:00", diasInactividad: 30 };
  // The automation comes after the order, so the order was stored when the programme made no
  // calls.
  await guardar({ automatizacion }, { id: programaId, version: 1 });
  const hoy = diaEnBogota(Date.now());
  // Exactly 30 days ago, so the client becomes inactive today and the call's id ends with today.
  await empresa.store.commit(async (tx) =>
    tx.update("fidelizacion_cuentas", `${programaId}_C3`, { ultimaCompra: sumarDias(hoy, -30) }),
  );
  await avisarFidelizacion(empresa.store, momentoEnBogota(hoy, "09:00"));
  const llamada = () => empresa.read("crm_actividades", `${programaId}_C3_INACTIVIDAD_${hoy}`);
  expect(await llamada()).toMatchObject({ completada: false });
  // Doubles the order from 10 to 20 units. No new order is placed, so the edit alone has to count
  // as buying again and finish the call.
  await llamar("editarPedidoSeguro", {
    pedidoId,
    patch: { items: [unaLinea("ARROZ", 20)], total: 40_000 },
    opciones: { expectedUpdatedAtMs: updatedAtMs, cambioRelacionadoVersion: 2 },
  });
  expect(await llamada()).toMatchObject({ completada: true });
});
