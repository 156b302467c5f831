// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { GestionCartera, GestionGuardada } from "#domain/cartera/consultas";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { guardadoDeGestion } from "./guardado";

// Vitest lifts this above the imports, so the services already get the fake session when they
// load.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const promesa = {
  clienteId: "C1",
  tipo: "PROMESA",
  detalle: "Paga el viernes",
  version: 0,
} as GestionGuardada;
const corregida = { ...promesa, detalle: "Paga el sábado" };
/**
 * Calls are recorded even when their answer fails. A new action shows here with an undefined id.
 */
const enviadas = () => fake.calls.map(({ request: { id, version, detalle } }) => ({ id, version, detalle }));

beforeEach(resetFake);

test("what is corrected after a lost answer changes the promise that was made, and makes no second one", async () => {
  // One saver for both attempts: what it remembers between them is what is being tested.
  const guardar = guardadoDeGestion(null);
  fake.answer = () => {
    throw failure("functions/unavailable");
  };
  await expect(guardar(promesa, "r1")).rejects.toThrow();
  fake.answer = () => ({ id: "G1" });
  await guardar(corregida, "r2");
  // The second save first repeats r1 as it was, which gives the id and version 1, and only then
  // sends the correction as r2.
  expect(fake.calls.map(({ request }) => request.requestId)).toEqual(["r1", "r1", "r2"]);
  expect(enviadas().at(-1)).toEqual({ id: "G1", version: 1, detalle: "Paga el sábado" });
});

test("a refused action was never made: put right, it is a new one", async () => {
  const guardar = guardadoDeGestion(null);
  fake.answer = () => {
    throw failure("functions/invalid-argument");
  };
  await expect(guardar(promesa, "r1")).rejects.toThrow();
  fake.answer = () => ({ id: "G1" });
  await guardar(corregida, "r2");
  // A refusal leaves nothing open, so r1 isn't repeated and the correction goes out without an id,
  // at version 0 again.
  expect(enviadas()).toEqual([
    { id: undefined, version: 0, detalle: "Paga el viernes" },
    { id: undefined, version: 0, detalle: "Paga el sábado" },
  ]);
});

test("what somebody else has changed comes into the form, and what was typed is saved on top of it", async () => {
  const abierta = { ...promesa, id: "G1", version: 3 } as GestionCartera;
  const deOtro = { ...abierta, version: 4, proximaFecha: "2026-05-12" };
  const alCambiar = vi.fn();
  const guardar = guardadoDeGestion(abierta, alCambiar);
  // Stands for two functions: the list that is read after a refusal, and the save, which accepts
  // only version 4.
  fake.answer = (name, { version }) => {
    if (name === "consultarGestionesCartera") return { gestiones: [deOtro], siguiente: "" };
    if (version !== deOtro.version) throw failure("functions/failed-precondition", "La gestión cambió.");
    return { id: "G1" };
  };
  await expect(guardar(corregida, "r1")).rejects.toThrow("Lo que escribiste sigue aquí");
  expect(alCambiar).toHaveBeenCalledWith(deOtro);
  await guardar(corregida, "r2");
  // `corregida` says version 0, but the saver sends 4, which it took from the action that it read.
  expect(enviadas().at(-1)).toEqual({ id: "G1", version: 4, detalle: "Paga el sábado" });
});
