/*
 * Checks that `ubicarPorDireccion` still resolves, with the form unchanged, when the map module
 * can't be imported.
 */
import { expect, test, vi } from "vitest";
import { ubicarPorDireccion } from "./ubicarPorDireccion";

vi.mock("../../mapas", () => {
  throw new TypeError("Failed to fetch dynamically imported module");
});

test("a client is saved without a position when the maps don't load", async () => {
  // Address and city without a link: otherwise it returns before importing anything.
  const formulario = { direccion: "Carrera 5 # 37-12", ciudad: "Ibagué" };
  expect(await ubicarPorDireccion(formulario, 1400)).toEqual(formulario);
});
