/*
 * Runs the life of a delivery route from invoice to closing against one test company, and checks
 * what each step does to stock, debts, cash, pay and notices. The helpers of jornadaDe invoice
 * orders, give them out and record visits; empresa.call acts as a given person, and empresa.mover
 * changes an order's state as the office does. The company is shared by the tests, so stock and
 * debt are compared with a reading taken inside each test. In most figures an order is 10 units of
 * ARROZ at 2,000, which makes 20,000.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, test } from "vitest";
import { ESTADOS_PEDIDO, type LineaPedido } from "#domain/pedidos/pedido";
import { aMilisegundos, diaEnBogota, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { unaLinea } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { jornadaDe, openConRutas, unaEntrega, unaNovedad } from "../../testing/jornadaDePrueba";
import { porLeer } from "../../testing/porLeer";
import type { Person } from "../../testing/testCompany";

const empresa = await forThisFile(openConRutas);
// Whatever a test has done, refusals included, must leave no record in the store pointing at
// something that isn't there.
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

const { facturar, despachar, enRuta, entregar, visitas } = jornadaDe(() => empresa);
/**
 * Read afresh at each call, since the tests compare a reading from before with one from after.
 */
const stock = async () => Number((await empresa.read("productos", "ARROZ")).stock_disponible);

test("a day's route: goods, money, debts, figures and pay are right when it is closed", async () => {
  const antes = await stock();
  const { manifiestoId, pedidos } = await enRuta("C1", "C2", "CREDITO", "C3", "C1");
  const [total = "", parcial = "", credito = "", rechazado = "", reenvio = ""] = pedidos;
  // Five orders of 20,000 declare 100,000, and 2% of that is the 2,000 of tarifaCantidad. C1 has
  // two orders but is one stop, hence 4. The number MAN-000001 holds only while no earlier test
  // makes a route.
  expect(await empresa.read("manifiestos_entrega", manifiestoId)).toMatchObject({
    numeroManifiesto: "MAN-000001",
    totalValorDeclarado: 100_000,
    puntosEntrega: 4,
    tarifaCantidad: 2_000,
    tarifaKm: 11_000,
    tarifaBase: 33_000,
    pedidosIds: pedidos,
  });
  expect(await empresa.read("pedidos", total)).toMatchObject({
    estado: "EN RUTA",
    entregadorAsignadoId: "ener",
  });

  // Nothing has been visited yet, so closing must be refused and leave the route running for the
  // visits below.
  await expect(
    empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId }),
  ).rejects.toThrow("Gestiona todos los pedidos antes de cerrar la jornada.");
  // One visit for each outcome: paid in full by two methods, part kept, credit with a first
  // payment, refused, and postponed.
  await entregar(unaEntrega(total, 10, { efectivo: 15_000, transferencia: 5_000 }));
  await entregar(unaEntrega(parcial, 4, { efectivo: 8_000 }));
  await entregar(unaEntrega(credito, 10, { transferencia: 3_000 }));
  await entregar(unaNovedad(rechazado, "RECHAZADO", "Anulación: Pedido Duplicado"));
  await entregar(unaNovedad(reenvio, "NO_ENTREGADO", "Reprogramación: Local Cerrado"));
  // What is postponed stays on the truck.
  expect(antes - (await stock())).toBe(10 + 4 + 10 + 10);
  expect(await empresa.read("pedidos", rechazado)).toMatchObject({
    estado: "RECHAZADO",
    motivoRechazo: "Pedido Duplicado",
    novedadGestionada: false,
  });
  // The order is worth 20,000 and 3,000 came by transfer, so 17,000 is still owed.
  expect(await empresa.read("cartera_facturas", credito)).toMatchObject({
    estado: "PARCIAL",
    saldoPendiente: 17_000,
  });

  expect(await empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId })).toEqual({});
  // Closing a second time gives the same answer instead of an error, so a phone that missed the
  // first reply can ask again.
  expect(await empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId })).toEqual({});
  // Collected: 20,000 + 8,000 + 3,000 = 31,000, of which 15,000 + 8,000 = 23,000 in cash. The 2%
  // is now taken on what was collected, 620 in place of 2,000, and the pay goes from 33,000 to
  // 31,620.
  expect(await empresa.read("manifiestos_entrega", manifiestoId)).toMatchObject({
    estado: "FINALIZADO",
    recaudoTotal: 31_000,
    recaudoEfectivoTotal: 23_000,
    entregadosTotal: 2,
    entregadosParcial: 1,
    rechazados: 1,
    noEntregados: 1,
    porcentajeEfectividad: 50,
    tarifaCantidad: 620,
    tarifaBase: 31_620,
  });
  // The route has gone from his phone, and the money is still in his pocket: that is all he has to read of it.
  const avisos = await porLeer(empresa.store, { refId: manifiestoId });
  expect(avisos.map(({ userId, mensaje }) => [userId, String(mensaje).replace(/\s/g, " ")])).toEqual([
    ["ener", "MAN-000001: Recaudaste $ 23.000 en efectivo."],
  ]);

  // The postponed order can go out again once its route is closed. Its status is blank so that it
  // can be visited anew, and reprogramado remembers the first attempt.
  const otraVez = await despachar([reenvio]);
  expect(otraVez.numeroManifiesto).toBe("MAN-000002");
  expect(await empresa.read("pedidos", reenvio)).toMatchObject({
    estado: "EN RUTA",
    entregaInfo: { status: "", reprogramado: true },
  });
});

