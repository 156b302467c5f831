// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { backendDb } from "../../data";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { guardarClienteDesdePanel } from "./cliente";

// Vitest hoists this call above the imports, so `backendDb` is already loaded with the fake
// session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

test("what the phone knows from before goes over nobody's later change", async () => {
  resetFake();
  const visto = { id: "C1", codigo: "C1", celular: "3105550101", barrio: "Centro", gps_lat: 4.43 };
  fake.documents.clientes = { C1: visto };
  await guardarClienteDesdePanel({ ...visto, celular: "3105550202" }, visto);
  // Only `celular` differs from `visto`; sending `barrio` or `gps_lat` as well could overwrite
  // what somebody else has changed meanwhile.
  expect(fake.writes).toEqual([[{ path: "clientes/C1", data: { celular: "3105550202" } }]]);
});

test("a corrected client is stored without what only the server writes; a failed save keeps the form open", async () => {
  resetFake();
  const cliente = { id: "C1", codigo: "C1", celular: "3105550101", saldoFavorDisponible: 9 };
  fake.documents.clientes = { C1: cliente };
  expect(await guardarClienteDesdePanel(cliente)).toBe(true);
  // Without `visto` each value is compared with undefined, so unchanged fields are written too,
  // but neither `id` nor `saldoFavorDisponible` is among them.
  expect(fake.writes).toEqual([[{ path: "clientes/C1", data: { codigo: "C1", celular: "3105550101" } }]]);

  // The failing save logs its error before it returns false; the spy keeps that out of the test
  // output.
  vi.spyOn(console, "error").mockReturnValue();
  vi.spyOn(backendDb, "write").mockRejectedValue(failure("unavailable"));
  expect(await guardarClienteDesdePanel(cliente)).toBe(false);
});
