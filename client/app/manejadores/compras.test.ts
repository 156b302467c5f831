// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { FacturaCompraLocal } from "../../data";
import { failure, fake } from "../../testing/fakeSession";
import { abrirOficina } from "../../testing/oficina";
import { cambiar, raiz } from "../estado/raiz";
import { manejadoresCompras } from "./compras";

// What the handlers ask of the server lands in `fake.calls` and is answered by `fake.answer`.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * The handlers don't use `this`, so they can be taken off their object.
 */
const {
  saveFacturaCompra,
  onReceiveFacturaCompra,
  onDeleteFacturaCompra,
  onEditFacturaCompra,
  onViewFacturaCompra,
} = manejadoresCompras;

const lineas = [{ sku: "ARROZ", cantidad: 2, precioUnitario: 1000 }];
const nueva = { proveedor: "Molino", numeroFactura: "M-7", total: 2000, lineas };
/**
 * 1500 paid and 500 owed make the total of 2000. The 1500 is the floor that a corrected total must
 * keep to.
 */
const guardada: FacturaCompraLocal = { ...nueva, id: "FC-1", montoPagado: 1500, saldoPendiente: 500 };

let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
  cambiar("historia", { facturasCompra: [guardada] });
  // A saved purchase comes back as `factura`, a deleted one as `facturaEliminada`. The handlers
  // tell the two apart by which of them is there.
  fake.answer = (_nombre, { facturaId, factura, accion }) => ({
    facturaId,
    repetido: false,
    updatedAtMs: 1,
    ...(accion === "GUARDAR_COMPRA" ? { factura } : { facturaEliminada: facturaId }),
  });
});

/** What was asked of the stock, without what follows from it. */
const operaciones = () =>
  fake.calls.filter(({ name }) => name === "operarComprasInventario").map(({ request }) => request);

/**
 * What goes along when goods or their worth change. `guardada` names no warehouse, so "principal"
 * is what stands for it.
 */
const vistas = { expectedPreviousLineas: lineas, expectedBodegaId: "principal", expectedTotal: 2000 };

// A remission number or a state rests on the invoice being there and no more. A total or a receipt
// also carries the lines, the warehouse and the total that were seen.
test.each([
  [nueva, { expectedFacturaExists: false }],
  [{ id: "FC-1", numeroRemision: "R-9" }, { expectedFacturaExists: true }],
  [{ id: "FC-1", estado: "ANULADO" }, { expectedFacturaExists: true }],
  [
    { id: "FC-1", total: 3000 },
    { expectedFacturaExists: true, ...vistas },
  ],
  [
    { id: "FC-1", mercanciaRecibida: true },
    { expectedFacturaExists: true, ...vistas },
  ],
])(
  "what is sent of a purchase is what was written, with what it rests on (%#)",
  async (factura, esperado) => {
    expect(await saveFacturaCompra(factura)).toBe(true);
    // `requestId` is taken out because it isn't compared here, and the id is checked inside
    // `factura`. The default `{}` lets the comparison below fail plainly when nothing was sent.
    const [{ accion, requestId, facturaId, ...operacion } = {}] = operaciones();
    expect(operacion).toEqual({ factura: { ...factura, id: facturaId }, ...esperado });
    // The changes that carry no number are reported as M-7 too, since the message is made from the
    // stored invoice with the changes on top.
    expect(avisos).toEqual(["success: Factura de Compra No. M-7 guardada con éxito."]);
  },
);

test("lines that rest on others than the stored ones are not sent", async () => {
  // The stored invoice has one line of ARROZ. Offering only the empty list as a basis is refused;
  // with `lineas` beside it one basis matches, and that is enough.
  const otras = { id: "FC-1", lineas: [] };
  await expect(saveFacturaCompra(otras, [[]])).rejects.toThrow("La factura cambió en otro dispositivo.");
  expect(operaciones()).toEqual([]);
  expect(await saveFacturaCompra(otras, [[], lineas])).toBe(true);
});

test("a purchase can't come to less than was paid for it", async () => {
  // 1499 is one less than the 1500 already paid. The answer is false, not a rejection, and nothing
  // reaches the server.
  expect(await saveFacturaCompra({ ...guardada, total: 1499 })).toBe(false);
  expect(operaciones()).toEqual([]);
  expect(avisos).toEqual(["error: El total de la factura no puede quedar por debajo del valor ya pagado."]);
});

test("a purchase whose answer was lost is one purchase, also when it is corrected and sent again", async () => {
  const responder = fake.answer;
  fake.answer = () => {
    throw failure("functions/unavailable", "Sin conexión.");
  };
  await expect(saveFacturaCompra(nueva)).rejects.toThrow("Sin conexión.");
  expect(avisos).toEqual(["error: Error al guardar la Factura de Compra en la base de datos. Sin conexión."]);
  fake.answer = responder;
  expect(await saveFacturaCompra({ ...nueva, total: 2400 })).toBe(true);
  // The second save first repeats the lost operation as it was and then sends the correction. That
  // one goes to the confirmed id and expects the invoice to exist, although the form gave no id.
  const [perdida, repetida, corregida] = operaciones();
  expect(repetida).toEqual(perdida);
  expect(corregida).toMatchObject({
    facturaId: perdida?.facturaId,
    factura: { total: 2400 },
    expectedFacturaExists: true,
    expectedPreviousLineas: lineas,
  });
});