// Covers both ways to be on the way without an open route: one order whose route has closed, and
// one that never had any.
test("an order that is on its way with no open route can be given one", async () => {
  const { manifiestoId, pedidos } = await enRuta("C1");
  const [pedido = ""] = pedidos;
  // While the route is open the same order is refused, so the later success is due to the closing.
  await expect(despachar([pedido])).rejects.toThrow("ya está en otra ruta");
  await entregar(unaNovedad(pedido, "NO_ENTREGADO", "Reprogramación: Local Cerrado"));
  await empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId });
  // Nobody's phone shows it: its route is closed.
  await empresa.mover(pedido, "EN RUTA");
  const [suelto = ""] = await facturar("C2");
  // Put on its way by hand: it has no route behind it that could be open.
  await empresa.mover(suelto, "ENVIADO");
  const nueva = await despachar([pedido, suelto]);
  expect(await empresa.read("pedidos", suelto)).toMatchObject({
    estado: "EN RUTA",
    manifiestoId: nueva.manifiestoId,
  });
});

// Runs once for each state an order can have, so a state added to ESTADOS_PEDIDO is tested without
// a change here.
test.each(ESTADOS_PEDIDO)(
  "whatever the office does to his order, its driver can end his day: %s",
  async (estado) => {
    const { manifiestoId, pedidos } = await enRuta("C1", "C2");
    const [pedido = "", otro = ""] = pedidos;
    // C1 pays on delivery, so the office can mark the order ENTREGADO only together with its
    // 20,000.
    const recaudo = estado === "ENTREGADO" ? { recaudo: { montoEfectivo: 20_000 } } : {};
    // Kept as a promise, not awaited yet, because two of the states have to be refused and the
    // others must succeed.
    const cambio = estado === "EN RUTA" ? null : empresa.mover(pedido, estado, recaudo);
    // Only a visit knows how much came back.
    const aMano = estado !== "PARCIAL" && estado !== "DEVOLUCION";
    if (aMano) await cambio;
    else await expect(cambio).rejects.toThrow("Si devolvió todo, anula el pedido.");
    await entregar(unaEntrega(otro, 10, { efectivo: 20_000 }));
    const cerrar = () => empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId });
    // What isn't done by now he can do.
    await cerrar().catch(() => entregar(unaEntrega(pedido, 10, { efectivo: 20_000 })));
    expect(await cerrar()).toEqual({});
  },
);

// Goods handed over on credit and then taken back must undo both the stock and the debt, for
// either state that the office may choose.
test.each(["RECHAZADO", "ANULADO"])("who gave everything back owes nothing: %s", async (estado) => {
  const antes = await stock();
  const deuda = async () => Number((await empresa.read("clientes", "CREDITO")).creditoComprometido);
  const debia = await deuda();
  const { manifiestoId, pedidos } = await enRuta("CREDITO", "C1");
  const [devuelto = "", otro = ""] = pedidos;
  // No money is given, so the full 20,000 becomes debt until the next line takes it back.
  await entregar(unaEntrega(devuelto, 10));
  await empresa.mover(devuelto, estado);
  // The first order's 10 units are back; the 10 still missing are on the truck for the other
  // client.
  expect(await stock()).toBe(antes - 10);
  expect(await deuda()).toBe(debia);
  await entregar(unaEntrega(otro, 10, { efectivo: 20_000 }));
  await empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId });
  // Voided after the route has closed, and the last 10 units return all the same.
  await empresa.mover(otro, "ANULADO");
  expect(await stock()).toBe(antes);
});

