// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { OperacionCompra, ResultadoOperacionInventario } from "#domain/compras/funciones";
import { tryNetworkNow } from "../../base/network";
import { STORED_SESSION_KEY } from "../../data";
import { readConfirmedMutations } from "../../data/dispositivo/mutationLedger";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { guardarFacturaCompra, runInventoryOperation } from "../compras";
import { loadWarehouseInventoryState, mergeWarehouses, readWarehouseInventoryState } from "./estadoBodegas";
import { subscribeWarehouseInventory } from "./subscribeWarehouseInventory";

// Every backend call of the services under test ends in the fake session, which records it in
// `fake.calls` and answers through `fake.answer`.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * Each test signs in as a user of its own. The inventory state is kept under a key that depends on
 * the session, so neither a pending operation nor the note that the warehouses were read reaches
 * the next test.
 */
let users = 0;
const signInAs = (user: string) => sessionStorage.setItem(STORED_SESSION_KEY, JSON.stringify({ user }));

beforeEach(() => {
  resetFake();
  signInAs(`u${++users}`);
  fake.answer = () => RESULT;
});

/**
 * Only the request id differs between two of these: the same id is a retry of one operation,
 * another id is a new operation.
 */
const compra = (requestId: string): OperacionCompra => ({
  accion: "GUARDAR_COMPRA",
  requestId,
  facturaId: "FC-1",
  factura: { id: "FC-1" },
});

const RESULT: ResultadoOperacionInventario = {
  repetido: false,
  updatedAtMs: 1_800_000_000_000,
  facturaId: "FC-1",
  factura: { id: "FC-1", mercanciaRecibida: true },
  productos: [{ id: "ARROZ", data: { stock_disponible: 12 } }],
  bodegas: [{ id: "norte", revision: 2 }],
  inventoryChanged: true,
  advertencias: ["ARROZ queda con -1 unidades"],
};
/**
 * Undefined both when no state was ever kept and when the kept state has `pendiente: null`, so it
 * can't tell these two apart.
 */
const pending = async () => (await readWarehouseInventoryState())?.pendiente?.requestId;
const calls = () => fake.calls.map(({ name }) => name);

test("a purchase shows its stock at once and leaves nothing pending", async () => {
  expect(
    await guardarFacturaCompra({ id: "FC-1", createdAt: "antes" }, { expectedFacturaExists: false }),
  ).toEqual({
    facturaId: "FC-1",
    inventoryChanged: true,
    lineasChanged: false,
    deltaBySku: {},
    advertencias: RESULT.advertencias,
  });
  expect(fake.calls[0]?.request).toMatchObject({ factura: { id: "FC-1" }, expectedFacturaExists: false });
  // The order matters: costs are reconciled only after the purchase has been answered. RESULT
  // brings received goods and a changed inventory, so the second call is due.
  expect(calls()).toEqual(["operarComprasInventario", "reconciliarAjustesCostoPedidoSeguro"]);
  // The warehouses come from the answer to the purchase itself; this test never loads them.
  expect(await readWarehouseInventoryState()).toMatchObject({ pendiente: null, bodegas: RESULT.bodegas });
  expect(await readConfirmedMutations("productos")).toMatchObject([
    { id: "ARROZ", data: { stock_disponible: 12 } },
  ]);
});

// The first two rows leave open whether the server did the work, so the operation is kept for a
// retry. The other three are refusals that clear it.
test.each([
  ["functions/unavailable", true],
  ["", true],
  ["functions/aborted", false],
  ["functions/failed-precondition", false],
  ["functions/permission-denied", false],
])("after %j the operation waits for its outcome: %j", async (code, waits) => {
  fake.answer = () => {
    throw failure(code);
  };
  await expect(runInventoryOperation(compra("a"))).rejects.toThrow();
  expect(await pending()).toBe(waits ? "a" : undefined);
  fake.answer = () => ({ ...RESULT, repetido: true });
  // A second request id tests the block. Where nothing waits it goes through and the test ends
  // there; where "a" waits it must be turned down.
  const other = runInventoryOperation(compra("b"));
  if (!waits) return void (await other);
  await expect(other).rejects.toThrow("Confirma la operación pendiente de inventario antes de iniciar otra.");

  // A right that was lost since says nothing about what was done before.
  fake.answer = () => {
    throw failure("functions/permission-denied");
  };
  // The retry carries the waiting id and so passes the block. The same code that clears a first
  // attempt in the table above must leave the operation in place here, because the first attempt
  // may have succeeded.
  await expect(runInventoryOperation(compra("a"))).rejects.toThrow();
  expect(await pending()).toBe("a");

  // A repeated answer settles the operation too, but its stock figures may be old by now: the
  // product in RESULT must not enter the ledger of confirmed changes.
  fake.answer = () => ({ ...RESULT, repetido: true });
  await runInventoryOperation(compra("a"));
  expect(await pending()).toBeUndefined();
  expect(await readConfirmedMutations("productos")).toEqual([]);
});

