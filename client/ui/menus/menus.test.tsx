// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { MenuDesplegable } from "./MenuDesplegable";
import { SelectorLista, type SelectorListaProps } from "./SelectorLista";

/**
 * The disabled option stands between two others, so a key that fails to skip it shows at once.
 * Accents, a second group and a detail are there for the searches.
 */
const BODEGAS = [
  { valor: "b1", etiqueta: "Bodega Norte", grupo: "Propias" },
  { valor: "b2", etiqueta: "Bodega Sur", grupo: "Propias", deshabilitada: true },
  { valor: "c1", etiqueta: "Camión de Andrés", grupo: "Vehículos", detalle: "ABC 123" },
];

/**
 * Keeps the value as a real caller does, so a choice shows on the button. Props come last and may
 * replace the options or pin the value.
 */
function Bodega(props: Partial<SelectorListaProps>) {
  const [value, setValue] = useState("b1");
  return (
    <SelectorLista
      opciones={BODEGAS}
      value={value}
      onChange={setValue}
      etiquetaAccesible="Bodega"
      {...props}
    />
  );
}

const trigger = () => screen.getByRole("button", { name: "Bodega" });
/**
 * Runs all texts of a row together, detail included, which is why some checks use `toContain`.
 */
const focused = () => document.activeElement?.textContent;
/**
 * Goes to whatever has the focus, as a real key would, so a test that loses the focus fails.
 */
const key = (name: string) => fireEvent.keyDown(document.activeElement ?? document.body, { key: name });

test("the keys open the list, skip what can't be chosen and go round", () => {
  render(<Bodega />);
  trigger().focus();
  key("ArrowDown");
  expect(focused()).toBe("bodega norte");
  key("ArrowDown");
  // One step passes over "Bodega Sur", which is disabled; the next one wraps round to the start.
  expect(focused()).toContain("camión de andrés");
  key("ArrowDown");
  expect(focused()).toBe("bodega norte");
  key("c");
  expect(focused()).toContain("camión de andrés");
  fireEvent.click(document.activeElement ?? document.body);
  expect(screen.queryByRole("menu")).toBeNull();
  expect(document.activeElement).toBe(trigger());
  expect(trigger().textContent).toBe("camión de andrés");
});

test("the keys reach what nobody has scrolled to yet", () => {
  // No option matches the value, so 200 of the 501 rows are drawn at first, and "Zapote" is the
  // very last.
  const articulos = Array.from({ length: 500 }, (_, i) => ({ valor: `${i}`, etiqueta: `Artículo ${i}` }));
  render(<Bodega opciones={[...articulos, { valor: "z", etiqueta: "Zapote" }]} value="" />);
  for (const name of ["End", "ArrowUp", "z"]) {
    trigger().focus();
    key("ArrowDown");
    // The remaining rows must be drawn before the menu looks for its entries, or End would stop at
    // row 200.
    key(name);
    expect(focused()).toBe("zapote");
    // Closes the list, so each key starts from a fresh one with 200 rows again.
    key("Escape");
  }
});

// Both keys must leave the focus on the button, not lose it with the row that disappears.
test.each(["Tab", "Escape"])("%s closes the list and gives the focus back", (name) => {
  render(<Bodega />);
  fireEvent.click(trigger());
  key(name);
  expect(screen.queryByRole("menu")).toBeNull();
  expect(document.activeElement).toBe(trigger());
});

test("a search folds accents, finds hidden values and words apart, and starts empty each time", () => {
  render(<Bodega buscable />);
  fireEvent.click(trigger());
  const search = screen.getByRole("searchbox");
  // With a search field, typing can begin at once: the focus starts there and not on a row.
  expect(document.activeElement).toBe(search);
  const found = (query: string) => {
    fireEvent.change(search, { target: { value: query } });
    return screen.queryAllByRole("menuitemradio").map((option) => option.textContent);
  };
  expect(found("ANDRES")).toEqual(["camión de andrésABC 123"]);
  // "b2" is a `valor`, which no row displays.
  expect(found("b2")).toEqual(["bodega sur"]);
  // The number stands in the detail, after the name, so this is found word by word and not in one
  // piece.
  expect(found("123  andres")).toEqual(["camión de andrésABC 123"]);
  expect(found("xyz")).toEqual([]);
  expect(screen.getByText("Sin resultados")).toBeTruthy();

  // Closes and opens again while "xyz" is still typed; three rows prove that the text was dropped.
  fireEvent.click(trigger());
  fireEvent.click(trigger());
  expect(screen.getAllByRole("menuitemradio")).toHaveLength(3);
});