test("an order that was set to returned in earlier days can still be voided", async () => {
  const antes = await stock();
  const [pedido = ""] = await facturar("C1");
  // Written straight to the store because empresa.mover refuses this state, as the test over all
  // states shows.
  await empresa.store.commit(async (tx) => tx.update("pedidos", pedido, { estado: "DEVOLUCION" }));
  await empresa.mover(pedido, "ANULADO");
  expect(await stock()).toBe(antes);
});

// Four orders, each with its own fate: a payment corrected, a payment annulled in part, one
// collected by the office and one left as it was.
test("a route closes with the cash that its delivery person has collected and that is in force", async () => {
  const { manifiestoId, pedidos } = await enRuta("CREDITO", "CREDITO", "C1", "C2");
  const [corregido = "", anulado = "", deOficina = "", suyo = ""] = pedidos;
  await entregar(unaEntrega(corregido, 10, { efectivo: 10_000 }));
  await entregar(unaEntrega(anulado, 10, { efectivo: 2_000, transferencia: 3_000 }));
  await entregar(unaEntrega(suyo, 10, { efectivo: 20_000 }));
  await empresa.mover(deOficina, "ENTREGADO", { recaudo: { montoEfectivo: 20_000 } });
  // An order paid by two methods has two payments, so the method is needed to pick the right one.
  const abonoDe = async (pedidoId: string, metodo = "EFECTIVO") => {
    const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
    const abonos = await empresa.store.query({ collection: "cartera_abonos", filters });
    return abonos.find(({ data }) => data.metodo === metodo)?.id;
  };
  // The payment's revision goes up with each correction: the first call, with 1,000, meets
  // revision 1 and the later one, with 5,000, revision 2.
  const corregir = async (importe: number) =>
    empresa.call(empresa.admin, "editarAbonoCliente", {
      id: await abonoDe(corregido),
      revision: importe === 1_000 ? 1 : 2,
      revisionCobro: 0,
      importe,
      metodo: "EFECTIVO",
      banco: "",
      observacion: "",
      motivo: "Sobraba un cero",
      requestId: randomUUID(),
    });
  await corregir(1_000);
  const anular = { id: await abonoDe(anulado), motivo: "Billetes falsos" };
  await empresa.call(empresa.admin, "anularAbonoCliente", anular);
  // Of 2,000 in cash and 3,000 by transfer only the transfer is left, and the order's own record
  // follows.
  expect(await empresa.read("pedidos", anulado)).toMatchObject({
    registroEntrega: { recaudo: { monto: 3_000, metodo: "TRANSFERENCIA", montoEfectivo: 0 } },
  });

  await empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId });
  // 1,000 corrected + 3,000 by transfer + 20,000 = 24,000, of which 21,000 in cash, and 2% is 480.
  // The 20,000 that the office took for deOficina isn't his and stays out.
  const cierre = { recaudoTotal: 24_000, recaudoEfectivoTotal: 21_000, tarifaCantidad: 480 };
  expect(await empresa.read("manifiestos_entrega", manifiestoId)).toMatchObject(cierre);
  // A correction after the closing changes the payment but not the figures with which the route
  // was closed.
  await corregir(5_000);
  expect(await empresa.read("manifiestos_entrega", manifiestoId)).toMatchObject(cierre);
});

