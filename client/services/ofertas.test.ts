// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { fake, resetFake } from "../testing/fakeSession";
import { guardarOferta } from "./ofertas";

vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

const abierta = {
  id: "o1",
  nombre: "Combo",
  beneficio: { precio_combo: 900 },
  updatedAt: "2026-03-01T10:00:00Z",
};

beforeEach(() => {
  resetFake();
  fake.documents.ofertas = { o1: { ...abierta } };
});

test("only what was changed is written, and nothing when an earlier save has done it already", async () => {
  const editada = { ...abierta, beneficio: { precio_combo: 800 } };
  await guardarOferta(editada, abierta);
  expect(fake.writes).toEqual([[{ path: "ofertas/o1", data: { beneficio: { precio_combo: 800 } } }]]);

  // Its answer was lost: the offer is as wanted, and newer than the form knows.
  fake.documents.ofertas = { o1: { ...editada, updatedAt: "2026-03-01T11:00:00Z" } };
  await guardarOferta(editada, abierta);
  expect(fake.writes).toHaveLength(1);
});

test("what somebody else has changed or deleted meanwhile is not overwritten", async () => {
  fake.documents.ofertas = { o1: { ...abierta, updatedAt: "2026-03-02T10:00:00Z" } };
  await expect(guardarOferta({ ...abierta, nombre: "Otro" }, abierta)).rejects.toThrow("Otra persona");
  fake.documents.ofertas = {};
  await expect(guardarOferta({ ...abierta, nombre: "Otro" }, abierta)).rejects.toThrow("ya no existe");
  expect(fake.writes).toEqual([]);
});

test("what is corrected after a save whose answer was lost goes on top of it", async () => {
  const nueva = { id: "o2", nombre: "Rebaja" };
  fake.documents.ofertas = { o2: { ...nueva, updatedAt: "2026-03-01T11:00:00Z" } };
  await guardarOferta({ ...nueva, nombre: "Rebaja de marzo" }, null, [nueva]);
  expect(fake.writes).toEqual([[{ path: "ofertas/o2", data: { nombre: "Rebaja de marzo" } }]]);

  const otra = { ...nueva, nombre: "De otra persona", updatedAt: "2026-03-01T12:00:00Z" };
  fake.documents.ofertas = { o2: otra };
  await expect(guardarOferta({ ...nueva, nombre: "Mía" }, null, [nueva])).rejects.toThrow("Otra persona");
});
