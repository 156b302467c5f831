/*
 * Exercises the life of client payments through the functions people call: booking, correcting,
 * voiding, grouping under one receipt, reporting by a seller, and keeping promises to pay. One
 * company is opened for the whole file and its store is shared, so tests sell invoices of their
 * own and look at those. A unit sells for 1,000, so `vender(20)` makes an invoice of 20,000. Most
 * calls go through `llamar` as the accountant, while sellers report through `empresa.call`;
 * results are then read back from the stored records.
 */
import { randomUUID } from "node:crypto";
import { afterEach, describe, expect, test } from "vitest";
import { aMilisegundos } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { conCartera, unAbono } from "../../testing/cartera";
import { openDistribuidora } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { saldosDeCuentas } from "../../testing/saldoDeCuenta";
import type { Person } from "../../testing/testCompany";

const empresa = await conCartera(await forThisFile(openDistribuidora));
// The check covers the store that the tests share, so a relation broken by one test would also
// fail those that run after it.
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

const factura = (id: string) => empresa.read("cartera_facturas", id);
const llamar = (nombre: string, solicitud: object) => empresa.call(empresa.contadora, nombre, solicitud);
const banco = { metodo: "TRANSFERENCIA", banco: "Banco Uno" };

/** The client promises to pay some of an invoice. */
async function prometer(pedidoId: string, importe: number, campos: object = {}): Promise<string> {
  // `campos` is spread last and can override what stands here; with an `id` and a `version` it
  // saves an existing record again. The `requestId` is added after it, so each call is a request
  // of its own.
  const promesa = { clienteId: "CREDITO", pedidoId, tipo: "PROMESA", estado: "PENDIENTE", importe };
  const seguimiento = { responsable: "vera", proximaFecha: "2026-05-08", proximaHora: "09:00" };
  const solicitud = { ...promesa, ...seguimiento, detalle: "Paga el viernes", version: 0, ...campos };
  const { id } = await llamar("guardarGestionCartera", { ...solicitud, requestId: randomUUID() });
  return String(id);
}

/** What the treasury's accounts hold of the payments of an invoice. */
async function enCaja(pedidoId: string): Promise<{ [cuenta: string]: number }> {
  const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
  const movimientos = await empresa.store.query({ collection: "tesoreria_movimientos", filters });
  // Movements are netted by account, so money that came and went shows as an account at 0 and not
  // as a missing one.
  return Object.fromEntries(saldosDeCuentas(movimientos.map(({ data }) => data)));
}

test("a payment sent twice is booked once, and frees the client's credit", async () => {
  const pedidoId = await empresa.vender(20);
  const antes = await empresa.read("clientes", "CREDITO");
  const solicitud = { ...unAbono(5_000.5), pedidoId };
  // Both calls carry the same `requestId`, because the request is built once, and they run at the
  // same time. They must end in the same payment, not in one payment and one failure.
  const [uno, otro] = await Promise.all([1, 2].map(() => llamar("registrarAbonoCliente", solicitud)));
  expect(uno?.abonoId).toBe(otro?.abonoId);
  expect(await factura(pedidoId)).toMatchObject({
    estado: "PARCIAL",
    abonado: 5_000.5,
    saldoPendiente: 14_999.5,
  });
  expect(await empresa.read("pedidos", pedidoId)).toMatchObject({ creditoSaldoPendiente: 14_999.5 });
  const cliente = await empresa.read("clientes", "CREDITO");
  // Taken off once: booking both calls would have freed 10,001.
  expect(cliente.creditoComprometido).toBe(Number(antes.creditoComprometido) - 5_000.5);
  expect(cliente.creditoUpdatedAt).not.toBe(antes.creditoUpdatedAt);
  await empresa.abonar(pedidoId, 14_999.5, banco);
  expect(await factura(pedidoId)).toMatchObject({ estado: "PAGADA", saldoPendiente: 0 });
  // Cash lands in 1105 and the transfer in 1110, while 1305 falls by their sum, so the three add
  // up to 0.
  expect(await enCaja(pedidoId)).toEqual({ 1105: 5_000.5, 1110: 14_999.5, 1305: -20_000 });
});

