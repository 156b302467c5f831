/*
 * Turns the fields of a write into the JSON that is stored. A set builds a new map, a merge joins
 * into a copy of the stored one, and an update follows dotted paths; all three pass their values
 * to storedValue, which encodes times and refuses what can't be kept. None of them alters the
 * stored map it is given. The moment is handed down unchanged, so all server times of one write
 * are equal.
 */
import {
  encodeValue,
  type Json,
  RemoveField,
  ServerTime,
  Timestamp,
  type WriteFields,
  type WriteValue,
} from "#domain/documents";
import { checkFieldName, checkText, refuseFields } from "./checks";
import { isMap } from "./compareValues";

export type JsonFields = { [field: string]: Json };

/**
 * In a set the document itself has depth 1: forty maps inside each other pass, the forty-first is
 * refused.
 */
const MAX_DEPTH = 40;

/** A whole document from what was written. */
export function applySet(data: WriteFields, moment: number): JsonFields {
  return storedMap(data, moment, 1);
}

/** Maps join member by member at every depth; lists and simple values replace. */
export function applyMerge(stored: JsonFields | null, data: WriteFields, moment: number): JsonFields {
  return mergeMaps(stored ?? {}, data, moment, 1);
}

/** Field names are paths: only what they name changes. */
export function applyUpdate(stored: JsonFields, data: WriteFields, moment: number): JsonFields {
  let result = stored;
  // Each path works on the result of the one before: "a.b" and "a.c" both end up in the same new
  // "a".
  for (const [path, value] of Object.entries(data)) {
    if (value === undefined) continue;
    result = replaceAt(result, path.split("."), value, moment, 1);
  }
  return result;
}

/** A write that waits for the stored document must not follow what its caller does to the objects meanwhile. */
export function copyWrite(data: WriteFields): WriteFields {
  return Object.fromEntries(Object.entries(data).map(([name, value]) => [name, copyValue(value)]));
}

/**
 * Times and markers stay the same objects, since storedValue knows them by their class, which a
 * copy made of entries would lose.
 */
function copyValue(value: WriteValue): WriteValue {
  if (Array.isArray(value)) return value.map(copyValue);
  return isWriteMap(value) ? copyWrite(value) : value;
}

function replaceAt(
  map: JsonFields,
  path: string[],
  value: WriteValue,
  moment: number,
  depth: number,
): JsonFields {
  // An empty part, as in "a..b", is refused by the name check.
  const [name = "", ...rest] = path;
  checkFieldName(name);
  // Without the check for an own field, a name such as "toString" would find what objects inherit.
  const inner = Object.hasOwn(map, name) ? map[name] : undefined;
  if (rest.length > 0) {
    // Nothing lies below a simple value, so there is nothing to remove: with { a: 5 }, removing
    // "a.b" keeps the 5.
    if (value instanceof RemoveField && !isPlainMap(inner)) return map;
    // When something is written below it, a simple value gives way: { a: 5 } with "a.b" = 1
    // becomes { a: { b: 1 } }.
    return { ...map, [name]: replaceAt(isPlainMap(inner) ? inner : {}, rest, value, moment, depth + 1) };
  }
  if (value instanceof RemoveField) {
    const { [name]: _removed, ...others } = map;
    return others;
  }
  return { ...map, [name]: storedValue(value, moment, depth) };
}

function mergeMaps(stored: JsonFields, data: WriteFields, moment: number, depth: number): JsonFields {
  const result = { ...stored };
  for (const [name, value] of Object.entries(data)) {
    if (value === undefined) continue;
    checkFieldName(name);
    const old = Object.hasOwn(stored, name) ? stored[name] : undefined;
    if (value instanceof RemoveField) delete result[name];
    else if (isWriteMap(value))
      result[name] = mergeMaps(isPlainMap(old) ? old : {}, value, moment, depth + 1);
    else result[name] = storedValue(value, moment, depth);
  }
  return result;
}

function storedMap(data: WriteFields, moment: number, depth: number): JsonFields {
  if (depth > MAX_DEPTH) refuseFields();
  const result: JsonFields = {};
  for (const [name, value] of Object.entries(data)) {
    // A new map has nothing to remove, so the marker just leaves its field out.
    if (value === undefined || value instanceof RemoveField) continue;
    checkFieldName(name);
    result[name] = storedValue(value, moment, depth);
  }
  return result;
}

function storedValue(value: WriteValue, moment: number, depth: number): Json {
  // Undefined gets here only from a list, where null keeps the other members in their places.
  if (value === undefined || value === null || typeof value === "boolean") return value ?? null;
  if (typeof value === "string") {
    checkText(value);
    return value;
  }
  if (typeof value === "number") {
    // JSON would store null in its place and nobody would notice.
    if (!Number.isFinite(value)) throw new Error("A number that is not finite was to be stored.");
    return value;
  }
  if (value instanceof ServerTime) return encodeValue(Timestamp.fromMillis(moment));
  if (value instanceof Timestamp) return encodeValue(value);
  // Also only from a list: maps deal with the marker before they ask for a value.
  if (value instanceof RemoveField) return null;
  if (Array.isArray(value)) {
    if (depth > MAX_DEPTH) refuseFields();
    return value.map((member) => storedValue(member, moment, depth + 1));
  }
  return storedMap(value, moment, depth + 1);
}

function isWriteMap(value: WriteValue): value is WriteFields {
  return (
    typeof value === "object" &&
    value !== null &&
    !Array.isArray(value) &&
    !(value instanceof Timestamp || value instanceof ServerTime || value instanceof RemoveField)
  );
}

/** A timestamp is stored as a map but is one value. */
function isPlainMap(value: Json | undefined): value is JsonFields {
  return isMap(value) && value.__snapshotType !== "timestamp";
}
