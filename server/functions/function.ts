import type { ZodType } from "zod";
import type { Json } from "#domain/documents";
import type { Transaction } from "../documents/transaction";
import type { Actor } from "../identity/actor";
import { Refusal } from "../refusal";
import type { Settings } from "../settings";

/**
 * A named server function: what a device may ask for that moves money, stock, points, credit or the state of an
 * order. `run` tells its story in order (what is stored, what the rule says, what is written) inside one
 * transaction; it may run again after a lost race, so it has no effect outside.
 *
 * The dispatcher has already settled who calls, answered a repeated request, and checked `permission` and the
 * shape of the payload, in this order. A payload of the wrong shape is refused with the message of its schema, where
 * that has one: `z.string().min(1, "Indica el cliente.")`.
 */
export interface ServerFunction<Payload = unknown, Result extends object = object> {
  name: string;
  /** Any one of these is enough. Absent: `run` decides itself. */
  permission?: readonly string[];
  /** The sentence for a missing permission, where the function has one of its own. */
  permissionMessage?: string;
  payload: ZodType<Payload>;
  /**
   * True for a function that only reads, or that waits for somebody outside: it runs beside the transactions and
   * holds none of them up. Its `call` refuses writes.
   */
  readOnly?: boolean;
  /**
   * What a request does that comes again with the same `requestId` by the same user. Absent: it gets the stored
   * answer with `repetido: true`, and `run` is not called.
   */
  repeated?: (call: Call, payload: Payload, stored: StoredRequest) => Promise<object>;
  /** What of the payload tells two requests apart, for `repeated`. Absent: all of it. */
  content?: (payload: Payload) => unknown;
  run: (call: Call, payload: Payload) => Promise<Result>;
}

export interface Call extends Transaction {
  /** Worked out from the token, never from the payload. */
  readonly actor: Actor;
  readonly settings: Settings;
}

export interface StoredRequest {
  requestId: string;
  respuesta: { [field: string]: Json };
  /** Whether the id came back with what it stood for the first time. */
  sameContent: boolean;
}

/** A function as the dispatcher has it: what its payload holds is its own business. */
export interface NamedFunction
  extends Pick<ServerFunction, "name" | "permission" | "permissionMessage" | "readOnly"> {
  /** Has a way of its own to answer a request that comes again. */
  repeatable: boolean;
  /** Reads the payload; refuses one of the wrong shape. */
  read(payload: unknown): ReadRequest;
}

export interface ReadRequest {
  content: unknown;
  run(call: Call): Promise<object>;
  repeated?: (call: Call, stored: StoredRequest) => Promise<object>;
}

/** Types a function's `run` by its payload schema. */
export function defineFunction<Payload, Result extends object>(
  definition: ServerFunction<Payload, Result>,
): NamedFunction {
  const {
    name,
    permission,
    permissionMessage,
    readOnly,
    payload: schema,
    content,
    run,
    repeated,
  } = definition;
  return {
    name,
    permission,
    permissionMessage,
    readOnly,
    repeatable: repeated !== undefined,
    read(received) {
      const payload = readPayload(schema, received);
      return {
        content: content ? content(payload) : payload,
        run: (call) => run(call, payload),
        repeated: repeated && ((call, stored) => repeated(call, payload, stored)),
      };
    },
  };
}

/** For functions that must answer something before they look at the rest of what was sent. */
export function readPayload<Payload>(schema: ZodType<Payload>, received: unknown): Payload {
  const parsed = schema.safeParse(received, { error: () => INVALID_REQUEST });
  if (parsed.success) return parsed.data;
  throw new Refusal("invalid-argument", parsed.error.issues[0]?.message ?? INVALID_REQUEST);
}

export const INVALID_REQUEST = "La solicitud no es válida.";