test("a payment is corrected and voided, and the money with it", async () => {
  const pedidoId = await empresa.vender(20);
  const id = await empresa.abonar(pedidoId, 20_000);
  const abierto = await llamar("consultarAbonoCliente", { id });
  // The payment may be corrected up to 20,000 although the invoice has no balance left, because
  // its own amount counts as available. It was not part of a group collection, hence
  // `revisionCobro` 0.
  expect(abierto).toMatchObject({ revision: 1, revisionCobro: 0, maximo: 20_000, reciboCompartido: false });
  // The revision that was read travels along in `abierto`; the later fields replace the amount and
  // the method.
  const edicion = { ...abierto, ...banco, importe: 8_000, motivo: "Era una transferencia" };
  await llamar("editarAbonoCliente", { ...edicion, requestId: randomUUID() });
  expect(await factura(pedidoId)).toMatchObject({ estado: "PARCIAL", saldoPendiente: 12_000 });
  expect(await enCaja(pedidoId)).toEqual({ 1105: 0, 1110: 8_000, 1305: -8_000 });
  // A new `requestId` makes this a second edit and not a repeat of the first, so it is the
  // outdated revision that gets it refused.
  await expect(llamar("editarAbonoCliente", { ...edicion, requestId: randomUUID() })).rejects.toThrow(
    "El abono cambió mientras lo editabas.",
  );

  const reporte = { ...unAbono(5_000), pedidoId, clienteId: "CREDITO" };
  await empresa.call(empresa.vendedora, "reportarCobroCliente", reporte);
  // The revision is read again so that the next refusal comes from the amount. The open 12,000 and
  // the payment's own 8,000 make 20,000, of which 5,000 is set aside by the report: 15,000 remain.
  const { revision } = await llamar("consultarAbonoCliente", { id });
  const demasiado = { ...edicion, revision, importe: 20_000, requestId: randomUUID() };
  // `\s` also matches a no-break space, which currency formatting may put after the sign.
  await expect(llamar("editarAbonoCliente", demasiado)).rejects.toThrow(/que ahora es \$\s15\.000\.$/);
  // Rejecting the report releases the 5,000 that it had set aside.
  await llamar("resolverReporteCobro", { id: reporte.requestId, accion: "RECHAZAR", motivo: "No lo trajo" });

  await llamar("anularAbonoCliente", { id, motivo: "Cheque devuelto" });
  expect(await factura(pedidoId)).toMatchObject({ estado: "ABIERTA", saldoPendiente: 20_000 });
  expect(await enCaja(pedidoId)).toEqual({ 1105: 0, 1110: 0, 1305: 0 });
  await expect(llamar("anularAbonoCliente", { id, motivo: "Otra vez" })).rejects.toThrow("ya está anulado");
  const historial = await llamar("consultarHistorialCreditoCliente", {
    clienteId: "CREDITO",
    pedidoId,
    limite: 3,
  });
  // Newest first, and cut at three while the totals cover the whole history. The original payment
  // shows its corrected amount of 8,000, not the 20,000 it was booked with, and is marked as
  // voided.
  expect(historial).toMatchObject({
    movimientos: [
      { tipo: "ANULACION_ABONO", importe: 8_000, motivo: "Cheque devuelto" },
      { tipo: "EDICION_ABONO", importe: 8_000, motivo: "Era una transferencia" },
      { tipo: "ABONO", importe: 8_000, abonoAnulado: true },
    ],
    totalAbonos: 0,
    totalMovimientos: 5,
  });
});

test("one collection pays several invoices or none, and its receipt follows what becomes of them", async () => {
  const [una = "", otra = ""] = [await empresa.vender(10), await empresa.vender(20)];
  const ajena = await empresa.vender(10, { clienteId: "OTRO" });
  // Each call gets a new `requestId`, so no attempt here is taken for a repeat of another.
  const cobro = (aplicaciones: [string, number][], campos: object = {}) =>
    llamar("registrarCobroGrupo", {
      clienteId: "CREDITO",
      requestId: randomUUID(),
      metodo: "EFECTIVO",
      banco: "",
      observacion: "",
      aplicaciones: aplicaciones.map(([pedidoId, importe]) => ({ pedidoId, importe })),
      ...campos,
    });
  // One cent more than the invoice owes, another client's invoice, and one that doesn't exist. The
  // three get the same answer, so the message doesn't tell which case it was.
  for (const [pedidoId, importe] of [
    [otra, 20_000.01],
    [ajena, 1],
    ["X", 1],
  ] as const) {
    await expect(
      cobro([
        [una, 5_000],
        [pedidoId, importe],
      ]),
    ).rejects.toMatchObject({
      code: "failed-precondition",
      message: expect.stringMatching(/^La factura \S+ ya no admite ese valor\. Actualiza los saldos\.$/),
    });
  }
  // The 5,000 for this invoice was acceptable on its own, but a collection is booked whole or not
  // at all.
  expect(await factura(una)).toMatchObject({ abonado: 0 });

  const { numero, importe } = await cobro([
    [una, 10_000],
    [otra, 5_000],
  ]);
  // This is the first collection of the file that succeeds: the three refused ones used up no
  // number. A successful one placed before this test would change the number expected here.
  expect([numero, importe]).toEqual(["RC-000001", 15_000]);
  const recibo = async () => {
    const { recibos } = await llamar("consultarRecibosCartera", { clienteId: "CREDITO" });
    return (recibos as { aplicaciones: { abonoId: string }[] }[])[0];
  };
  // The applications keep the order in which they were sent, so `primero` paid `una` and `segundo`
  // paid `otra`.
  const [primero, segundo] = ((await recibo())?.aplicaciones ?? []).map(({ abonoId }) => abonoId);

  const abierto = await llamar("consultarAbonoCliente", { id: segundo });
  // A payment under a receipt also carries the revision of that receipt, and says that others
  // share it. Its maximum is the 15,000 still open plus its own 5,000.
  expect(abierto).toMatchObject({ revisionCobro: 1, reciboCompartido: true, maximo: 20_000 });
  const edicion = { ...abierto, ...banco, importe: 7_000, motivo: "Pagó por banco", requestId: randomUUID() };
  await llamar("editarAbonoCliente", edicion);
  // The whole receipt was paid by transfer, so the other payment moves with it.
  expect(await enCaja(una)).toEqual({ 1105: 0, 1110: 10_000, 1305: -10_000 });
  await llamar("anularAbonoCliente", { id: primero, motivo: "No era suyo" });
  // The receipt keeps the voided part in its amount and states it apart: 10,000 and the corrected
  // 7,000 make 17,000, of which 10,000 is voided.
  expect(await recibo()).toMatchObject({
    numero: "RC-000001",
    importe: 17_000,
    importeAnulado: 10_000,
    ...banco,
    aplicaciones: [
      { pedidoId: una, importe: 10_000, anulado: true },
      { pedidoId: otra, importe: 7_000, anulado: false },
    ],
  });
  // The invoice still owes 13,000 and both amounts would fit. It is naming the same invoice twice
  // that makes the request invalid.
  await expect(
    cobro([
      [otra, 1],
      [otra, 1],
    ]),
  ).rejects.toMatchObject({ code: "invalid-argument" });
});

