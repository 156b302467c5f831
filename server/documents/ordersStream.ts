import { randomUUID } from "node:crypto";
import type { Value } from "#domain/documents";
import type { DocumentStore } from "./transaction";

export const ORDERS = "pedidos";

/** Where the state of the orders stream is kept for those who follow it. */
export const STREAM_DOCUMENT = { collection: "sistema_sync", id: "pedidos_v2_stream" } as const;

/** The numbered events of all changes of orders, without a gap. */
export interface OrdersStream {
  streamId: string;
  /** The oldest event still kept; one more than `lastSequence` when there is none. */
  firstAvailableSequence: number;
  lastSequence: number;
}

export function readStream(data: { [field: string]: Value }): OrdersStream {
  const { streamId, firstAvailableSequence, lastSequence } = data;
  if (
    typeof streamId !== "string" ||
    typeof firstAvailableSequence !== "number" ||
    typeof lastSequence !== "number"
  ) {
    throw new Error("The state of the orders stream can't be read.");
  }
  return { streamId, firstAvailableSequence, lastSequence };
}

/**
 * Begins a new stream, for orders that are not the ones devices know: new demo data, a restored backup. Numbers go on
 * above all that were ever used and one order is told anew: every device then finds a gap, asks for the state and
 * loads all orders again. With numbers that begin at 1 it would keep the old orders without an error. Publish a new
 * snapshot of the orders afterwards.
 */
export async function startStreamAnew(store: DocumentStore): Promise<void> {
  const { collection, id } = STREAM_DOCUMENT;
  await store.commit(async (transaction) => {
    const { lastSequence } = readStream((await transaction.get(collection, id)) ?? {});
    // A restored database has forgotten its last numbers, but none was ever above the milliseconds since 1970.
    const last = Math.max(lastSequence + 1, transaction.moment);
    transaction.update(collection, id, {
      streamId: `p-${randomUUID()}`,
      firstAvailableSequence: last + 1,
      lastSequence: last,
    });
    const [order] = await transaction.query({ collection: ORDERS, limit: 1 });
    if (order) transaction.merge(ORDERS, order.id, {});
  });
}
