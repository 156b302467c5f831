// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { type ReactNode, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { SelectorFecha } from "../pickers/SelectorFecha";
import { AdminModal } from "./AdminModal";
import { AdminViewHeader } from "./AdminViewHeader";
import { EncabezadoPantalla } from "./EncabezadoPantalla";
import { SidePanelDialog } from "./SidePanelDialog";

// Set anew before each test, since `trapTab` is to find the elements it moves between.
beforeEach(() => {
  // The simulated page lays nothing out, and only what has a box can take part in the order of Tab.
  vi.spyOn(Element.prototype, "getClientRects").mockImplementation(() => [{}] as unknown as DOMRectList);
});

/**
 * The class is the `SCROLL_LOCK` of SidePanelDialog, which isn't exported: a change there has to
 * be repeated here.
 */
const isLocked = () => document.body.classList.contains("pareto-panel-open");

// The modal is a portal into the body, yet React passes its events on to the row as its parent in
// the tree. Only the `stopPropagation` on the backdrop keeps `onRow` silent.
test("the modal closes beside its surface, and the row that opened it hears no click", () => {
  const onClose = vi.fn();
  const onRow = vi.fn();
  render(
    // biome-ignore lint/a11y: stands for a row that opens on a press
    <div onClick={onRow}>
      <AdminModal open onClose={onClose} title="Editar cliente">
        <button type="button">Guardar</button>
      </AdminModal>
    </div>,
  );
  fireEvent.click(screen.getByRole("button", { name: "Guardar" }));
  const backdrop = screen.getByRole("dialog", { name: "Editar cliente" }).parentElement;
  if (!backdrop) throw new Error("There is nothing beside the dialog.");
  // Text was selected in the dialog, and the mouse let go beside it.
  fireEvent.pointerDown(screen.getByRole("button", { name: "Guardar" }));
  // A browser sends the click of such a drag to the common ancestor, here the backdrop. The target
  // alone would therefore look like a press beside the surface; what tells them apart is where the
  // pointer went down.
  fireEvent.click(backdrop);
  expect(onClose).not.toHaveBeenCalled();
  // This press begins on the backdrop itself and so clears what the previous one had noted.
  fireEvent.pointerDown(backdrop);
  fireEvent.click(backdrop);
  expect(onClose).toHaveBeenCalledOnce();
  expect(onRow).not.toHaveBeenCalled();
});

test("a modal keeps what is entered in it when the phone is turned", async () => {
  // Waits for one animation frame inside `act`, so that an update put off until then is rendered
  // before the test goes on.
  const turn = async (innerWidth: number) => {
    vi.stubGlobal("innerWidth", innerWidth);
    fireEvent(window, new Event("resize"));
    await act(() => new Promise((resolve) => requestAnimationFrame(resolve)));
  };
  await turn(390);
  render(
    <AdminModal open useSheetMobile onClose={() => {}} title="Reportar dinero">
      <input aria-label="Valor" />
    </AdminModal>,
  );
  fireEvent.change(screen.getByLabelText("Valor"), { target: { value: "45000" } });
  // 844 is above the limit of 769 in AdminModal and 390 below it, so the answer to "is it a phone"
  // changes twice. The input is uncontrolled: were the sheet exchanged for the other frame, it
  // would be mounted anew and 45000 would be gone.
  for (const width of [844, 390]) {
    await turn(width);
    expect(screen.getByLabelText<HTMLInputElement>("Valor").value).toBe("45000");
  }
  vi.unstubAllGlobals();
  // Ends on a wide window, so that the tests after this one don't begin at phone width.
  await turn(1024);
});

test.each<[string, (props: { onClose: () => void; children: ReactNode }) => ReactNode]>([
  ["modal", (props) => <AdminModal open title="Visita" {...props} />],
  ["side panel", (props) => <SidePanelDialog title="Visita" {...props} />],
])("a press beside a calendar leaves the %s in which it was opened", (_, Dialog) => {
  const onClose = vi.fn();
  render(
    <Dialog onClose={onClose}>
      <SelectorFecha value="" onChange={() => {}} />
    </Dialog>,
  );
  const backdrop = screen.getByRole("dialog", { name: "Visita" }).parentElement;
  const pressBeside = () => {
    // The modal closes on the click and the side panel already on the mouse down, so the whole
    // sequence of a real press is sent to either.
    for (const press of [fireEvent.pointerDown, fireEvent.mouseDown, fireEvent.click]) {
      press(backdrop ?? document.body);
    }
  };
  fireEvent.click(screen.getByRole("button", { name: "Fecha" }));
  pressBeside();
  expect(screen.queryByRole("dialog", { name: "Fecha" })).toBeNull();
  // The first press was for the calendar: `pressWasForPanel` has to say so, though the backdrop
  // was its target.
  expect(onClose).not.toHaveBeenCalled();
  pressBeside();
  // The mock leaves the dialog mounted, so a second call within the same three events would be
  // counted here.
  expect(onClose).toHaveBeenCalledOnce();
});

/**
 * Really unmounts its panel on closing, unlike the mocks, so that an Escape too many would find
 * the panel beneath.
 */
function Visita() {
  const [open, setOpen] = useState(true);
  if (!open) return null;
  return (
    <SidePanelDialog title="Visita" onClose={() => setOpen(false)}>
      <SelectorFecha value="" onChange={() => {}} timeValue="08:00" onTimeChange={() => {}} />
    </SidePanelDialog>
  );
}

