// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { borradorProgramaNuevo } from "#domain/fidelizacion/edicion";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { type EnvioAbierto, guardarPrograma } from "./guardarPrograma";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * `guardar()` sends this very object each time. That matters, since `guardarPrograma` tells an
 * unchanged draft by identity, not by comparing its fields.
 */
const draft = { ...borradorProgramaNuevo("2026-03-10"), nombre: "Club" };
/**
 * Stands in for what the caller remembers between two presses: `anotar` writes it and the next
 * `guardar` passes it on.
 */
let abierto: EnvioAbierto | null;
beforeEach(() => {
  resetFake();
  abierto = null;
});
const guardar = (uno = draft) =>
  guardarPrograma(uno, abierto, (envio) => {
    abierto = envio;
  });
/**
 * One entry for each call, in order: a string is thrown as a failure with that code, an object is
 * returned as the answer.
 */
const responder = (...respuestas: (object | string)[]) => {
  fake.answer = () => {
    const respuesta = respuestas.shift();
    if (typeof respuesta === "string") throw failure(respuesta);
    return respuesta;
  };
};
const enviados = () =>
  fake.calls.map(({ request: { id, version, requestId, programa } }) => ({
    id,
    version,
    requestId,
    nombre: (programa as typeof draft).nombre,
  }));

test("a save whose answer was lost is finished first, and what has changed since goes to the same programme", async () => {
  responder("functions/unavailable", { id: "p", version: 1 }, { id: "p", version: 2 });
  await expect(guardar()).rejects.toThrow();
  await guardar({ ...draft, nombre: "Club 2" });
  // Two presses make three calls: the lost one, the same again with its old `requestId`, and then
  // the changed draft with the id and version just learned.
  const [primera, otraVez, cambiada] = enviados();
  expect(otraVez).toEqual(primera);
  expect(cambiada).toMatchObject({ id: "p", version: 1, nombre: "Club 2" });
  expect(cambiada?.requestId).not.toBe(primera?.requestId);
  expect(abierto).toBeNull();
});

test("pressed again without a change, one answer is enough", async () => {
  responder("functions/deadline-exceeded", { id: "p", version: 1 });
  await expect(guardar()).rejects.toThrow();
  // The resent draft is the same object as the one pressed now, so its answer ends the save
  // without a third call.
  await guardar();
  expect(enviados()).toHaveLength(2);
});

test("what was refused is over: the next one stands for itself", async () => {
  responder("functions/invalid-argument", { id: "p", version: 1 });
  await expect(guardar()).rejects.toThrow();
  await guardar({ ...draft, nombre: "Club 2" });
  expect(enviados()).toMatchObject([{ nombre: "Club" }, { nombre: "Club 2", version: 0 }]);
  // "internal" leaves the first save open. The next press repeats "Club", which is now refused,
  // and goes on to send "Club 3": three more calls after the two above.
  responder("functions/internal", "functions/failed-precondition", { id: "q", version: 1 });
  await expect(guardar()).rejects.toThrow();
  await guardar({ ...draft, nombre: "Club 3" });
  expect(
    enviados()
      .slice(2)
      .map(({ nombre }) => nombre),
  ).toEqual(["Club", "Club", "Club 3"]);
});

test("nothing is sent that can't be saved", async () => {
  await expect(guardar({ ...draft, fechaFin: "" })).rejects.toThrow("Selecciona las fechas Desde y Hasta");
  const sinNombre = { id: "r", nombre: "", prioridad: 0, base: "IMPORTE", cada: 1, puntos: 1 };
  // The rule lacks a name, so the draft is refused before any call is made.
  const conRegla = { ...draft, reglas: [sinNombre] } as unknown as typeof draft;
  await expect(guardar(conRegla)).rejects.toThrow("Completa el nombre, la base y la equivalencia");
  expect(fake.calls).toEqual([]);
});
