import type { ZodType } from "zod";
import type { Json } from "#domain/documents";
import type { ServerFunctions } from "#domain/funciones";
import type { Figures, Need, Reader, Transaction } from "../documents/transaction";
import type { Actor } from "../identity/actor";
import { Refusal } from "../refusal";
import type { Settings } from "../settings";
import type { Listed } from "./listed";

/**
 * A named server function: what a device may ask for that moves money, stock, points, credit or the state of an
 * order. `run` tells its story in order (what is stored, what the rule says, what is written) inside one
 * transaction; it may run again after a lost race, so it has no effect outside.
 *
 * The dispatcher has already settled who calls, answered a repeated request, and checked `permission` and the
 * shape of the payload, in this order. A payload of the wrong shape is refused with the message of its schema, where
 * that has one: `z.string().min(1, "Indica el cliente.")`.
 *
 * While `run` waits for the database, everybody else of the company waits. So say in `needs` what it will read, by the
 * ids that the payload names, and read in `run` as if nothing had been said: it is there by then.
 *
 *     needs: ({ clienteId, lineas }) => [
 *       { collection: "clientes", ids: [clienteId] },
 *       { collection: "productos", ids: lineas.map(({ sku }) => sku) },
 *       { collection: "cartera_abonos", filters: [{ field: "clienteId", operator: "==", value: clienteId }] },
 *     ],
 *
 * A search is found again by the same filters in the same order, without a limit. What rests on a record that is read
 * first is named with `call.readAhead` as soon as it is known. Small collections that many functions read (settings,
 * roles, people, offers: `keptCollections`) are in memory anyway. Nothing goes wrong when something is missing here.
 */
/** `Stored` is what it answered some time ago: by the table, not word for word what `run` answers now. */
interface Definition<Name extends string, Payload, Answer extends object, Stored = Answer> {
  name: Name;
  /** Any one of these is enough. Absent: `run` decides itself. */
  permission?: readonly string[];
  /** The sentence for a missing permission, where the function has one of its own. */
  permissionMessage?: string;
  payload: ZodType<Payload>;
  /** What `run` is going to read, as far as the payload tells. */
  needs?: (payload: Payload, actor: Actor) => readonly Need[];
  /**
   * True for a function that only reads, or that waits for somebody outside: it runs beside the transactions, holds
   * none of them up, and nothing of it is remembered. Its `call` refuses writes, and that of all others refuses
   * `figures`. A function of several actions tells by what it was sent.
   */
  readOnly?: boolean | ((received: unknown) => boolean);
  /**
   * True for one that changes so many records that everybody would wait for it. It runs beside the transactions, like one
   * that only reads, and changes a few records at a time with `call.inTransaction`. It may end after any of them and
   * nothing of it is remembered: asked again, it goes on from what it finds.
   */
  inPortions?: boolean;
  /**
   * Done before the transaction begins, for what takes long: its answer stands in the place of what was sent. It also
   * runs for who has no right to the function, and for a request that comes again.
   */
  prepare?: (received: Json, actor: Actor, store: Pick<Reader, "get">) => Promise<Json>;
  /**
   * What a request does that comes again with the same `requestId` by the same user. Absent: it gets the stored
   * answer with `repetido: true`, and `run` is not called.
   */
  repeated?: (call: Call, payload: Payload, stored: StoredRequest<Stored>) => Promise<Stored>;
  /** What is kept of an answer that holds records which lie elsewhere; `repeated` gets it. Absent: all of it. */
  remembered?: (answer: Answer) => object;
  /** What of the payload tells two requests apart, for `repeated`. Absent: all of it. */
  content?: (payload: Payload) => unknown;
  run: (call: Call, payload: Payload) => Promise<Answer>;
}

/** `figures` are for functions that run beside the transactions. */
export interface Call extends Transaction, Figures {
  /** For functions that work `inPortions`: the call that `work` gets may write. */
  inTransaction<Result>(work: (call: Call) => Promise<Result>, needs?: readonly Need[]): Promise<Result>;
  /** Worked out from the token, never from the payload. */
  readonly actor: Actor;
  readonly settings: Settings;
}

export interface StoredRequest<Answer = { [field: string]: Json }> {
  requestId: string;
  respuesta: Answer;
  /** Whether the id came back with what it stood for the first time. */
  sameContent: boolean;
}

/** A function as the dispatcher has it: what its payload holds is its own business. */
export interface NamedFunction
  extends Pick<
    Definition<string, unknown, object>,
    "name" | "permission" | "permissionMessage" | "readOnly" | "inPortions" | "prepare"
  > {
  /** Has a way of its own to answer a request that comes again. */
  repeatable: boolean;
  /** Reads the payload; refuses one of the wrong shape. */
  read(payload: unknown): ReadRequest;
}

export interface ReadRequest {
  needs(actor: Actor): readonly Need[];
  content: unknown;
  run(call: Call): Promise<object>;
  /** What is kept of the answer that `run` gave. */
  remembered(answer: object): object;
  repeated?: (call: Call, stored: StoredRequest) => Promise<object>;
}

/**
 * A function of the table that the application calls by. Its answer is the one that stands there, and it reads no field
 * of a request that the application doesn't send: a field renamed on one side only doesn't compile.
 */
export function defineFunction<
  Name extends keyof ServerFunctions,
  Payload,
  Answer extends ServerFunctions[Name]["answer"],
>(
  definition: Definition<Name, Payload, Answer, ServerFunctions[Name]["answer"]> & {
    payload: SchemaOfRequest<Name, Payload>;
  } & Listed<Answer, ServerFunctions[Name]["answer"]>,
): NamedFunction {
  return defineUnlistedFunction(definition);
}

/** A function that the application doesn't call. */
export function defineUnlistedFunction<Payload, Answer extends object, Stored extends object = Answer>(
  definition: Definition<string, Payload, Answer, Stored>,
): NamedFunction {
  const { payload: schema, needs, content, run, remembered, repeated, ...named } = definition;
  return {
    ...named,
    repeatable: repeated !== undefined,
    read(received) {
      const payload = readPayload(schema, received);
      return {
        needs: (actor) => needs?.(payload, actor) ?? [],
        content: content ? content(payload) : payload,
        run: (call) => run(call, payload),
        remembered: (answer) => remembered?.(answer as Answer) ?? answer,
        repeated:
          repeated &&
          // What was stored is what this function answered.
          ((call, stored) => repeated(call, payload, { ...stored, respuesta: stored.respuesta as Stored })),
      };
    },
  };
}

/** Holds the schema of a function that reads its request by itself against the table. */
export function schemaOfRequest<Name extends keyof ServerFunctions, Payload>(
  _name: Name,
  schema: SchemaOfRequest<Name, Payload>,
): ZodType<Payload> {
  return schema;
}

type SchemaOfRequest<Name extends keyof ServerFunctions, Payload> = ZodType<Payload> &
  Listed<Payload, ServerFunctions[Name]["request"]>;

/** For functions that must answer something before they look at the rest of what was sent. */
export function readPayload<Payload>(schema: ZodType<Payload>, received: unknown): Payload {
  const parsed = schema.safeParse(received, { error: () => INVALID_REQUEST });
  if (parsed.success) return parsed.data;
  throw new Refusal("invalid-argument", parsed.error.issues[0]?.message ?? INVALID_REQUEST);
}

export const INVALID_REQUEST = "La solicitud no es válida.";
