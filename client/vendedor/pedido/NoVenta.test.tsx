// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { fake, resetFake } from "../../testing/fakeSession";
import { alertDialogRef } from "../../ui/notifier";
import { hasUnsavedWork } from "../../ui/unsavedWork";
import { NoVenta } from "./NoVenta";

// Vitest hoists this above the imports, so NoVenta already loads with the fake session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

test("a touch beside the dialog doesn't take the reason along, and registering it asks nothing", async () => {
  resetFake();
  fake.answer = () => ({ visita: { id: "V1" } });
  const confirm = vi.fn();
  // This confirm only records the call and never accepts, so the dialog stays open and the same
  // form can be registered afterwards.
  alertDialogRef.current = { show: vi.fn(), confirm };
  const alCerrar = vi.fn();
  // The expectation sits inside the callback because the moment counts: the typed reason must have
  // stopped counting as unsaved work before alRegistrar is called.
  const alRegistrar = vi.fn(() => expect(hasUnsavedWork()).toBe(false));
  render(
    <NoVenta
      cliente={{ codigo: "C1", nombre: "Ana" }}
      motivos={[{ id: "cerrado", nombre: "Cerrado" }]}
      alRegistrar={alRegistrar}
      alCerrar={alCerrar}
    />,
  );
  // The value is the name, not the id "cerrado": the options carry nombre.
  fireEvent.change(screen.getByLabelText(/^¿Por qué/), { target: { value: "Cerrado" } });
  fireEvent.click(screen.getByRole("button", { name: /Cerrar|✕/ }));
  expect(alCerrar).not.toHaveBeenCalled();
  expect(confirm).toHaveBeenCalledOnce();
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Registrar no venta" })));
  await expect.poll(() => alRegistrar).toHaveBeenCalledOnce();
});
