// @vitest-environment happy-dom
import { render } from "@testing-library/react";
import { expect, test } from "vitest";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { Avance } from "./Avance";

const bono = (metricType: IncentiveRule["metricType"]): IncentiveRule => ({
  id: "b",
  title: "Bono",
  metricType,
  assignedUserId: "ana",
});

test("a bonus for several products stands where the one that lags behind stands", () => {
  const producto = { revenue: 0, missing: 0, assigned: 10 };
  // Together that is 22 of 20, or 110 %, though PAN has only reached 80 %. The overall figure must
  // follow PAN, so the surplus of ARROZ can't hide what is lacking.
  const productos = [
    { ...producto, sku: "ARROZ", name: "Arroz", actual: 14, percent: 140 },
    { ...producto, sku: "PAN", name: "", actual: 8, percent: 80 },
  ];
  const avance = { logrado: 22, meta: 20, porcentaje: 80, productos };
  const { container } = render(<Avance incentivo={bono("STRATEGY")} avance={avance} />);
  expect(container.textContent).toContain("Vas en el 80 %");
  // PAN has an empty name and shows its SKU instead. Name and figures run together because
  // textContent puts no blank between elements.
  expect([...container.querySelectorAll("li")].map(({ textContent }) => textContent)).toEqual([
    "Arroz14 uds de 10 uds · 140 %",
    "PAN8 uds de 10 uds · 80 %",
  ]);
  expect(container.textContent).not.toContain("110 %");
});

test("who has sold but not delivered reads why his bonus doesn't move", () => {
  // Without productos the single bar is drawn. The hint about delivered orders belongs to
  // SALES_VOLUME alone, so it must vanish when the metric changes.
  const avance = { logrado: 0, meta: 100, porcentaje: 0 };
  const { container, rerender } = render(<Avance incentivo={bono("SALES_VOLUME")} avance={avance} />);
  expect(container.textContent).toContain("Cuentan los pedidos entregados");
  rerender(<Avance incentivo={bono("VISITS_COUNT")} avance={avance} />);
  expect(container.textContent).not.toContain("entregados");
});
