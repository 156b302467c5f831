/*
 * Checks where pages end when rows or blocks reach across the limit.
 */
import { expect, test } from "vitest";
import { cortarEnPaginas } from "./cortes";

test("a page ends before what would be torn, and only a block taller than a page is", () => {
  expect(cortarEnPaginas(900, 1000, [])).toEqual([900]);
  const filas = Array.from({ length: 30 }, (_, i) => ({ desde: i * 70, hasta: (i + 1) * 70 }));
  // The row from 980 to 1050 would be torn at 1000, so the second page starts at 980.
  expect(cortarEnPaginas(2100, 1000, filas)).toEqual([980, 1960, 2100]);
  // The block would tear the row before it.
  const bloque = { desde: 900, hasta: 1040 };
  expect(cortarEnPaginas(1500, 1000, [...filas, bloque])).toEqual([840, 1500]);
  expect(cortarEnPaginas(2500, 1000, [{ desde: 10, hasta: 2400 }])).toEqual([1000, 2000, 2500]);
});
