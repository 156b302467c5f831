/*
 * Exercises the order functions of the server, through real calls on one test company, and reads
 * back what they leave in the store: the order itself, stock, credit, balances, loyalty points and
 * the links between a sale and its returns. The helpers at the top create, edit and deliver
 * orders. A test usually sends a request, moves the order through its states and compares
 * documents before and after. The company is opened once, so stock, balances and programmes left
 * by one test are still there for the next. For this reason tests read a value first and check the
 * difference, or use a client of their own.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, onTestFinished, test } from "vitest";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { aMilisegundos, DIA_MS, diaEnBogota, momentoEnBogota, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { FIRST_ROLES } from "../../start/firstRoles";
import { unAbono, unAnticipo } from "../../testing/cartera";
import { openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { moveServerClock } from "../../testing/moveServerClock";
import type { Person } from "../../testing/testCompany";

const empresa = await forThisFile(openDistribuidora);
// Two clients with the same credit terms, so an order can pass from one to the other and still be
// on credit. The limit of 100,000 and the 30 days come back as numbers in the tests below.
for (const codigo of ["CREDITO", "FIADO"]) {
  await empresa.write("clientes", codigo, {
    codigo,
    nombre: `Con crédito, ${codigo}`,
    lista_precios: "General",
    creditoConfiguracion: { habilitado: true, cupo: 100_000, dias: 30, version: 1 },
  });
}
// This runs after every test on the shared store and expects an empty list. A test can therefore
// fail here although its own expectations held, and what it broke may be found again after the
// tests that follow it.
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

/**
 * Three units at 2,000 each, so an order of this line alone is worth 6,000. Many amounts below
 * start from that, together with 1,500 for a JABON and 10,000 for an ACEITE.
 */
const arroz = unaLinea("ARROZ", 3);
const pedido = (id: unknown) => empresa.read("pedidos", String(id));
const stock = async (sku: string) => Number((await empresa.read("productos", sku)).stock_disponible);
/**
 * The administrator is the default, because he may do what a seller may not. Tests about rights
 * pass the person explicitly.
 */
const crear = (solicitud: unknown, quien: Person = empresa.admin) =>
  empresa.call(quien, "crearPedidoSeguro", solicitud);

/**
 * Sends an edit as a page would that has just opened the order: it reads the stored order first
 * and passes on its time of change. The options of the caller are spread last, so a test can
 * replace that time, or the version for exchanges, with an outdated one. The order must exist,
 * since it is read before the call.
 */
async function editar(id: unknown, patch: object, opciones: object = {}, quien: Person = empresa.admin) {
  const { updatedAt } = await pedido(id);
  const expectedUpdatedAtMs = aMilisegundos(updatedAt);
  return empresa.call(quien, "editarPedidoSeguro", {
    pedidoId: id,
    patch,
    opciones: { expectedUpdatedAtMs, cambioRelacionadoVersion: 2, ...opciones },
  });
}

/** An order that its client has got and paid; answers its id. */
async function entregado(
  items: readonly LineaPedido[],
  campos: { [campo: string]: unknown } = {},
): Promise<string> {
  const { pedidoId } = await crear(unPedido(items, campos));
  const { totalAntesSaldo = 0, creditoUsar } = await pedido(pedidoId);
  // An order for cash is delivered only if the money collected is exactly its total, so the amount
  // is read from the stored order and not worked out here. On credit nothing is collected and the
  // whole amount stays as debt.
  const recaudo = creditoUsar === true ? undefined : { montoEfectivo: totalAntesSaldo };
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo });
  return String(pedidoId);
}

// Being a supplier doesn't rule a client out by itself. The first two rows differ only in the type
// of contact, and that decides.
test.each([
  ["who also supplies the company", { es_proveedor: true, tipo_contacto: "CLIENTE" }, true],
  ["who only supplies it", { es_proveedor: true, tipo_contacto: "BENEFICIARIO_PROVEEDOR" }, false],
  ["who was switched off", { activo: false }, false],
])("an order for a client %s: %o", async (_quien, campos, sePuede) => {
  await empresa.write("clientes", "DOS", {
    codigo: "DOS",
    nombre: "Dos",
    lista_precios: "General",
    ...campos,
  });
  const creado = crear(unPedido([arroz], { clienteId: "DOS" })).then(
    () => true,
    ({ code }) => code !== "failed-precondition",
  );
  expect(await creado).toBe(sePuede);
});

test("an order takes its number and its goods, once for each request", async () => {
  const antes = await stock("ARROZ");
  const solicitud = unPedido([arroz]);
  // Both calls carry the same request id and run at the same time, so either may be the one that
  // makes the order. The checks below hold whichever wins: the answers are alike except for the
  // mark of repetition, which exactly one has, and the stock drops by 3, not by 6.
  const [uno, otro] = await Promise.all([crear(solicitud), crear(solicitud)]);
  expect({ ...otro, repetido: 0 }).toEqual({ ...uno, repetido: 0 });
  expect(uno.repetido).toBe(!otro.repetido);
  expect(await stock("ARROZ")).toBe(antes - 3);
  expect(await pedido(uno.pedidoId)).toMatchObject({
    facturaNum: uno.numeroFactura,
    total: 6000,
    totalAntesSaldo: 6000,
    estado: "FACTURADO",
    clienteNombre: "Tienda C1",
    vendedorId: "ana",
    num_ediciones: 0,
  });
  expect(await empresa.read("clientes", "C1")).toMatchObject({ numeroFacturas: 1, last_order_total: 6000 });
  // The same request from a seller is refused. She doesn't get the answer that the administrator
  // got for it.
  await expect(crear(solicitud, empresa.vendedora)).rejects.toMatchObject({ code: "permission-denied" });
});

test("an order keeps the name of the form of payment, whatever becomes of the company's list", async () => {
  const formas = [
    { id: "fp-1", nombre: "Contado" },
    { id: "fp-2", nombre: "Cheque al día" },
  ];
  // The client holds only the id of his form of payment; the name comes from this list and is
  // written into the order.
  await empresa.write("configuracion", "maestroFormasPago", { items: formas });
  for (const [id, forma_de_pago_id] of [
    ["CHEQUE", "fp-2"],
    ["CONTADO", "fp-1"],
  ] as const) {
    const cliente = { codigo: id, nombre: id, lista_precios: "General", forma_de_pago_id };
    await empresa.write("clientes", id, cliente);
  }
  const { pedidoId } = await crear(unPedido([arroz], { clienteId: "CHEQUE" }));
  expect(await pedido(pedidoId)).toMatchObject({ formaDePagoNombre: "Cheque al día" });
  // The patch names only the client, yet both the id and the name of the form of payment change,
  // because they follow the client of the order.
  await editar(pedidoId, { clienteId: "CONTADO" });
  expect(await pedido(pedidoId)).toMatchObject({ forma_de_pago_id: "fp-1", formaDePagoNombre: "Contado" });
});