test("a purchase that was given up without an answer and entered again is one; another one is told of it", async () => {
  const responder = fake.answer;
  const perder = async (factura: object) => {
    fake.answer = () => {
      throw failure("functions/unavailable", "Sin conexión.");
    };
    await expect(saveFacturaCompra(factura)).rejects.toThrow("Sin conexión.");
    fake.answer = responder;
  };
  await perder({ ...nueva, id: "FC-2" });
  // FC-3 is the same paper as the lost FC-2, so it is stored as FC-2: lost, repeated, corrected.
  // The empty `sobre` would refuse changed lines, but it isn't looked at when the purchase is the
  // same one.
  expect(await saveFacturaCompra({ ...nueva, id: "FC-3", total: 2400 }, [])).toBe(true);
  expect(operaciones().map(({ facturaId }) => facturaId)).toEqual(["FC-2", "FC-2", "FC-2"]);

  await perder({ ...nueva, id: "FC-4", numeroFactura: "M-8" });
  // M-9 is another paper. M-8 is settled before it, and the warning about M-8 comes after the
  // success of M-9.
  await saveFacturaCompra({ ...nueva, id: "FC-5", numeroFactura: "M-9" });
  expect(operaciones().at(-1)).toMatchObject({ facturaId: "FC-5", expectedFacturaExists: false });
  expect(avisos.at(-1)).toBe("warning: La factura M-8, que estaba sin confirmar, quedó guardada.");
});

test("goods whose receipt got no answer are received once, and said to be there", async () => {
  const responder = fake.answer;
  fake.answer = () => {
    throw failure("functions/unavailable", "Sin conexión.");
  };
  onReceiveFacturaCompra(guardada);
  // A press gives two notices, the question and the outcome. The handler returns before the
  // outcome is known, hence the polling.
  await expect.poll(() => avisos.length).toBe(2);
  fake.answer = responder;
  onReceiveFacturaCompra(guardada);
  await expect.poll(() => avisos.length).toBe(4);
  const entro = "success: La mercancía de la factura M-7 entró a la bodega.";
  const pregunta = "¿?: ¿Llegó todo lo de la factura M-7? Entra a Bodega principal.";
  expect(avisos).toEqual([pregunta, "error: Sin conexión.", pregunta, entro]);
  const [perdida, ...otras] = operaciones();
  expect(perdida).toMatchObject({ factura: { mercanciaRecibida: true }, ...vistas });
  // The second press repeats the lost operation, and its answer already shows the goods as
  // received. A further save isn't sent, so there are two equal operations.
  expect(otras).toEqual([perdida]);
});

test.each([
  ["otro", "La sesión de seguridad venció."],
  ["", "No fue posible validar la sesión de seguridad."],
])("nothing is bought for the account %j", async (uid, motivo) => {
  fake.uid = uid;
  await expect(saveFacturaCompra(nueva)).rejects.toThrow(motivo);
  expect(operaciones()).toEqual([]);
  // Another account's uid ends the session. An empty one only means that the identity couldn't be
  // checked, and the session stays.
  expect(raiz().sesion.sesion === null).toBe(uid === "otro");
});

test.each([
  ["whose answer is lost", ["functions/unavailable"], true],
  ["that an earlier press has deleted", ["functions/not-found"], true],
  ["whose answers are all lost", ["functions/unavailable", ""], false],
])("a purchase %s is told to be deleted when it is", async (_caso, fallos, sabido) => {
  const responder = fake.answer;
  fake.answer = (...pedido) => {
    // Compared with undefined because the empty code in the last case is a failure as well.
    const codigo = fallos.shift();
    if (codigo !== undefined) throw failure(codigo, "Sin respuesta.");
    return responder(...pedido);
  };
  const ultimo = async (texto: string) => expect.poll(() => avisos.at(-1)).toBe(texto);
  await onDeleteFacturaCompra("FC-1");
  if (!sabido) {
    await ultimo(
      "error: No se pudo confirmar si la factura M-7 quedó eliminada. Revisa la conexión y vuelve a intentar.",
    );
    // The first press has used up both failures. This one settles the deletion that was left
    // pending.
    await onDeleteFacturaCompra("FC-1");
  }
  await ultimo("success: Factura M-7 eliminada.");
  const pedidos = operaciones();
  // However often the deletion is sent, it goes under one `requestId`.
  expect(new Set(pedidos.map(({ requestId }) => requestId)).size).toBe(1);
});

test("a purchase is deleted as it was seen; one that has gone is not asked about", async () => {
  await onDeleteFacturaCompra("FC-9");
  await onDeleteFacturaCompra("FC-1");
  await expect.poll(() => avisos.at(-1)).toBe("success: Factura M-7 eliminada.");
  // Matching an array also checks its length: FC-9 has led to no operation, and the notices below
  // show that no question was asked about it.
  expect(operaciones()).toMatchObject([{ accion: "ELIMINAR_COMPRA", expectedPreviousLineas: lineas }]);
  expect(avisos.slice(0, 2)).toEqual([
    "error: No se pudo eliminar la factura de compra: No encontrada",
    "¿?: ¿Eliminar Factura No. M-7?",
  ]);
});

test("an invoice is either looked at or edited", () => {
  onViewFacturaCompra(guardada);
  expect(raiz().vistas).toMatchObject({
    vistaAdministrativa: "FACTURA_COMPRA_VIEW",
    facturaSeleccionadaId: "FC-1",
  });
  // Editing clears the selected invoice, as viewing clears the one being edited.
  onEditFacturaCompra(guardada);
  expect(raiz().compras.editingFacturaCompra).toBe(guardada);
  expect(raiz().vistas).toMatchObject({ vistaAdministrativa: "MERCANCIA_CARGA", facturaSeleccionadaId: "" });
});
