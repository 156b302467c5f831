import { type Fields, isFields, type Value } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { aTexto } from "#domain/texto";
import type { Transaction } from "../../documents/transaction";
import { Refusal } from "../../refusal";
import type { Change, WriteContext } from "../change";

/**
 * The settings screen sends the whole list from a copy that may be old, while invoices are being numbered. A counter
 * set back would give one number to two invoices, so the greater one stands, unless its prefix was never used.
 */
export async function keepNumbersRising(
  sent: Value,
  { before }: Change,
  { tx }: WriteContext,
): Promise<Value> {
  const stored = records(before?.numeraciones);
  const settled: Fields[] = [];
  for (const numeracion of records(sent)) {
    const prefijo = aTexto(numeracion.prefijo);
    const siguiente = aNumero(numeracion.siguienteNum);
    if (!Number.isSafeInteger(siguiente) || siguiente < 1) {
      throw new Refusal("invalid-argument", "El siguiente número debe ser un entero mayor que cero.");
    }
    const reached = Math.max(
      0,
      ...stored.filter((one) => aTexto(one.prefijo) === prefijo).map((one) => aNumero(one.siguienteNum)),
    );
    const keeps = reached > siguiente && (await wasUsed(tx, prefijo));
    settled.push({ ...numeracion, siguienteNum: keeps ? reached : siguiente });
  }
  return settled;
}

/** Whether an invoice has a number with this prefix: after it comes a digit, and ":" follows "9". */
async function wasUsed(tx: Transaction, prefijo: string): Promise<boolean> {
  const [invoice] = await tx.query({
    collection: "pedidos",
    filters: [
      { field: "facturaNum", operator: ">=", value: `${prefijo}0` },
      { field: "facturaNum", operator: "<", value: `${prefijo}:` },
    ],
    limit: 1,
  });
  return invoice !== undefined;
}

function records(value: Value | undefined): Fields[] {
  return Array.isArray(value) ? value.filter(isFields) : [];
}
