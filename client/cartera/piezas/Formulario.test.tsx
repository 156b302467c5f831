// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { Formulario } from "./Formulario";

test("the Enter that opened a form doesn't send it as well, pressed twice or held", () => {
  // The fake clock drives Date.now as well, which the form compares with its own deadline.
  vi.useFakeTimers();
  render(
    <Formulario etiqueta="Abono" ocupado={false} boton="Registrar" alEnviar={() => undefined}>
      <input aria-label="Importe" defaultValue="94.150" />
    </Formulario>,
  );
  /** Whether the browser sends the form for it. */
  const enviaCon = (repeat = false) =>
    fireEvent.keyDown(screen.getByLabelText("Importe"), { key: "Enter", repeat });
  // 150 ms is inside the form's opening wait of 600 ms, so the keydown is cancelled and fireEvent
  // returns false.
  vi.advanceTimersByTime(150);
  expect(enviaCon()).toBe(false);
  // Whoever has typed means it.
  fireEvent.input(screen.getByLabelText("Importe"), { target: { value: "50.000" } });
  expect(enviaCon()).toBe(true);
  // Typing ends the wait but not the check on repeat, so a held key is still stopped.
  expect(enviaCon(true)).toBe(false);
});
