// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { hasUnsavedWork, useLeaveSaved, useUnsavedWork } from "./unsavedWork";

/**
 * Stands for a form with text in it; `result.current` is its way out after saving. `useLeaveSaved`
 * notes the works beneath during the first render, before the effect adds this form's own, so its
 * own is never among them.
 */
const abrirFormulario = (escrito: string) =>
  renderHook(() => {
    useUnsavedWork(escrito);
    return useLeaveSaved();
  });

test("a form that was saved closes without asking, and what is typed beneath it stays", () => {
  const debajo = abrirFormulario("una compra");
  const encima = abrirFormulario("su proveedor");
  const cerrar = vi.fn(() => encima.unmount());
  act(() => encima.result.current(cerrar));
  expect(cerrar).toHaveBeenCalledOnce();
  // The lower form's work was there when the upper one opened, so the upper one's way out spares
  // it.
  expect(hasUnsavedWork()).toBe(true);
  act(() => debajo.result.current(debajo.unmount));
  expect(hasUnsavedWork()).toBe(false);
});

test("an answer that comes when its form has gone closes nothing, and forgets nothing that is typed elsewhere", () => {
  const dejado = abrirFormulario("un cliente");
  // Unmounting removes this form's work and marks it closed, so the late call below returns before
  // it touches the set or calls `cerrar`.
  dejado.unmount();
  const otro = abrirFormulario("un producto");
  const cerrar = vi.fn();
  act(() => dejado.result.current(cerrar));
  expect(cerrar).not.toHaveBeenCalled();
  expect(hasUnsavedWork()).toBe(true);
  // The set of unsaved works belongs to the module and outlives a test, so the entry has to be
  // taken out.
  otro.unmount();
});