// The requestId tells a resend from a new visit; the content then decides whether it really is the
// same one.
test("a delivery sent again is booked once, and not in place of another", async () => {
  const { pedidos } = await enRuta("C1");
  const [pedido = ""] = pedidos;
  const requestId = randomUUID();
  const entrega = unaEntrega(pedido, 10, { efectivo: 20_000 });
  const primera = await entregar(entrega, { requestId });
  // Another hour and another score don't make it another delivery: the first answer comes back,
  // marked as repeated.
  const otraHora = { ...entrega, fecha: "2026-05-10T10:00:00.000Z", npsScore: 4 };
  expect(await entregar(otraHora, { requestId })).toEqual({ ...primera, repetido: true });
  // The same requestId with another outcome is refused rather than answered as booked, or the
  // phone would believe that the rejection was recorded.
  await expect(entregar(unaNovedad(pedido, "RECHAZADO", ""), { requestId })).rejects.toMatchObject({
    code: "already-exists",
    message: "Este pedido ya tiene otra entrega registrada. Revisa su estado en la ruta.",
  });
  // Sent without the earlier requestId it is a new visit, and the order has already had one.
  await expect(entregar(entrega)).rejects.toThrow("Este pedido ya fue gestionado.");
});

test("a visit takes place when the server hears of it, whatever the phone's clock says", async () => {
  const { pedidos } = await enRuta("C1");
  const entrega = {
    ...unaEntrega(pedidos[0] ?? "", 10, { efectivo: 20_000 }),
    fecha: "2099-01-01T00:00:00.000Z",
  };
  const { registroEntregaId, updatedAtMs } = await entregar(entrega);
  const { fecha: hora } = await empresa.read("registros_entregas", String(registroEntregaId));
  // The stored hour equals the server's time of the answer, so the 2099 of the payload has no
  // effect.
  expect(Date.parse(String(hora))).toBe(updatedAtMs);
});

test("a visit that the office has undone is not answered as booked, and can be made anew", async () => {
  const { pedidos } = await enRuta("C1");
  const [pedidoId = ""] = pedidos;
  const requestId = randomUUID();
  const entrega = unaEntrega(pedidoId, 10, { efectivo: 20_000 });
  await entregar(entrega, { requestId });
  await empresa.mover(pedidoId, "EN RUTA");
  // Answering with the first result would tell the phone that the order is delivered while the
  // office has it EN RUTA again.
  await expect(entregar(entrega, { requestId })).rejects.toMatchObject({ code: "already-exists" });
  expect(await empresa.read("pedidos", pedidoId)).toMatchObject({ estado: "EN RUTA" });
  expect(await entregar(entrega)).toMatchObject({ repetido: false });
});

// Goods on the truck are fixed until the door; the price isn't.
test("what a running route carries stays as it was loaded, whoever edits it; its price can be put right", async () => {
  const { manifiestoId, pedidos } = await enRuta("C1", "C2");
  const [pedidoId = "", otro] = pedidos;
  const editar = async (patch: object) => {
    // Each edit has to name the version it starts from, so the stamp is read just before every
    // call.
    const { updatedAt } = await empresa.read("pedidos", pedidoId);
    const opciones = { expectedUpdatedAtMs: aMilisegundos(updatedAt), cambioRelacionadoVersion: 2 };
    return empresa.call(empresa.admin, "editarPedidoSeguro", { pedidoId, patch, opciones });
  };
  const conLineas = (...items: LineaPedido[]) => ({
    items,
    total: items.reduce((suma, { subtotal }) => suma + subtotal, 0),
  });
  const enCamino = { message: expect.stringContaining("solo cambian en la puerta") };
  // Another client, fewer units, another product and one product more: each would make the order
  // differ from what was loaded.
  for (const patch of [
    { clienteId: "C3" },
    conLineas(unaLinea("ARROZ", 5)),
    conLineas(unaLinea("JABON", 10)),
    conLineas(unaLinea("ARROZ", 10), unaLinea("JABON", 1)),
  ]) {
    await expect(editar(patch)).rejects.toMatchObject(enCamino);
  }
  // The same 10 units with 10% off, 20,000 down to 18,000, pass because the load is unchanged.
  await editar({ ...conLineas(unaLinea("ARROZ", 10, { descuento: 10, subtotal: 18_000 })), notas: "Rebaja" });

  // Off the route it is the office's again, and another route may have it.
  await empresa.mover(pedidoId, "FACTURADO");
  // Moving it back to FACTURADO takes it off the route, after which the quantity refused above can
  // be changed.
  expect(await empresa.read("manifiestos_entrega", manifiestoId)).toMatchObject({ pedidosIds: [otro] });
  await editar(conLineas(unaLinea("ARROZ", 5)));
  await despachar([pedidoId]);
});

