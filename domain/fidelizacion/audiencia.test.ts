import { expect, test } from "vitest";
import { clienteParticipaEnPrograma } from "./audiencia";
import { normalizarExtensionPrograma } from "./extension";

const cliente = { id: "C1", codigo: "C1", canal: "Tienda", ruta: "Centro" };

test.each([
  ["nobody", {}, null, false],
  ["everybody else when nothing restricts", {}, cliente, true],
  ["an inactive one", { soloActivos: true }, { ...cliente, activo: false }, false],
  ["one whose record doesn't say whether it is active", { soloActivos: true }, cliente, true],
  ["listed by id", { clientes: ["C1"] }, cliente, true],
  ["not listed", { clientes: ["c1"] }, cliente, false],
  ["a channel in other letters", { canales: ["TIÉNDA"] }, cliente, true],
  ["the right channel on the wrong route", { canales: ["Tienda"], rutas: ["Norte"] }, cliente, false],
  ["no segment where one is asked for", { segmentos: ["ORO"] }, cliente, false],
])("%s", (_caso, audiencia, quien, participa) => {
  expect(clienteParticipaEnPrograma(normalizarExtensionPrograma({ audiencia }), quien)).toBe(participa);
});

test("the id by which the caller knows the client counts as well", () => {
  const programa = normalizarExtensionPrograma({ audiencia: { clientes: ["900123"] } });
  expect(clienteParticipaEnPrograma(programa, cliente, "900123")).toBe(true);
});
