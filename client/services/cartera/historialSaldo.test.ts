// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { HistorialSaldoFavor } from "#domain/cartera/historialSaldoFavor";
import { fake, resetFake } from "../../testing/fakeSession";
import {
  fetchCreditHistoryDeduped,
  getCreditHistoryCacheKey,
  readCachedCreditHistory,
  saveCreditHistory,
} from "./historialSaldo";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

let users = 0;
// A new uid for each test separates the entries in memory, which clearing `localStorage` doesn't
// reach.
beforeEach(() => {
  resetFake();
  fake.uid = `uid-${++users}`;
  localStorage.clear();
});

/**
 * `dia` must be a single digit, as the date puts a zero before it. It decides which of two pages
 * shows the later balance.
 */
const pagina = (id: string, disponible: number, dia = 1): HistorialSaldoFavor => ({
  disponible,
  siguiente: "",
  movimientos: [],
  clienteActualizado: { id, saldoFavorUpdatedAt: `2026-01-0${dia}T00:00:00.000Z` },
});
const fetchPage = (answer: Promise<HistorialSaldoFavor>, cursor = "") =>
  fetchCreditHistoryDeduped("C1", cursor, "", getCreditHistoryCacheKey(), () => answer);

test("screens that ask for the same page share one request, and only the first page is kept", async () => {
  const fetch = vi.fn(async () => pagina("C1", 5));
  const ask = (cursor: string) =>
    fetchCreditHistoryDeduped("C1", cursor, "", getCreditHistoryCacheKey(), fetch);
  // The two questions for the first page share one request and the cursor "2" makes its own: two
  // fetches for three callers.
  await Promise.all([ask(""), ask(""), ask("2")]);
  expect(fetch).toHaveBeenCalledTimes(2);
  expect(readCachedCreditHistory("C1")?.historial.disponible).toBe(5);
});

test("a page that shows an older balance than the kept one is not shown", async () => {
  saveCreditHistory("C1", pagina("C1", 900, 3), getCreditHistoryCacheKey());
  // The kept page is of day 3 and the answer of day 2, so the caller gets the kept 900 instead of
  // the 100 just fetched.
  expect((await fetchPage(Promise.resolve(pagina("C1", 100, 2)))).disponible).toBe(900);
});

test("the device holds the eight clients that were opened last", () => {
  // The ninth save pushes out C1, the first one saved, while C2 is still among the eight.
  for (let n = 1; n <= 9; n += 1) saveCreditHistory(`C${n}`, pagina(`C${n}`, n), getCreditHistoryCacheKey());
  expect(readCachedCreditHistory("C1")).toBeNull();
  expect(readCachedCreditHistory("C2")?.historial.disponible).toBe(2);
});

test("what was asked for by one user is not kept for the next", () => {
  // The key is taken while the first user is signed in, as a screen does before it asks. By the
  // time of the save the scope is another, so nothing is written for either user.
  const sesion = getCreditHistoryCacheKey();
  fake.uid = "otro";
  saveCreditHistory("C1", pagina("C1", 5), sesion);
  expect(readCachedCreditHistory("C1")).toBeNull();
  fake.uid = `uid-${users}`;
  expect(readCachedCreditHistory("C1")).toBeNull();
});