// Both cases end as a closed route without orders, but they differ in pay: one that had started
// keeps its 20,000, one that hadn't is worth nothing.
test.each([
  ["running, with the pay of its start", "EN_CURSO", { pagoBase: 20_000, totalPedidosRuta: 0 }],
  ["not begun, without any", "ASIGNADO", { tarifaBase: 0 }],
])("a route whose last order the office takes back is over: %s", async (_caso, estado, figuras) => {
  const { manifiestoId, pedidos } = await enRuta("C1");
  // The state is set by hand, so that one test serves a route that has begun and one that hasn't.
  await empresa.store.commit(async (tx) => tx.update("manifiestos_entrega", manifiestoId, { estado }));
  const [pedidoId = ""] = pedidos;
  await empresa.mover(pedidoId, "ANULADO");
  expect(await empresa.read("manifiestos_entrega", manifiestoId)).toMatchObject({
    estado: "FINALIZADO",
    pedidosIds: [],
    ...figuras,
  });
});

test("a partial delivery can be approved as it was, or undone with its money", async () => {
  const { pedidos } = await enRuta("CREDITO", "C2");
  const [aprobado = "", deshecho = ""] = pedidos;
  // Read with both orders loaded, so the figure below is what came back and not what was sold.
  const antes = await stock();
  await entregar(unaEntrega(aprobado, 4, { efectivo: 1_000 }));
  await entregar(unaEntrega(deshecho, 4, { efectivo: 8_000 }));
  // Approving a part accepts the visit as it was recorded, so it can't bring in the 7,000 that is
  // still owed.
  await expect(empresa.mover(aprobado, "ENTREGADO", { recaudo: { montoEfectivo: 7_000 } })).rejects.toThrow(
    "no recibe dinero",
  );
  await empresa.mover(aprobado, "ENTREGADO");
  await empresa.mover(deshecho, "FACTURADO");
  // Approved: six came back. Undone: the whole order is out again.
  expect((await stock()) - antes).toBe(6);
  const pedido = await empresa.read("pedidos", aprobado);
  // The order shrinks to the 4 units that stayed: 4 × 2,000 = 8,000, less the 1,000 paid leaves
  // 7,000 owed.
  expect(pedido).toMatchObject({
    estado: "ENTREGADO",
    items: [{ unidades: 4 }],
    total: 8_000,
    creditoSaldoPendiente: 7_000,
    novedadGestionada: true,
  });
  // The record of the visit still tells the 10 asked for and the 4 delivered, although the order
  // itself now says 4.
  const { id } = Object(pedido.registroEntrega);
  expect(await empresa.read("registros_entregas", id)).toMatchObject({
    items: [{ cantidadSolicitada: 10, cantidadEntregada: 4, causaNovedad: "CLIENTE_SIN_DINERO" }],
  });
});

// Takes two equal partial deliveries along different ways, straight approval and voiding followed
// by restoring the visit, and expects the same result.
test.each(["C1", "CREDITO"])(
  "a part that stayed with %s stays the part, also where it was taken back",
  async (cliente) => {
    const { pedidos } = await enRuta(cliente, cliente);
    const [aprobado = "", anulado = ""] = pedidos;
    // C1 has to pay the whole 8,000 of the part that stays; on credit a smaller sum will do.
    const efectivo = cliente === "C1" ? 8_000 : 3_000;
    const antes = await stock();
    for (const id of pedidos) await entregar(unaEntrega(id, 4, { efectivo }));
    await empresa.mover(aprobado, "ENTREGADO");
    await empresa.mover(anulado, "ANULADO");
    const [visita] = await visitas(anulado);
    const recaudo = { montoEfectivo: efectivo };
    // Naming the visit restores that delivery of 4 units; the order is not delivered anew with its
    // original 10.
    await empresa.mover(anulado, "ENTREGADO", { registroEntregaId: visita?.id, recaudo });
    // Gathers the fields in which the two ways could differ, and leaves out ids and times, which
    // differ anyway.
    const loQueCuenta = async (id: string) => {
      const pedido = await empresa.pedido(id);
      const { estado, total, items = [], creditoSaldoPendiente, registroEntrega, entregaInfo } = pedido;
      const { entregadorId, recaudo } = registroEntrega ?? {};
      const unidades = items.map((linea) => linea.unidades);
      const visita = [entregadorId, recaudo?.montoEfectivo, entregaInfo?.status];
      return { estado, total, unidades, creditoSaldoPendiente, visita };
    };
    expect(await loQueCuenta(anulado)).toEqual(await loQueCuenta(aprobado));
    expect((await loQueCuenta(anulado)).total).toBe(8_000);
    // Six units came back from each order, so voiding and restoring in between must neither add
    // nor lose stock.
    expect(await stock()).toBe(antes + 2 * (10 - 4));
  },
);

