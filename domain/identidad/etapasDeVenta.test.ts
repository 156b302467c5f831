/*
 * Replays changes of a profile day by day and checks the share of April and of March that counts
 * as sold. Each change goes through `etapasTras`, whose stages are stored back into the profile,
 * so that the next change builds on them. `parteVendida`, `haVendido` and `rolDeVenta` then read
 * the final profile.
 */
import { expect, test } from "vitest";
import { etapasTras, haVendido, parteVendida, rolDeVenta } from "./etapasDeVenta";
import type { Usuario } from "./usuario";

const abril = { start: "2026-04-01", end: "2026-04-30" };
const marzo = { start: "2026-03-01", end: "2026-03-31" };

/** Somebody after changes of his profile, each on its day. */
function tras(
  cambios: readonly [dia: string, cambio: Usuario][],
  alComienzo: Usuario = { roleId: "vendedor" },
) {
  let persona = alComienzo;
  for (const [dia, cambio] of cambios) {
    const despues = { ...persona, ...cambio };
    // The day of leaving is noted only on the step from active to inactive, so a later change of
    // role while he is away doesn't move it.
    const seVa = persona.activo !== false && despues.activo === false;
    const etapasDeVenta = etapasTras(persona, despues, dia);
    // The key is added only when there are stages; the last test relies on its absence, not on an
    // undefined value.
    persona = { ...despues, ...(seVa && { inactivoDesde: dia }), ...(etapasDeVenta && { etapasDeVenta }) };
  }
  return persona;
}

const fuera = { activo: false };
const dentro = { activo: true };
const entrega = { roleId: "entregador" };
const vende = { roleId: "vendedor" };

// Both the day of leaving and the day of return count: gone on the 10th and back on the 21st gives
// 1 to 10 and 21 to 30, 20 days. When both fall on the 10th, the new stage starts on the 11th, so
// that day isn't counted twice and the sum stays 30.
test.each<[string, [dia: string, cambio: Usuario][], Usuario | undefined, dias: number]>([
  ["stays", [["2026-04-10", { displayName: "Ana" }]], undefined, 30],
  ["leaves", [["2026-04-10", fuera]], undefined, 10],
  [
    "leaves and comes back",
    [
      ["2026-04-10", fuera],
      ["2026-04-21", dentro],
    ],
    undefined,
    20,
  ],
  [
    "was switched off by mistake",
    [
      ["2026-04-10", fuera],
      ["2026-04-10", dentro],
    ],
    undefined,
    30,
  ],
  ["delivers from now on", [["2026-04-15", entrega]], undefined, 15],
  [
    "delivers, then leaves",
    [
      ["2026-04-15", entrega],
      ["2026-04-20", fuera],
    ],
    undefined,
    15,
  ],
  [
    "left, and comes back to deliver",
    [
      ["2026-04-10", fuera],
      ["2026-04-15", entrega],
      ["2026-04-20", dentro],
    ],
    undefined,
    10,
  ],
  [
    "left before more than his last day was noted, and gets other work",
    [
      ["2026-04-15", entrega],
      ["2026-04-20", dentro],
    ],
    { ...vende, ...fuera, inactivoDesde: "2026-04-10" },
    10,
  ],
  ["delivered and sells from now on", [["2026-04-21", vende]], entrega, 10],
  [
    "came back from where nobody had noted that he had gone",
    [["2026-04-21", dentro]],
    { ...vende, ...fuera },
    30,
  ],
])("who %s has sold on his days, and no month that is over changes", (_, cambios, antes, dias) => {
  const persona = tras(cambios, antes);
  expect(parteVendida(persona, abril)).toBeCloseTo(dias / 30);
  const vendiaAntes = antes?.roleId !== "entregador";
  // Changes made in April must leave March whole: the first stage of a former seller has an empty
  // start and so covers it, while that of a former delivery person begins on 21 April.
  expect(parteVendida(persona, marzo)).toBe(vendiaAntes ? 1 : 0);
  expect([haVendido(persona), rolDeVenta(persona)]).toEqual([true, "vendedor"]);
});

// Neither role sells, so the change of role yields an empty list of stages, which is returned as
// undefined; leaving afterwards just hands that on.
test("of who never sold nothing is remembered", () => {
  const [cajero, auxiliar] = [{ roleId: "cajero" }, { roleId: "auxiliar" }];
  expect(
    tras(
      [
        ["2026-04-10", auxiliar],
        ["2026-04-11", fuera],
      ],
      cajero,
    ),
  ).not.toHaveProperty("etapasDeVenta");
});
