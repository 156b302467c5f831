/*
 * Checks with a simulated clock that the cache loads a point once for all who wait, forgets it
 * after a minute, keeps no failure and holds forty points.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { ChartSelection } from "#domain/kpi/graficos/punto";
import { createFactsCache } from "./cacheDeHechos";

const seleccion = (label: string): ChartSelection => ({
  category: "ventas",
  label,
  temporal: true,
  numericValue: 1,
  details: {},
  startDate: "2026-03-01",
  endDate: "2026-03-31",
});

beforeEach(() => {
  // The fake timers also replace Date.now, by which the cache tells the age of an answer.
  vi.useFakeTimers();
});

test("a point that is touched twice is loaded once, and again after a minute", async () => {
  const cargar = vi.fn(() => ({ sales: 1 }));
  const hechos = createFactsCache(cargar);
  const marzo = seleccion("Mar");
  expect(hechos.peek(marzo)).toBeUndefined();
  expect(await Promise.all([hechos(marzo), hechos(marzo)])).toEqual([{ sales: 1 }, { sales: 1 }]);
  // The answer expires at 60,000 ms. At 59,999 it is still valid; one millisecond later its time
  // is no longer greater than now, and it is loaded again.
  vi.advanceTimersByTime(59_999);
  expect(hechos.peek(marzo)).toEqual({ sales: 1 });
  await hechos(marzo);
  expect(cargar).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  await hechos(marzo);
  expect(cargar).toHaveBeenCalledTimes(2);
});

test("a failure reaches everybody who waits, and is tried again", async () => {
  const cargar = vi.fn(() => ({ sales: 2 }));
  // Only the first load throws, so the third request gets the 2.
  cargar.mockImplementationOnce(() => {
    throw new Error("sin líneas");
  });
  const hechos = createFactsCache(cargar);
  const espera = [hechos(seleccion("Mar")), hechos(seleccion("Mar"))];
  for (const una of await Promise.allSettled(espera)) expect(una.status).toBe("rejected");
  expect(await hechos(seleccion("Mar"))).toEqual({ sales: 2 });
});

test("forty points are remembered", async () => {
  const hechos = createFactsCache(() => ({}));
  // From 0 to 40 there are 41 points, one too many: "0" has to go and "1" stays.
  for (let i = 0; i <= 40; i++) await hechos(seleccion(String(i)));
  expect([hechos.peek(seleccion("0")), hechos.peek(seleccion("1"))]).toEqual([undefined, {}]);
});
