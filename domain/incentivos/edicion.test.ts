/*
 * Checks the rules for incentives as they are typed, completed for saving, changed and deleted.
 * Entries are judged through the settings list; `completarIncentivo` fills in what follows from
 * other fields, and `preguntaDeIncentivo` compares an entry with the stored one completed in the
 * same way. The warnings depend on the day passed in, so fixed days stand for today.
 */
import { expect, test } from "vitest";
import { motivoDeEntrada } from "../configuracion/entradas";
import { LISTAS_DE_AJUSTES } from "../configuracion/listas";
import { avisoAlEliminarIncentivo, completarIncentivo, preguntaDeIncentivo } from "./edicion";

const reto = {
  title: "Café",
  metricType: "STRATEGY",
  assignedUserId: "ana",
  startDate: "2026-03-01",
  endDate: "2026-03-31",
  bonusAmount: 80_000,
};
/**
 * Goals for a single product, to be spread over `reto`; with 0 units they are present but not
 * valid.
 */
const metas = (units: number) => ({ strategy: { targets: [{ sku: "CAF", units }] } });

// A target of 0 is refused for ORDER_COUNT, which the system counts, but accepted for
// PACKING_COUNT, where the office decides who wins. The entry with a blank title also lacks goals,
// yet hears of the title first.
test.each([
  [{ ...reto, ...metas(12) }, ""],
  [{ ...reto, title: " " }, "Falta: título."],
  [{ ...reto, ...metas(12), endDate: "2026-02-28" }, "El incentivo termina antes de empezar."],
  [
    { ...reto, ...metas(12), assignedUserId: "ALL" },
    "Las metas por producto son de una persona. Elige para quién.",
  ],
  [{ ...reto, ...metas(0) }, "Pon al menos un producto con sus unidades."],
  [
    { ...reto, ...metas(12), winningThreshold: 0 },
    "Nadie gana con el 0 % de la meta. Escribe desde cuánto se gana.",
  ],
  [{ ...reto, metricType: "ORDER_COUNT", targetValue: 0 }, "Escribe la meta: con 0 no gana nadie."],
  [{ ...reto, metricType: "PACKING_COUNT", targetValue: 0 }, ""],
])("%o: %s", (incentivo, motivo) => {
  expect(motivoDeEntrada(LISTAS_DE_AJUSTES.incentivos, incentivo)).toBe(motivo);
});

test("goals by product name whose they are and when, as their counting asks for it", () => {
  // `targetValue` is the sum of the units over all products, here 12 from the single goal.
  expect(completarIncentivo({ ...reto, ...metas(12) })).toMatchObject({
    targetValue: 12,
    strategy: { userId: "ana", startDate: "2026-03-01", endDate: "2026-03-31" },
  });
});

test.each([
  [{ rewardType: "PRIZE" }, { bonusAmount: 0, rewardDescription: "Una bicicleta" }],
  [{ rewardType: "MONEY" }, { bonusAmount: 80_000, rewardDescription: "" }],
])("nobody is promised the reward that was typed first and then changed: %o", (elegida, queda) => {
  // Holds both rewards at once, as after a change of mind; completing must empty the one that
  // `rewardType` doesn't name.
  const escrito = {
    ...reto,
    metricType: "ORDER_COUNT",
    bonusAmount: 80_000,
    rewardDescription: "Una bicicleta",
  };
  expect(completarIncentivo({ ...escrito, ...elegida })).toMatchObject(queda);
});

// Today is 10 March: a start on the 11th is still ahead, so nobody can have won and there is no
// warning. A prize or an uncounted metric pays no bonus that deleting could take away.
test.each([
  ["one that runs", {}, true],
  ["one that is still to begin", { startDate: "2026-03-11" }, false],
  ["a prize", { rewardType: "PRIZE" }, false],
  ["what the pay doesn't count", { metricType: "PACKING_COUNT" }, false],
])("whoever deletes it hears what becomes of the bonus of %s", (_caso, campos, avisa) => {
  const incentivo = { ...reto, rewardType: "MONEY", bonusAmount: 80_000, ...campos };
  expect(avisoAlEliminarIncentivo(incentivo, "2026-03-10") !== "").toBe(avisa);
});

test.each([
  ["its name", { title: "Café de marzo", iconName: "Coffee" }, false],
  ["its goals", metas(24), true],
  ["its days", { endDate: "2026-04-30" }, true],
])(
  "whoever changes %s of an incentive that was won is asked as before deleting it",
  (_que, cambios, pregunta) => {
    // Stored without `targetValue` and without the person and days inside `strategy`. The
    // comparison completes it first; otherwise these additions would look like changes and even a
    // new title would raise the question.
    const guardado = { ...reto, ...metas(12), rewardType: "MONEY", bonusAmount: 80_000 };
    const escrito = completarIncentivo({ ...guardado, ...cambios });
    expect(preguntaDeIncentivo(escrito, guardado, "2026-03-10") !== "").toBe(pregunta);
    // On 10 February the stored incentive hasn't begun, so even new goals or days take nothing
    // from anybody.
    expect(preguntaDeIncentivo(escrito, guardado, "2026-02-10")).toBe("");
    // A new incentive has no stored one before it, so there is nothing to ask.
    expect(preguntaDeIncentivo(escrito, null, "2026-03-10")).toBe("");
  },
);