// Columns: the case, the state of the invoice in the answer, the flags that the answer sets, and
// how often costs are reconciled. Received goods suffice without any flag, as the second row
// shows; changed lines alone, with goods not received, cause no call.
test.each([
  ["has come", { mercanciaRecibida: true }, { inventoryChanged: true }, 1],
  ["came on another day", { mercanciaRecibida: true }, {}, 1],
  ["hasn't come after all", { mercanciaRecibida: false }, { inventoryChanged: true }, 1],
  ["is still on its way", { mercanciaRecibida: false }, { lineasChanged: true }, 0],
])("goods that were sold without a cost hear of a purchase that %s", async (_caso, estado, cambio, veces) => {
  fake.answer = () => ({
    ...RESULT,
    inventoryChanged: false,
    ...cambio,
    factura: { id: "FC-1", ...estado },
  });
  await guardarFacturaCompra({ id: "FC-1" });
  // The first call is the purchase, so only what follows it is compared.
  expect(calls().slice(1)).toEqual(Array(veces).fill("reconciliarAjustesCostoPedidoSeguro"));
});

test("an answer for somebody who has left changes nothing for the next user", async () => {
  // The counter was raised before this test began, so this is the name of the user who is signed
  // in now.
  const user = `u${users}`;
  // The user changes while the request is under way: the fake signs in somebody else just before
  // it answers.
  fake.answer = () => {
    signInAs("otro");
    return RESULT;
  };
  await expect(runInventoryOperation(compra("a"))).rejects.toThrow(
    "La sesión cambió. Recupera el resultado desde la sesión original.",
  );
  expect(await pending()).toBeUndefined();
  // Back in the first session the operation still waits under that session's key, where a retry
  // can fetch its result.
  signInAs(user);
  expect(await pending()).toBe("a");
});

// The first message is worked into a sentence that says what stayed pending, and loses its
// capital. The second already says that the invoice was saved, and that wording has to survive.
test.each([
  ["Hay comprobantes contabilizados.", "quedó pendiente porque hay comprobantes contabilizados."],
  ["La factura de compra ya fue guardada; hay comprobantes contabilizados.", "ya fue guardada; hay"],
])("costs that can't be settled now are a warning: %s", async (message, warning) => {
  // The purchase succeeds and every other call fails. Its own warnings are emptied so that the one
  // expected below can only come from the reconciliation.
  fake.answer = (name) => {
    if (name === "operarComprasInventario") return { ...RESULT, advertencias: [] };
    throw failure("functions/failed-precondition", message);
  };
  const { advertencias } = await guardarFacturaCompra({ id: "FC-1" });
  expect(advertencias).toEqual([expect.stringContaining(warning)]);
  // The purchase itself is confirmed, so costs that failed to settle don't hold back the next
  // operation.
  expect(await pending()).toBeUndefined();
});

test("the warehouses are read once a session, and again after a failure", async () => {
  fake.answer = () => {
    throw failure("functions/unavailable");
  };
  await expect(loadWarehouseInventoryState()).rejects.toThrow();
  fake.answer = () => ({ bodegas: [{ id: "norte", revision: 1 }], updatedAtMs: 5 });
  // Two loads at the same time share one request. With the failed one before them that makes two
  // calls, not three.
  const [first, second] = await Promise.all([loadWarehouseInventoryState(), loadWarehouseInventoryState()]);
  expect(first).toMatchObject({ updatedAtMs: 5 });
  expect(second).toEqual(first);
  expect(fake.calls).toHaveLength(2);
});

test("an older state of a warehouse never replaces a newer one", () => {
  const stored = [{ id: "norte", revision: 5, nombre: "Norte" }];
  // Revision 4 is below the stored 5 and is dropped. An equal revision is taken, so below the name
  // changes from "Norte" to "N".
  expect(mergeWarehouses(stored, [{ id: "norte", revision: 4 }])).toEqual(stored);
  expect(mergeWarehouses(stored, [{ id: "norte", revision: 5, nombre: "N" }])).toMatchObject([
    { nombre: "N" },
  ]);
});

test("warehouses that couldn't be read come as soon as the network is back, and the failure is told once", async () => {
  const failures: unknown[] = [];
  const onChange = vi.fn();
  fake.answer = () => {
    throw failure("functions/unavailable");
  };
  const stop = subscribeWarehouseInventory(onChange, (error) => void failures.push(error));
  await expect.poll(() => calls().length).toBe(1);
  // Ends the wait between two attempts at once; otherwise the second call would come only after
  // the growing delay.
  tryNetworkNow();
  await expect.poll(() => calls().length).toBe(2);
  // Two attempts have failed, but only the first is reported, and without loaded warehouses there
  // is no change to tell.
  expect([failures.length, onChange.mock.calls.length]).toEqual([1, 0]);
  fake.answer = () => ({ bodegas: [{ id: "norte" }], updatedAtMs: 1 });
  tryNetworkNow();
  // One load can notify twice, through the event of the stored state and once directly, so the
  // exact count is left open.
  await expect.poll(() => onChange.mock.calls.length).toBeGreaterThan(0);
  expect(await readWarehouseInventoryState()).toMatchObject({ bodegas: [{ id: "norte" }] });
  stop();
});
