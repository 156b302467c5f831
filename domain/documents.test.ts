import { expect, test } from "vitest";
import { decodeValue, encodeValue, serverTime, Timestamp } from "./documents";

test("a document comes back from JSON as it was", () => {
  const document = {
    nombre: "Tienda Ñ",
    creado: Timestamp.fromMillis(1772731800123),
    lista: [1, { a: null }],
  };
  expect(decodeValue(JSON.parse(JSON.stringify(encodeValue(document))))).toEqual(document);
});

test("a bare map of seconds and nanoseconds is a timestamp, a larger one is not", () => {
  expect(decodeValue({ seconds: 5, nanoseconds: 0 })).toBeInstanceOf(Timestamp);
  expect(decodeValue({ seconds: 5, nanoseconds: 0, zona: "x" })).not.toBeInstanceOf(Timestamp);
});

test("absent members are left out and the server's time keeps its mark", () => {
  expect(encodeValue({ a: undefined, b: serverTime })).toEqual({ b: { __snapshotType: "serverTime" } });
});