test("what a client has since a visit he owes, whatever he has bought on credit meanwhile", async () => {
  const { pedidos } = await enRuta("CREDITO");
  const [pedidoId = ""] = pedidos;
  await entregar(unaEntrega(pedidoId, 10));
  await empresa.mover(pedidoId, "ANULADO");
  const { creditoConfiguracion, creditoComprometido } = await empresa.read("clientes", "CREDITO");
  // Sets the credit limit to exactly what is already committed, which leaves no room for another
  // 20,000.
  const gastado = { ...Object(creditoConfiguracion), cupo: creditoComprometido };
  await empresa.store.commit(async (tx) =>
    tx.update("clientes", "CREDITO", { creditoConfiguracion: gastado }),
  );
  await expect(empresa.mover(pedidoId, "ENTREGADO")).rejects.toThrow("El cupo disponible no cubre");
  const [visita] = await visitas(pedidoId);
  // The same change that was just refused passes once it names the visit: the goods were handed
  // over then, so the limit isn't asked again.
  await empresa.mover(pedidoId, "ENTREGADO", { registroEntregaId: visita?.id });
  expect(await empresa.read("pedidos", pedidoId)).toMatchObject({ creditoSaldoPendiente: 20_000 });
  await empresa.mover(pedidoId, "ANULADO");
  // The other tests use the same client, so his debt is voided and his old limit put back.
  const deAntes = Object(creditoConfiguracion);
  await empresa.store.commit(async (tx) =>
    tx.update("clientes", "CREDITO", { creditoConfiguracion: deAntes }),
  );
});

// The visit was made by ener, the route passes to rosa, and only then does the office restore the
// visit.
test("nobody is paid for a visit of whoever had his route before", async () => {
  const { manifiestoId, pedidos } = await enRuta("C1", "C2");
  const [visitado = ""] = pedidos;
  await entregar(unaEntrega(visitado, 10, { efectivo: 20_000 }));
  await empresa.mover(visitado, "ANULADO");
  const relevo = { requestId: randomUUID(), manifiestoId, entregadorId: "rosa" };
  await empresa.call(empresa.admin, "actualizarEntregadorManifiestoSeguro", relevo);
  // Read after the change of driver, so that restoring the visit is the one thing that could still
  // alter it.
  const { tarifaBase } = await empresa.read("manifiestos_entrega", manifiestoId);
  const [visita] = await visitas(visitado);
  const recaudo = { montoEfectivo: 20_000 };
  await empresa.mover(visitado, "ENTREGADO", { registroEntregaId: visita?.id, recaudo });
  expect(await empresa.read("manifiestos_entrega", manifiestoId)).toMatchObject({ tarifaBase });
  expect(await empresa.read("pedidos", visitado)).toMatchObject({
    registroEntrega: { entregadorId: "ener" },
  });
});

