// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import type { QuerySnapshot } from "../backend";
import { backendDb, fake, resetFake } from "../testing/fakeSession";
import type { PlainDocuments } from "../testing/plainDocuments";
import { callServer } from "./callServer";
import { cargarCatalogosMaestros } from "./catalogos/catalogosMaestros";
import { subscribeDeliveryManifests } from "./entregas";

vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

beforeEach(resetFake);

/**
 * Subscribes with a listener that hands over one snapshot at once, before the subscription
 * returns. The query is ignored, so the filters aren't tested here. By default the snapshot counts
 * as confirmed; `state` overrides single fields of it.
 */
function follow(manifiestos: { [id: string]: Fields }, state: Partial<QuerySnapshot> = {}) {
  const listen: PlainDocuments["listen"] = (_query, onSnapshot) => {
    const documents = Object.entries(manifiestos).map(([id, data]) => ({ id, data }));
    onSnapshot({
      documents,
      changes: [],
      fromCache: false,
      hasPendingWrites: false,
      completeUntil: 0,
      ...state,
    });
    return () => undefined;
  };
  Object.assign(backendDb, { listen });
  const onData = vi.fn();
  const onError = vi.fn();
  subscribeDeliveryManifests("ener", onData, onError);
  return { onData, onError };
}

test("the newest route comes first, and counts as confirmed only while the server says so", () => {
  // b and c share their time, so their order rests on the id alone, and c stands before b here to
  // show that the sort moves them.
  const rutas = {
    a: { pedidosIds: ["1"], createdAt: "2026-01-01T00:00:00Z" },
    c: { pedidosIds: [], createdAt: "2026-01-02T00:00:00Z" },
    b: { pedidosIds: [], createdAt: "2026-01-02T00:00:00Z" },
  };
  const ids = (manifiestos: { id: string }[]) => manifiestos.map(({ id }) => id);
  const { onData } = follow(rutas);
  expect([ids(onData.mock.calls[0]?.[0]), onData.mock.calls[0]?.[1]]).toEqual([["b", "c", "a"], true]);
  expect(follow(rutas, { fromCache: true }).onData.mock.calls[0]?.[1]).toBe(false);
  expect(follow(rutas, { hasPendingWrites: true }).onData.mock.calls[0]?.[1]).toBe(false);
});

// In turn: an order named twice, an id that is blank once trimmed, and no list at all.
test.each([[["1", "1"]], [["1", " "]], [null]])("nobody drives a route with the orders %j", (pedidosIds) => {
  const { onData, onError } = follow({ a: { pedidosIds } });
  expect(onError).toHaveBeenCalledWith(new Error("El manifiesto contiene una lista de pedidos inválida."));
  expect(onData).not.toHaveBeenCalled();
});

test("what is absent is not sent, what is null is", async () => {
  // Undefined stands at three depths: as a field, as an element of a list and as a field within an
  // element.
  const patch = { notas: undefined, ruta: null, items: [undefined, { sku: "A", tag: undefined }] };
  await callServer("editarPedidoSeguro", {
    pedidoId: "P1",
    // Stored orders hold nulls and gaps that their type knows nothing of.
    patch: patch as object,
    opciones: { expectedUpdatedAtMs: 1 },
  });
  // toStrictEqual tells a missing key from an undefined one, which toEqual doesn't. The list
  // shrinks from two elements to one, as its gap is dropped and not turned into null.
  expect(fake.calls[0]?.request.patch).toStrictEqual({ ruta: null, items: [{ sku: "A" }] });
});

test("the catalogues are read once for all screens of a session", async () => {
  const get = vi.spyOn(backendDb, "get");
  fake.documents.configuracion = { maestroCategorias: { items: ["Granos"] } };
  // The second call starts before the first has its answer, so both must share the load under way,
  // not just a finished result.
  const [first, second] = await Promise.all([
    cargarCatalogosMaestros("ana:r"),
    cargarCatalogosMaestros("ana:r"),
  ]);
  // This one comes after the load has ended and must find its result kept.
  await cargarCatalogosMaestros("ana:r");
  expect(first).toEqual({ categorias: ["Granos"], presentaciones: [] });
  // The very same object, not an equal one: the callers share it.
  expect(second).toBe(first);
  // Three loads make two reads in all.
  expect(get).toHaveBeenCalledTimes(2);
});
