import type { Json } from "#domain/documents";

/**
 * The order of values in PostgreSQL's `jsonb`, so that a result kept in memory and one read from the database agree:
 * null, texts by code point, numbers, false, true, lists, maps. Members of a map count in the order of their name's
 * length, which puts a timestamp's seconds before its nanoseconds.
 */
export function compareValues(a: Json, b: Json): number {
  const typeA = rank(a);
  const typeB = rank(b);
  if (typeA !== typeB) return typeA - typeB;
  if (typeof a === "string" && typeof b === "string") return compareTexts(a, b);
  if (typeof a === "number" && typeof b === "number") return a - b;
  if (typeof a === "boolean" && typeof b === "boolean") return Number(a) - Number(b);
  if (Array.isArray(a) && Array.isArray(b)) return compareLists(a, b);
  if (isMap(a) && isMap(b)) return compareMaps(a, b);
  return 0;
}

/** By code point, as UTF-8 bytes order. JavaScript's own order differs beyond the basic plane. */
export function compareTexts(a: string, b: string): number {
  if (a === b) return 0;
  const length = Math.min(a.length, b.length);
  for (let i = 0; i < length; i++) {
    const unitA = a.charCodeAt(i);
    const unitB = b.charCodeAt(i);
    if (unitA === unitB) continue;
    const surrogateA = unitA >= 0xd800 && unitA < 0xe000;
    const surrogateB = unitB >= 0xd800 && unitB < 0xe000;
    if (surrogateA !== surrogateB) return surrogateA ? 1 : -1;
    return unitA - unitB;
  }
  return a.length - b.length;
}

export function isMap(value: Json | undefined): value is { [field: string]: Json } {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** An empty list comes before everything: the database has ordered it so from the beginning and keeps to it. */
function rank(value: Json): number {
  if (value === null) return 1;
  if (typeof value === "string") return 2;
  if (typeof value === "number") return 3;
  if (typeof value === "boolean") return 4;
  if (Array.isArray(value)) return value.length === 0 ? 0 : 5;
  return 6;
}

function compareLists(a: Json[], b: Json[]): number {
  if (a.length !== b.length) return a.length - b.length;
  for (const [index, member] of a.entries()) {
    const difference = compareMembers(member, b[index] ?? null);
    if (difference !== 0) return difference;
  }
  return 0;
}

function compareMaps(a: { [field: string]: Json }, b: { [field: string]: Json }): number {
  // Most of what is put in order are times, and every listener does it for every event.
  if (isTime(a) && isTime(b)) return a.seconds - b.seconds || a.nanoseconds - b.nanoseconds;
  const namesA = Object.keys(a).sort(compareNames);
  const namesB = Object.keys(b).sort(compareNames);
  if (namesA.length !== namesB.length) return namesA.length - namesB.length;
  for (const [index, nameA] of namesA.entries()) {
    const nameB = namesB[index] ?? "";
    const difference = compareTexts(nameA, nameB) || compareMembers(a[nameA] ?? null, b[nameB] ?? null);
    if (difference !== 0) return difference;
  }
  return 0;
}

function isTime(map: {
  [field: string]: Json;
}): map is { __snapshotType: "timestamp"; seconds: number; nanoseconds: number } {
  const { __snapshotType, seconds, nanoseconds } = map;
  if (__snapshotType !== "timestamp") return false;
  return typeof seconds === "number" && typeof nanoseconds === "number" && Object.keys(map).length === 3;
}

/** Inside lists and maps an empty list has no place of its own. */
function compareMembers(a: Json, b: Json): number {
  const typeA = rank(a) || 5;
  const typeB = rank(b) || 5;
  return typeA === typeB ? compareValues(a, b) : typeA - typeB;
}

function compareNames(a: string, b: string): number {
  return Buffer.byteLength(a) - Buffer.byteLength(b) || compareTexts(a, b);
}
