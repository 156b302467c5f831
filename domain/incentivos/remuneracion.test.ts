/*
 * Checks which rule pays a person, which of its fields reach him, and when commission tiers are
 * refused. The cases go through fusionarRemuneracionUsuarios, reglaQueRige and revisarTramos with
 * small hand-made rules.
 */
import { expect, test } from "vitest";
import {
  fusionarRemuneracionUsuarios,
  REGLAS_REMUNERACION_PREDETERMINADAS,
  reglaQueRige,
  revisarTramos,
} from "./remuneracion";

const ana = { id: "u1", email: "Ana@talvo.co", roleId: "vendedor", nombre: "Ana" };

test.each([
  [
    "a rule of his own before that of his role",
    [
      { roleId: "vendedor", baseSalary: 1 },
      { userId: "ana@TALVO.co", baseSalary: 2 },
    ],
    2,
  ],
  [
    "the first of two for the role",
    [
      { roleId: "Vendedor", baseSalary: 3 },
      { roleId: "vendedor", baseSalary: 4 },
    ],
    3,
  ],
  ["nothing by a rule of somebody else", [{ userId: "u2", roleId: "vendedor", baseSalary: 5 }], 0],
])("a person is paid by %s", (_caso, reglas, baseSalary) => {
  // His own rule matches by e-mail whatever the case. The last rule names a role but also another
  // user, so it doesn't serve as a role rule and the pay stays 0.
  const [pagada] = fusionarRemuneracionUsuarios([ana], reglas);
  expect(pagada).toMatchObject({ id: "u1", displayName: "Ana", baseSalary, quotaHistory: [] });
});

test("a rule adds pay and touches nothing else of the person", () => {
  const regla = { roleId: "vendedor", visitBonus: 9, id: "r1", nombre: "Regla", monthlyGoals: null };
  // The rule's id and name must not overwrite the person's, and its null goals give way to the
  // empty default.
  const [pagada] = fusionarRemuneracionUsuarios([ana], [regla as object]);
  expect(pagada).toMatchObject({ id: "u1", nombre: "Ana", monthlyGoals: {} });
  expect(pagada).not.toHaveProperty("visitBonus");
  expect(REGLAS_REMUNERACION_PREDETERMINADAS.map(({ roleId }) => roleId)).toContain("mercaderista");
});

test("a rule of somebody's own begins as he is paid today", () => {
  const deRol = { id: "r", roleId: "vendedor", userId: "", baseSalary: 2_500_000, includeSaturdays: true };
  // The other user's rule stands first, so a search by role alone would wrongly find a salary of
  // 1.
  const reglas = [{ ...deRol, id: "a", userId: "u2", baseSalary: 1 }, deRol];
  const propia = { roleId: "vendedor", userId: "u1" };
  expect(reglaQueRige(propia, reglas)).toEqual({ baseSalary: 2_500_000, includeSaturdays: true });
  const [antes] = fusionarRemuneracionUsuarios([ana], reglas);
  // Adding his own rule, copied from the role's, must leave the merged person exactly as before.
  const conPropia = [...reglas, { ...reglaQueRige(propia, reglas), ...propia }];
  expect(fusionarRemuneracionUsuarios([ana], conPropia)).toEqual([antes]);
  expect(reglaQueRige({ roleId: "vendedor" }, reglas)).toEqual({});
});

test("nobody reaches a goal for which no commission was said; none at all is one", () => {
  // A rate of null means that nothing was entered and is refused, while 0 is a valid commission.
  const con = (tramo: object) => revisarTramos({ commissionTiers: [{ minPercentage: 110, ...tramo }] });
  expect(con({ rate: null })).toBe("Falta la comisión del tramo desde el 110 %.");
  expect(con({ rate: 0 })).toBe("");
  expect(con({ rate: 0.05, minPercentage: null })).not.toBe("");
});
