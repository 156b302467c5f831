// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { fireEvent, render, screen, waitFor, within } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { AlertDialogHost } from "../../ui/AlertDialogHost";
import { KpiDashboard } from "./KpiDashboard";

/** What else happens while a card is made or changed: somebody saves or deletes it, an answer is lost. */

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// Only the subscription to new revisions is replaced, by one that never reports anything. The rest
// of the module is the real one.
vi.mock("../resumenes", async (original) => ({
  ...(await original<object>()),
  subscribeMaterializedRevision: () => () => undefined,
}));

Object.defineProperty(Element.prototype, "animate", { value: undefined });
// The fake session is shared by all tests here, and several of them count its writes from zero.
beforeEach(resetFake);
/**
 * Its id is the one under which guardada looks for the stored document, and the chart below uses
 * the same.
 */
const tarjeta = {
  id: "a",
  fieldKey: "ventas_totales",
  label: "Lo vendido",
  type: "CURRENCY",
  targetValue: 5,
};
const grafico = { id: "a", fieldKey: "chart_ventas_mensuales", label: "Por mes", isChart: true };

/**
 * setKpis does nothing, so the list changes only when a test renders the dashboard again with
 * another one.
 */
function tablero(kpis: readonly DefinicionKpi[]) {
  return (
    <KpiDashboard
      kpis={kpis.map((una) => ({ ...una, showInVentasView: true }))}
      setKpis={() => undefined}
      filterMode="VENTAS"
      currentUserId="ana"
      clientes={[]}
      catalogo={[]}
      porLlegar={{ indicadores: false, productos: false }}
      adminUsers={[]}
      achievements={[]}
      achievementsReady
    />
  );
}

/**
 * Opens the builder of a card and changes its title, so that there is something unsaved. The
 * function it returns renders the dashboard with another list, as if that had just arrived from
 * the server.
 */
async function editar(kpi: DefinicionKpi) {
  const { rerender } = render(tablero([kpi]));
  fireEvent.click(screen.getByRole("button", { name: "Editar vista seleccionada" }));
  // The heading leads to the article around it, so that the button pressed next belongs to this
  // card and not to another.
  const propia = screen.getByRole("heading", { name: String(kpi.label) }).closest("article");
  if (!propia) throw new Error("The card isn't shown.");
  fireEvent.click(within(propia).getByRole("button", { name: "Editar tarjeta" }));
  // The builders are modules of their own.
  const titulo = await screen.findByDisplayValue(String(kpi.label));
  fireEvent.change(titulo, { target: { value: "Otro título" } });
  return (kpis: readonly DefinicionKpi[]) => rerender(tablero(kpis));
}

/**
 * Saves and gives back what is stored then. It waits for exactly one write, so it serves only for
 * the first save of a test.
 */
async function guardada(boton: string) {
  fireEvent.click(screen.getByRole("button", { name: boton }));
  await waitFor(() => expect(fake.writes).toHaveLength(1));
  return fake.documents.sys_kpi_definitions?.a;
}

test("what somebody else has changed meanwhile stays", async () => {
  const llega = await editar(tarjeta);
  // The goal goes from 5 to 8 while the builder is open. Only the title was touched there, so the
  // save must not bring the 5 back.
  llega([{ ...tarjeta, targetValue: 8 }]);
  expect(await guardada("Guardar KPI")).toMatchObject({ label: "Otro título", targetValue: 8 });
});

test("what somebody else saves at the same moment stays, too", async () => {
  await editar(tarjeta);
  // Here the 8 is only in the store and the dashboard still shows 5, so the save has to respect
  // the stored card and not just the list on screen.
  fake.documents.sys_kpi_definitions = { a: { ...tarjeta, targetValue: 8 } };
  expect(await guardada("Guardar KPI")).toMatchObject({ label: "Otro título", targetValue: 8 });
});

test.each([
  { clase: "card", kpi: tarjeta, boton: "Guardar KPI" },
  { clase: "chart", kpi: grafico, boton: "Guardar gráfico" },
])("a $clase that is deleted meanwhile can still be saved", async ({ kpi, boton }) => {
  const llega = await editar(kpi);
  // The card leaves the list while its builder is open. The fieldKey expected below shows that
  // more than the changed title is written.
  llega([]);
  expect(await guardada(boton)).toMatchObject({ fieldKey: kpi.fieldKey, label: "Otro título" });
});