test("who keeps the stock hears which goods came back damaged, and not of the rain", async () => {
  const { pedidos } = await enRuta("C1", "C2", "C3");
  const [averiado = "", corto = "", lluvia = ""] = pedidos;
  const entrega = unaEntrega(averiado, 8, { efectivo: 16_000 });
  // Eight of ten delivered, and the missing two marked as damaged on the way.
  const items = entrega.items.map((linea) => ({ ...linea, causaNovedad: "AVERIA_RUTA" }));
  await entregar({ ...entrega, items });
  await entregar(unaEntrega(corto, 8, { efectivo: 16_000 }));
  // These lines still carry the cause of damage with nothing delivered, yet a postponed visit must
  // raise no notice: the goods stay on the truck.
  await entregar({
    ...unaNovedad(lluvia, "NO_ENTREGADO", "Reprogramación: Lluvia / Clima"),
    items: items.map((linea) => ({ ...linea, cantidadEntregada: 0 })),
  });
  const filters = [{ field: "tipo", operator: "==", value: "AVERIA" } as const];
  const avisos = await empresa.store.query({ collection: "crm_notificaciones", filters });
  // The list has to match in length too, so a notice for the short delivery or for the rain would
  // fail here.
  expect(avisos.map(({ data }) => data)).toMatchObject([
    {
      userId: "ana",
      refId: "ARROZ",
      mensaje: expect.stringMatching(/^2 unidades averiadas de ARROZ, de Tienda C1, factura FV/),
    },
  ]);

  // Stands in for the imported helper of that name within this test, and counts unread damage
  // notices for everybody.
  const porLeer = () =>
    empresa.store.count("crm_notificaciones", [...filters, { field: "read", operator: "==", value: false }]);
  expect(await porLeer()).toBe(1);
  // It goes out whole again: nothing of it lies in the warehouse.
  await empresa.mover(averiado, "FACTURADO");
  expect(await porLeer()).toBe(0);
});

test("an order delivered in part may be invoiced for what stayed, once", async () => {
  const { pedidos } = await enRuta("CREDITO");
  const [pedidoId = ""] = pedidos;
  await entregar(unaEntrega(pedidoId, 4));
  // Read after the visit, when the 6 units are back already; the approval must not return them a
  // second time.
  const antes = await stock();
  const aprobar = async () => {
    const expectedUpdatedAtMs = aMilisegundos((await empresa.read("pedidos", pedidoId)).updatedAt);
    return empresa.call(empresa.admin, "editarPedidoSeguro", {
      pedidoId,
      patch: {},
      opciones: { expectedUpdatedAtMs, modo: "APROBACION_PARCIAL", reintegroKey: "k1" },
    });
  };
  const aprobada = await aprobar();
  // The second approval uses the same reintegroKey and has to give the same answer, not an error
  // or another deduction.
  expect(await aprobar()).toEqual(aprobada);
  expect(await empresa.read("pedidos", pedidoId)).toMatchObject({
    total: 8_000,
    totalAntesSaldo: 8_000,
    items: [{ unidades: 4 }],
  });
  expect(await stock()).toBe(antes);
});

/**
 * entrega builds the record from the order's id, campos overrides what is sent beside it, and the
 * last two are the refusal expected.
 */
type Caso = [
  caso: string,
  entrega: (pedido: string) => unknown,
  campos: object,
  code: string,
  message: string,
];

// Several cases break more than one rule: those for the version, the name and the quantity bring
// no money either. The expected message therefore also fixes which check speaks first.
test.each<Caso>([
  [
    "an old application",
    (id) => unaEntrega(id, 10),
    { versionTesoreria: 0 },
    "failed-precondition",
    "Actualiza la aplicación para registrar entregas.",
  ],
  [
    "an application without a version",
    (id) => unaEntrega(id, 10),
    { versionTesoreria: undefined },
    "failed-precondition",
    "Actualiza la aplicación para registrar entregas.",
  ],
  ["no record", () => ({}), {}, "invalid-argument", "El registro de entrega no es válido."],
  ["an unknown order", () => unaEntrega("X", 10), {}, "not-found", "No encontramos este pedido."],
  [
    "somebody else's name",
    (id) => ({ ...unaEntrega(id, 10), entregadorId: "ana" }),
    {},
    "permission-denied",
    "Este pedido no está asignado a tu ruta.",
  ],
  [
    "more than was ordered",
    (id) => unaEntrega(id, 11),
    {},
    "invalid-argument",
    "Las cantidades entregadas no coinciden con el pedido.",
  ],
  [
    "another outcome than the quantities say",
    (id) => ({ ...unaEntrega(id, 4, { efectivo: 8_000 }), estadoFinal: "ENTREGADO_TOTAL" }),
    {},
    "invalid-argument",
    "El resultado de la entrega no coincide con las cantidades.",
  ],
  [
    "less money than is due",
    (id) => unaEntrega(id, 10, { efectivo: 19_999 }),
    {},
    "failed-precondition",
    "El recaudo debe sumar 20.000.",
  ],
])("no delivery is booked with: %s", async (_caso, entrega, campos, code, message) => {
  const { pedidos } = await enRuta("C1");
  await expect(entregar(entrega(pedidos[0] ?? ""), campos)).rejects.toMatchObject({ code, message });
});

