/*
 * Checks that edits to a programme draft keep it consistent: adding a rule, removing a level and
 * changing a reward's type each adjust the fields that depend on them.
 */
import { expect, test } from "vitest";
import {
  agregarRecompensa,
  agregarRegla,
  borradorProgramaNuevo,
  cambiarTipo,
  quitarNivel,
  recompensasDelNivel,
} from "./edicion";

const nuevo = borradorProgramaNuevo("2026-03-10");

test("a first rule leaves a general equivalence that can be saved", () => {
  expect(nuevo.fechaFin).toBe("2026-12-31");
  expect(agregarRegla(nuevo, "r1").acumulacion).toMatchObject({ cada: 10_000, puntos: 1 });
  // An equivalence that is already set must survive; the default of 1 point per 10,000 is just for
  // a draft without one.
  const conSuya = { ...nuevo, acumulacion: { ...nuevo.acumulacion, cada: 500, puntos: 3 } };
  expect(agregarRegla(conSuya, "r1").acumulacion).toMatchObject({ cada: 500, puntos: 3 });
});

test("a level that goes away leaves no reward behind that names it", () => {
  const niveles = ["oro", "plata"].map((id) => ({ id, nombre: id, umbral: 0, multiplicador: 1 }));
  const conRecompensas = agregarRecompensa(agregarRecompensa(nuevo, "a"), "b");
  const [a, b] = conRecompensas.recompensas.map((recompensa, lugar) => ({
    ...recompensa,
    niveles: lugar === 0 ? ["oro"] : ["oro", "plata"],
  }));
  if (!a || !b) throw new Error("Two were added.");
  const programa = { ...nuevo, niveles, recompensas: [a, b] };
  // Reward b also names "plata", so it isn't reported: it would still have a level without "oro".
  expect(recompensasDelNivel(programa, "oro")).toEqual([a]);
  const sinOro = quitarNivel(programa, "oro");
  expect(sinOro.niveles.map(({ id }) => id)).toEqual(["plata"]);
  // The first reward ends with an empty list, which sePuedeCanjear reads as open to every level.
  expect(sinOro.recompensas.map((recompensa) => recompensa.niveles)).toEqual([[], ["plata"]]);
});

test("what becomes a gift forgets the lines that it was for", () => {
  const [recompensa] = agregarRecompensa(nuevo, "a").recompensas;
  if (!recompensa) throw new Error("One was added.");
  const deLineas = { ...recompensa, alcance: "PRODUCTOS", skus: ["A"], categorias: ["B"] } as const;
  // The lists are given again because `as const` made them readonly.
  const regalo = cambiarTipo({ ...deLineas, skus: ["A"], categorias: ["B"] }, "PRODUCTO");
  expect(regalo).toMatchObject({ alcance: "FACTURA", skus: [], categorias: [] });
});
