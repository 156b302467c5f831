/*
 * Checks the treasury entries that follow from a payment before and after a change, reduced to
 * debit account, credit account and amount.
 */
import { expect, test } from "vitest";
import { dineroQueCambia } from "./dineroRecibido";

const datos = { origen: "CARTERA", fecha: "2026-03-01", pedidoId: "P1", documentoId: "A1" } as const;
const efectivo = (importe: number) => ({ metodo: "EFECTIVO", importe }) as const;
const banco = (importe: number) => ({ metodo: "TRANSFERENCIA", importe }) as const;

// Only the difference is entered, counted in cents: 1,030 - 1,010 = 20 gives 0.2. Changing the
// account takes the whole old amount out of one and puts the new one into the other.
test.each([
  ["a payment", null, efectivo(10), [["1105", "1305", 10]]],
  ["a void", banco(10), null, [["1305", "1110", 10]]],
  ["a larger amount", efectivo(10.1), efectivo(10.3), [["1105", "1305", 0.2]]],
  [
    "another way to pay",
    efectivo(10),
    banco(12),
    [
      ["1305", "1105", 10],
      ["1110", "1305", 12],
    ],
  ],
  ["a new note", efectivo(10), efectivo(10), []],
] as const)("%s moves what has changed", (_titulo, antes, despues, esperado) => {
  const movimientos = dineroQueCambia(antes, despues, datos);
  expect(
    movimientos.map(({ cuentaDebe, cuentaHaber, importe }) => [cuentaDebe, cuentaHaber, importe]),
  ).toEqual(esperado);
});
