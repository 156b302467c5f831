import { type Fields, recordsIn, type Value } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { aTexto } from "#domain/texto";
import { Refusal } from "../../refusal";
import { ponerNumero } from "../../steps/numeracion";
import type { Change, WriteContext } from "../change";

/** Far beyond any invoice, and still a number that can be counted on by one. */
const LARGEST_NUMBER = 999_999_999_999;
const LONGEST_PREFIX = 20;

/**
 * A counter set back behind what was given out would give one number to two invoices, so it stays there. Any number above
 * it holds, also one below what somebody has typed before: no invoice bears that yet.
 */
export async function keepNumbersRising(sent: Value, _change: Change, { tx }: WriteContext): Promise<Value> {
  const settled: Fields[] = [];
  for (const numeracion of recordsIn(sent)) {
    const prefijo = aTexto(numeracion.prefijo);
    const siguiente = aNumero(numeracion.siguienteNum);
    if (!Number.isSafeInteger(siguiente) || siguiente < 1 || siguiente > LARGEST_NUMBER) {
      throw new Refusal("invalid-argument", "El siguiente número debe ser un entero mayor que cero.");
    }
    if (prefijo.length > LONGEST_PREFIX) {
      throw new Refusal("invalid-argument", `El prefijo puede tener hasta ${LONGEST_PREFIX} caracteres.`);
    }
    settled.push({ ...numeracion, prefijo, siguienteNum: await ponerNumero(tx, prefijo, siguiente) });
  }
  // Without one nobody could make an invoice, in the office or at a till.
  if (!settled.some(({ activa }) => activa === true)) {
    throw new Refusal("failed-precondition", "Activa antes otra numeración.");
  }
  return settled;
}
