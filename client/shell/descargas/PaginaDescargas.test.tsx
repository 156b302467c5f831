// @vitest-environment happy-dom
import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { PaginaDescargas } from "./PaginaDescargas";

test("an application whose package isn't published says so, and leads nowhere", async () => {
  // Three outcomes by address: one request fails without an answer, one package exists, and
  // everything else is a 404, the version file included.
  vi.spyOn(globalThis, "fetch").mockImplementation(async (address) => {
    if (String(address).includes("entregador")) throw new Error("Sin red");
    return new Response(null, { status: String(address).includes("vendedor") ? 200 : 404 });
  });
  render(<PaginaDescargas />);
  await expect.poll(() => screen.getAllByText("Aún no está publicada")).toHaveLength(2);
  // Who couldn't ask may still try.
  const conDescarga = screen.getAllByRole("link").filter((enlace) => enlace.hasAttribute("href"));
  // A missing package keeps its link role but loses its address, hence the filter on `href` above.
  expect(conDescarga.map(({ textContent }) => textContent)).toEqual(["Vendedor", "Entregador"]);
});