test("a route takes no day more than a year ahead", async () => {
  const hoy = diaEnBogota(Date.now());
  const pedidos = await facturar("C1");
  // 367 days ahead is refused and 366 accepted, so the limit lies exactly between them. The
  // refusal must also leave the orders free, as the next line gives out the same ones.
  await expect(despachar(pedidos, { fecha: sumarDias(hoy, 367) })).rejects.toThrow("a más de un año");
  await despachar(pedidos, { fecha: sumarDias(hoy, 366) });
});

test("a route that hasn't begun delivers and closes nothing", async () => {
  const [pedido = ""] = await facturar("C1");
  // Given out but not started, which is where it differs from what enRuta returns.
  const { manifiestoId } = await despachar([pedido]);
  await expect(entregar(unaEntrega(pedido, 10, { efectivo: 20_000 }))).rejects.toThrow(
    "La ruta de este pedido no está en curso.",
  );
  await expect(
    empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId }),
  ).rejects.toThrow("Inicia la ruta antes de cerrar la jornada.");
  // The order is taken from the moment the route is made, so it can't be given out again while
  // that route waits.
  await expect(despachar([pedido])).rejects.toMatchObject({ code: "failed-precondition" });
});

// Each row changes one thing in a request that would otherwise pass. 1e308 is a valid number, so
// it is the upper limit on kilometres that has to stop it.
test.each<[string, object, () => Person, { code: string; message: string }]>([
  [
    "by a delivery person",
    {},
    () => empresa.entregador,
    { code: "permission-denied", message: "No tienes permiso para crear manifiestos." },
  ],
  [
    "for somebody who doesn't deliver",
    { entregadorId: "vera" },
    () => empresa.admin,
    { code: "failed-precondition", message: "Esta persona no puede llevar rutas. Elige a otra." },
  ],
  [
    "without orders",
    { pedidosIds: [] },
    () => empresa.admin,
    { code: "invalid-argument", message: "Revisa los pedidos y los datos de la ruta." },
  ],
  [
    "around the world",
    { tipoDespacho: "VIAJERO", kmRuta: 1e308 },
    () => empresa.admin,
    { code: "invalid-argument", message: "Revisa los pedidos y los datos de la ruta." },
  ],
  [
    "with an order that doesn't exist",
    { pedidosIds: ["X"] },
    () => empresa.admin,
    { code: "failed-precondition", message: "El pedido X no se puede despachar." },
  ],
])("no route is made %s", async (_caso, ruta, quien, rechazo) => {
  // An order is invoiced in every case; a row with its own pedidosIds replaces it.
  await expect(despachar(await facturar("C1"), ruta, quien())).rejects.toMatchObject(rechazo);
});

test.each(["EN RUTA", "NO ENTREGADO"])(
  "an order that nobody has visited leaves its open route once it is void, and the pay follows: %s",
  async (estado) => {
    const { manifiestoId, pedidos } = await enRuta("C1", "C2");
    // Makes the pay look registered before the change, with the 28,800 of two stops, so that the
    // expense has something to be corrected from.
    await empresa.store.commit(async (tx) => {
      tx.update("manifiestos_entrega", manifiestoId, { gastosPagados: true });
      tx.create("gastos_generales", manifiestoId, { manifiestoId, concepto: "Pago entrega", monto: 28_800 });
    });
    const [pedidoId = "", otro] = pedidos;
    // Its client has told the office.
    if (estado !== "EN RUTA") await empresa.mover(pedidoId, estado);
    const respuesta = await empresa.mover(pedidoId, "ANULADO");
    // The answer names the route that the order has left.
    expect(respuesta.manifiestoIdDesvinculado).toBe(manifiestoId);
    // The pay falls by 1,900: 400 is the 2% on the order's 20,000, and 1,500 goes with the stop
    // that is no longer made.
    expect(await empresa.read("manifiestos_entrega", manifiestoId)).toMatchObject({
      pedidosIds: [otro],
      tarifaBase: 26_900,
    });
    // The expense follows to the same 26,900, and gets the account code it was created without.
    expect(await empresa.read("gastos_generales", manifiestoId)).toMatchObject({
      monto: 26_900,
      codigoCuentaContable: "51355002",
    });
  },
);
