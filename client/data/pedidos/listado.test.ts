/*
 * Runs the order list against an in-memory IndexedDB, which the first import installs as the
 * global one. Before each test a new copy gives the scope and its hash; the test loads orders
 * under generation g-1 at revision 40 and then asks through a small helper that shrinks each
 * answer to ids and a flag. One test covers the filters on four orders, the other a history longer
 * than the first 500 looked at, before and after changes.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import type { LocalFirstScope } from "./contrato";
import { applyOrderDeltas } from "./deltas";
import { deltaOf, loadOrders, newCopy } from "./ejemplos";
import { listLocalOrders, type OrderFilter } from "./listado";

let scope: LocalFirstScope;
let scopeHash: string;

beforeEach(async () => {
  ({ scope, scopeHash } = await newCopy());
});

/**
 * The day must be a single digit, since it is pasted after a zero. A higher one also means a later
 * creation, which is what the list sorts by; fields given in campos win over the defaults.
 */
const pedido = (dia: number, campos: object = {}) => ({
  clienteId: "C1",
  vendedorId: "vera",
  fecha: `2026-01-0${dia}`,
  facturaNum: `FV10${dia}`,
  estado: "FACTURADO",
  createdAt: { seconds: 1_767_250_000 + dia * 86_400, nanoseconds: 0 },
  ...campos,
});

test("orders are listed newest first, by whatever somebody knows of them", async () => {
  expect(await listLocalOrders(scope, {}, 10)).toBeNull();
  await loadOrders(
    scopeHash,
    "g-1",
    {
      A: pedido(1),
      B: pedido(3, { clienteId: "C2", clienteNombre: "Panadería La Espiga", estado: "En_Ruta" }),
      C: pedido(2, { vendedorId: "otto", estado: "ANULADO" }),
      // Entered today for an earlier day.
      D: pedido(4, { fecha: "2025-12-01" }),
    },
    40,
  );
  const listar = async (filter: OrderFilter, limit = 10) => {
    // A null answer becomes an empty text with an undefined flag, so it can't pass for an empty
    // list, whose flag is false.
    const { orders = [], hasMore } = (await listLocalOrders(scope, filter, limit)) ?? {};
    return [orders.map(({ id }) => id).join(""), hasMore];
  };
  expect(await listar({})).toEqual(["DBCA", false]);
  expect(await listar({}, 3)).toEqual(["DBC", true]);
  expect(await listar({ states: ["EN RUTA"] })).toEqual(["B", false]);
  // C1 has D, C and A. With a limit of 2 the list gives D and C, and A only sets the flag.
  expect(await listar({ clientId: "c1" }, 2)).toEqual(["DC", true]);
  expect(await listar({ clientId: "c1", states: ["anulado"] })).toEqual(["C", false]);
  expect(await listar({ sellerId: "otto" })).toEqual(["C", false]);
  expect(await listar({ text: "103" })).toEqual(["B", false]);
  expect(await listar({ text: "fv10" })).toEqual(["DBCA", false]);
  expect(await listar({ text: "espiga panaderia" })).toEqual(["B", false]);
  const names = new Map([["C2", "Panadería El Trigal"]]);
  // B keeps the name it was stored with while the map gives C2 a newer one; a word may match
  // either.
  for (const text of ["espiga", "trigal"]) expect(await listar({ text, names })).toEqual(["B", false]);
  // Where both are clients, C-2 isn't C2; an old order may be a client's own under another spelling.
  expect(await listar({ clientId: "C-2" })).toEqual(["B", false]);
  // Now C2 is a known client and its code differs from C-2, so B is taken for another client's
  // order and dropped.
  expect(await listar({ clientId: "C-2", names })).toEqual(["", false]);
  await expect(listLocalOrders(scope, {}, 10, { revision: 39 })).rejects.toThrow("antes de listarlos");
});

test("a search among many finds what is old, and what has changed since the one before", async () => {
  const dia = (numero: number) => new Date(Date.UTC(2023, 0, 1 + numero)).toISOString().slice(0, 10);
  // 510 orders, one a day, P509 the newest. The newest 500 end at P10, so P0 to P9 lie beyond the
  // first look.
  const muchos = Array.from({ length: 510 }, (_, n) => [
    `P${n}`,
    {
      ...pedido(0, { fecha: dia(n), facturaNum: `FV${5000 + n}`, estado: n < 3 ? "PARCIAL" : "ENTREGADO" }),
      createdAt: { seconds: 1_672_531_200 + n * 86_400, nanoseconds: 0 },
    },
  ]);
  await loadOrders(scopeHash, "g-1", Object.fromEntries(muchos), 40);
  const listar = async (filter: OrderFilter, limit = 2) => {
    const { orders = [], hasMore } = (await listLocalOrders(scope, filter, limit)) ?? {};
    return [orders.map(({ id }) => id).join(" "), hasMore];
  };
  expect(await listar({ text: "entregado" })).toEqual(["", false]);
  expect(await listar({ states: ["ENTREGADO"] })).toEqual(["P509 P508", true]);
  // P1 is among the ten oldest: the first look finds nothing, and the search goes on to the whole
  // set.
  expect(await listar({ text: "fv5001" })).toEqual(["P1", false]);
  expect(await listar({ states: ["PARCIAL", "RECHAZADO"] })).toEqual(["P2 P1", true]);

  // Both get creation times in 2026, later than any loaded order, so P1 moves from near the end of
  // the list to just behind NUEVO.
  const deHoy = (numero: number) => pedido(numero, { estado: "PARCIAL", facturaNum: "FV9" });
  const cambios = [deltaOf(41, "P1", deHoy(1)), deltaOf(42, "NUEVO", deHoy(2))];
  await applyOrderDeltas(scopeHash, "g-1", cambios);
  // P1 now carries FV9, so its old number must find nothing even though the same search found it
  // before the change.
  expect(await listar({ text: "fv5001" })).toEqual(["", false]);
  expect(await listar({ text: "fv9" })).toEqual(["NUEVO P1", false]);
  expect(await listar({ states: ["PARCIAL"] }, 9)).toEqual(["NUEVO P1 P2 P0", false]);
});