test("Escape closes the list of times, then its calendar, then the form, and nothing beneath", () => {
  const leaveClient = vi.fn();
  // Rendered first, this panel lies under the visit, and none of the three Escapes may reach it.
  render(<SidePanelDialog title="Cliente" onClose={leaveClient} />);
  render(<Visita />);
  fireEvent.click(screen.getByRole("button", { name: "Fecha 08:00 AM" }));
  fireEvent.click(screen.getByRole("button", { name: "08:00 AM" }));
  // From the uppermost layer down: the list of times, known by one of its entries, then the
  // calendar, then the form.
  const open = () => [
    screen.queryByRole("button", { name: "04:15 PM" }) !== null,
    ...["Fecha", "Visita"].map((name) => screen.queryByRole("dialog", { name }) !== null),
  ];
  expect(open()).toEqual([true, true, true]);
  for (const left of [
    [false, true, true],
    [false, false, true],
    [false, false, false],
  ]) {
    // Sent from wherever the focus is now, as a browser would do it, because the focus may move
    // with each layer that closes.
    fireEvent.keyDown(document.activeElement ?? document.body, { key: "Escape" });
    expect(open()).toEqual(left);
  }
  expect(leaveClient).not.toHaveBeenCalled();
});

test("the side panel takes the focus, keeps it and gives it back", () => {
  const onClose = vi.fn();
  const panel = (
    <SidePanelDialog title="Cartera VENCIDA" onClose={onClose}>
      <input aria-label="Abono" />
      <button type="button" disabled>
        Sin permiso
      </button>
    </SidePanelDialog>
  );
  // The opener has to exist and hold the focus before the panel is mounted, for the panel notes
  // the active element only then.
  const { rerender } = render(<button type="button">Abrir</button>);
  const opener = screen.getByRole("button", { name: "Abrir" });
  opener.focus();
  rerender(
    <>
      <button type="button">Abrir</button>
      {panel}
    </>,
  );
  // The title is lowercased for the label, so "VENCIDA" becomes "vencida".
  const close = screen.getByRole("button", { name: "Cerrar cartera vencida" });
  const field = screen.getByLabelText("Abono");
  expect(document.activeElement).toBe(close);
  expect(isLocked()).toBe(true);

  // Backwards from the first element leads round to the last one that can take the focus: the
  // field, since the button after it is disabled.
  fireEvent.keyDown(close, { key: "Tab", shiftKey: true });
  expect(document.activeElement).toBe(field);
  fireEvent.keyDown(field, { key: "Tab" });
  expect(document.activeElement).toBe(close);
  screen.getByRole("button", { name: "Abrir" }).focus();
  // With the focus outside, the key doesn't pass through the panel at all. It is heard because the
  // listener sits on the document, and the focus is fetched back to the first button.
  fireEvent.keyDown(document.body, { key: "Tab" });
  expect(document.activeElement).toBe(close);

  fireEvent.keyDown(close, { key: "Escape" });
  expect(onClose).toHaveBeenCalledOnce();
  // Escape has only called the mock; focus and scrolling are given back by the cleanup, when the
  // panel is unmounted.
  rerender(<button type="button">Abrir</button>);
  expect(document.activeElement).toBe(screen.getByRole("button", { name: "Abrir" }));
  expect(isLocked()).toBe(false);
});

test("of two panels the upper one keeps the focus, the lower one the page still", () => {
  const panels = (upper: boolean) => (
    <>
      <SidePanelDialog title="Factura" onClose={() => {}} />
      {upper && (
        <SidePanelDialog title="Abono" onClose={() => {}}>
          <button type="button">Registrar</button>
        </SidePanelDialog>
      )}
    </>
  );
  const { rerender, unmount } = render(panels(false));
  rerender(panels(true));
  // Both panels hear this Tab on the document. Only the last in `openPanels` may act, or the lower
  // one would pull the focus to itself.
  fireEvent.keyDown(screen.getByRole("button", { name: "Cerrar abono" }), { key: "Tab", shiftKey: true });
  expect(document.activeElement).toBe(screen.getByRole("button", { name: "Registrar" }));
  rerender(panels(false));
  // The upper panel found the class already set, so its cleanup leaves it; the lower one, which
  // set it, takes it away on unmounting.
  expect(isLocked()).toBe(true);
  unmount();
  expect(isLocked()).toBe(false);
});

test("headers have the heading level they are asked for", () => {
  render(
    <>
      <AdminViewHeader title="Cartera" mobileSubtitle="Hoy" />
      <AdminViewHeader title="Facturas" variant="internal" />
      <EncabezadoPantalla title="Ruta 5" onActivate={() => {}} activateLabel="Cambiar de ruta" />
    </>,
  );
  expect(screen.getByRole("heading", { level: 1 }).textContent).toBe("Cartera");
  // Asked for by name because "Ruta 5" is a level 2 heading too, by default.
  expect(screen.getByRole("heading", { level: 2, name: "Facturas" })).toBeTruthy();
  // The phone's subtitle is drawn only along with a `subtitle`, and none was given.
  expect(screen.queryByText("Hoy")).toBeNull();
  expect(screen.getByRole("button", { name: "Cambiar de ruta" }).textContent).toBe("Ruta 5");
});
