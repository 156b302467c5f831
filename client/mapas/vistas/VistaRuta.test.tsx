// @vitest-environment happy-dom
import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import VistaRuta from "./VistaRuta";

// No adapter is given, so the view shows its loading text instead of a map, while the list and the
// notice below still come from the clients.
test("the stops bear the numbers of their cards, and whoever has no place is named", () => {
  const lugar = { lat: 4.43, lng: -75.23 };
  const clientes = [
    { id: "A", nombre: "Ana", ...lugar, numero: 1 },
    { id: "B", nombre: "Berta", numero: 2 },
    // The third card is Ana's second order.
    { id: "C", nombre: "Carla", ...lugar, numero: 4 },
    { id: "D", nombre: "Dora", numero: 5 },
  ];
  render(<VistaRuta adaptador={null} clientes={clientes} color="#2563eb" conColorPropio={false} />);
  const paradas = screen
    .getAllByRole("listitem")
    .map((parada) => [parada.dataset.numero, parada.textContent]);
  // Carla is second in the list yet bears 4, which shows that the given number wins over the place
  // in the list.
  expect(paradas).toEqual([
    ["1", "Ana"],
    ["4", "Carla"],
  ]);
  expect(screen.getByText(/^Berta/).textContent).toBe("Sin ubicación GPS: Berta (2) y Dora (5)");
});
