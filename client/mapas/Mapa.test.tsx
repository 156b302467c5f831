// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { Mapa } from "./Mapa";

/**
 * Hoisted because `vi.mock` runs before the imports and its factory reads this flag: false makes
 * the import of the map fail, true lets it succeed.
 */
const archivo = vi.hoisted(() => ({ llega: false }));
vi.mock("./MapModal", () => {
  if (!archivo.llega) throw new TypeError("Failed to fetch dynamically imported module: MapModal.js");
  return { default: () => <p>Aquí está la tienda</p> };
});

test("a map that doesn't load says so in a dialog, leaves what was typed, and may come at the next touch", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const onClose = vi.fn();
  // The field keeps its place in both trees, so its text is lost only if the failed map takes the
  // page around it down.
  const pagina = (abierto: boolean) => (
    <>
      <input aria-label="Nombre" />
      {abierto && <Mapa client={{ codigo: "C1" }} onClose={onClose} />}
    </>
  );
  const { rerender } = render(pagina(false));
  fireEvent.change(screen.getByLabelText("Nombre"), { target: { value: "Tienda Doña Rosa" } });
  rerender(pagina(true));
  const dialogo = await screen.findByRole("dialog", { name: "Mapa" });
  expect(screen.getByLabelText<HTMLInputElement>("Nombre").value).toBe("Tienda Doña Rosa");
  fireEvent.click(screen.getByRole("button", { name: /Cerrar|✕/ }));
  expect(onClose).toHaveBeenCalledOnce();
  rerender(pagina(false));
  expect(dialogo.isConnected).toBe(false);

  // The map was unmounted and is opened anew. A failure remembered from the first import would
  // keep this text from ever appearing.
  archivo.llega = true;
  rerender(pagina(true));
  await screen.findByText("Aquí está la tienda");
});