test("an order that has spent the client's balance is the same one when it comes again", async () => {
  await empresa.call(empresa.admin, "registrarSaldoFavorCliente", unAnticipo("C2", 1_000));
  // The balance of 1,000 covers a part of the 6,000 and is used up by this order, so a second one
  // made from the same request would find nothing to spend.
  const solicitud = unPedido([arroz], { clienteId: "C2", saldoFavorUsar: true, saldoFavorMaximo: 1_000 });
  const { pedidoId } = await crear(solicitud);
  // The page has seen by now that nothing is left of it.
  const otraVez = await crear({ ...solicitud, pedido: { ...solicitud.pedido, saldoFavorMaximo: 0 } });
  // The balance that the page believed to be available is the one field that differs, and it
  // doesn't make this a request with other data. Compare the repeated edit further down, where a
  // different patch does set that mark.
  expect(otraVez).toMatchObject({ pedidoId, repetido: true });
  expect(otraVez.conOtrosDatos).toBeUndefined();
});

test("an order that was voided or deleted since isn't answered as sold when it comes again", async () => {
  const solicitud = unPedido([arroz]);
  const { pedidoId } = await crear(solicitud);
  expect((await crear(solicitud)).anulado).toBeUndefined();
  await empresa.mover(pedidoId, "ANULADO");
  // The repeat makes no new order in place of the void one. It answers the old id with a mark, so
  // that the page doesn't show the sale as made.
  expect(await crear(solicitud)).toMatchObject({ pedidoId, repetido: true, anulado: true });
  await empresa.call(empresa.admin, "eliminarPedidoSeguro", { pedidoId });
  // The order itself is gone by now, but its request is still recognised. Sending it again
  // therefore doesn't bring a deleted sale back to life.
  expect(await crear(solicitud)).toMatchObject({ pedidoId, anulado: true });
});

test("an edit is made once for each request, and says when another one is sent under its name", async () => {
  const { pedidoId } = await crear(unPedido([arroz]));
  const antes = await stock("ARROZ");
  const cinco = { items: [unaLinea("ARROZ", 5)], total: 10_000 };
  const requestId = randomUUID();
  const uno = await editar(pedidoId, cinco, { requestId, expectedNumEdiciones: 0 });
  // After the first edit the order has one edition, so expecting 0 is outdated. The call is
  // answered all the same and not refused, which shows that a known request id counts before the
  // check for changes by others.
  const otra = await editar(pedidoId, cinco, { requestId, expectedNumEdiciones: 0 });
  expect(otra).toEqual({ ...uno, repetido: true });
  // A different patch under a used request id isn't applied: the number of edits stays at 1, and
  // the mark tells the page that its data were not those of the first request.
  expect(await editar(pedidoId, { notas: "Tarde" }, { requestId, expectedNumEdiciones: 0 })).toMatchObject({
    conOtrosDatos: true,
    num_ediciones: 1,
  });
  // Going from 3 units to 5 takes 2 more, and takes them once in spite of the three calls.
  expect(await stock("ARROZ")).toBe(antes - 2);
});

test("somebody asks whether exchanges are understood before he has an order", async () => {
  // With this option the call only answers which version of exchanges the server knows. An empty
  // client and no lines would be refused in a real order; here the empty id in the answer says
  // that none was made or changed.
  const opciones = { validarCambioRelacionado: true };
  const entiende = { pedidoId: "", cambioRelacionadoVersion: 2 };
  expect(await crear({ pedido: { clienteId: "", items: [] }, opciones })).toMatchObject(entiende);
  const edicion = { pedidoId: "", patch: {}, opciones: { ...opciones, expectedUpdatedAtMs: 0 } };
  expect(await empresa.call(empresa.vendedora, "editarPedidoSeguro", edicion)).toMatchObject(entiende);
});

/**
 * One message for any line that doesn't hold, whether it is malformed or has a price that this
 * person may not set.
 */
const REVISA = { code: "invalid-argument", message: "Revisa las líneas del pedido." };

// Requests and people are given as functions, so each row builds its own when its test runs and
// the very large one doesn't exist before. Amounts are chosen to miss by little: the lines add up
// to 6,000 against a total of 6,001, and 11 units at 10,000 make 110,000 against a credit limit of
// 100,000. Where a row has no message, only the code is compared.
test.each<[string, () => unknown, () => Person | null, { code: string; message?: string }]>([
  ["nobody", () => unPedido([arroz]), () => null, { code: "unauthenticated" }],
  ["somebody without the right", () => ({}), () => empresa.nadie, { code: "permission-denied" }],
  [
    "a seller for another",
    () => unPedido([arroz], {}, { vendedorId: "otto" }),
    () => empresa.vendedora,
    { code: "permission-denied", message: "Solo puedes crear pedidos a tu nombre." },
  ],
  [
    "an order without a request id",
    () => ({ ...unPedido([arroz]), opciones: {} }),
    () => empresa.admin,
    { code: "invalid-argument", message: "La solicitud no es válida." },
  ],
  [
    "an unknown client",
    () => unPedido([arroz], { clienteId: "X" }),
    () => empresa.admin,
    { code: "not-found", message: "No se encontró el cliente seleccionado." },
  ],
  [
    "no lines",
    () => unPedido([]),
    () => empresa.admin,
    { code: "invalid-argument", message: "No se puede crear un pedido vacío." },
  ],
  [
    "another total than that of the lines",
    () => unPedido([arroz], { total: 6001 }),
    () => empresa.admin,
    { code: "failed-precondition" },
  ],
  ["a line that is none", () => unPedido([{ ...arroz, unidades: Number.NaN }]), () => empresa.admin, REVISA],
  [
    "a price of his own",
    () => unPedido([{ ...arroz, precio: 1 }], { total: 3 }),
    () => empresa.vendedora,
    REVISA,
  ],
  [
    "60,000 goods that there aren't, for which everybody else would wait",
    () => {
      // Every component has a SKU of its own, so none could be looked up together with another.
      // The refusal must be the general one about the lines, not one about a product that wasn't
      // found.
      const componentes = Array.from({ length: 60_000 }, (_, n) => ({ sku: `X${n}` }));
      return unPedido([{ ...arroz, componentes }]);
    },
    () => empresa.vendedora,
    REVISA,
  ],
  [
    "an order that is delivered already",
    () => unPedido([arroz], { estado: "ENTREGADO" }),
    () => empresa.admin,
    { code: "invalid-argument", message: "Debes seleccionar un estado válido." },
  ],
  [
    "more than there is",
    () => unPedido([unaLinea("ACEITE", 1_000_000)]),
    () => empresa.admin,
    { code: "failed-precondition", message: 'Stock insuficiente para "ACEITE". Disponible: 1.000.' },
  ],
  [
    "credit for a client who has none",
    () => unPedido([arroz], { creditoUsar: true }),
    () => empresa.admin,
    { code: "failed-precondition", message: "El cliente no tiene crédito habilitado." },
  ],
  [
    "more credit than the client has",
    () => unPedido([unaLinea("ACEITE", 11)], { clienteId: "CREDITO", creditoUsar: true }),
    () => empresa.admin,
    { code: "failed-precondition", message: "El cupo disponible no cubre esta factura." },
  ],
  [
    "a balance that the client doesn't have",
    () => unPedido([arroz], { saldoFavorUsar: true, saldoFavorMaximo: 500 }),
    () => empresa.admin,
    {
      code: "failed-precondition",
      message: "El saldo a favor del cliente cambió. Actualiza la factura.",
    },
  ],
])("no order is made by or with: %s", async (_caso, solicitud, quien, rechazo) => {
  await expect(empresa.call(quien(), "crearPedidoSeguro", solicitud())).rejects.toMatchObject(rechazo);
});