test("a promise counts what was collected for it", async () => {
  const pedidoId = await empresa.vender(10);
  // The date is long past from the start, which is why the promise asks to be verified while
  // nothing has been collected for it.
  const promesaId = await prometer(pedidoId, 6_000, { responsable: "conta", proximaFecha: "2020-01-01" });
  const promesa = async () => {
    const { gestiones } = await llamar("consultarGestionesCartera", {
      clienteId: "CREDITO",
      gestionId: promesaId,
    });
    return (gestiones as object[])[0];
  };
  const cobrar = (importe: number, enFactura = pedidoId) =>
    llamar("registrarCobroGrupo", {
      clienteId: "CREDITO",
      requestId: randomUUID(),
      promesaId,
      metodo: "EFECTIVO",
      aplicaciones: [{ pedidoId: enFactura, importe }],
    });
  expect(await promesa()).toMatchObject({ estadoPago: "POR_VERIFICAR", importeCumplido: 0 });
  await cobrar(2_000);
  expect(await promesa()).toMatchObject({ estadoPago: "PENDIENTE", importeCumplido: 2_000 });
  // The other invoice belongs to the same client, but the promise was made about `pedidoId` and
  // can't be used for another.
  await expect(cobrar(1_000, await empresa.vender(10))).rejects.toThrow("La promesa ya no está disponible");
  await cobrar(4_000);
  expect(await promesa()).toMatchObject({ estadoPago: "CUMPLIDA", importeCumplido: 6_000 });
  // The invoice still owes 4,000, so it is the fulfilled promise that refuses the money, not the
  // balance.
  await expect(cobrar(1_000)).rejects.toThrow("La promesa ya no está disponible para este cliente.");
});

test("a payment keeps the promise about its invoice, however it came, and one taken back opens it again", async () => {
  const pedidoId = await empresa.vender(10);
  const id = await prometer(pedidoId, 6_000);
  // A promise lives in two records, the follow-up itself and the activity whose id is `cartera_`
  // and the promise's id. Both are read so that one can't change without the other.
  const promesa = async () => {
    const { importeCumplido, estado } = await empresa.read("cartera_gestiones", String(id));
    const { completada } = await empresa.read("crm_actividades", `cartera_${id}`);
    return { importeCumplido, estado, completada };
  };
  const abierta = { estado: "PENDIENTE", completada: false };
  const reporte = { ...unAbono(1_000), pedidoId, clienteId: "CREDITO" };
  await empresa.call(empresa.vendedora, "reportarCobroCliente", reporte);
  // The report is looked up in the list, by its invoice, as whoever has to resolve it would find
  // it.
  const { reportes } = await llamar("consultarReportesCobro", {});
  const reportado = (reportes as { id: string; pedidoId: string }[]).find((uno) => uno.pedidoId === pedidoId);
  await llamar("resolverReporteCobro", { id: reportado?.id, accion: "CONFIRMAR" });
  expect(await promesa()).toEqual({ importeCumplido: 1_000, ...abierta });
  // The 1,000 confirmed from the report and these 5,000 make the promised 6,000, although neither
  // payment names the promise.
  const abonoId = await empresa.abonar(pedidoId, 5_000);
  expect(await promesa()).toEqual({ importeCumplido: 6_000, estado: "RESUELTO", completada: true });
  // What he pays beyond his promise is no part of it.
  await empresa.abonar(pedidoId, 1_000);
  await llamar("anularAbonoCliente", { id: abonoId, motivo: "Cheque devuelto" });
  // The invoice still has 2,000 paid, but only the 1,000 that counted before does so now: the
  // later 1,000 doesn't move up to fill the gap.
  expect(await promesa()).toEqual({ importeCumplido: 1_000, ...abierta });
});

