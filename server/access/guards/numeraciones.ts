import { type Fields, recordsIn, type Value } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { aTexto } from "#domain/texto";
import type { Transaction } from "../../documents/transaction";
import { Refusal } from "../../refusal";
import { numeradasCon } from "../../steps/numeracion";
import type { Change, WriteContext } from "../change";

/** Far beyond any invoice, and still a number that can be counted on by one. */
const LARGEST_NUMBER = 999_999_999_999;
const LONGEST_PREFIX = 20;

/**
 * The settings screen sends the whole list from a copy that may be old, while invoices are being numbered. A counter
 * set back would give one number to two invoices, so the greater one stands, unless its prefix was never used.
 */
export async function keepNumbersRising(
  sent: Value,
  { before }: Change,
  { tx }: WriteContext,
): Promise<Value> {
  const stored = recordsIn(before?.numeraciones);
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
    const reached = Math.max(
      0,
      ...stored.filter((one) => aTexto(one.prefijo) === prefijo).map((one) => aNumero(one.siguienteNum)),
    );
    const keeps = reached > siguiente && (await wasUsed(tx, prefijo));
    settled.push({ ...numeracion, prefijo, siguienteNum: keeps ? reached : siguiente });
  }
  return settled;
}

async function wasUsed(tx: Transaction, prefijo: string): Promise<boolean> {
  return (await tx.query({ collection: "pedidos", filters: numeradasCon(prefijo), limit: 1 })).length > 0;
}
