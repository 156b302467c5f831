import type { Fields, WriteFields } from "#domain/documents";
import type { Transaction } from "../documents/transaction";
import type { Actor } from "../identity/actor";
import type { Caller } from "../identity/readCaller";
import { Refusal } from "../refusal";

/** A write that a page makes on a document itself, read from the wire. */
export type DirectWrite =
  | {
      type: "create" | "set" | "merge" | "update";
      collection: string;
      id: string;
      data: WriteFields;
    }
  | { type: "delete"; collection: string; id: string };

/** What a write would make of a document, whichever way it was put. */
export interface Change {
  collection: string;
  id: string;
  /** Null: there is no such document yet. */
  before: Fields | null;
  /** Null: it goes away. */
  after: Fields | null;
  /** The top-level fields that would come out different; the times that the server sets are not among them. */
  changed: ReadonlySet<string>;
  /** The top-level fields that were sent, changed or not. */
  sent: ReadonlySet<string>;
  /** The page takes it that the document is there. */
  mustExist: boolean;
}

export interface WriteContext {
  caller: Caller;
  tx: Transaction;
  /** The sign-in domain, from which account names are built. */
  loginDomain: string;
  /** All writes of the batch: some are only right together. */
  batch: readonly DirectWrite[];
}

/**
 * Decides on a change of its collection. It answers the document as it is to be stored, null to delete it, or
 * undefined when the write is accepted but what is stored stays; it refuses by throwing.
 */
export type WriteGuard = (
  change: Change,
  context: WriteContext,
) => Fields | null | undefined | Promise<Fields | null | undefined>;

/** For guards: the actor behind the write, or a refusal when the account has none. */
export function requireActor({ caller }: WriteContext): Actor {
  if (!caller.actor) throw new Refusal("permission-denied", "Tu sesión ya no es válida. Ingresa nuevamente.");
  return caller.actor;
}

/** Whether the page takes the document for one that is there: whoever edits needn't be allowed to create. */
export function isEdit({ before, mustExist }: Change): boolean {
  return before !== null || mustExist;
}

/** For edits of what somebody else has deleted meanwhile. Guards say it themselves where they would look further. */
export function gone(): Refusal {
  return new Refusal("not-found", "El registro ya no existe. Actualiza la vista.");
}

/** The document with these fields as they were: what a page sends for them does not count. */
export function keepingFields(after: Fields, before: Fields | null, fields: Iterable<string>): Fields {
  const kept = { ...after };
  for (const field of fields) {
    if (before && Object.hasOwn(before, field)) kept[field] = before[field] ?? null;
    else delete kept[field];
  }
  return kept;
}