test("Enter in the search takes the first that was found, and nothing before anything was typed", () => {
  render(<Bodega buscable />);
  const before = trigger().textContent;
  fireEvent.click(trigger());
  const search = screen.getByRole("searchbox");
  // Whoever listens above must not take the key for his own.
  expect(fireEvent.keyDown(search, { key: "Enter" })).toBe(false);
  expect(trigger().textContent).toBe(before);
  // Matches "Bodega Sur" alone, which is disabled, so Enter has nothing to take.
  fireEvent.change(search, { target: { value: "bodega s" } });
  fireEvent.keyDown(search, { key: "Enter" });
  // What can't be chosen isn't.
  expect(trigger().textContent).toBe(before);
  fireEvent.change(search, { target: { value: "andres" } });
  fireEvent.keyDown(search, { key: "Enter" });
  expect(trigger().textContent).toBe("camión de andrés");
  expect(screen.queryByRole("menu")).toBeNull();
});

test("a value that no option has shows the placeholder and marks nothing", () => {
  render(<Bodega value="x" placeholder="Elegir bodega" />);
  // The placeholder is put in lower case like any label, as `conMayusculas` is off.
  expect(trigger().textContent).toBe("elegir bodega");
  fireEvent.click(trigger());
  expect(screen.queryByRole("menuitemradio", { checked: true })).toBeNull();
});

test("a menu asks to be closed by a press elsewhere, not by one inside it", () => {
  const close = vi.fn();
  render(
    <MenuDesplegable
      abierto
      onCerrar={close}
      etiquetaAccesible="Filtros"
      boton={<button type="button">Filtrar</button>}
    >
      <button type="button" role="menuitem">
        Vencidas
      </button>
    </MenuDesplegable>,
  );
  fireEvent.pointerDown(screen.getByRole("menuitem"));
  // The button counts as inside too: it opens and closes the menu by itself, and a second request
  // to close would get in its way.
  fireEvent.pointerDown(screen.getByText("Filtrar"));
  expect(close).not.toHaveBeenCalled();
  fireEvent.pointerDown(document.body);
  expect(close).toHaveBeenCalledTimes(1);
});

test("a menu begins at its first entry and follows the keys, unless the pointer only passes over it", () => {
  const menu = (tomaFoco: boolean) => (
    <MenuDesplegable
      abierto
      tomaFoco={tomaFoco}
      onCerrar={() => {}}
      etiquetaAccesible="Operaciones"
      boton={<button type="button">Caja</button>}
    >
      {["Ingreso", "Arqueo", "Relevo"].map((texto) => (
        <button key={texto} type="button" role="menuitem" disabled={texto === "Arqueo"}>
          {texto}
        </button>
      ))}
    </MenuDesplegable>
  );
  // First without taking the focus, then with it on the same mounted menu, so the change of
  // `tomaFoco` alone must move the focus.
  const { rerender } = render(menu(false));
  expect(document.activeElement).toBe(document.body);
  rerender(menu(true));
  // From "Ingreso": down skips the disabled "Arqueo" to "Relevo", down wraps to "Ingreso", End and
  // Home go to the two ends, and "r" finds "Relevo".
  const visited = ["ArrowDown", "ArrowDown", "End", "Home", "r"].map((name) => {
    key(name);
    return focused();
  });
  expect(visited).toEqual(["Relevo", "Ingreso", "Relevo", "Ingreso", "Relevo"]);
  // `onCerrar` does nothing here, so it is the menu itself that gives the focus back to its
  // button.
  key("Tab");
  expect(focused()).toBe("Caja");
});