test("a new company's sellers neither give discounts of their own nor give goods away", async () => {
  // The permissions are taken from the roles that a new company starts with, so a right added
  // there by mistake makes this test fail.
  const { permissions = [] } = FIRST_ROLES.vendedor ?? {};
  const nueva = await empresa.addPerson({ roleId: "vendedor_9", rol: { nombre: "Vendedor" }, permissions });
  // The sum is correct: 10 units at 2,000 are 20,000, and 1% of that is 200. What is refused is
  // therefore the discount and not the arithmetic.
  const casiRegalado = unaLinea("ARROZ", 10, { descuento: 99, subtotal: 200 });
  const regalado = unaLinea("ARROZ", 1, { empaque: "Obsequio", precio: 0, subtotal: 0 });
  for (const linea of [casiRegalado, regalado]) {
    await expect(crear(unPedido([arroz, linea]), nueva)).rejects.toMatchObject(REVISA);
  }
  // The ordinary line that accompanied both refused ones is accepted alone, so it was the other
  // line that caused the refusals.
  expect(await crear(unPedido([arroz]), nueva)).toMatchObject({ repetido: false });
});

test("who notes that a client bought nothing can't invoice him that day; colleagues and the office can", async () => {
  const noVenta = { requestId: randomUUID(), clienteId: "C3", motivo: "Sin dinero" };
  await empresa.call(empresa.vendedora, "registrarNoVentaMercaderista", noVenta);
  // The refusal is tied to this seller and this client together. She can still invoice C1 just
  // below, and two other people can invoice C3.
  await expect(crear(unPedido([arroz], { clienteId: "C3" }), empresa.vendedora)).rejects.toThrow(
    "'No Venta'",
  );
  const { pedidoId } = await crear(unPedido([arroz]), empresa.vendedora);
  // Moving an existing order to that client would invoice him just as a new one does, so the edit
  // has to meet the same rule.
  await expect(editar(pedidoId, { clienteId: "C3" }, {}, empresa.vendedora)).rejects.toThrow("'No Venta'");
  const colega = await empresa.addPerson({ roleId: "vendedor_10", permissions: ["pedidos:crear"] });
  await crear(unPedido([arroz], { clienteId: "C3" }), colega);
  await crear(unPedido([arroz], { clienteId: "C3" }));
});

test("an order keeps what it knows of a line, and nothing else that a page sends with it", async () => {
  // This stray field is put in three places: in a line, in the goods received in exchange, and in
  // the order itself.
  const ajeno = { album: ["x".repeat(1_000)] };
  const cambioRecibido = { sku: "JABON", unidades: 1, motivo: "Roto", ...ajeno };
  const cambio = { ...unaLinea("ARROZ", 1, { clase: "cambio", precio: 0, subtotal: 0 }), cambioRecibido };
  const items = [{ ...arroz, tag: "Base", ...ajeno }, cambio];
  // The order is replaced whole, while the options of the helper's request stay, because a request
  // without its id would be refused.
  const { pedidoId } = await crear({ ...unPedido([arroz]), pedido: { clienteId: "C1", items, ...ajeno } });
  const guardado = await pedido(pedidoId);
  expect(guardado.items).toMatchObject([
    { sku: "ARROZ", tag: "Base" },
    { cambioRecibido: { sku: "JABON", motivo: "Roto" } },
  ]);
  // The comparison above ignores fields it doesn't name. Searching the order as text finds the
  // stray field at whatever depth it might have been kept.
  expect(JSON.stringify(guardado)).not.toContain("album");
});

test("an edit moves the difference, and only on the order that was seen", async () => {
  const antes = await stock("ARROZ");
  const { pedidoId } = await crear(unPedido([arroz], { clienteId: "CREDITO", creditoUsar: true }));
  const items = [unaLinea("ARROZ", 5), unaLinea("JABON", 2)];
  // 5 units at 2,000 and 2 at 1,500 make 13,000, which replaces the 6,000 reserved before and
  // leaves 87,000 of the limit of 100,000. This holds only while no earlier test leaves credit
  // reserved with this client.
  const respuesta = await editar(pedidoId, { items, total: 13_000, notas: "Por la tarde" });
  expect(respuesta).toMatchObject({
    num_ediciones: 1,
    credito: { reservado: 13_000, disponible: 87_000 },
    saldoFavor: null,
  });
  expect(await stock("ARROZ")).toBe(antes - 5);
  expect(await pedido(pedidoId)).toMatchObject({ notas: "Por la tarde", comentario: "Por la tarde" });

  // One edit changes the client and gives up the credit, so the reservation has to be released
  // with the client who had it, not looked for with the new one.
  const otroCliente = await editar(pedidoId, { clienteId: "C2", creditoUsar: false });
  expect(otroCliente.credito).toBeNull();
  expect(await empresa.read("clientes", "CREDITO")).toMatchObject({ creditoComprometido: 0 });

  const cambiado = "Otro usuario modificó este pedido. Ábrelo de nuevo antes de guardar.";
  // Two edits have been made by now, so a page that still expects one has seen an older order.
  // Either sign alone, the number of edits or the time of change, is enough to refuse.
  await expect(editar(pedidoId, {}, { expectedNumEdiciones: 1 })).rejects.toThrow(cambiado);
  await expect(editar(pedidoId, {}, { expectedUpdatedAtMs: 1 })).rejects.toThrow(cambiado);
  await expect(editar(pedidoId, {}, {}, empresa.vendedora)).rejects.toMatchObject({
    code: "permission-denied",
  });
  // A page that knows only version 1 of exchanges may not send goods received in exchange,
  // although the line itself is well formed.
  const cambio = { ...unaLinea("ARROZ", 1), tag: "Cambio", cambioRecibido: { sku: "JABON", unidades: 1 } };
  await expect(editar(pedidoId, { items: [cambio] }, { cambioRelacionadoVersion: 1 })).rejects.toThrow(
    "El servidor debe habilitar el cambio relacionado",
  );
  // The call is made directly because the helper would first read the order, and there is none
  // with this id.
  await expect(
    empresa.call(empresa.admin, "editarPedidoSeguro", {
      pedidoId: "X",
      patch: {},
      opciones: { expectedUpdatedAtMs: 1 },
    }),
  ).rejects.toMatchObject({ code: "not-found", message: "Pedido no encontrado." });
});

