// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { cambiar, raiz } from "../estado/raiz";
import { AvisosDeRaiz } from "./AvisosDeRaiz";

// Makes the lazy import of the panel fail the way a file that can't be fetched does.
vi.mock("./PanelDeAvisos", () => {
  throw new TypeError("Failed to fetch dynamically imported module: PanelDeAvisos.js");
});

test("notifications that don't load leave the sale under them as it is", async () => {
  // React logs the error that it catches; this keeps the expected one out of the test's output.
  vi.spyOn(console, "error").mockReturnValue();
  render(
    <>
      <input aria-label="Unidades" />
      <AvisosDeRaiz />
    </>,
  );
  fireEvent.change(screen.getByLabelText("Unidades"), { target: { value: "12" } });
  act(() => cambiar("menu", { avisos: true }));
  await screen.findByRole("dialog", { name: "Notificaciones" });
  // The typed value would be gone if the failure had unmounted what stands beside the
  // notifications.
  expect(screen.getByLabelText<HTMLInputElement>("Unidades").value).toBe("12");
  fireEvent.click(screen.getByRole("button", { name: /Cerrar|✕/ }));
  expect(raiz().menu.avisos).toBe(false);
});
