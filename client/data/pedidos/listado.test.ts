import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import type { LocalFirstScope } from "./contrato";
import { loadOrders, newCopy } from "./ejemplos";
import { listLocalOrders, type OrderFilter } from "./listado";

let scope: LocalFirstScope;
let scopeHash: string;

beforeEach(async () => {
  ({ scope, scopeHash } = await newCopy());
});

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
    const { orders = [], hasMore } = (await listLocalOrders(scope, filter, limit)) ?? {};
    return [orders.map(({ id }) => id).join(""), hasMore];
  };
  expect(await listar({})).toEqual(["DBCA", false]);
  expect(await listar({}, 3)).toEqual(["DBC", true]);
  expect(await listar({ status: "EN RUTA" })).toEqual(["B", false]);
  expect(await listar({ clientId: "c1" }, 2)).toEqual(["DC", true]);
  expect(await listar({ clientId: "c1", status: "anulado" })).toEqual(["C", false]);
  expect(await listar({ sellerId: "otto" })).toEqual(["C", false]);
  expect(await listar({ text: "103" })).toEqual(["B", false]);
  expect(await listar({ text: "fv10" })).toEqual(["DBCA", false]);
  expect(await listar({ text: "espiga panaderia" })).toEqual(["B", false]);
  const names = new Map([["C2", "Panadería El Trigal"]]);
  for (const text of ["espiga", "trigal"]) expect(await listar({ text, names })).toEqual(["B", false]);
  await expect(listLocalOrders(scope, {}, 10, { revision: 39 })).rejects.toThrow("antes de listarlos");
});