test("goods come back and go out again with the state, by whatever road", async () => {
  const antes = await stock("ARROZ");
  const { pedidoId } = await crear(unPedido([arroz], { estado: "PENDIENTE" }));
  expect(await stock("ARROZ")).toBe(antes);
  // The second number is how many units are out of the warehouse once the state is reached. From
  // ANULADO to en_ruta the 3 are taken again; from there to ENTREGADO nothing more is taken. The
  // lower case and the underscore are accepted as well.
  for (const [estado, fuera] of [
    ["FACTURADO", 3],
    ["ANULADO", 0],
    ["en_ruta", 3],
    ["ENTREGADO", 3],
    ["REVISION", 0],
  ] as const) {
    // Money is reported only with the delivery, where it has to add up to the 6,000 of the order.
    await empresa.mover(pedidoId, estado, {
      recaudo: { montoTransferencia: estado === "ENTREGADO" ? 6_000 : 0 },
    });
    expect([estado, antes - (await stock("ARROZ"))]).toEqual([estado, fuera]);
  }
  const comentarios = await empresa.store.query({
    collection: "clientes_comentarios",
    filters: [{ field: "pedidoId", operator: "==", value: pedidoId ?? "" }],
  });
  // One comment for each of the five moves; creating the order adds none with its id.
  expect(comentarios).toHaveLength(5);
  const { facturaNum } = await pedido(pedidoId);
  await empresa.call(empresa.admin, "eliminarPedidoSeguro", { pedidoId });
  // Deleting an order that is already gone isn't an error, so a request that is sent twice does no
  // harm.
  expect(await empresa.call(empresa.admin, "eliminarPedidoSeguro", { pedidoId })).toEqual({});
  // Its number is missing from now on, and somebody asks why.
  const bitacora = await empresa.store.query({
    collection: "clientes_comentarios",
    filters: [{ field: "facturaNum", operator: "==", value: String(facturaNum) }],
  });
  // The log is searched by invoice number, since that is what somebody has who notices the gap.
  // The entry must say who deleted the order and begin its amount there.
  const entradas = bitacora.map(({ data: { usuario, comentario } }) => `${usuario}: ${comentario}`);
  expect(entradas).toContainEqual(expect.stringMatching(/^ana: Pedido eliminado: \$/));
  expect(await empresa.store.get("pedidos", String(pedidoId))).toBeNull();
});

test("a delivery that the office reports opens the debt, and undoing it takes the money back", async () => {
  const { pedidoId } = await crear(unPedido([arroz], { clienteId: "CREDITO", creditoUsar: true }));
  const recaudo = { montoEfectivo: 1_000, montoTransferencia: 500, metodo: "MIXTO", banco: "Banco" };
  // On credit a part may be paid at the door, but not more than the 6,000 delivered.
  await expect(empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 6_001 } })).rejects.toThrow(
    "El abono no puede superar el valor entregado.",
  );
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo });
  // 1,000 in cash and 500 by transfer leave 4,500 of the 6,000 as debt. The 30 days are those of
  // the client.
  expect(await pedido(pedidoId)).toMatchObject({ creditoSaldoPendiente: 4_500, creditoDias: 30 });
  expect(await empresa.read("cartera_facturas", String(pedidoId))).toMatchObject({
    estado: "PARCIAL",
    abonado: 1_500,
  });
  await expect(editar(pedidoId, {})).rejects.toThrow("Un pedido entregado no se puede editar.");
  await expect(empresa.call(empresa.admin, "eliminarPedidoSeguro", { pedidoId })).rejects.toThrow(
    "Anula el pedido antes de eliminarlo.",
  );

  // Going back to an invoice undoes the delivery with its money: the receivable returns to a
  // reservation of the full 6,000 with nothing paid, and the record of the delivery disappears.
  // Only voiding the order then releases the credit.
  await empresa.mover(pedidoId, "FACTURADO");
  expect(await empresa.read("cartera_facturas", String(pedidoId))).toMatchObject({
    estado: "RESERVADO",
    importe: 6_000,
    abonado: 0,
  });
  expect((await pedido(pedidoId)).registroEntrega).toBeUndefined();
  await empresa.mover(pedidoId, "ANULADO");
  expect(await empresa.read("clientes", "CREDITO")).toMatchObject({ creditoComprometido: 0 });
});

test("who doesn't pay the whole of a delivery that the office reports buys on credit", async () => {
  const { pedidoId } = await crear(unPedido([arroz], { clienteId: "CREDITO" }));
  // Nothing, one too little and one too much: without credit the money must match the total
  // exactly.
  for (const extras of [{}, { recaudo: { montoEfectivo: 5_999 } }, { recaudo: { montoEfectivo: 6_001 } }]) {
    await expect(empresa.mover(pedidoId, "ENTREGADO", extras)).rejects.toThrow(
      "El recaudo debe sumar 6.000.",
    );
  }
  // Once the order is on credit, the same delivery without money is accepted and the whole 6,000
  // becomes debt.
  await editar(pedidoId, { creditoUsar: true });
  await empresa.mover(pedidoId, "ENTREGADO");
  expect(await pedido(pedidoId)).toMatchObject({ creditoSaldoPendiente: 6_000 });
  await empresa.mover(pedidoId, "ANULADO");
});

test("a delivered order stays so while the client has paid for it since", async () => {
  const { pedidoId } = await crear(unPedido([arroz], { clienteId: "CREDITO", creditoUsar: true }));
  await empresa.mover(pedidoId, "ENTREGADO");
  // This payment is registered apart from the delivery. Money collected at the delivery is taken
  // back together with it, as tested above, but a later payment must be voided first.
  await empresa.call(empresa.admin, "registrarAbonoCliente", { ...unAbono(100), pedidoId });
  await expect(empresa.mover(pedidoId, "ANULADO")).rejects.toThrow(
    "La factura tiene abonos registrados. Anúlalos antes de continuar.",
  );
});

test.each<[string, string, object, () => Person, { code: string; message: string }]>([
  [
    "the same state",
    "Facturado",
    {},
    () => empresa.admin,
    {
      code: "failed-precondition",
      message: "El pedido ya está en estado FACTURADO. No se aplicó otro cambio.",
    },
  ],
  [
    "a state that doesn't exist",
    "PERDIDO",
    {},
    () => empresa.admin,
    { code: "invalid-argument", message: "Debes seleccionar un estado válido." },
  ],
  [
    "no reason",
    "ANULADO",
    { motivo: "  " },
    () => empresa.admin,
    { code: "invalid-argument", message: "El cambio de estado manual requiere comentario obligatorio." },
  ],
  [
    "a seller",
    "ANULADO",
    {},
    () => empresa.vendedora,
    { code: "permission-denied", message: "No tienes permiso para realizar esta operación." },
  ],
  [
    "a route that doesn't exist",
    "EN RUTA",
    { camposAdicionales: { manifiestoId: "NINGUNA" } },
    () => empresa.admin,
    { code: "not-found", message: "No encontramos este manifiesto." },
  ],
])("no order changes its state with: %s", async (_caso, estado, extras, quien, rechazo) => {
  // Each row starts from a new order that is already invoiced. That is why "Facturado" counts as
  // the same state, whatever its capitals, and a reason made of blanks counts as none.
  const { pedidoId } = await crear(unPedido([arroz]));
  await expect(empresa.mover(pedidoId, estado, extras, quien())).rejects.toMatchObject(rechazo);
});

