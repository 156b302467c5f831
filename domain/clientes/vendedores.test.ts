/*
 * Checks who is offered as a client's seller, in what order and under which label. The cashier is
 * listed first on purpose: sellers must still come before him.
 */
import { expect, test } from "vitest";
import { vendedoresPosibles } from "./vendedores";

test("a client's seller is named as everybody knows him, and those who left are not offered", () => {
  const personas = [
    { id: "caja1", username: "eva.rios", displayName: "Eva Ríos", roleId: "cajero" },
    { id: "v1", username: "jose.perez", displayName: "José Pérez", roleId: "vendedor" },
    { id: "v2", username: "wilson", displayName: "Wilson Triana", roleId: "vendedor", activo: false },
  ];
  expect(vendedoresPosibles(personas).map(({ id, nombre }) => [id, nombre])).toEqual([
    ["v1", "José Pérez"],
    ["caja1", "Eva Ríos"],
  ]);
});

// The names differ only in their accents and still count as alike, so both get the username added;
// Luz, whose name is unique, stays without.
test("two people who are called alike can be told apart", () => {
  const jose = (id: string, displayName: string) => ({ id, username: id, displayName, roleId: "vendedor" });
  const personas = [jose("jose.perez", "José Pérez"), jose("jperez2", "Jose Perez"), jose("luz", "Luz Mora")];
  expect(vendedoresPosibles(personas).map(({ nombre }) => nombre)).toEqual([
    "José Pérez (jose.perez)",
    "Jose Perez (jperez2)",
    "Luz Mora",
  ]);
});
