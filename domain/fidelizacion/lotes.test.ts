/*
 * Checks calcularLotesPuntos twice over: with single steps worked out by hand, and with random
 * histories set against a much simpler model. Monedero is that model, holding one array entry per
 * point where the real code holds lots. Both get the same steps, and after each one the points,
 * their expiry days and the debt have to agree.
 */
import { describe, expect, test } from "vitest";
import { azarCon } from "../azar";
import { sumarDias } from "../tiempo";
import { calcularLotesPuntos } from "./lotes";
import type { LotePuntos } from "./registros";

const HOY = "2025-01-05";
/**
 * Listed with the later day first, so that spending in the right order depends on the sorting.
 */
const lotes = [
  { vence: "2025-03-01", puntos: 10 },
  { vence: "2025-01-10", puntos: 5 },
];

describe("one step", () => {
  // Spending 8 takes 5 from the lot of 10 January and 3 from the one of March, which keeps 7.
  // Spending 20 empties both, 15 in all, and leaves 5 owed.
  test.each([
    [
      "spends what expires first",
      -8,
      HOY,
      { lotes: [{ vence: "2025-03-01", puntos: 7 }], ajustePendiente: 0 },
    ],
    ["owes what the lots lack", -20, HOY, { lotes: [], ajustePendiente: 5 }],
    ["drops points that are already past", 4, "2025-01-04", { ajustePendiente: 0, puntosDisponibles: 15 }],
    [
      "joins the lot of the same day",
      4,
      "2025-01-10",
      { lotes: [{ vence: "2025-01-10", puntos: 9 }, lotes[0]] },
    ],
  ])("%s", (_caso, puntos, vence, esperado) => {
    // toMatchObject lets a case leave out fields that it doesn't care about, but a list of lots
    // must still match in length and order.
    expect(calcularLotesPuntos({ lotes, ajustePendiente: 0 }, puntos, vence, HOY)).toMatchObject(esperado);
  });

  test("earned points pay what is owed first", () => {
    // Of 12 points 5 pay the debt, and the other 7 form the lot.
    const saldo = calcularLotesPuntos({ lotes: [], ajustePendiente: 5 }, 12, "2025-02-01", HOY);
    expect(saldo).toEqual({
      lotes: [{ vence: "2025-02-01", puntos: 7 }],
      ajustePendiente: 0,
      puntosDisponibles: 7,
    });
  });

  test("the account given stays as it was", () => {
    const cuenta = { lotes: [{ vence: "2025-03-01", puntos: 10 }], ajustePendiente: 0 };
    calcularLotesPuntos(cuenta, -4, HOY, HOY);
    // Without a copy of the lots this would read 6.
    expect(cuenta.lotes[0]?.puntos).toBe(10);
  });
});

/** Every point is a coin with its day: slow, and plainly right. */
class Monedero {
  monedas: string[] = [];
  deuda = 0;

  paso(puntos: number, vence: string, hoy: string): void {
    // Days written as year, month and day sort as text in order of time, so the first coin is the
    // next to expire.
    this.monedas = this.monedas.filter((dia) => dia >= hoy).sort();
    for (let i = 0; i < puntos; i++) {
      // The debt is looked at before the day: even points that are already past pay what is owed.
      if (this.deuda > 0) this.deuda--;
      else if (vence >= hoy) this.monedas.push(vence);
    }
    for (let i = 0; i > puntos; i--) {
      // shift gives undefined on an empty purse, and that coin is then owed.
      if (this.monedas.shift() === undefined) this.deuda++;
    }
  }
}

test("any history leaves the points that a purse of coins would hold", () => {
  const azar = azarCon(Number(process.env.SEED));
  for (let historia = 0; historia < 300; historia++) {
    const monedero = new Monedero();
    let cuenta: { lotes: LotePuntos[]; ajustePendiente: number } = { lotes: [], ajustePendiente: 0 };
    let hoy = HOY;
    for (let paso = 0; paso < 20; paso++) {
      hoy = sumarDias(hoy, azar(4));
      // The subtraction gives steps that spend as well as steps that earn; the one below allows
      // for points that are past on arrival.
      const puntos = azar(40) - 20;
      const vence = sumarDias(hoy, azar(12) - 2);
      monedero.paso(puntos, vence, hoy);
      const saldo = calcularLotesPuntos(cuenta, puntos, vence, hoy);
      // The result goes into the next step, so a mistake would carry on through the history.
      cuenta = saldo;
      // Unfolds each lot into one day per point, the form in which the purse keeps them.
      const monedas = saldo.lotes.flatMap((lote) => Array<string>(lote.puntos).fill(lote.vence)).sort();
      expect({ monedas, deuda: saldo.ajustePendiente }).toEqual({
        monedas: monedero.monedas.toSorted(),
        deuda: monedero.deuda,
      });
      expect(saldo.puntosDisponibles).toBe(monedas.length);
    }
  }
});
