// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { Timestamp } from "#domain/documents";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import { momentoEnBogota } from "#domain/tiempo";
import { readConfirmedMutations } from "../data/dispositivo/mutationLedger";
import { backendDb, failure, fake, resetFake } from "../testing/fakeSession";
import {
  actualizarEstadoPedido,
  actualizarPedido,
  eliminarPedido,
  enviarPedido,
  leerVentasDelDia,
} from "./pedidos";

vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

const VERSION = "2026-03-01T10:00:00.000Z";
const MS = Date.parse(VERSION);
const linea: LineaPedido = { sku: "ARROZ", precio: 2000, unidades: 1, subtotal: 2000 };
/**
 * The cambioRecibido is what makes enviarPedido ask for the server's support before it sends the
 * order.
 */
const cambio: LineaPedido = { ...linea, cambioRecibido: { sku: "ACEITE", unidades: 1 } };
const pedido: Pedido & { id: string } = { id: "P1", items: [linea], updatedAt: VERSION };

beforeEach(() => {
  resetFake();
  // Meets both checks on an answer: a version above zero, and 2 for exchanges. The extra
  // millisecond tells the answered version from the one that was sent.
  fake.answer = () => ({ pedidoId: "P1", updatedAtMs: MS + 1, cambioRelacionadoVersion: 2 });
});
const asked = () => fake.calls.map(({ name }) => name);

test("a confirmed order shows the stock that it moved, also of products under another id", async () => {
  // The second product's id differs from its sku, so a refresh that took skus for document ids
  // would miss it.
  fake.documents.productos = {
    ARROZ: { sku: "ARROZ", stock_disponible: 9, updatedAt: VERSION },
    viejo: { sku: "ACEITE", stock_disponible: 4, updatedAt: VERSION },
  };
  const numeraciones = [{ id: "fv", siguienteNum: 8 }];
  fake.answer = () => ({ pedidoId: "P1", updatedAtMs: MS, cambioRelacionadoVersion: 2, numeraciones });
  const heard = vi.fn();
  expect(await enviarPedido({ items: [cambio] }, { requestId: "borrador" }, heard)).toMatchObject({
    pedidoId: "P1",
    numeroFactura: null,
  });
  // The exchange causes two calls, the question about support and then the order. Only the last
  // one carries the caller's requestId.
  expect(fake.calls.at(-1)?.request.opciones).toEqual({ requestId: "borrador" });
  expect(heard).toHaveBeenCalledWith(numeraciones);
  const existencias = async () =>
    (await readConfirmedMutations("productos")).map(({ id, data }) => [id, data.stock_disponible]);
  // The stock is fetched in the background and enviarPedido doesn't wait for it, so the ledger has
  // to be polled.
  await expect.poll(existencias).toEqual([
    ["ARROZ", 9],
    ["viejo", 4],
  ]);
});

test("what the server has done is done, although the network goes right after its answer", async () => {
  const aviso = vi.spyOn(console, "warn").mockReturnValue();
  // Only the refresh of the stock reads through query here; the changes themselves go through
  // callServer. So both calls resolve, and each leaves one warning from its background refresh.
  vi.spyOn(backendDb, "query").mockRejectedValue(failure("unavailable"));
  await actualizarEstadoPedido("P1", "ANULADO", {}, pedido);
  await eliminarPedido(pedido);
  expect(asked()).toEqual(["actualizarEstadoPedidoSeguro", "eliminarPedidoSeguro"]);
  await expect.poll(() => aviso).toHaveBeenCalledTimes(2);
});

test("what somebody sold yesterday is not what he has sold since", async () => {
  const suyo = (fecha: string) => ({
    vendedorId: "vera",
    fecha,
    createdAt: Timestamp.fromMillis(momentoEnBogota(fecha, "09:00")),
  });
  fake.documents.pedidos = { ayer: suyo("2026-03-04"), hoy: suyo("2026-03-05") };
  const vendido = async (dia: string) => (await leerVentasDelDia("vera", dia)).map(({ id }) => id);
  // The query has a lower bound but no upper one, so asking for the 4th can bring the order of the
  // 5th, too. The filter on the order's own day drops it.
  expect(await vendido("2026-03-04")).toEqual(["ayer"]);
  expect(await vendido("2026-03-05")).toEqual(["hoy"]);
});

test("what was sold without signal belongs to its own day, too, although its invoice is dated when it came", async () => {
  fake.documents.pedidos = {
    enEspera: {
      vendedorId: "vera",
      fecha: "2026-03-05",
      cerradoEn: momentoEnBogota("2026-03-04", "17:00"),
      createdAt: Timestamp.fromMillis(momentoEnBogota("2026-03-05", "07:00")),
    },
  };
  const vendido = async (dia: string) => (await leerVentasDelDia("vera", dia)).map(({ id }) => id);
  // One order answers for two days: the day it is dated and the day it was taken. Adding up the
  // results of several days would count it twice.
  for (const dia of ["2026-03-04", "2026-03-05"]) expect(await vendido(dia)).toEqual(["enEspera"]);
});