test("a credit balance is used whole, and comes back with a void order", async () => {
  await empresa.write("saldos_favor_movimientos", randomUUID(), {
    clienteId: "C2",
    tipo: "ANTICIPO",
    anticipo: 5_000,
    delta: 5_000,
    anulado: false,
  });
  // The deposit is written by hand, so the client's sum has to be set to match its movement. The
  // 1,000 that C2 was given in an earlier test were spent there, which leaves just these 5,000.
  await empresa.store.commit(async (tx) => tx.merge("clientes", "C2", { saldoFavorDisponible: 5_000 }));
  const conSaldo = { clienteId: "C2", saldoFavorUsar: true, saldoFavorMaximo: 4_000 };
  const { pedidoId, saldoFavor } = await crear(unPedido([arroz], conSaldo));
  expect(saldoFavor).toEqual({ aplicado: 4_000, disponible: 1_000 });
  // The order is worth 6,000, so it has room for the whole balance: raising the limit from 4,000
  // to 5,000 takes the remaining 1,000.
  await editar(pedidoId, { saldoFavorMaximo: 5_000 });
  expect(await empresa.read("clientes", "C2")).toMatchObject({ saldoFavorDisponible: 0 });
  await empresa.mover(pedidoId, "ANULADO");
  expect(await empresa.read("clientes", "C2")).toMatchObject({ saldoFavorDisponible: 5_000 });
  // Voiding gave the 5,000 back, and invoicing again takes them again, without a new request to
  // use the balance.
  await empresa.mover(pedidoId, "FACTURADO");
  expect(await pedido(pedidoId)).toMatchObject({ saldoFavorAplicado: 5_000, saldoFavorUsar: true });
  expect(await empresa.read("clientes", "C2")).toMatchObject({ saldoFavorDisponible: 0 });
});

test("a client's last purchase is the newest that counts", async () => {
  // A client of its own, because the count of invoices and the last purchase of the shared clients
  // depend on the tests before.
  await empresa.write("clientes", "NUEVO", { codigo: "NUEVO", nombre: "Nuevo", lista_precios: "General" });
  const deNuevo = { clienteId: "NUEVO" };
  const ultima = async () => {
    const { numeroFacturas, last_order_total, last_order_date } = await empresa.read("clientes", "NUEVO");
    return { numeroFacturas, total: last_order_total, fecha: aMilisegundos(last_order_date) };
  };
  const { pedidoId: primera } = await crear(unPedido([arroz], deNuevo));
  const { pedidoId: segunda } = await crear(unPedido([unaLinea("JABON", 2)], deNuevo));
  expect(await ultima()).toMatchObject({ numeroFacturas: 2, total: 3_000 });
  // Goods that come back, are exchanged or given away are no purchase.
  const cambio = {
    clase: "cambio" as const,
    subtotal: 0,
    cambioRecibido: { sku: "ARROZ", nombre: "ARROZ", unidades: 1 },
  };
  // A return, an exchange and a gift. Each is stored as an order without a sale, and neither the
  // count nor the last total moves.
  for (const linea of [
    unaLinea("ARROZ", 1, { tag: "Devolución", subtotal: -2_000 }),
    unaLinea("ARROZ", 1, cambio),
    unaLinea("ARROZ", 1, { empaque: "OBSEQUIO", subtotal: 0 }),
  ]) {
    const { pedidoId } = await crear(unPedido([linea], deNuevo));
    expect(await pedido(pedidoId)).toMatchObject({ conVenta: false });
    expect(await ultima()).toMatchObject({ numeroFacturas: 2, total: 3_000 });
  }
  expect(await pedido(segunda)).toMatchObject({ conVenta: true });

  await empresa.mover(segunda, "ANULADO");
  const fecha = aMilisegundos((await pedido(primera)).createdAt);
  // With the newest purchase void, the one before it counts again, with its own date: that of its
  // creation, not that of the moment when the other was voided.
  expect(await ultima()).toEqual({ numeroFacturas: 1, total: 6_000, fecha });
  await editar(primera, { items: [unaLinea("ARROZ", 4)], total: 8_000 });
  expect(await ultima()).toMatchObject({ numeroFacturas: 1, total: 8_000 });
  await editar(primera, { clienteId: "C1" });
  // The client's only purchase left has gone to somebody else, so count and date fall to zero and
  // the total is removed.
  expect(await ultima()).toEqual({ numeroFacturas: 0, total: undefined, fecha: 0 });
  await empresa.mover(segunda, "FACTURADO");
  expect(await ultima()).toMatchObject({ numeroFacturas: 1, total: 3_000 });
});

test("who had bought before his first order here has done so again when that is undone", async () => {
  // This purchase has no order in the store. If the last purchase were worked out from the
  // remaining orders alone, voiding the first one would wipe it out.
  const antes = { last_order_date: new Date(1_700_000_000_000).toISOString(), last_order_total: 500 };
  await empresa.write("clientes", "ANTIGUO", { codigo: "ANTIGUO", lista_precios: "General", ...antes });
  const { pedidoId } = await crear(unPedido([arroz], { clienteId: "ANTIGUO" }));
  await empresa.mover(pedidoId, "ANULADO");
  const { last_order_date, last_order_total } = await empresa.read("clientes", "ANTIGUO");
  expect([aMilisegundos(last_order_date), last_order_total]).toEqual([1_700_000_000_000, 500]);
});

test("an order earns points, and what comes back of it takes them along", async () => {
  await empresa.write("fidelizacion_programas", "club", {
    id: "club",
    nombre: "Club",
    estado: "ACTIVO",
    fechaInicio: "2020-01-01",
    fechaFin: "2999-12-31",
    acumulacion: { momento: "CONFIRMACION", base: "IMPORTE", cada: 1_000, puntos: 1, caducidadDias: 0 },
    compraMinima: 0,
    skus: [],
    periodoNivel: "HISTORICO",
    niveles: [],
    recompensas: [],
    version: 1,
    inscripcion: "AUTOMATICA",
  });
  const cuenta = () => empresa.read("fidelizacion_cuentas", "club_C3");
  const pedidoId = await entregado([unaLinea("ARROZ", 10)], { clienteId: "C3" });
  // One point for each 1,000: 10 units at 2,000 are 20,000, so 20 points. The programme stays
  // active for the tests that follow.
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 20 }], puntosCalificacion: 20 });

  const devolucion = unaLinea("ARROZ", 4, { tag: "Devolución", subtotal: -8_000 });
  // The return names its sale, so its 8,000 take 8 of the 20 points and 12 remain.
  await entregado([devolucion], { clienteId: "C3", pedidoOrigenId: pedidoId });
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 12 }], requiereRevision: false });

  // The same return without a sale to refer to takes no points, since nothing says which purchase
  // had earned them. The account is marked for somebody to look at.
  await entregado([devolucion], { clienteId: "C3" });
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 12 }], requiereRevision: true });

  // An order that is only invoiced already earns: 4,000 give 4 points, from 12 to 16. When it goes
  // to another client the 4 leave this account and appear in his.
  const { pedidoId: porEntregar } = await crear(unPedido([unaLinea("ARROZ", 2)], { clienteId: "C3" }));
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 16 }] });
  await editar(porEntregar, { clienteId: "C1" });
  expect(await cuenta()).toMatchObject({ lotes: [{ puntos: 12 }], ajustePendiente: 0 });
  expect(await empresa.read("fidelizacion_cuentas", "club_C1")).toMatchObject({ lotes: [{ puntos: 4 }] });
});

