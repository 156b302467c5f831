/*
 * Covers how document values travel and compare: encoding to JSON and back, equality of stored
 * values, lookup by path and the version of a document. Timestamps run through all of it, since
 * they are objects that must not be taken for maps.
 */
import { expect, test } from "vitest";
import { decodeValue, encodeValue, sameValue, serverTime, Timestamp, valueAt, versionOf } from "./documents";

test("a document comes back from JSON as it was", () => {
  const document = {
    nombre: "Tienda Ñ",
    creado: Timestamp.fromMillis(1772731800123),
    lista: [1, { a: null }],
  };
  // Going through real JSON text proves that the class is rebuilt from its mark and not merely
  // passed along.
  expect(decodeValue(JSON.parse(JSON.stringify(encodeValue(document))))).toEqual(document);
});

test("a bare map of seconds and nanoseconds is a timestamp, a larger one is not", () => {
  expect(decodeValue({ seconds: 5, nanoseconds: 0 })).toBeInstanceOf(Timestamp);
  expect(decodeValue({ seconds: 5, nanoseconds: 0, zona: "x" })).not.toBeInstanceOf(Timestamp);
});

test("absent members are left out and the server's time keeps its mark", () => {
  expect(encodeValue({ a: undefined, b: serverTime })).toEqual({ b: { __snapshotType: "serverTime" } });
});

test.each<[unknown, unknown, boolean]>([
  [{ a: 1, b: { c: undefined } }, { a: 1, b: {} }, true],
  [{ a: 1, b: [1, { c: null }] }, { b: [1, { c: null }], a: 1 }, true],
  [{ a: 1 }, { a: 1, b: null }, false],
  [{ a: null }, { b: null }, false],
  [[1, 2], [2, 1], false],
  [[], {}, false],
  [new Timestamp(1, 2), new Timestamp(1, 2), true],
  [new Timestamp(1, 2), new Timestamp(1, 3), false],
  ["1", 1, false],
])("%j and %j hold the same: %s", (a, b, same) => {
  expect(sameValue(a, b)).toBe(same);
  // Asked both ways round, because each side's members are checked by a different step: the extra
  // `b: null` is noticed from one side only by looking for members that the other lacks.
  expect(sameValue(b, a)).toBe(same);
});

test("a member is found by its path, and only when it is the document's own", () => {
  const data = { position: { sequence: 4 }, list: [1], at: new Timestamp(1, 0) };
  expect(valueAt(data, "position.sequence")).toBe(4);
  // Each path breaks off for its own reason: a field that is absent, an array, a timestamp, an
  // inherited member, and a step into a number.
  for (const path of [
    "position.other",
    "list.length",
    "at.toMillis",
    "constructor.name",
    "position.sequence.x",
  ]) {
    expect(valueAt(data, path)).toBeUndefined();
  }
});

test("a document's version is its last write, or its creation", () => {
  expect(versionOf({ createdAt: new Timestamp(1, 0), updatedAt: Timestamp.fromMillis(2005) })).toBe(2005);
  expect(versionOf({ createdAt: new Timestamp(1, 0) })).toBe(1000);
  expect(versionOf({})).toBe(0);
});
