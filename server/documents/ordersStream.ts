import type { JsonFields } from "./applyWrite";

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

export function readStream(data: JsonFields): OrdersStream {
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
