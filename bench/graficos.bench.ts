/*
 * Times how long a large chart takes to be prepared and summed up, for four pairs of metric and
 * breakdown. The median of 25 runs has to stay within 16 ms, about one frame at sixty per second.
 */
import { test } from "vitest";
import { claveDeGrafico } from "../domain/kpi/graficos/clavesDeGrafico";
import { prepararPuntos, totalesDeGrafico } from "../domain/kpi/graficos/preparacion";
import type { ChartDataPoint } from "../domain/kpi/graficos/punto";
import { DIA_MS, diaUtc } from "../domain/tiempo";
import { expectAtMost } from "./limits";

/** A chart is prepared between two frames, whatever its metric carries: here the sales of 300 products on 117 days. */

const PRODUCTOS = 300;
const DIAS = 117;

function unGrafico(): ChartDataPoint[] {
  return Array.from({ length: PRODUCTOS }, (_, producto) => {
    // One entry every three days: the last is 116 × 3 = 348 days after 1 January, on 15 December
    // 2026, so all lie in the year asked for.
    const seriesByDate = Array.from({ length: DIAS }, (_, i) => ({
      date: diaUtc(Date.UTC(2026, 0, 1) + i * 3 * DIA_MS),
      amount: 1000 + i,
      units: 2,
    }));
    return { label: `Producto ${producto}`, valueStr: "0", numericValue: 0, details: [{ seriesByDate }] };
  });
}

test.each([
  ["one bar for each product", "chart_productos_top", "AUTO"],
  ["one bar for each week", "chart_productos_top", "WEEK"],
  ["one point for each day", "chart_historico_ventas", "DAY"],
  ["the average of each month", "chart_pdv_presencia", "MONTH"],
])(`${PRODUCTOS * DIAS} dated entries: %s`, (_, kpiField, breakdown) => {
  const periodo = { period: "YEAR", breakdown, hoy: "2026-12-28" };
  const preparacion = { clave: claveDeGrafico(kpiField), periodo, analisis: false };
  const runs = Array.from({ length: 25 }, () => {
    // New points for each run, made before the clock starts, so no run finds objects that an
    // earlier one has already worked on.
    const puntos = unGrafico();
    const start = performance.now();
    const preparados = prepararPuntos(puntos, preparacion);
    totalesDeGrafico(puntos, preparados, preparados, preparacion);
    return performance.now() - start;
  });
  // Entry 12 of 25 is the median; a few slow runs don't change the result.
  expectAtMost("usually", runs.toSorted((a, b) => a - b)[12] ?? 0, 16, " ms");
});