test("no promise about an invoice outlives its debt", async () => {
  const pedidoId = await empresa.vender(10);
  // A round sum, a second instalment, and one that somebody has settled by hand.
  const promesas = [
    await prometer(pedidoId, 12_000),
    await prometer(pedidoId, 4_000, { proximaFecha: "2026-05-20" }),
    await prometer(pedidoId, 3_000, { estado: "RESUELTO" }),
  ];
  // Gives, in the order of `promesas`, which ones are still to be followed up, and checks on the
  // way that each activity is completed exactly when its promise is settled.
  const abiertas = () =>
    Promise.all(
      promesas.map(async (id) => {
        const { estado } = await empresa.read("cartera_gestiones", id);
        const { completada } = await empresa.read("crm_actividades", `cartera_${id}`);
        expect(completada).toBe(estado === "RESUELTO");
        return !completada;
      }),
    );
  await empresa.abonar(pedidoId, 1_000);
  expect(await abiertas()).toEqual([true, true, false]);
  // The remaining 9,000 end the debt. That settles the promise of 12,000 too, though it is more
  // than the invoice ever was and could not be reached by paying it.
  const abonoId = await empresa.abonar(pedidoId, 9_000);
  expect(await abiertas()).toEqual([false, false, false]);
  // Somebody had the form open meanwhile.
  await expect(prometer(pedidoId, 1_000)).rejects.toThrow("La factura no tiene saldo pendiente de cobro.");
  await llamar("anularAbonoCliente", { id: abonoId, motivo: "Cheque devuelto" });
  // Voiding leaves 9,000 owed again and reopens the two promises that the payment had closed. The
  // one settled by hand stays settled.
  expect(await abiertas()).toEqual([true, true, false]);
});

test("who promised to pay an order that has gone to another client isn't asked for that client's money", async () => {
  // The order is not delivered yet, so that its client can still be changed below.
  const pedidoId = await empresa.vender(10, { entregada: false });
  const id = await prometer(pedidoId, 6_000);
  const { updatedAt } = await empresa.read("pedidos", pedidoId);
  // The edit has to state which version of the order it starts from, so the stamp is read just
  // before.
  const opciones = { expectedUpdatedAtMs: aMilisegundos(updatedAt), cambioRelacionadoVersion: 2 };
  const patch = { clienteId: "OTRO" };
  await empresa.call(empresa.admin, "editarPedidoSeguro", { pedidoId, patch, opciones });
  await empresa.mover(pedidoId, "ENTREGADO");
  const abonoId = await empresa.abonar(pedidoId, 10_000);
  // In the test above, voiding a payment reopened the promises about the invoice. Here the debt
  // that comes back is the new client's, and the old client's promise must stay as it is.
  await llamar("anularAbonoCliente", { id: abonoId, motivo: "Cheque devuelto" });
  expect(await empresa.read("cartera_gestiones", id)).toMatchObject({
    clienteId: "CREDITO",
    estado: "RESUELTO",
    importeCumplido: 0,
  });
  // What he had to say about it is settled all the same.
  const reclamar = (estado: string, campos: object = {}) =>
    prometer(pedidoId, 0, { tipo: "DISPUTA", detalle: "No es mi factura", estado, ...campos });
  // The same record is saved again as a dispute, first open and then settled. Each save raises its
  // version by one, so the next call has to send 3 and then 4.
  await reclamar("PENDIENTE", { id, version: 2 });
  await reclamar("RESUELTO", { id, version: 3 });
  // Without an `id` this would be a new dispute, and the invoice is no longer this client's to
  // dispute.
  await expect(reclamar("PENDIENTE")).rejects.toThrow("La factura no corresponde al cliente.");
  // Nor can the existing record be turned back into a promise to pay.
  await expect(prometer(pedidoId, 6_000, { id, version: 4 })).rejects.toThrow("no corresponde al cliente");
});

