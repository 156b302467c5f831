// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { AlertDialogHost } from "./AlertDialogHost";
import { alertDialogRef, showConfirm, showError, showSuccess, showWarning } from "./notifier";

/**
 * The clock of these tests, moved by hand. It is never set back: each test starts ten seconds
 * further on, so that no interval begun in one test reaches into the next.
 */
let now = 1_000_000;
beforeEach(() => {
  // Reads `now` at each call; adding to it in the middle of a test is enough to let time pass.
  vi.spyOn(Date, "now").mockImplementation(() => now);
  now += 10_000;
});

const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

test("a confirmation runs once however often its button is pressed, after the dialog has gone", () => {
  render(<AlertDialogHost />);
  // The action itself reports a failure, so a new dialog opens in the very press that closed the
  // question. Its button is what an impatient second tap would hit.
  const remove = vi.fn(() => act(() => showError("NO_SE_PUDO")));
  act(() => showConfirm("CONFIG_DELETE_CONFIRM", remove, ["Ruta 5"], "Eliminar ruta"));
  expect(screen.getByRole("alertdialog", { name: "Eliminar ruta" }).textContent).toContain(
    'eliminar "Ruta 5"',
  );

  press("Confirmar");
  // The press 100 ms after the first doesn't count, and the failure stays to be read. The one 260
  // ms later closes it.
  now += 100;
  press("Entendido");

  expect(remove).toHaveBeenCalledOnce();
  expect(screen.getByRole("alertdialog", { name: "Oops!" }).textContent).toContain("NO SE PUDO");
  now += 260;
  press("Entendido");
  expect(screen.queryByRole("alertdialog")).toBeNull();
});

test("for a moment the place of the press that asks takes no other, and nobody hears of one", () => {
  vi.useFakeTimers();
  const behind = vi.fn();
  document.addEventListener("pointerdown", behind);
  render(<AlertDialogHost />);
  // The dialog notes where the last press fell, and the question that follows covers that place.
  // Without this press there would be nothing to cover.
  fireEvent.pointerDown(document.body, { clientX: 200, clientY: 400 });
  expect(behind).toHaveBeenCalledOnce();
  act(() => showConfirm("COBRAR 230.100"));
  // The cover lies directly in the body, not within the dialog, and is known only by its
  // coordinates.
  const cover = document.querySelector<HTMLElement>("body > [style*='left: 200px'][style*='top: 400px']");
  if (!cover) throw new Error("Nothing lies there.");
  // An event on the cover would bubble up to the document; that the count stays at one shows that
  // it was stopped on its way.
  fireEvent.pointerDown(cover);
  expect(behind).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(260);
  expect(cover.isConnected).toBe(false);
  // The document outlives the test, and so would a listener left on it.
  document.removeEventListener("pointerdown", behind);
  vi.useRealTimers();
});

// Only an alert that is already shown is kept when another comes. A question is replaced along
// with its action, so the button pressed here has nothing to run.
test("a warning takes the place of an open confirmation, which then never runs", () => {
  render(<AlertDialogHost />);
  const remove = vi.fn();
  act(() => showConfirm("CONFIG_DELETE_CONFIRM", remove));
  expect(screen.getByRole("alertdialog", { name: "¿Seguro?" })).toBeTruthy();
  act(() => showWarning("SIN_INTERNET"));
  expect(screen.getByRole("alertdialog", { name: "Atención" })).toBeTruthy();
  press("Entendido");
  expect(remove).not.toHaveBeenCalled();
});

// The success is added below the failure after a blank line, and the title remains that of the
// failure.
test("a success doesn't take a failure off the screen that nobody has read", () => {
  render(<AlertDialogHost />);
  act(() => showError("La entrega de Ana no se registró."));
  act(() => showSuccess("Entrega registrada."));
  const dialogo = screen.getByRole("alertdialog", { name: "Oops!" });
  expect(dialogo.textContent).toContain("La entrega de Ana no se registró.\n\nEntrega registrada.");
});

test("a failure stays on the screen until it is read, whatever else fails or is asked meanwhile", () => {
  render(<AlertDialogHost />);
  act(() => showWarning("La visita de Ana no se registró."));
  act(() => showError("El pedido de Luis no se envió."));
  // The same failure a second time adds nothing. The exact comparison below would show a repeated
  // line, which `toContain` would let pass.
  act(() => showError("El pedido de Luis no se envió."));
  const dialogo = screen.getByRole("alertdialog", { name: "Oops!" });
  const dichas = "La visita de Ana no se registró.\n\nEl pedido de Luis no se envió.";
  expect(dialogo.querySelector("p")?.textContent).toBe(dichas);
  // A question doesn't wait for the failures to be read: it takes over title and buttons, and
  // their text stays above its own.
  act(() => showConfirm("¿Salir sin guardar?"));
  const pregunta = screen.getByRole("alertdialog", { name: "¿Seguro?" });
  expect(pregunta.querySelector("p")?.textContent).toBe(`${dichas}\n\n¿Salir sin guardar?`);
});

test("a type that nobody knows shows as plain information", () => {
  render(<AlertDialogHost />);
  // Goes straight to the dialog, where the type is any text. As plain information the message
  // keeps its "[500]".
  act(() => alertDialogRef.current?.show("La ruta cambió [500]", "aviso"));
  expect(screen.getByRole("alertdialog", { name: "Info" }).textContent).toContain("La ruta cambió [500]");
});

// The dialog is drawn in the body, but React passes its clicks on to the parents in the component
// tree. The surrounding div would therefore hear the press on the button if the dialog didn't stop
// it.
test("keys and presses beside the buttons leave it open and reach nothing underneath", () => {
  const behind = vi.fn();
  document.addEventListener("keydown", behind);
  render(
    // biome-ignore lint/a11y: stands for a screen that reacts to presses
    <div onClick={behind}>
      <input aria-label="Código" />
      <AlertDialogHost />
    </div>,
  );
  // Before the dialog opens, because it remembers on opening which element had the focus and gives
  // it back on closing.
  screen.getByLabelText("Código").focus();
  act(() => alertDialogRef.current?.show("Sin existencias"));
  const dialog = screen.getByRole("alertdialog");
  expect(document.activeElement).toBe(dialog);

  // Stopped at the window while it is still on its way down, so the listener on the document
  // doesn't hear it.
  fireEvent.keyDown(dialog, { key: "Escape" });
  expect(screen.getByRole("alertdialog")).toBeTruthy();
  press("Entendido");
  expect(behind).not.toHaveBeenCalled();
  expect(document.activeElement).toBe(screen.getByLabelText("Código"));
  document.removeEventListener("keydown", behind);
});
