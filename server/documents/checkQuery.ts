/*
 * Checks a query's filters, order, limit and starting point before it is run, and throws the same
 * refusal for whatever fails. Values are followed through lists and maps down to each text and
 * field name.
 */
import type { Json } from "#domain/documents";
import { DOCUMENT_ID, type Filter, type Query } from "#domain/protocol";
import { Refusal } from "../refusal";
import { isMap } from "./compareValues";
import { valueType } from "./matchQuery";

const MAX_FILTERS = 20;

/** Refuses what can't be answered, so that the database is never asked for it. */
export function checkQuery(query: Query): void {
  checkFilters(query.filters ?? []);
  if (query.orderBy) checkField(query.orderBy.field);
  // Zero, negative and fractional limits are refused; a missing one passes.
  if (query.limit !== undefined && !(Number.isSafeInteger(query.limit) && query.limit > 0)) refuseQuery();
  if (!query.startAfter) return;
  checkText(query.startAfter.id);
  checkValue(query.startAfter.value);
}

export function checkFilters(filters: readonly Filter[]): void {
  if (filters.length > MAX_FILTERS) refuseQuery();
  for (const { field, operator, value } of filters) {
    checkField(field);
    checkValue(value);
    // A single value is wrapped, so that the check of document ids below serves both forms.
    const values = operator === "in" ? value : [value];
    if (!Array.isArray(values)) refuseQuery();
    if (field === DOCUMENT_ID && !values.every((one) => typeof one === "string")) refuseQuery();
    // Lists and maps can be compared for equality, but not by order.
    const ranged = operator !== "in" && operator !== "==";
    if (ranged && ["array", "object"].includes(valueType(value))) refuseQuery();
  }
}

function checkField(field: string): void {
  checkText(field);
  // Catches "", ".a", "a." and "a..b" alike.
  if (field.split(".").includes("")) refuseQuery();
}

function checkValue(value: Json): void {
  if (typeof value === "string") checkText(value);
  else if (Array.isArray(value)) value.forEach(checkValue);
  else if (isMap(value)) {
    Object.keys(value).forEach(checkText);
    Object.values(value).forEach(checkValue);
  }
}

/** The database can't read a zero character or half a surrogate pair. */
export function checkText(text: string): void {
  // With the u flag a whole pair counts as one character, so only a lone half matches.
  if (/\0|\p{Cs}/u.test(text)) refuseQuery();
}

function refuseQuery(): never {
  throw new Refusal("invalid-argument", "La consulta no es válida.");
}