test("nobody has to ask for what was promised while the money waits to be counted", async () => {
  const pedidoId = await empresa.vender(10);
  const id = await prometer(pedidoId, 6_000, { responsable: "conta" });
  const reportar = async (importe: number) => {
    const reporte = { ...unAbono(importe), pedidoId, clienteId: "CREDITO" };
    await empresa.call(empresa.vendedora, "reportarCobroCliente", reporte);
    return reporte.requestId;
  };
  const promesa = async () => {
    const { estado, importeCumplido } = await empresa.read("cartera_gestiones", String(id));
    const { completada } = await empresa.read("crm_actividades", `cartera_${id}`);
    return [estado, importeCumplido, completada];
  };
  const parte = await reportar(2_000);
  expect(await promesa()).toEqual(["PENDIENTE", 0, false]);
  const resto = await reportar(4_000);
  // The 2,000 and the 4,000 waiting cover the promised 6,000, so the activity is done, although
  // nothing has been counted and the promise stays pending.
  expect(await promesa()).toEqual(["PENDIENTE", 0, true]);
  await llamar("resolverReporteCobro", { id: parte, accion: "CONFIRMAR", motivo: "" });
  // Counted and waiting money are added together: 2,000 and 4,000 still cover the promise.
  expect(await promesa()).toEqual(["PENDIENTE", 2_000, true]);
  await llamar("resolverReporteCobro", { id: resto, accion: "RECHAZAR", motivo: "No llegó al banco" });
  // With the rejected 4,000 gone only 2,000 of 6,000 are covered, and somebody has to ask again.
  expect(await promesa()).toEqual(["PENDIENTE", 2_000, false]);
});

test("money that a client had given before he made a promise doesn't keep it", async () => {
  const pedidoId = await empresa.vender(10);
  const reporte = { ...unAbono(5_000), pedidoId, clienteId: "CREDITO" };
  await empresa.call(empresa.vendedora, "reportarCobroCliente", reporte);
  // The order matters: the report comes before the promise, and its money is confirmed only after
  // it.
  const id = await prometer(pedidoId, 5_000);
  const porCobrar = async () => {
    const { importeCumplido } = await empresa.read("cartera_gestiones", id);
    const { completada } = await empresa.read("crm_actividades", `cartera_${id}`);
    return importeCumplido === 0 && completada === false;
  };
  expect(await porCobrar()).toBe(true);
  await llamar("resolverReporteCobro", { id: reporte.requestId, accion: "CONFIRMAR" });
  // What decides is when the money was reported, not when it was confirmed. The amount is the same
  // as the promised one, so a check by amount alone would take it as kept.
  expect(await porCobrar()).toBe(true);
  await empresa.abonar(pedidoId, 5_000);
  // A payment made after the promise does count, which shows that the promise was still open to be
  // kept.
  expect(await empresa.read("cartera_gestiones", id)).toMatchObject({ importeCumplido: 5_000 });
});

test("reported money is set aside until somebody has counted it", async () => {
  const pedidoId = await empresa.vender(10);
  // `requestId` can be given so that the same report can be sent again further down.
  const reportar = (importe: number, requestId = randomUUID(), clienteId = "CREDITO") =>
    empresa.call(empresa.vendedora, "reportarCobroCliente", {
      ...unAbono(importe),
      pedidoId,
      clienteId,
      requestId,
    });
  const requestId = randomUUID();
  expect(await reportar(6_000, requestId)).toMatchObject({ estado: "PENDIENTE" });
  const otro = randomUUID();
  await reportar(1_000, otro);
  // Reported money doesn't lower the balance; it is kept beside it as 6,000 and 1,000. What can
  // still be collected is the difference, 3,000.
  expect(await factura(pedidoId)).toMatchObject({ saldoPendiente: 10_000, reportadoPendiente: 7_000 });
  // One more than the 3,000 available. The group collection and a further report below meet the
  // same limit.
  await expect(empresa.abonar(pedidoId, 3_001)).rejects.toThrow("supera el saldo disponible");
  const todo = { ...unAbono(10_000), clienteId: "CREDITO", aplicaciones: [{ pedidoId, importe: 10_000 }] };
  // The dots before the amounts stand for whatever space the currency format uses.
  await expect(llamar("registrarCobroGrupo", todo)).rejects.toThrow(
    /^La factura \S+ tiene \$.7\.000 por confirmar\. .* o cobra hasta \$.3\.000\.$/,
  );
  await expect(reportar(3_001)).rejects.toThrow("supera el saldo disponible");
  await expect(reportar(1, randomUUID(), "OTRO")).rejects.toThrow("La factura no corresponde al cliente.");
  // There is no payment yet that anybody could void.
  await expect(empresa.mover(pedidoId, "ANULADO")).rejects.toThrow("La factura tiene dinero por confirmar.");

  await llamar("resolverReporteCobro", { id: requestId, accion: "CONFIRMAR", motivo: "" });
  await llamar("resolverReporteCobro", { id: otro, accion: "RECHAZAR", motivo: "No llegó al banco" });
  await expect(llamar("resolverReporteCobro", { id: otro, accion: "CONFIRMAR" })).rejects.toThrow(
    "ya fue resuelto",
  );
  // The confirmed 6,000 came off the balance; the rejected 1,000 was released without touching it.
  expect(await factura(pedidoId)).toMatchObject({ saldoPendiente: 4_000, reportadoPendiente: 0 });
  // Sending a report again with its old `requestId` gives its present state. A new report of 6,000
  // would not fit into the 4,000 still owed.
  expect(await reportar(6_000, requestId)).toMatchObject({ estado: "CONFIRMADO" });
  expect(await reportar(1_000, otro)).toMatchObject({ estado: "RECHAZADO" });
  const avisos = await empresa.store.query({
    collection: "crm_notificaciones",
    filters: [{ field: "userId", operator: "==", value: "vera" }],
  });
  // The seller is told the reason that was given for the rejection, in a notice still unread.
  const rechazo = { mensaje: expect.stringContaining("No llegó al banco"), read: false };
  expect(avisos.map(({ data }) => data)).toContainEqual(expect.objectContaining(rechazo));
});

