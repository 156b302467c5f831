import type { WriteFields } from "#domain/documents";

/** A record of whatever type as it is written. */
export function campos(registro: object): WriteFields {
  return Object.fromEntries(Object.entries(registro));
}
