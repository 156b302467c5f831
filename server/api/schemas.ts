import { z } from "zod";
import type { Json } from "#domain/documents";
import type { Operation, Operations, Query } from "#domain/protocol";

/** What pages may send, checked at the door: behind it everybody relies on these shapes. */

/** Nothing that a page sends is nested deeper, and what is could bring a recursive reader down. */
const DEEPEST = 50;

/** Whether something of it is too deep or too large to be worked with: of "1e400" the parser makes Infinity. */
export function isBeyondUs(value: unknown, levels = DEEPEST): boolean {
  if (typeof value === "number") return !Number.isFinite(value);
  if (typeof value !== "object" || value === null) return false;
  return levels === 0 || Object.values(value).some((inner) => isBeyondUs(inner, levels - 1));
}

/** The bytes went through `JSON.parse`, and `isBeyondUs` has looked at them, so any value is JSON. */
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