test("money that was confirmed by mistake is its seller's again, until it turns up", async () => {
  const pedidoId = await empresa.vender(20);
  const reportar = async (importe: number) => {
    const reporte = { ...unAbono(importe), pedidoId, clienteId: "CREDITO" };
    await empresa.call(empresa.vendedora, "reportarCobroCliente", reporte);
    return reporte.requestId;
  };
  // Unread notices about this invoice, sorted so that the expected lists don't depend on the order
  // in which the store returns them.
  const avisos = async () => {
    const filters = [{ field: "refId", operator: "==", value: pedidoId } as const];
    const hallados = await empresa.store.query({ collection: "crm_notificaciones", filters });
    return hallados
      .filter(({ data }) => !data.read)
      .map(({ data }) => `${data.userId}: ${data.mensaje}`)
      .sort();
  };
  const resuelto = async (id: string) => (await empresa.read("cartera_reportes", id)).estado;

  const [suyo, otro] = [await reportar(5_000), await reportar(3_000)];
  await llamar("resolverReporteCobro", { id: otro, accion: "RECHAZAR", motivo: "No llegó al banco" });
  await llamar("resolverReporteCobro", { id: suyo, accion: "CONFIRMAR" });
  // A confirmed report points to the payment that was made of it, which is the one voided next.
  const { abonoId } = await empresa.read("cartera_reportes", suyo);
  await llamar("anularAbonoCliente", { id: String(abonoId), motivo: "Nadie lo entregó" });
  // Voiding that payment puts the report back among the rejected ones, and the reason for voiding
  // becomes the reason the seller reads.
  expect(await resuelto(suyo)).toBe("RECHAZADO");
  expect(await factura(pedidoId)).toMatchObject({ saldoPendiente: 20_000, reportadoPendiente: 0 });
  const sinLlegar = expect.stringMatching(/^vera: \$.3\.000 de .*: No llegó al banco$/);
  expect(await avisos()).toEqual([
    sinLlegar,
    expect.stringMatching(/^vera: \$.5\.000 de .*: Nadie lo entregó$/),
  ]);

  // The client pays as much once more: that isn't the missing money, unless somebody says so.
  await llamar("anularAbonoCliente", { id: await empresa.abonar(pedidoId, 5_000), motivo: "Era de otro" });
  expect(await resuelto(suyo)).toBe("RECHAZADO");
  expect(await llamar("consultarReportesPerdidos", { pedidoId })).toMatchObject({
    reportes: [{ id: suyo, importe: 5_000 }, { id: otro }],
  });
  // Naming the report ties the payment to it: the report is confirmed again and its notice
  // disappears, while the report of 3,000 keeps its own.
  const hallado = await empresa.abonar(pedidoId, 5_000, { reporteId: suyo });
  expect(await resuelto(suyo)).toBe("CONFIRMADO");
  expect(await resuelto(otro)).toBe("RECHAZADO");
  expect(await avisos()).toEqual([sinLlegar]);
  // The tie holds in both directions, so voiding this payment makes the same report missing once
  // more.
  await llamar("anularAbonoCliente", { id: hallado, motivo: "El cheque volvió" });
  expect(await resuelto(suyo)).toBe("RECHAZADO");
  // The other report is for 3,000, and a payment of 300 can't claim it.
  await expect(empresa.abonar(pedidoId, 300, { reporteId: otro })).rejects.toThrow("ya no espera su dinero");
});

test("whoever reported money hears that another amount was counted, until it is corrected", async () => {
  const pedidoId = await empresa.vender(20);
  const reporte = { ...unAbono(5_000), pedidoId, clienteId: "CREDITO" };
  await empresa.call(empresa.vendedora, "reportarCobroCliente", reporte);
  await llamar("resolverReporteCobro", { id: reporte.requestId, accion: "CONFIRMAR" });
  const id = String((await empresa.read("cartera_reportes", reporte.requestId)).abonoId);
  const corregir = async (importe: number, motivo: string) => {
    // The revision is read afresh because each correction changes it, and this helper is called
    // twice on the same payment.
    const { revision } = await empresa.read("cartera_abonos", id);
    await llamar("editarAbonoCliente", { ...unAbono(importe), id, revision, revisionCobro: 0, motivo });
    const filters = [{ field: "refId", operator: "==", value: pedidoId } as const];
    const avisos = await empresa.store.query({ collection: "crm_notificaciones", filters });
    // Checked here as well because the hook after the test sees only the final state, and this one
    // would be gone by then.
    expect(await relacionesRotas(empresa.store)).toEqual([]);
    return avisos.filter(({ data }) => !data.read).map(({ data }) => `${data.userId}: ${data.mensaje}`);
  };
  expect(await corregir(4_000, "Faltaba un billete")).toEqual([
    expect.stringMatching(/^vera: \$.4\.000 en vez de \$.5\.000 de .*: Faltaba un billete$/),
  ]);
  // Once the amount is again the one reported, the notice about the difference is no longer
  // unread.
  expect(await corregir(5_000, "El billete apareció")).toEqual([]);
});

