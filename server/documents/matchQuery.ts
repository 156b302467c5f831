import type { Json } from "#domain/documents";
import { DOCUMENT_ID, type Filter, type Query } from "#domain/protocol";
import { compareTexts, compareValues, isMap } from "./compareValues";

/** A document as it is stored and sent. */
export interface StoredDocument {
  id: string;
  data: { [field: string]: Json };
}

/** Where a document stands in an ordered result. */
export interface Place {
  id: string;
  value: Json;
}

/** A value inside a document by its path; undefined when there is none. */
export function readField({ id, data }: StoredDocument, field: string): Json | undefined {
  if (field === DOCUMENT_ID) return id;
  let value: Json | undefined = data;
  for (const name of field.split(".")) {
    if (!isMap(value) || !Object.hasOwn(value, name)) return undefined;
    value = value[name];
  }
  return value;
}

/** Whether the document belongs to the query's result, its limit aside. */
export function matchesQuery(query: Query, document: StoredDocument): boolean {
  const place = placeOf(query, document);
  if (!place || !(query.filters ?? []).every((filter) => matchesFilter(filter, document))) return false;
  return !query.startAfter || comparePlaces(query, place, query.startAfter) > 0;
}

/** Null when the document lacks the field that the query orders by: such documents are left out. */
export function placeOf(query: Query, document: StoredDocument): Place | null {
  const field = query.orderBy?.field ?? DOCUMENT_ID;
  if (field === DOCUMENT_ID) return { id: document.id, value: document.id };
  const value = readField(document, field);
  return value === undefined ? null : { id: document.id, value };
}

export function comparePlaces(query: Query, a: Place, b: Place): number {
  const byField = (query.orderBy?.field ?? DOCUMENT_ID) === DOCUMENT_ID ? 0 : compareValues(a.value, b.value);
  const ascending = byField || compareTexts(a.id, b.id);
  return query.orderBy?.direction === "desc" ? -ascending : ascending;
}

/** Brings documents into the order of the query. */
export function sortResult(query: Query, documents: StoredDocument[]): void {
  const places = new Map(documents.map((document) => [document, placeOf(query, document)]));
  documents.sort((a, b) => {
    const placeA = places.get(a);
    const placeB = places.get(b);
    return placeA && placeB ? comparePlaces(query, placeA, placeB) : 0;
  });
}

function matchesFilter({ field, operator, value }: Filter, document: StoredDocument): boolean {
  const stored = readField(document, field);
  if (stored === undefined) return false;
  if (operator === "in") return Array.isArray(value) && value.some((one) => compareValues(stored, one) === 0);
  if (operator === "==") return compareValues(stored, value) === 0;
  if (valueType(stored) !== valueType(value)) return false;
  const order = compareValues(stored, value);
  switch (operator) {
    case ">=":
      return order >= 0;
    case ">":
      return order > 0;
    case "<=":
      return order <= 0;
    case "<":
      return order < 0;
  }
}

export type ValueType = "null" | "string" | "number" | "boolean" | "timestamp" | "array" | "object";

export function valueType(value: Json): ValueType {
  if (value === null) return "null";
  if (Array.isArray(value)) return "array";
  if (typeof value !== "object") {
    return typeof value === "string" ? "string" : typeof value === "number" ? "number" : "boolean";
  }
  return value.__snapshotType === "timestamp" ? "timestamp" : "object";
}

/** Equal for equal queries. */
export function queryKey({ collection, filters, orderBy, limit, startAfter }: Query): string {
  return JSON.stringify([collection, filters, orderBy, limit, startAfter]);
}
