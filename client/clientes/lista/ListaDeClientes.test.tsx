// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { ListaDeClientes } from "./ListaDeClientes";

// Renders the list while its clients are still to come, types a search, and then hands over two
// clients to the same mounted list.
test("a list that hasn't come counts nobody, and looks for what was typed as soon as it is there", () => {
  const lista = (porLlegar: boolean) => (
    <ListaDeClientes
      clientes={
        porLlegar
          ? []
          : [
              { codigo: "C1", nombre: "Tienda Eva" },
              { codigo: "C2", nombre: "Tienda Ana" },
            ]
      }
      porLlegar={porLlegar}
      onAbrir={() => undefined}
    />
  );
  const grupos = () =>
    screen.getByRole("navigation", { name: "Tipo de registro" }).querySelectorAll("button");
  const { rerender } = render(lista(true));
  fireEvent.change(screen.getByLabelText("Buscar cliente"), { target: { value: "eva" } });
  // No number at all: a 0 would say that there are no clients, when nobody knows yet.
  expect([...grupos()].map(({ textContent }) => textContent)).toEqual(["Clientes", "Proveedores"]);
  expect(screen.getByRole("status").textContent).toBe("Cargando los clientes…");
  // The state outlives the rerender, so "eva" needn't be typed again.
  rerender(lista(false));
  // Label and counter read as one text: Clientes1 is Tienda Eva alone, as the counters follow the
  // search.
  expect([...grupos()].map(({ textContent }) => textContent)).toEqual(["Clientes1", "Proveedores0"]);
  expect(screen.queryByText("Tienda Ana")).toBeNull();
});
