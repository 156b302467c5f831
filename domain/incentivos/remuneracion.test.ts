import { expect, test } from "vitest";
import { fusionarRemuneracionUsuarios, REGLAS_REMUNERACION_PREDETERMINADAS } from "./remuneracion";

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
  const [pagada] = fusionarRemuneracionUsuarios([ana], reglas);
  expect(pagada).toMatchObject({ id: "u1", displayName: "Ana", baseSalary, quotaHistory: [] });
});

test("a rule adds pay and touches nothing else of the person", () => {
  const regla = { roleId: "vendedor", visitBonus: 9, id: "r1", nombre: "Regla", monthlyGoals: null };
  const [pagada] = fusionarRemuneracionUsuarios([ana], [regla as object]);
  expect(pagada).toMatchObject({ id: "u1", nombre: "Ana", monthlyGoals: {} });
  expect(pagada).not.toHaveProperty("visitBonus");
  expect(REGLAS_REMUNERACION_PREDETERMINADAS.map(({ roleId }) => roleId)).toContain("mercaderista");
});