test("an order without a version in its answer counts as failed", async () => {
  fake.answer = () => ({ pedidoId: "P1", updatedAtMs: 0 });
  // Zero is a finite number but no version. The check comes right after the answer, before the
  // stock is refreshed or any numbers are passed on.
  await expect(enviarPedido(pedido)).rejects.toThrow("no devolvió la versión V2 del pedido P1.");
});

const SIN_SOPORTE = "El servidor debe habilitar el cambio relacionado";

// The first two rows end in the same message, since an old version and an unknown question both
// mean that exchanges aren't supported. An outage proves neither, so its own text is kept behind
// another message.
test.each<[reason: string, answer: () => unknown, message: string]>([
  ["is of an earlier version", () => ({ cambioRelacionadoVersion: 1 }), SIN_SOPORTE],
  [
    "does not know the question",
    () => {
      throw failure("functions/invalid-argument");
    },
    SIN_SOPORTE,
  ],
  [
    "is away",
    () => {
      throw failure("functions/unavailable", "sin red");
    },
    "No se pudo verificar el soporte del cambio: sin red",
  ],
])("an exchange is not saved when the server %s", async (_reason, answer, message) => {
  fake.answer = answer;
  await expect(enviarPedido({ items: [cambio] })).rejects.toThrow(message);
  // The question and the order use the same function name, so a single call means that the order
  // itself was never sent.
  expect(asked()).toEqual(["crearPedidoSeguro"]);
});

test("only one save of an order runs at a time", async () => {
  // Not awaited on purpose: the id enters the set of running edits before the first await, so the
  // next call already finds it there.
  const first = actualizarPedido("P1", { notas: "a" }, { currentPedido: pedido });
  await expect(actualizarPedido("P1", {}, { currentPedido: pedido })).rejects.toThrow(
    "Ya hay un guardado en curso",
  );
  expect(await first).toMatchObject({ updatedAtMs: MS + 1 });
  // The id is released in a finally, so the order can be edited again once the first save has
  // settled.
  await actualizarPedido("P1", {}, { currentPedido: pedido });
});

// A given version goes before the order's own whenever it is zero or more. So 7 replaces MS, while
// 0 is taken as given and then refused instead of falling back to MS. With neither, there is
// nothing to rest on.
test.each([
  [{ currentPedido: pedido }, MS],
  [{ currentPedido: pedido, expectedUpdatedAtMs: 7 }, 7],
  [{ currentPedido: pedido, expectedUpdatedAtMs: 0 }, null],
  [{}, null],
])("an edit with %j rests on the version %j", async (opciones, version) => {
  const saving = actualizarPedido("P1", {}, opciones);
  if (version === null) {
    await expect(saving).rejects.toThrow("Falta la versión V2 del pedido P1.");
    // The version is checked before anything is sent, the question about exchanges included.
    expect(asked()).toEqual([]);
  } else {
    await saving;
    expect(fake.calls[0]?.request.opciones).toMatchObject({ expectedUpdatedAtMs: version });
  }
});

test("a change of state whose answer was lost is the same change when it is made again", async () => {
  const anular = (motivo: string) => actualizarEstadoPedido("P1", "ANULADO", { motivo }, pedido);
  fake.answer = () => {
    throw failure("functions/unavailable", "sin red");
  };
  await expect(anular("error")).rejects.toThrow("sin red");
  fake.answer = () => ({ updatedAtMs: MS + 1 });
  // The id is kept under the JSON of the whole change, its motivo and expected version included.
  // The lost answer leaves it there, so this call sends it again; success removes it, and the same
  // change made later gets a new one.
  await anular("error");
  await anular("error");
  const ids = fake.calls.map(({ request }) => Reflect.get(Object(request.opciones), "requestId"));
  expect(ids[1]).toBe(ids[0]);
  expect(ids[2]).not.toBe(ids[0]);
});

test("a change of state writes no field that is not its own", async () => {
  // One field of each kind: updatedBy is not on the list and is dropped, the dotted name is copied
  // as a plain key, and the date becomes true because the server sets the moment.
  const camposAdicionales = { updatedBy: "x", novedadGestionadaAt: VERSION, "entregaInfo.status": "OK" };
  await actualizarEstadoPedido("P1", "ANULADO", { motivo: "error", camposAdicionales }, pedido);
  // toEqual passes over undefined properties, so the extras that weren't given and the missing
  // sync version need no mention here.
  expect(fake.calls[0]?.request).toEqual({
    pedidoId: "P1",
    nuevoEstado: "ANULADO",
    extras: {
      motivo: "error",
      camposAdicionales: { "entregaInfo.status": "OK", novedadGestionadaAt: true },
    },
    opciones: { requestId: expect.any(String), versionTesoreria: 1, expectedUpdatedAtMs: MS },
  });
  // The expected version is taken from the order passed in, so one with another id is refused
  // before its version could be sent for P1.
  await expect(actualizarEstadoPedido("P1", "ANULADO", {}, { ...pedido, id: "P2" })).rejects.toThrow(
    "Falta el pedido V2 P1",
  );
});
