import { encodeValue, Timestamp } from "#domain/documents";
import { DIA_MS } from "#domain/tiempo";
import type { Call } from "../function";

/** Orders that have waited for the network come together. */
const DE_UNA_VEZ_MS = 15 * 60_000;

const momento = (millis: number) => encodeValue(Timestamp.fromMillis(millis));

/**
 * The moment in which an order was closed, as its device says; nothing where that can't be believed. Whoever set back his
 * clock would sell under the morning's offer all day: so nobody has closed an order before another one of his arrived.
 */
export async function cierreCreible(call: Call, cerradoEn = 0): Promise<number | undefined> {
  const { now, actor } = call;
  if (cerradoEn > now || cerradoEn < now - DIA_MS) return undefined;
  const deAntes = now - DE_UNA_VEZ_MS;
  if (cerradoEn >= deAntes) return cerradoEn;
  const llegados = await call.query({
    collection: "pedidos",
    filters: [
      { field: "creadoPorId", operator: "==", value: actor.userId },
      { field: "createdAt", operator: ">", value: momento(cerradoEn) },
      { field: "createdAt", operator: "<", value: momento(deAntes) },
    ],
    limit: 1,
  });
  return llegados.length > 0 ? undefined : cerradoEn;
}
