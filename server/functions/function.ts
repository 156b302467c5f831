import type { ZodType } from "zod";
import type { Json } from "#domain/documents";
import type { Transaction } from "../documents/transaction";
import type { Actor } from "../identity/actor";

/**
 * A named server function: what a device may ask for that moves money, stock, points, credit or the state of an
 * order. `run` tells its story in order (what is stored, what the rule says, what is written) inside one
 * transaction; it may run again after a lost race, so it has no effect outside.
 *
 * The dispatcher has already settled who calls, answered a repeated request, and checked `permission` and the
 * shape of the payload, in this order.
 */
export interface ServerFunction<Payload = unknown, Result extends object = object> {
  name: string;
  /** Any one of these is enough. Absent: `run` decides itself. */
  permission?: readonly string[];
  /** The sentence for a missing permission, where the function has one of its own. */
  permissionMessage?: string;
  payload: ZodType<Payload>;
  /**
   * What a request does that comes again with the same `requestId` by the same user. Absent: it gets the stored
   * answer with `repetido: true`, and `run` is not called.
   */
  repeated?: (call: Call, payload: Payload, stored: StoredRequest) => Promise<Result>;
  run: (call: Call, payload: Payload) => Promise<Result>;
}

export interface Call extends Transaction {
  /** Worked out from the token, never from the payload. */
  readonly actor: Actor;
}

export interface StoredRequest {
  requestId: string;
  respuesta: { [field: string]: Json };
  /** Digest of the payload, for functions that refuse an id that comes back with other content. */
  payloadDigest: string;
}

/** Types a function's `run` by its payload schema. */
export function defineFunction<Payload, Result extends object>(
  definition: ServerFunction<Payload, Result>,
): ServerFunction<Payload, Result> {
  return definition;
}
