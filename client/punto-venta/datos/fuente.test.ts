// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/** Each tab has its own modules, and its own memory of what it has read. */
async function abrirPestana() {
  // The next import builds the module afresh with an empty memory, while the fake IndexedDB stays
  // common to both tabs.
  vi.resetModules();
  const { crearFuenteVacia, escribirFuenteConfirmada, leerFuenteConfirmada } = await import("./fuente");
  const clave = "caja";
  return {
    elegir: (cajaId: string) =>
      escribirFuenteConfirmada(clave, (fuente) => ({ ...(fuente ?? crearFuenteVacia()), cajaId })),
    numerar: (versionControl: number) =>
      escribirFuenteConfirmada(clave, (fuente) => ({ ...(fuente ?? crearFuenteVacia()), versionControl })),
    leer: () => leerFuenteConfirmada(clave),
  };
}

test("what one tab writes the other reads, and goes on from", async () => {
  const una = await abrirPestana();
  const otra = await abrirPestana();
  await una.elegir("c1");
  expect(await otra.leer()).toMatchObject({ cajaId: "c1" });
  await otra.elegir("c2");
  // `una` still remembers "c1" here. The version beside the record differs from the one it knows,
  // so it reads again before writing; otherwise "c2" would be lost.
  await una.numerar(2);
  expect(await otra.leer()).toMatchObject({ cajaId: "c2", versionControl: 2 });
});

test("what a page has read it doesn't copy out of the device again", async () => {
  const una = await abrirPestana();
  await una.elegir("c1");
  // `toBe` asks for the very same object, which an equal copy out of the database wouldn't be.
  expect(await una.leer()).toBe(await una.leer());
});
