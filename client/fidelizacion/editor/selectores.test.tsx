// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, test } from "vitest";
import { borradorProgramaNuevo } from "#domain/fidelizacion/edicion";
import { EditorParticipantes } from "./EditorParticipantes";
import { SelectorProductosElegibles } from "./SelectorProductosElegibles";
import { SelectorValores } from "./SelectorValores";

/**
 * 101 options are one more than the default `max` of 100, so a full selection still leaves one
 * over to be refused. The accent in the label lets the search show that it ignores accents.
 */
const options = Array.from({ length: 101 }, (_, n) => ({ value: `v${n}`, label: `Ágil ${n}` }));

/**
 * Keeps the values as a parent would, so that a tick comes back as a prop. `max` is passed on only
 * when given; otherwise the selector's own default holds.
 */
function Valores({ max, inicial = [] }: { max?: number; inicial?: string[] }) {
  const [values, setValues] = useState(inicial);
  return (
    <SelectorValores
      label="Rutas"
      values={values}
      options={options}
      onChange={setValues}
      {...(max && { max })}
    />
  );
}
const casillas = () => screen.getAllByRole<HTMLInputElement>("checkbox");
/**
 * The options stand in a fieldset, not in a list, so the list items found here are the chosen
 * values.
 */
const elegidos = () => screen.getAllByRole("listitem").map(({ textContent }) => textContent);

test("a long list shows its beginning, finds by part of a name, and grows when asked", () => {
  render(<Valores />);
  fireEvent.focus(screen.getByLabelText("Rutas"));
  expect(casillas()).toHaveLength(30);
  fireEvent.click(screen.getByRole("button", { name: "Mostrar más" }));
  expect(casillas()).toHaveLength(60);
  // Matches in spite of the leading space, the capitals and the missing accent. It finds "Ágil 10"
  // and "Ágil 100", in that order, so the second checkbox is the one for 100.
  fireEvent.change(screen.getByRole("searchbox"), { target: { value: " AGIL 10" } });
  expect(casillas()).toHaveLength(2);
  fireEvent.click(casillas()[1] as HTMLElement);
  expect(elegidos()).toEqual(["Ágil 100"]);
  fireEvent.keyDown(document, { key: "Escape" });
  expect(screen.queryByRole("checkbox")).toBeNull();
});

test("with one place the next choice takes it; with a hundred the next one has to wait", () => {
  const { unmount } = render(<Valores max={1} inicial={["v0"]} />);
  fireEvent.focus(screen.getByLabelText("Rutas"));
  fireEvent.click(casillas()[1] as HTMLElement);
  expect(elegidos()).toEqual(["Ágil 1"]);
  // Both renders use the label "Rutas"; with the first still there, looking it up would find two
  // fields.
  unmount();
  // Chooses v0 to v99, which fills the 100 places. The search then leaves v100 as the only match,
  // not chosen and therefore disabled.
  render(<Valores inicial={options.slice(0, 100).map(({ value }) => value)} />);
  fireEvent.focus(screen.getByLabelText("Rutas"));
  fireEvent.change(screen.getByRole("searchbox"), { target: { value: "ágil 100" } });
  expect(casillas()[0]?.disabled).toBe(true);
});

test("price lists are chosen by their names", () => {
  render(
    <EditorParticipantes
      draft={borradorProgramaNuevo("2027-01-01")}
      onChange={() => undefined}
      clientes={[
        { id: "c1", codigo: "C1", lista_precios: "lista-2" },
        { id: "c2", codigo: "C2", lista_precios: "lista-3" },
      ]}
      listasDePrecios={[
        { id: "lista-2", nombre: "Mayorista" },
        { id: "lista-3", nombre: "Detal" },
      ]}
    />,
  );
  fireEvent.focus(screen.getByLabelText("Listas de precios"));
  expect(screen.getByLabelText("Mayorista")).toBeTruthy();
  // The clients bring Mayorista first, yet Detal comes first here: the order is that of the names,
  // not of the clients or the ids.
  expect(screen.getAllByText(/^(Detal|Mayorista)$/).map(({ textContent }) => textContent)).toEqual([
    "Detal",
    "Mayorista",
  ]);
});

test("what was chosen is taken away by its name, also by who only hears it", () => {
  const options = [{ value: "lista-2", label: "Mayorista" }];
  // Records what is handed over without passing it back, so one click gives one entry: the list
  // without its only value.
  const quitados: string[][] = [];
  render(
    <SelectorValores
      label="Listas"
      values={["lista-2"]}
      options={options}
      onChange={(v) => quitados.push(v)}
    />,
  );
  fireEvent.click(screen.getByRole("button", { name: "Quitar Listas: Mayorista" }));
  expect(quitados).toEqual([[]]);
});

function Productos() {
  // A SKU that isn't in the catalogue below, as when a product has been withdrawn after it was
  // chosen.
  const [skus, setSkus] = useState(["VIEJO"]);
  const catalogo = [
    { sku: "ARZ-1", nombre: "Arroz Diana" },
    { sku: "ARZ-2", nombre: "Arroz Roa" },
  ];
  return <SelectorProductosElegibles catalogo={catalogo} skus={skus} onChange={setSkus} />;
}

test("products are found by words in any order, and one that is gone can still be taken out", () => {
  render(<Productos />);
  fireEvent.change(screen.getByRole("searchbox"), { target: { value: "diana arz" } });
  fireEvent.click(screen.getByRole("checkbox", { name: "Seleccionar Arroz Diana (ARZ-1)" }));
  expect(elegidos()).toEqual(["VIEJO", "Arroz Diana"]);
  fireEvent.click(screen.getByRole("button", { name: "Quitar VIEJO (VIEJO)" }));
  fireEvent.click(screen.getByRole("button", { name: "Todo el catálogo" }));
  fireEvent.click(screen.getByRole("button", { name: "Seleccionados (0)" }));
  screen.getByText("No hay productos seleccionados.");
});
