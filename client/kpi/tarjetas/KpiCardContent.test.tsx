// @vitest-environment happy-dom
import { cleanup, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { leerTarjeta } from "#domain/kpi/definiciones/lectura";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { VISUAL_CHART_TYPES } from "#domain/kpi/tarjetas/graficoDeTarjeta";
import { KpiChart } from "../graficos/KpiChart";
import type { KpiCardContentProps } from "./contenido";
import { KpiCardContent } from "./KpiCardContent";
import { registerKpiChartModule } from "./moduloDeGrafico";

// Who wants less motion gets none: tests don't wait for it.
beforeEach(() => {
  // The fake holds nothing but matches, so code that subscribes to changes of the media query
  // would fail here.
  vi.spyOn(window, "matchMedia").mockReturnValue({ matches: true } as MediaQueryList);
});
/**
 * The definition passes through leerTarjeta, so a test names only the settings it is about, and {}
 * stands for a plain card.
 */
const mostrar = (definicion: DefinicionKpi, cifras: Omit<KpiCardContentProps, "kpi">) =>
  render(<KpiCardContent kpi={leerTarjeta(definicion)} {...cifras} />);

// Each chart type meets four sets of figures: none at all, a zero, a negative one with a goal of
// 10, and 270 of 200, which is 135 % of the goal.
test.each([...VISUAL_CHART_TYPES, "NUMBER", "NONE", "NADA"])(
  "%s shows nothing, less than nothing and more than the goal",
  (chartType) => {
    for (const cifras of [{}, { val: 0 }, { val: -5, target: 10 }, { val: 270, target: 200 }]) {
      const { container, unmount } = mostrar({ chartType, type: "CURRENCY" }, { ...cifras, isMoney: true });
      expect(container.textContent).not.toBe("");
      // This searches the markup and not just the text, so that a NaN in a width or in the path of
      // a drawing is caught as well.
      expect(container.innerHTML).not.toMatch(/NaN|Infinity|undefined/);
      // Each set of figures gets a fresh mount, so no state is carried over from the one before.
      unmount();
    }
  },
);

test("a card that couldn't be loaded says so instead of showing an old figure", () => {
  mostrar({}, { val: 5, hasLoadError: true });
  screen.getByRole("alert");
  // The figure is handed in along with the error, to prove that the error wins. queryByText gives
  // null where getByText would throw.
  expect(screen.queryByText("5")).toBeNull();
});

test("a figure without a goal is said once, and one with a goal beside it, too", () => {
  const tarjeta = {
    fieldKey: "ventas_totales",
    type: "CURRENCY",
    chartType: "NUMBER",
    simpleDataStyle: "BAR",
  };
  mostrar(tarjeta, { val: 77_000, isMoney: true });
  expect(screen.getAllByText("$ 77.000")).toHaveLength(1);
  screen.getByText("Sin meta");
  // screen looks through the whole document: with the first card still there, the next count would
  // be three and not two.
  cleanup();
  mostrar(tarjeta, { val: 77_000, isMoney: true, target: 100_000 });
  expect(screen.getAllByText("$ 77.000")).toHaveLength(2);
  screen.getByText("$ 100.000");
});

test("a challenge that comes first takes the place of the figure, and only if there is one", () => {
  // Both halves share these settings. The first adds a title and a deadline far ahead, and the
  // challenge replaces the 77; the second has neither, and the 77 stays.
  const reto = { challengePlacement: "PRIMARY", isChallenge: true, challengeTargetValue: 10 };
  mostrar({ ...reto, challengeDeadline: "2999-01-01", challengeTitle: "Reto" }, { val: 77 });
  screen.getByText("Reto");
  expect(screen.queryByText("77")).toBeNull();
  cleanup();
  mostrar(reto, { val: 77 });
  screen.getByText("77");
});

test("a list becomes a chart with the card's settings, at once where the chart has been loaded", () => {
  // The queries below don't wait, so the chart has to be registered before the card is rendered;
  // otherwise they would meet the loading box.
  registerKpiChartModule(KpiChart);
  mostrar(
    { fieldKey: "chart_frecuencia_compra", chartItemsLimit: 5, chartControlsMode: "SHOW" },
    { val: Array.from({ length: 8 }, (_, i) => `C${i}::${i + 1}`).join("\n") },
  );
  // The list has eight points, C0 to C7, and the limit of 5 leaves five of them as buttons.
  expect(screen.getAllByRole("button", { name: /^C\d: / })).toHaveLength(5);
  screen.getByRole("button", { name: "Barras" });
});

test("of a longer list a plain card shows eight rows, with its amounts as money", () => {
  mostrar({}, { val: `A::$ 2.500\n${"B::1\n".repeat(10)}`, isMoney: true });
  // The text holds eleven rows, one A and ten B. Eight are shown, and the ninth item stands for
  // the other three.
  expect(screen.getAllByRole("listitem")).toHaveLength(9);
  screen.getByText(/2\.500/);
  screen.getByText("+3 mas");
});

// With a goal of 20 days the expected day is 20 minus the days left plus 1, and at most 20: 20
// left gives 1, 1 left gives 20, and 0 left would give 21 but stays at 20.
test.each([
  [20, "DIA 1 DE 20"],
  [1, "DIA 20 DE 20"],
  [0, "DIA 20 DE 20"],
])("with %s working days left the cycle is at %s", (val, dia) => {
  const { container } = mostrar({ chartType: "BULLET", isCommercialCycle: true }, { val, target: 20 });
  expect(container.querySelector(".kpi-cycle-day")?.textContent?.trim()).toBe(dia);
});