describe("money that was reported and not found", () => {
  // The reports are equal in amount, invoice and client but each has its own `requestId`, so only
  // their seller and their order can tell them apart.
  const reportar = async (pedidoId: string, quien: Person = empresa.vendedora) => {
    const reporte = { ...unAbono(5_000.5), pedidoId, clienteId: "CREDITO" };
    await empresa.call(quien, "reportarCobroCliente", reporte);
    return reporte.requestId;
  };
  const rechazar = async (id: string) => {
    await llamar("resolverReporteCobro", { id, accion: "RECHAZAR", motivo: "No llegó al banco" });
    return id;
  };
  const confirmar = (id: string) => llamar("resolverReporteCobro", { id, accion: "CONFIRMAR" });
  const sinLeer = async (pedidoId: string) => {
    const filters = [{ field: "refId", operator: "==", value: pedidoId } as const];
    const avisos = await empresa.store.query({ collection: "crm_notificaciones", filters });
    const abiertos = avisos.filter(({ data }) => !data.read);
    // To the cent, as it was reported.
    for (const { data } of abiertos) expect(data.mensaje).toMatch(/^\$.5\.000,5 de /);
    // Gives the reports whose notices are still unread, so that a test can say exactly which money
    // is still missing.
    return abiertos.map(({ data }) => data.reporteId);
  };

  test("a report that is sent again and confirmed settles the first one, and only its own", async () => {
    const pedidoId = await empresa.vender(20);
    const otroVendedor = await empresa.addPerson({ roleId: "vendedor" });
    await rechazar(await reportar(pedidoId));
    const ajeno = await rechazar(await reportar(pedidoId, otroVendedor));
    // This is sent after the seller's first report was rejected and is taken as the same money
    // sent again. It settles that one and leaves the other seller's equal report missing.
    await confirmar(await reportar(pedidoId));
    expect(await sinLeer(pedidoId)).toEqual([ajeno]);

    // The other seller's is still missing when the client pays as much once more.
    const suyo = await empresa.abonar(pedidoId, 5_000.5);
    expect((await empresa.read("cartera_abonos", suyo)).reporteId).toBe("");
    expect(await sinLeer(pedidoId)).toEqual([ajeno]);
    // An equal amount was not enough above; giving the id of the report is what settles it.
    await empresa.abonar(pedidoId, 5_000.5, { reporteId: ajeno });
    expect((await empresa.read("cartera_reportes", ajeno)).estado).toBe("CONFIRMADO");
  });

  test("of two equal payments that were reported, the one that came doesn't settle the other", async () => {
    const pedidoId = await empresa.vender(20);
    // Both are waiting at the same time, before either is rejected, so they stand for two
    // payments. In the test above the second report came only after the first had been refused.
    const [perdido, hallado] = [await reportar(pedidoId), await reportar(pedidoId)];
    await rechazar(perdido);
    await confirmar(hallado);
    expect(await sinLeer(pedidoId)).toEqual([perdido]);
  });

  test("money that was reported twice and turns up in the office was one payment", async () => {
    const pedidoId = await empresa.vender(20);
    await rechazar(await reportar(pedidoId));
    const otraVez = await rechazar(await reportar(pedidoId));
    // Only the second report is named, yet neither notice stays unread: the first had already been
    // rejected when the second was sent, so they count as one payment.
    await empresa.abonar(pedidoId, 5_000.5, { reporteId: otraVez });
    expect(await sinLeer(pedidoId)).toEqual([]);
  });

  test("money that waits to be confirmed isn't entered beside its report", async () => {
    const pedidoId = await empresa.vender(20);
    const reportado = await reportar(pedidoId);
    // The payment has the same amount and method as the report still waiting. Booking it and then
    // confirming the report would count one payment twice.
    await expect(empresa.abonar(pedidoId, 5_000.5)).rejects.toThrow("ya reportó este dinero: confírmalo.");
    const otra = await empresa.vender(10);
    const aplicaciones = [
      { pedidoId: otra, importe: 10_000 },
      { pedidoId, importe: 5_000.5 },
    ];
    // In a group the message also names the invoice concerned. The part for the other invoice is
    // acceptable, and still nothing of the collection is booked.
    await expect(
      llamar("registrarCobroGrupo", { ...unAbono(15_000.5), clienteId: "CREDITO", aplicaciones }),
    ).rejects.toThrow(/^Factura \S+: vera ya reportó este dinero: confírmalo\.$/);
    expect(await factura(otra)).toMatchObject({ abonado: 0 });
    const transferido = { metodo: "TRANSFERENCIA", banco: "Banco Uno" };
    // The same amount by another method is accepted as different money, even while the report
    // waits.
    await empresa.abonar(pedidoId, 5_000.5, transferido);
    await confirmar(reportado);
    // As much once more is another payment by now.
    await empresa.abonar(pedidoId, 5_000.5);
    // Three payments of 5,000.5 stand: the transfer, the confirmed report and the cash one.
    expect(await factura(pedidoId)).toMatchObject({ abonado: 15_001.5, reportadoPendiente: 0 });
  });
});

