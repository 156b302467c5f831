import { z } from "zod";
import type { Json } from "#domain/documents";
import { enCifras } from "#domain/numero";
import type { Operation, Operations, Query } from "#domain/protocol";
import { Refusal } from "../refusal";

/** What pages may send, checked at the door: behind it everybody relies on these shapes. */

/** Nothing that a page sends is nested deeper, and what is could bring a recursive reader down. */
const DEEPEST = 50;

/** Many pages; every device that follows the record loads it, and its history keeps it twice. */
const LONGEST_TEXT = 20_000;

const NOT_VALID = "La solicitud no es válida.";
const TOO_LONG = `Hay un texto demasiado largo. Puede tener hasta ${enCifras(LONGEST_TEXT)} caracteres.`;

/** Why it can't be taken in, whatever it was sent for: too deep, too long, or no number ("1e400" becomes Infinity). */
function whyBeyondUs(value: unknown, levels = DEEPEST): string | null {
  if (typeof value === "string") return value.length > LONGEST_TEXT ? TOO_LONG : null;
  if (typeof value === "number") return Number.isFinite(value) ? null : NOT_VALID;
  if (typeof value !== "object" || value === null) return null;
  if (levels === 0) return NOT_VALID;
  // Everybody waits for this: the places in a list, as texts, would take ten times as long as all that is in it.
  const parts = Array.isArray(value) ? value : [...Object.keys(value), ...Object.values(value)];
  for (const part of parts) {
    const why = whyBeyondUs(part, levels - 1);
    if (why) return why;
  }
  return null;
}

/** What somebody sent, as the schema reads it. */
export function readSent<Sent>(schema: z.ZodType<Sent>, value: unknown): Sent {
  const why = whyBeyondUs(value);
  const sent = why === null ? schema.safeParse(value) : null;
  if (!sent?.success) throw new Refusal("invalid-argument", why ?? NOT_VALID);
  return sent.data;
}

/** The bytes went through `JSON.parse`, and `whyBeyondUs` has looked at them, so any value is JSON. */
const json = z.custom<Json>((value) => value !== undefined);
const fields = z.record(z.string(), json);

const collection = z.string().regex(/^\w{1,100}$/);
const id = z.string().max(200);
const fieldPath = z
  .string()
  .min(1)
  .max(300)
  .refine((path) =>
    path.split(".").every((name) => name !== "" && !["__proto__", "constructor"].includes(name)),
  );

const filter = z.union([
  z.object({ field: fieldPath, operator: z.enum(["==", ">=", ">", "<=", "<"]), value: json }),
  z.object({ field: fieldPath, operator: z.literal("in"), value: z.array(json).max(30) }),
]);

export const querySchema: z.ZodType<Query> = z.object({
  collection,
  filters: z.array(filter).max(20).optional(),
  orderBy: z.object({ field: fieldPath, direction: z.enum(["asc", "desc"]) }).optional(),
  limit: z.number().int().min(1).max(1_000_000).optional(),
  startAfter: z.object({ id, value: json }).optional(),
});

const write = z.union([
  z.object({ type: z.enum(["create", "set", "merge", "update"]), collection, id, data: fields }),
  z.object({ type: z.literal("delete"), collection, id }),
]);

const version = z.number().nullable();
const nothing = z.object({}).transform((): Record<string, never> => ({}));

export const OPERATION_SCHEMAS: { [Name in Operation]: z.ZodType<Operations[Name]["request"]> } = {
  signIn: z.object({
    email: z.string().min(1).max(320),
    password: z.string().min(1).max(1000),
    // One that a browser has spoiled keeps nobody out.
    device: z
      .string()
      .regex(/^[\w-]{43}$/)
      .optional()
      .catch(undefined),
  }),
  signOut: nothing,
  session: nothing,
  get: z.object({ collection, id }),
  query: querySchema,
  count: z.object({ collection, filters: z.array(filter).max(20).optional() }),
  write: z.object({
    requestId: z.string().regex(/^[\w-]{1,200}$/),
    writes: z.array(write).min(1).max(500),
    expected: z.array(z.object({ collection, id, version })).max(500).optional(),
  }),
  call: z.object({ name: z.string().min(1).max(100), payload: json }),
};

const listener = z.number().int().min(0);

/** The query is read when its turn comes: one that can't be answered ends its listener, not the connection. */
export const liveRequestSchema = z.union([
  z.object({ type: z.literal("identify"), token: z.string().max(200).nullable() }),
  z.object({ type: z.literal("listen"), listener, query: z.unknown() }),
  z.object({ type: z.literal("unlisten"), listener }),
  z.object({ type: z.literal("ping") }),
]);

export type ReceivedLiveRequest = z.infer<typeof liveRequestSchema>;