/**
 * The subtotal is worked out with the usual price of 2,000, so a caller who changes the price must
 * pass a subtotal too.
 */
const vuelve = (unidades: number, campos: Partial<LineaPedido> = {}) =>
  unaLinea("ARROZ", unidades, { tag: "Devolución", subtotal: -2_000 * unidades, ...campos });
const SIN_ORIGEN = { message: "Lo que devuelve este pedido ya no está en la factura de la que viene." };
const OTRA_VEZ = { message: 'De "ARROZ" se puede devolver como máximo 0 de esa factura.' };

test("what was sold comes back once, also when two people take it back at the same moment", async () => {
  const pedidoOrigenId = await entregado([arroz]);
  const devolver = () => crear(unPedido([vuelve(3)], { pedidoOrigenId }), empresa.vendedora);
  // One of the two must fail, and which one isn't fixed. All results are therefore awaited, and
  // the outcomes sorted before they are compared.
  const resultados = await Promise.allSettled([devolver(), devolver()]);
  expect(resultados.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
  expect(resultados.find(({ status }) => status === "rejected")).toMatchObject({ reason: OTRA_VEZ });
  // Not even by those who may set prices, and not by taking the sale away from under it.
  await expect(crear(unPedido([vuelve(500)], { pedidoOrigenId }))).rejects.toMatchObject(OTRA_VEZ);
  const noCabe = { message: expect.stringContaining("Anúlalos primero") };
  // A sale can't be undone while a return refers to it, since the goods would then come back
  // twice. Both states would undo the delivery.
  for (const estado of ["ANULADO", "FACTURADO"]) {
    await expect(empresa.mover(pedidoOrigenId, estado), estado).rejects.toMatchObject(noCabe);
  }
});

test("no return gives back more than its order brought, whoever sets the price", async () => {
  const pedidoOrigenId = await entregado([arroz]);
  const devolver = (unidades: number, precio: number) =>
    crear(unPedido([vuelve(unidades, { precio, subtotal: -precio * unidades })], { pedidoOrigenId }));
  const demasiado = { message: "La devolución vale más que lo que queda de esa factura." };
  await expect(devolver(1, 9_999_999_999)).rejects.toMatchObject(demasiado);
  // The sale brought 6,000. One unit returned at 5,000 leaves 1,000, so two more at 2,000 are too
  // much although the units would fit, while two at 500 use up exactly what is left.
  await devolver(1, 5_000);
  await expect(devolver(2, 2_000)).rejects.toMatchObject(demasiado);
  await devolver(2, 500);
});

test("something may come back with an order that only sold, from an invoice of the same client", async () => {
  const pedidoOrigenId = await entregado([arroz]);
  const { pedidoId: ajeno } = await crear(unPedido([arroz], { clienteId: "C2" }));
  const { pedidoId } = await crear(unPedido([arroz]));
  const conVuelta = { items: [arroz, vuelve(1)] };
  // The origin is looked up for the client of the order being edited. Another client's order is
  // answered as not found, just as one that doesn't exist.
  await expect(editar(pedidoId, { ...conVuelta, pedidoOrigenId: ajeno })).rejects.toMatchObject({
    code: "not-found",
  });
  await editar(pedidoId, { ...conVuelta, pedidoOrigenId });
  expect(await pedido(pedidoId)).toMatchObject({ pedidoOrigenId, total: 4000 });
  // This patch sends no lines, so the origin that it names is not taken over: the order keeps the
  // one its return was checked against.
  await editar(pedidoId, { notas: "Por la tarde", pedidoOrigenId: ajeno });
  expect(await pedido(pedidoId)).toMatchObject({ pedidoOrigenId });
});

test("an order that brings nothing back any more belongs to no other, and goes to the right client", async () => {
  const pedidoOrigenId = await entregado([arroz], { clienteId: "C3" });
  // The points are noted after the sale and before the mixed order, which adds some for 3 units
  // and takes some away for 1. Both effects must be gone afterwards.
  const antes = await empresa.read("fidelizacion_cuentas", "club_C3");
  const items = [arroz, vuelve(1)];
  const { pedidoId } = await crear(unPedido(items, { clienteId: "C3", pedidoOrigenId }));
  // The edit removes the returned line and changes the client at once. The link to the sale has to
  // be dropped, as an order that still returns something can't change its client.
  await editar(pedidoId, { items: [arroz], total: 6_000, clienteId: "C1" });
  expect(await pedido(pedidoId)).toMatchObject({ pedidoOrigenId: "", clienteId: "C1" });
  // The points that had left with the returned goods are back.
  expect(await empresa.read("fidelizacion_cuentas", "club_C3")).toMatchObject({ lotes: antes.lotes });
  // Voiding the first sale works only because no return hangs on it any more.
  await empresa.mover(pedidoOrigenId, "ANULADO");
});

test("an order that waits for its second trip can't ask for more than there is", async () => {
  const antes = await stock("ACEITE");
  const { pedidoId } = await crear(unPedido([unaLinea("ACEITE", 10)]));
  await empresa.mover(pedidoId, "NO ENTREGADO");
  const pedir = (unidades: number) =>
    editar(pedidoId, { items: [unaLinea("ACEITE", unidades)], total: 10_000 * unidades });
  // The stock was read before this order took its 10, and those are still out with it. The most it
  // can ask for is therefore that first figure, and one more is refused.
  await expect(pedir(antes + 1)).rejects.toThrow("Stock insuficiente");
  await pedir(12);
  expect(antes - (await stock("ACEITE"))).toBe(12);
  await empresa.mover(pedidoId, "ANULADO");
  expect(await stock("ACEITE")).toBe(antes);
  // One whose goods are in the warehouse takes none by being edited.
  await empresa.mover(pedidoId, "NO ENTREGADO");
  // The state has the same name as before, but it was reached from ANULADO, which had brought the
  // goods back. What counts for an edit is where the goods are, not the name of the state.
  await pedir(3);
  expect(await stock("ACEITE")).toBe(antes);
});

test("a void return leaves room for another, and then counts no more", async () => {
  const pedidoOrigenId = await entregado([arroz]);
  const { pedidoId } = await crear(unPedido([vuelve(2)], { pedidoOrigenId }));
  await empresa.mover(pedidoId, "ANULADO");
  // Voiding the return of 2 makes all 3 units returnable again, and this one takes them all. The
  // void return then has nothing left to refer to and can't be revived in either state.
  await crear(unPedido([vuelve(3)], { pedidoOrigenId }));
  // Neither as an invoice nor delivered at once.
  for (const estado of ["FACTURADO", "ENTREGADO"]) {
    await expect(empresa.mover(pedidoId, estado), estado).rejects.toMatchObject(SIN_ORIGEN);
  }
});

test("what a client got in an exchange and gave back holds that exchange in place", async () => {
  const pedidoOrigenId = await entregado([arroz]);
  // The client hands in ARROZ and gets the same number of JABON, at no charge.
  const porJabon = (unidades: number): LineaPedido => ({
    ...unaLinea("JABON", unidades, { precio: 0, subtotal: 0, tag: "Cambio" }),
    cambioRecibido: { sku: "ARROZ", unidades },
  });
  const { pedidoId: cambio } = await crear(unPedido([porJabon(2)], { pedidoOrigenId }));
  // The sale itself had no JABON. It can come back against that sale only because the exchange,
  // which refers to the same one, delivered it.
  const jabon = unaLinea("JABON", 2, { tag: "Devolución", subtotal: -3_000 });
  // Before it has arrived it can't come back.
  await expect(crear(unPedido([jabon], { pedidoOrigenId }))).rejects.toThrow("como máximo 0");
  await empresa.mover(cambio, "ENTREGADO");
  const { pedidoId: devolucion } = await crear(unPedido([jabon], { pedidoOrigenId }));
  const noCabe = { message: expect.stringContaining("Anúlalos primero") };
  await expect(empresa.mover(cambio, "ANULADO")).rejects.toMatchObject(noCabe);
  await expect(empresa.mover(cambio, "FACTURADO")).rejects.toMatchObject(noCabe);
  // The order matters: the return depends on the exchange, so it has to be voided first.
  await empresa.mover(devolucion, "ANULADO");
  await empresa.mover(cambio, "ANULADO");
});

test("nothing comes back of an order that was refused or deleted", async () => {
  const pedidoOrigenId = await entregado([arroz]);
  const { pedidoId } = await crear(unPedido([vuelve(2)], { pedidoOrigenId }));
  await expect(empresa.mover(pedidoOrigenId, "RECHAZADO")).rejects.toMatchObject({
    message: expect.stringContaining("Anúlalos primero"),
  });
  await empresa.mover(pedidoId, "ANULADO");
  await empresa.mover(pedidoOrigenId, "RECHAZADO");
  // A refused delivery leaves nothing with the client, so the most that can come back is 0,
  // although the return that was in the way is void.
  await expect(crear(unPedido([vuelve(1)], { pedidoOrigenId }))).rejects.toMatchObject(OTRA_VEZ);
  await empresa.mover(pedidoOrigenId, "ANULADO");
  await empresa.call(empresa.admin, "eliminarPedidoSeguro", { pedidoId: pedidoOrigenId });
  // The void return still exists, but the sale it came from doesn't, so it can't be put into force
  // again.
  await expect(empresa.mover(pedidoId, "FACTURADO")).rejects.toMatchObject(SIN_ORIGEN);
});

test("nothing comes back of another client's order", async () => {
  const pedidoOrigenId = await entregado([arroz], { clienteId: "C2" });
  await expect(crear(unPedido([vuelve(1)], { pedidoOrigenId }))).rejects.toMatchObject({ code: "not-found" });
  // Nor does what came back go to another client afterwards.
  const { pedidoId } = await crear(unPedido([vuelve(1)], { clienteId: "C2", pedidoOrigenId }));
  const otro = { code: "failed-precondition", message: expect.stringContaining("del mismo cliente") };
  // The patch changes only the client and keeps the link, which would leave the return and its
  // sale with different clients.
  await expect(editar(pedidoId, { clienteId: "C1" })).rejects.toMatchObject(otro);
});

test("a seller's order costs what the offers in force make of it, and stays so when they end", async () => {
  const madrugon = { hora_limite: "23:59", beneficio_porcentaje: 10 };
  const oferta = {
    id: "madrugon",
    nombre: "Madrugón sin devolución",
    activo: true,
    estrategia_id: "MADRUGON",
    beneficio: madrugon,
  };
  await empresa.write("ofertas", "madrugon", oferta);
  // The subtotal is 2,000 less the discount, by units: with 10% and 3 units, 20 × 90 × 3 = 5,400.
  const conOferta = (unidades: number, descuento = 10) =>
    unaLinea("ARROZ", unidades, {
      descuento,
      oferta_aplicada_id: "madrugon",
      tag: "Madrugón sin devolución",
      subtotal: 20 * (100 - descuento) * unidades,
    });
  const { pedidoId } = await crear(unPedido([conOferta(3)]), empresa.vendedora);
  // The offer has "devolución" in its name, and that name is the tag of the line. It must still be
  // a sale, not be taken for a return because of the word.
  expect(await pedido(pedidoId)).toMatchObject({ total: 5_400, items: [{ clase: "venta" }] });
  const vencida = { code: "failed-precondition", message: expect.stringContaining("ya no está vigente") };
  // A discount other than the one that the offer gives is refused like one of an offer that has
  // ended.
  await expect(crear(unPedido([conOferta(3, 50)]), empresa.vendedora)).rejects.toMatchObject(vencida);

  const ayer = sumarDias(diaEnBogota(Date.now()), -1);
  await empresa.write("ofertas", "madrugon", { ...oferta, fecha_fin: ayer });
  // Only the office can say that it was still yesterday.
  const deAyer = () => unPedido([conOferta(3)], { fecha: ayer });
  const ajena = { code: "permission-denied", message: expect.stringContaining("otra fecha") };
  // With yesterday's date the ended offer would apply again, so a seller can't choose the date,
  // neither in a new order nor by an edit. The administrator can.
  await expect(crear(deAyer(), empresa.vendedora)).rejects.toMatchObject(ajena);
  await expect(editar(pedidoId, { fecha: ayer }, {}, empresa.vendedora)).rejects.toMatchObject(ajena);
  await expect(crear(unPedido([conOferta(3)]), empresa.vendedora)).rejects.toMatchObject(vencida);
  await expect(crear(deAyer())).resolves.toMatchObject({ repetido: false });
  // What was agreed holds for as many units as it was agreed for.
  const conMas = editar(pedidoId, { items: [conOferta(5)], total: 9_000 }, {}, empresa.vendedora);
  // The offer is over, so the old price covers the 3 units agreed and no more. Five are refused,
  // while two at 1,800 make 3,600 and pass.
  await expect(conMas).rejects.toMatchObject(vencida);
  await editar(pedidoId, { items: [conOferta(2)], total: 3_600 }, {}, empresa.vendedora);
  expect(await pedido(pedidoId)).toMatchObject({ total: 3_600 });
});

test("an order that waited for the network costs what its client was told, if the moment can be believed", async () => {
  const hoy = diaEnBogota(Date.now());
  await empresa.write("ofertas", "ayer", {
    id: "ayer",
    nombre: "Hasta ayer",
    activo: true,
    estrategia_id: "MADRUGON",
    beneficio: { hora_limite: "23:59", beneficio_porcentaje: 10 },
    fecha_fin: sumarDias(hoy, -1),
  });
  const linea = unaLinea("ARROZ", 3, {
    descuento: 10,
    oferta_aplicada_id: "ayer",
    tag: "Hasta ayer",
    subtotal: 5_400,
  });
  const cerrado = (cerradoEn: number) => crear(unPedido([linea], {}, { cerradoEn }), empresa.vendedora);
  const vencida = { code: "failed-precondition", message: expect.stringContaining("ya no está vigente") };
  // The moment must lie on yesterday's date in Bogotá, when the offer was in force, and at least
  // 20 minutes back. At 10:00 this gives 23:59:59 of the day before; at 00:05 it gives 23:45,
  // because the last second before midnight would be only five minutes ago.
  const alCerrar = Math.min(momentoEnBogota(hoy) - 1000, Date.now() - 20 * 60_000);
  // A moment in the future, one after the offer had ended, and one more than a day old. In each
  // case the offer doesn't count.
  for (const increible of [Date.now() + 60_000, Date.now(), Date.now() - DIA_MS - 1000]) {
    await expect(cerrado(increible)).rejects.toMatchObject(vencida);
  }
  // Several that have waited come together.
  const { pedidoId } = await cerrado(alCerrar);
  // The price is that of the moment of closing, but the order carries the date of its arrival. The
  // moment is kept beside it.
  expect(await pedido(pedidoId)).toMatchObject({ total: 5_400, fecha: hoy, cerradoEn: alCerrar });
  // A second order, closed a second before the first, arrives right after it and is accepted,
  // since waiting orders needn't arrive in sequence.
  await cerrado(alCerrar - 1000);
  // Nobody closes an order before one that has long arrived.
  onTestFinished(() => moveServerClock(0));
  // The clock is moved only after its reset has been registered, so it is put back even if the
  // expectation fails. Sixteen minutes later the same moment is no longer accepted, because the
  // orders above arrived long before.
  moveServerClock(16 * 60_000);
  await expect(cerrado(alCerrar)).rejects.toMatchObject(vencida);
});

test("only the office gives an order a credit term of its own, and it stays when the seller edits", async () => {
  // The order is in the name of "vera", so the seller can edit it although the administrator
  // creates it.
  const aCredito = (plazo: object) =>
    unPedido([arroz], { clienteId: "CREDITO", creditoUsar: true, ...plazo }, { vendedorId: "vera" });
  const propio = { creditoModalidad: "PLAZO_FACTURA", creditoPlazoDias: 45 };
  const deOficina = { code: "permission-denied", message: expect.stringContaining("plazo de crédito") };
  await expect(crear(aCredito(propio), empresa.vendedora)).rejects.toMatchObject(deOficina);
  const { pedidoId } = await crear(aCredito(propio));
  await editar(pedidoId, { comentario: "Por atrás", creditoUsar: true }, {}, empresa.vendedora);
  // Sending the agreed term back unchanged is no change of it, so a page may return all its
  // fields. Both a different number of days and a return to the client's own term are refused to
  // her below.
  await editar(pedidoId, { ...propio, items: [unaLinea("ARROZ", 2)] }, {}, empresa.vendedora);
  expect(await pedido(pedidoId)).toMatchObject({ ...propio, creditoDias: 45, total: 4_000 });
  for (const otro of [{ creditoPlazoDias: 365 }, { creditoModalidad: "PLAZO_CLIENTE" }]) {
    await expect(editar(pedidoId, otro, {}, empresa.vendedora)).rejects.toMatchObject(deOficina);
  }
  // It was agreed for that credit: sold for cash meanwhile, the order has its client's own days, as the seller reads.
  await editar(pedidoId, { creditoUsar: false }, {}, empresa.vendedora);
  // Giving up the credit also drops the special term. When the credit returns, the days are the
  // client's 30 and not the 45 agreed before.
  await editar(pedidoId, { creditoUsar: true }, {}, empresa.vendedora);
  expect(await pedido(pedidoId)).toMatchObject({ creditoDias: 30 });
  // Nor was it agreed with another client.
  await editar(pedidoId, propio);
  await editar(pedidoId, { clienteId: "FIADO" }, {}, empresa.vendedora);
  expect(await pedido(pedidoId)).toMatchObject({ clienteId: "FIADO", creditoDias: 30 });
});

test("an order that goes to another client takes his balance only when he is asked", async () => {
  for (const clienteId of ["C2", "C3"]) {
    await empresa.call(empresa.admin, "registrarSaldoFavorCliente", unAnticipo(clienteId, 5_000));
  }
  const saldo = async (id: string) => Number((await empresa.read("clientes", id)).saldoFavorDisponible);
  // Earlier tests leave balances with both clients, so what follows is measured against these
  // figures.
  const [deC2, deC3] = [await saldo("C2"), await saldo("C3")];
  const conSaldo = { saldoFavorUsar: true, saldoFavorMaximo: 2_000 };
  const { pedidoId } = await crear(unPedido([arroz], { clienteId: "C2", ...conSaldo }));
  // The order still had the use of a balance set for C2. With the client alone changed, C2 gets
  // his 2,000 back and nothing is taken from C3, who wasn't asked.
  await editar(pedidoId, { clienteId: "C3" });
  expect([await saldo("C2"), await saldo("C3")]).toEqual([deC2, deC3]);
  await editar(pedidoId, { clienteId: "C2", ...conSaldo });
  expect([await saldo("C2"), await saldo("C3")]).toEqual([deC2 - 2_000, deC3]);
});

test("a price that the office gave one client goes to no other", async () => {
  const barato = unaLinea("ARROZ", 3, { precio: 1_000, subtotal: 3_000 });
  const { pedidoId } = await crear(unPedido([barato], {}, { vendedorId: "vera" }));
  // The seller may send the line back as the office agreed it: same client, same price, same 3
  // units.
  await editar(pedidoId, { items: [barato], total: 3_000 }, {}, empresa.vendedora);
  // The price of 1,000 is half the usual one and holds for this client and these units. Another
  // client is refused whether the lines are sent along or not, and so is a fourth unit for the
  // same client.
  for (const patch of [
    { clienteId: "C2" },
    { clienteId: "C2", items: [barato], total: 3_000 },
    { items: [{ ...barato, unidades: 4, subtotal: 4_000 }], total: 4_000 },
  ]) {
    await expect(editar(pedidoId, patch, {}, empresa.vendedora)).rejects.toMatchObject(REVISA);
  }
});
