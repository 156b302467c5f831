// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { cambiar, raiz } from "../estado/raiz";
import { cargarSnapshotKpi } from "../kpis/publicados";
import { Indicadores } from "./Indicadores";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// Resolves to null by default: the first attempt ends without an error but also without figures.
vi.mock("../kpis/publicados", () => ({ cargarSnapshotKpi: vi.fn(async () => null) }));
// The server has told of its figures before, and has nothing new to say.
vi.mock("../../kpi/resumenes", async (original) => ({
  ...(await original<object>()),
  // The subscription never calls back, so only the component's own retry can bring the figures.
  subscribeKpiRevision: () => () => undefined,
}));

test("figures that couldn't be fetched are asked for again, until they are there", async () => {
  vi.useFakeTimers();
  // The role needs a permission to see figures, or nothing would be requested.
  cambiar("sesion", {
    sesion: { user: "iris", role: "administrador" },
    rolAsignado: { id: "analista", nombre: "Analista", permissions: ["kpi:ver_global"], expenseAccounts: [] },
    rolListo: true,
  });
  render(<Indicadores />);
  await vi.advanceTimersByTimeAsync(1000);
  expect(cargarSnapshotKpi).toHaveBeenCalledOnce();
  const figuras = {
    revision: "1",
    definitionsRevision: 1,
    definitions: [],
    users: [],
    clients: [],
    catalog: [],
  };
  // From here on an attempt succeeds, but nothing tells the component so.
  vi.mocked(cargarSnapshotKpi).mockResolvedValue({ ...figuras, remunerationRules: [] });
  // The retry delay starts from 5 seconds, so 10 are enough for the second attempt.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(raiz().kpis.snapshot).toMatchObject({ revision: "1", usuario: "iris" });
  // Ten more minutes must add no call: the empty first attempt and the successful retry make two,
  // and success schedules no other.
  await vi.advanceTimersByTimeAsync(600_000);
  expect(cargarSnapshotKpi).toHaveBeenCalledTimes(2);
});
