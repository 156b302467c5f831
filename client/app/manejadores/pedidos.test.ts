// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { LocalFirstOrders } from "../../data/pedidos/consultasCliente";
import { failure, fake } from "../../testing/fakeSession";
import { abrirOficina } from "../../testing/oficina";
import { cambiar } from "../estado/raiz";
import { manejadoresPedidos } from "./pedidos";

/**
 * Hoisted because the mock factories below run before ordinary constants of this module exist.
 */
const dispositivo = vi.hoisted(() => ({ pedidos: new Map<string, object>() }));
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// Orders come from the map, so an id that isn't in it reads as null, like P9 in the tests below.
vi.mock("./pedidoLocal", () => ({ leerPedido: async (id: string) => dispositivo.pedidos.get(id) ?? null }));

const { onUpdatePedidoStatus, onDeletePedido, onDeletePedidos } = manejadoresPedidos;

let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
  const scope = { userId: "ana", roleId: "administrador" };
  cambiar("historia", { pedidos: { access: { scope } } as LocalFirstOrders });
  const pedidos = ["P1", "P2", "P3", "P4", "P5", "P6", "P7"].map((id) => ({
    id,
    facturaNum: `FV-${id}`,
    estado: "En_ruta",
    items: [{ sku: "ARROZ", precio: 1_000, unidades: 1, subtotal: 1_000 }],
    updatedAt: "2026-03-01T10:00:00.000Z",
  }));
  // Built anew for each test, from seven orders that are all on their way.
  dispositivo.pedidos = new Map(pedidos.map((pedido) => [pedido.id, pedido]));
});

/**
 * Reads the first recorded call; without one, Object(undefined) gives an empty object instead of
 * failing.
 */
const extras = () => Object(fake.calls[0]?.request.extras);
const recaudo = { monto: 4000 } as Parameters<typeof onUpdatePedidoStatus>[3];

test("money is only taken with a delivery, and a voided order keeps its reason", async () => {
  // The comment arrives with spaces around it and is expected trimmed. The message ends right
  // after the new state, because this delivery makes no stock adjustment.
  expect(await onUpdatePedidoStatus("P1", "Entregado", " Pagó en bodega ", recaudo)).toBe(true);
  expect(extras()).toMatchObject({ recaudo, motivo: "Pagó en bodega" });
  expect(avisos).toEqual(['success: Estado del pedido FV-P1 cambiado de "EN RUTA" a "ENTREGADO".']);
  // Emptied so that extras() reads the voiding and not the delivery before it.
  fake.calls = [];
  await onUpdatePedidoStatus("P1", "ANULADO", "Error", recaudo);
  expect(extras()).toMatchObject({
    camposAdicionales: { novedadObservacion: "Error" },
    auditoria: { detalleGestion: "Anulación manual con comentario: Error | Inventario: reintegro" },
  });
  // The same recaudo was passed in, but it travels only with ENTREGADO.
  expect(extras().recaudo).toBeUndefined();
});

// In order: an order that can't be read, a blank state, the state it already has though written
// differently, and a blank comment.
test.each([
  ["P9", "ANULADO", "x", "El detalle local del pedido P9 no está disponible."],
  ["P1", " ", "x", "Debes seleccionar un estado válido."],
  ["P1", "en ruta", "x", "El pedido ya está en estado EN RUTA. No se aplicó otro cambio."],
  ["P1", "ANULADO", " ", "El cambio de estado manual requiere comentario obligatorio."],
])("the state of %s doesn't become %j with the comment %j", async (id, estado, comentario, motivo) => {
  await expect(onUpdatePedidoStatus(id, estado, comentario)).rejects.toThrow(motivo);
  // Each refusal comes before anything is sent.
  expect(fake.calls).toEqual([]);
});

test("who doesn't see the company's orders changes no state", async () => {
  cambiar("sesion", { accesoOperativo: { usuario: "ana", destino: "POS" } });
  await expect(onUpdatePedidoStatus("P1", "ANULADO", "x")).rejects.toThrow("todavía no están disponibles");
});

test("deleting is asked first, and an order that isn't here can't be asked about", async () => {
  await expect(onDeletePedido("P9")).rejects.toThrow("No se encontró el pedido V2 P9.");
  await onDeletePedido("P1");
  // onDeletePedido resolves once the question is put; the deletion runs on by itself, so its
  // message has to be waited for.
  await expect.poll(() => avisos).toHaveLength(2);
  expect(avisos).toEqual([
    "¿?: ¿Seguro que quieres eliminar el pedido FV-P1 PERMANENTEMENTE?",
    "success: Pedido FV-P1 eliminado exitosamente.",
  ]);
});

test("of several orders the person hears how many have gone, and why the first five haven't", async () => {
  await onDeletePedidos([]);
  // Trimmed, without repeats and without blanks, these three are one order, hence one call.
  await onDeletePedidos(["P1", " P1 ", ""]);
  expect(fake.calls).toHaveLength(1);
  fake.answer = (_nombre, { pedidoId }) => {
    if (pedidoId !== "P3") throw failure("functions/failed-precondition", "Está en una ruta.");
  };
  // Seven ids: P3 goes, P9 isn't found and five are refused. That makes six failures, of which P7,
  // the sixth, is counted but not listed. P9 appears by its id, since there is no order to take an
  // invoice number from.
  await expect(onDeletePedidos(["P9", "P2", "P3", "P4", "P5", "P6", "P7"])).rejects.toThrow(
    "Se eliminaron 1 de 7 pedidos. No eliminados: P9: No se encontró el pedido V2 P9.; FV-P2: Está en una ruta.; FV-P4: Está en una ruta.; FV-P5: Está en una ruta.; FV-P6: Está en una ruta.",
  );
});