test.each([
  {
    clase: "card",
    agregar: /^Agregar Chart/,
    elegir: ["Indicador principal", "Ventas Totales"],
    boton: "Guardar KPI",
  },
  { clase: "chart", agregar: /^Agregar gráfico/, elegir: ["Productos"], boton: "Guardar gráfico" },
])("a new $clase whose answer is lost is there once when it is saved again", async (caso) => {
  render(tablero([tarjeta]));
  fireEvent.click(screen.getByRole("button", { name: "Editar vista seleccionada" }));
  fireEvent.click(screen.getByRole("button", { name: caso.agregar }));
  const guardar = await screen.findByRole("button", { name: caso.boton });
  for (const opcion of caso.elegir) {
    // Some choices are buttons with exactly this name; the others are found by their text.
    fireEvent.click(screen.queryByRole("button", { name: opcion }) ?? screen.getByText(opcion));
  }
  // The first save is written, but its answer is a failure, so the builder has to offer saving
  // again.
  fake.loseAnswer = failure("unavailable");
  fireEvent.click(guardar);
  await waitFor(() => expect(fake.writes).toHaveLength(1));
  // A click on the button while it is still disabled would do nothing, and the second write would
  // never come.
  await waitFor(() => expect(guardar).toHaveProperty("disabled", false));
  fireEvent.click(guardar);
  await waitFor(() => expect(fake.writes).toHaveLength(2));
  // Two writes but one document: the second save has to use the id of the first. The stored card
  // must still have its createdAt.
  const nuevas = Object.values(fake.documents.sys_kpi_definitions ?? {});
  expect(nuevas).toEqual([expect.objectContaining({ active: true, createdAt: expect.anything() })]);
});

test("Enter answers no question by saving the card that lies beneath it", async () => {
  render(<AlertDialogHost />);
  await editar(tarjeta);
  // Leaving with a changed title raises the question that the rest of the test is about.
  fireEvent.keyDown(screen.getByDisplayValue("Otro título"), { key: "Escape" });
  const pregunta = screen.getByRole("alertdialog", { name: "¿Salir sin guardar?" });
  fireEvent.keyDown(pregunta, { key: "Enter" });
  // One turn of the event loop gives an unwanted save the time to show up; checked at once, the
  // empty list would prove nothing.
  await new Promise((pasa) => setTimeout(pasa));
  expect(fake.writes).toEqual([]);
  expect(pregunta.isConnected).toBe(true);
});

test("a card that can't be deleted stays, and says why", async () => {
  render(
    <>
      {tablero([tarjeta])}
      <AlertDialogHost />
    </>,
  );
  fireEvent.click(screen.getByRole("button", { name: "Editar vista seleccionada" }));
  // Set only after the dashboard is there, so that it is the deletion that gets refused.
  fake.refuse = failure("permission-denied", "No tienes permiso para esto.");
  const propia = screen.getByRole("heading", { name: tarjeta.label }).closest("article");
  if (!propia) throw new Error("The card isn't shown.");
  fireEvent.click(within(propia).getByRole("button", { name: "Eliminar tarjeta" }));
  fireEvent.click(screen.getByRole("button", { name: "Confirmar" }));
  await screen.findByText("No fue posible borrar la tarjeta: No tienes permiso para esto.");
  expect(propia.isConnected).toBe(true);
});

test("a look that couldn't be stored comes back for another try, but never over what has been opened since", async () => {
  // Each call of respuesta puts its own rejection here, so fallar() always fails the latest save.
  let fallar = () => {};
  const respuesta = () =>
    new Promise<void>((_, rechazar) => (fallar = () => rechazar(failure("unavailable"))));
  render(
    <KpiDashboard
      {...tablero([tarjeta]).props}
      filterMode="INICIO"
      onSaveInicioSummaryAppearance={respuesta}
    />,
  );
  fireEvent.click(screen.getByRole("button", { name: "Editar vista seleccionada" }));
  // There are several cards in this view; the first is the one whose heading is awaited below.
  fireEvent.click(screen.getAllByRole("button", { name: "Editar tarjeta" })[0] as HTMLElement);
  fireEvent.click(screen.getByRole("button", { name: "Guardar" }));
  fallar();
  // The builder is back with the look that couldn't be stored.
  await screen.findByRole("heading", { name: "Editar Ventas Mes" });

  fireEvent.click(screen.getByRole("button", { name: "Guardar" }));
  // Another builder is opened while the second save is still waiting. When that save fails, the
  // new builder has to stay.
  fireEvent.click(screen.getByRole("button", { name: /^Agregar Chart/ }));
  await screen.findByRole("button", { name: "Guardar KPI" });
  fallar();
  await new Promise((pasa) => setTimeout(pasa));
  expect(screen.queryByRole("button", { name: "Guardar KPI" })).not.toBeNull();
});