test("a delivery is undone after its payment was voided: the money goes back once", async () => {
  // Money received on delivery, partly in cash and partly by transfer, becomes separate payments
  // by method. That lets the test void the cash one alone.
  const recaudo = { montoEfectivo: 3_000, montoTransferencia: 2_000, metodo: "MIXTO", banco: "Banco Uno" };
  const pedidoId = await empresa.vender(10, { alRecibir: recaudo });
  const [enEfectivo] = await empresa.store.query({
    collection: "cartera_abonos",
    filters: [
      { field: "pedidoId", operator: "==", value: pedidoId },
      { field: "metodo", operator: "==", value: "EFECTIVO" },
    ],
  });
  await llamar("anularAbonoCliente", { id: enEfectivo?.id, motivo: "Billetes falsos" });
  expect(await enCaja(pedidoId)).toEqual({ 1105: 0, 1110: 2_000, 1305: -2_000 });
  // Checked between the two steps too, since undoing the delivery changes the same records again.
  expect(await relacionesRotas(empresa.store)).toEqual([]);
  await empresa.mover(pedidoId, "FACTURADO");
  // Only the 2,000 still standing goes back. Returning the voided cash a second time would leave
  // 1105 at -3,000.
  expect(await enCaja(pedidoId)).toEqual({ 1105: 0, 1110: 0, 1305: 0 });
  // Without payments or delivery the invoice holds credit for its full 10,000 again.
  expect(await factura(pedidoId)).toMatchObject({ estado: "RESERVADO", abonado: 0, comprometido: 10_000 });
});

// The ids in these requests belong to nothing, yet the answer is `invalid-argument`: a request is
// judged by its shape before anything is looked up. An amount of 10.001 is refused for having more
// than two decimals.
test.each<[string, object, string]>([
  ["registrarAbonoCliente", { pedidoId: "P", ...unAbono(0) }, "El importe no es válido."],
  ["registrarAbonoCliente", { pedidoId: "P", ...unAbono(10.001) }, "El importe no es válido."],
  ["registrarAbonoCliente", { pedidoId: "P", ...unAbono(1), metodo: "TRANSFERENCIA" }, "Indica el banco"],
  ["registrarAbonoCliente", { pedidoId: "P", ...unAbono(1), requestId: undefined }, "no es válida"],
  ["registrarCobroGrupo", { clienteId: "C", metodo: "EFECTIVO", aplicaciones: [] }, "al menos una factura"],
  [
    "registrarCobroGrupo",
    { clienteId: "C", ...unAbono(1), aplicaciones: [{ pedidoId: "P", importe: 1 }], requestId: undefined },
    "no es válida",
  ],
  [
    "editarAbonoCliente",
    { id: "A", revision: 1, revisionCobro: 0, ...unAbono(1), motivo: " ay " },
    "al menos 5",
  ],
  ["anularAbonoCliente", { id: "A", motivo: "" }, "al menos 5"],
])("%s refuses %o", async (nombre, solicitud, mensaje) => {
  // The default `requestId` comes first, so a row that sets it to undefined takes it away.
  await expect(llamar(nombre, { requestId: randomUUID(), ...solicitud })).rejects.toMatchObject({
    code: "invalid-argument",
    message: expect.stringContaining(mensaje),
  });
});

test("what is missing is told by a code that ends the request", async () => {
  // This request is well formed, so it passes the checks of the table above and fails only when
  // the invoice is looked up.
  const sinFactura = { pedidoId: "NADIE", ...unAbono(1) };
  await expect(llamar("registrarAbonoCliente", sinFactura)).rejects.toMatchObject({ code: "not-found" });
  await expect(llamar("consultarAbonoCliente", { id: "NADIE" })).rejects.toMatchObject({ code: "not-found" });
  // An order not yet delivered holds credit but has no balance to collect, so a payment of 1 is
  // refused.
  const reservada = await empresa.vender(2, { entregada: false });
  await expect(empresa.abonar(reservada, 1)).rejects.toThrow("La factura no tiene saldo pendiente de cobro.");
});
