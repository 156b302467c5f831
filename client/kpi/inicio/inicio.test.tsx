// @vitest-environment happy-dom
import { fireEvent, render, screen, waitFor } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { inicioSummaryCardValue, normalizeInicioSummaryAppearance } from "./apariencia";
import { InicioSummaryCardEditor } from "./InicioSummaryCardEditor";
import { metaDeInicio } from "./useFigurasDeInicio";

/**
 * The percentage has two decimals so that rounding shows: 87.46 must be displayed as 87.5.
 */
const CIFRAS = { ventasMes: 1000, countPedidos: 5, ventasHoy: 200, visitasMes: 9, cumplimiento: 87.46 };

// Whatever one test leaves in localStorage would otherwise be there when the next begins.
beforeEach(() => localStorage.clear());
test("a stored look is completed, and what is no colour or icon is left out of it", () => {
  // One bad input of each kind: a tone without its colour, a custom tone with no colour at all, a
  // value that is no colour, and an entry that is not even an object.
  const { ventasMes, pedidosTotales, ventasHoy, visitas } = normalizeInicioSummaryAppearance({
    ventasMes: { backgroundTone: "verde", iconColor: "#ABCDEF" },
    pedidosTotales: { backgroundTone: "personalizado" },
    ventasHoy: { iconKey: "trophy", iconBackgroundColor: "url(x)" },
    visitas: "nada",
  });
  // The tone's own colour fills the missing background, and the stored hex colour comes back in
  // lower case.
  expect(ventasMes).toMatchObject({ backgroundColor: "#eaf8f0", iconColor: "#abcdef" });
  expect(pedidosTotales).toMatchObject({ backgroundTone: "personalizado", backgroundColor: "#ffffff" });
  // The rejected colour falls back to a default without taking the valid icon beside it along.
  expect(ventasHoy).toMatchObject({ iconKey: "trophy", iconBackgroundColor: "#6d5dfb" });
  expect(visitas).toEqual(normalizeInicioSummaryAppearance(undefined).visitas);
});

test("without a goal the month's sales say nothing of it", () => {
  expect(inicioSummaryCardValue("ventasMes", CIFRAS).meta).toBe("87.5% Meta");
  // Zero stands for "no goal", so the text is empty rather than a percentage of 0.
  expect(inicioSummaryCardValue("ventasMes", { ...CIFRAS, cumplimiento: 0 }).meta).toBe("");
});

test("the month's goal is that of the company's card of sales, and of its sellers where there is none", () => {
  const personas = {
    adminUsers: [{ id: "u1", roleId: "VENDEDOR", salesQuota: 5000 }],
    remuneracionRules: [],
  };
  // It measures something other than sales, so it must not be chosen, but it keeps the list from
  // being empty, which alone would give 0.
  const otra = { id: "a", fieldKey: "inv_stock_critico", showInInicio: true };
  const propia = {
    id: "b",
    fieldKey: "ventas_totales",
    showInInicio: true,
    targetValue: 900,
    context: "VENDEDOR",
  };
  const meta = (...definiciones: DefinicionKpi[]) => metaDeInicio(definiciones, "2025-03-12", personas);
  // The own card gives its 900; with only the unrelated card the built-in summary is chosen and
  // the seller's quota of 5000 answers; with no cards at all the result is 0.
  expect([meta(otra, propia), meta(otra), meta()]).toEqual([900, 5000, 0]);
});

test("the editor shows the change at once, saves it once, and can be used again when that failed", async () => {
  const onSave = vi.fn(() => Promise.reject(new Error("Sin red")));
  render(
    <InicioSummaryCardEditor
      cardId="ventasMes"
      stats={CIFRAS}
      appearance={undefined}
      onSave={onSave}
      onCancel={() => undefined}
    />,
  );
  screen.getByText(/1\.000/);
  fireEvent.click(screen.getByRole("button", { name: "Trofeo" }));
  const boton = screen.getByRole("button", { name: "Guardar" });
  fireEvent.click(boton);
  // The second click comes before the rejected save has settled, and it must not start another
  // one.
  fireEvent.click(boton);
  // getByRole throws while no button has that name, so waitFor keeps trying until it can be found
  // again after the failure.
  await waitFor(() => screen.getByRole("button", { name: "Guardar" }));
  expect(onSave).toHaveBeenCalledTimes(1);
  expect(onSave).toHaveBeenCalledWith(
    expect.objectContaining({ ventasMes: expect.objectContaining({ iconKey: "trophy" }) }),
  );
});
