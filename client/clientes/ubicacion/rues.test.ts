/*
 * Checks the texts and form names made from a registry answer, and the sentences shown for failed
 * lookups. No lookup is sent: records and failures are built here.
 */
import { expect, test, vi } from "vitest";
import { failure } from "../../testing/fakeSession";
import { motivoRues, nombresRues, preguntaRues } from "./rues";

// Vitest hoists this above the imports, so modules that load the session get the fake one.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const empresa = {
  tipoDocumento: "NIT",
  identificacion: "900123456",
  razonSocial: "Distribuidora Sol S.A.S.",
  nombre: "",
  estadoMatricula: "",
};

test("a company gives both names, a person his own", () => {
  const { razonSocial } = empresa;
  expect(nombresRues(empresa)).toEqual({ nombre: razonSocial, nombre_negocio: razonSocial });
  expect(nombresRues({ ...empresa, nombre: "Ana Ríos" })).toEqual({
    nombre: "Ana Ríos",
    nombre_negocio: razonSocial,
  });
  expect(preguntaRues(empresa)).toContain("para esta NIT. Matrícula: sin estado informado.");
});

// The second row has no code and is known by its message alone; the last has nothing left once its
// prefix is cut.
test.each([
  [failure("functions/unavailable"), "no está disponible en este momento"],
  [failure("", "Backend: INTERNAL [0]"), "no está disponible en este momento"],
  [failure("functions/invalid-argument", "Backend: Escribe un NIT válido."), /^Escribe un NIT válido\.$/],
  [failure("", "Backend: "), "No fue posible consultar la fuente pública."],
])("a failed lookup says what to do: %#", (fallo, motivo) => {
  expect(motivoRues(fallo)).toMatch(motivo);
});
