// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { BotonAccion, Casilla } from "../toolbar";
import { Tabla } from "./Tabla";

const PEDIDOS = [
  { id: "FV1", cliente: "Granero Sol" },
  { id: "FV2", cliente: "Tienda El Ocobo" },
];

/**
 * The marks live here, outside the table. Without `alElegir` the prop isn't passed at all, and a
 * press on a row goes to its box instead.
 */
function PorDespachar({ alVer, alElegir }: { alVer: () => void; alElegir?: (id: string) => void }) {
  const [marcados, setMarcados] = useState<string[]>([]);
  return (
    <Tabla
      etiqueta="Pedidos"
      filas={PEDIDOS}
      columnas={[
        {
          titulo: "Marcar",
          marca: true,
          celda: ({ id }) => (
            <Casilla
              etiquetaAccesible={id}
              disabled={id === "FV2"}
              checked={marcados.includes(id)}
              onChange={({ target }) => setMarcados(target.checked ? [...marcados, id] : [])}
            />
          ),
        },
        { titulo: "Cliente", principal: true, celda: ({ cliente }) => cliente },
        { titulo: "Acciones", acciones: true, celda: () => <BotonAccion onClick={alVer}>Ver</BotonAccion> },
      ]}
      {...(alElegir && { alElegir: { elegir: ({ id }: (typeof PEDIDOS)[number]) => alElegir(id) } })}
    />
  );
}

/**
 * Read from the rendered boxes, by the row id that labels each, not from the state.
 */
const marcados = () =>
  screen.queryAllByRole("checkbox", { checked: true }).map((una) => una.getAttribute("aria-label"));

test("a press on a row marks it once, wherever it lands, but for its buttons and a box that is locked", () => {
  const alVer = vi.fn();
  render(<PorDespachar alVer={alVer} />);
  // The box of FV2 is disabled, so the click that the row passes on to it changes nothing.
  fireEvent.click(screen.getByText("Tienda El Ocobo"));
  // This click bubbles up to the row too, which ignores it because it began in a button.
  fireEvent.click(screen.getAllByText("Ver")[0] as HTMLElement);
  expect(alVer).toHaveBeenCalledTimes(1);
  expect(marcados()).toEqual([]);
  // The row clicks the box, and that second click bubbles back to the row. It is ignored for
  // coming from an input; otherwise the row would click the box again.
  fireEvent.click(screen.getByText("Granero Sol"));
  expect(marcados()).toEqual(["FV1"]);
  fireEvent.click(screen.getByRole("checkbox", { name: "FV1" }));
  expect(marcados()).toEqual([]);
});

test("where a press opens the row, only the box marks it", () => {
  const alElegir = vi.fn();
  render(<PorDespachar alVer={vi.fn()} alElegir={alElegir} />);
  // The name now stands in a button without a handler of its own: the click bubbles to the row,
  // which calls `elegir` and leaves the box alone.
  fireEvent.click(screen.getByText("Granero Sol"));
  expect(alElegir).toHaveBeenCalledWith("FV1");
  expect(marcados()).toEqual([]);
});
