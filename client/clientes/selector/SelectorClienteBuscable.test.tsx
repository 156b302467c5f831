// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { SelectorClienteBuscable, type SelectorClienteBuscableProps } from "./SelectorClienteBuscable";

/**
 * Two more than the 50 entries the selector draws at first, so the end of the drawn ones can be
 * crossed.
 */
const CLIENTES = Array.from({ length: 52 }, (_, i) => ({ codigo: `C${i + 1}`, nombre: `Tienda ${i + 1}` }));
const elegido = vi.fn();
const buscado = vi.fn();

// The two spies are shared by all tests here, and their calls are compared as whole lists.
beforeEach(() => vi.clearAllMocks());
/**
 * Holds the chosen id as a form would, so the field shows the new name after a choice. Props given
 * by a test are spread last and win over these.
 */
function Formulario(props: Partial<SelectorClienteBuscableProps>) {
  const [id, setId] = useState("C3");
  const alElegir = (nuevo: string) => {
    elegido(nuevo);
    setId(nuevo);
  };
  return (
    <SelectorClienteBuscable
      clientes={CLIENTES}
      value={id}
      onChange={alElegir}
      onSearchChange={buscado}
      {...props}
    />
  );
}

const campo = () => screen.getByRole<HTMLInputElement>("combobox", { name: "Buscar o seleccionar cliente" });
/**
 * Each key is a separate event on a freshly queried field, so the next one meets the state the
 * last one left. Only the key press is sent: the text of the field stays as it is.
 */
const pulsar = (...teclas: string[]) => {
  for (const key of teclas) fireEvent.keyDown(campo(), { key });
};
const escribir = (texto: string) => fireEvent.change(campo(), { target: { value: texto } });
const abierta = () => screen.queryByRole("listbox") !== null;
/** The entry that a screen reader reads out. */
const activa = () =>
  document.getElementById(campo().getAttribute("aria-activedescendant") ?? "")?.textContent;

test("a client is found and chosen with the keys alone", () => {
  render(<Formulario />);
  expect(campo().value).toBe("Tienda 3");
  fireEvent.focus(campo());
  expect(campo().value).toBe("");
  expect(activa()).toBe("Todos los clientes");

  // A new search starts at index 0; the three keys go 0, 1, 2 and back to 1, and Enter takes that
  // entry.
  escribir("TIÉNDA 5");
  pulsar("ArrowDown", "ArrowDown", "ArrowUp");
  expect(activa()).toBe("Tienda 15C15");
  pulsar("Enter");
  expect(elegido.mock.calls).toEqual([["C15"]]);
  expect(campo().value).toBe("Tienda 15");
  // One report for opening, one for the typed text and one for closing after the choice.
  expect(buscado.mock.calls).toEqual([[""], ["TIÉNDA 5"], [""]]);

  // The list is closed and the field still has the focus.
  pulsar("4");
  expect(campo().value).toBe("");
  pulsar("Escape");
  expect(abierta()).toBe(false);
  // On a closed list the arrow only opens it, so the first entry is active and not the second.
  pulsar("ArrowDown");
  expect(activa()).toBe("Todos los clientes");
});

test("the keys go on where the drawn entries end, and stop at both ends", () => {
  render(<Formulario incluirTodos={false} />);
  pulsar("ArrowDown", "ArrowUp");
  expect(activa()).toBe("Tienda 1C1");
  // The 50th press reaches index 50, which isn't drawn yet; the selector then raises its limit to
  // 100. Without that, no element would carry the active id and activa() would find nothing.
  pulsar(...Array.from({ length: 50 }, () => "ArrowDown"));
  expect(activa()).toBe("Tienda 51C51");
  pulsar("ArrowDown", "ArrowDown");
  expect(activa()).toBe("Tienda 52C52");
});

test("Escape closes the list and not the dialog around it", () => {
  const dialogo = vi.fn();
  document.addEventListener("keydown", dialogo);
  render(<Formulario />);
  fireEvent.focus(campo());
  pulsar("Escape");
  expect(dialogo).not.toHaveBeenCalled();
  // With the list closed already, the second Escape belongs to whatever is around the field.
  pulsar("Escape");
  expect(dialogo).toHaveBeenCalledOnce();
  document.removeEventListener("keydown", dialogo);
});

test("the brush empties the choice and says so once", () => {
  const vaciado = vi.fn();
  render(<Formulario onClear={vaciado} />);
  // The brush focuses the field, which opens a search, and closes it afterwards; in the other
  // order the list would stay open.
  fireEvent.click(screen.getByRole("button", { name: "Limpiar buscador" }));
  expect(vaciado).toHaveBeenCalledOnce();
  expect(elegido).not.toHaveBeenCalled();
  expect(abierta()).toBe(false);
});

test("the arrow opens and closes; a locked field does neither", () => {
  const { rerender } = render(<Formulario />);
  fireEvent.click(screen.getByRole("button", { name: "Mostrar lista de clientes" }));
  expect(abierta()).toBe(true);
  fireEvent.click(screen.getByRole("button", { name: "Cerrar lista de clientes" }));
  expect(abierta()).toBe(false);

  pulsar("ArrowDown");
  escribir("nadie se llama así");
  expect(screen.getByRole("status").textContent).toBe("No hay clientes que coincidan con la búsqueda.");
  rerender(<Formulario clientes={[]} />);
  expect(screen.getByRole("status").textContent).toBe("Todavía no hay clientes para elegir.");
  // Locking closes an open list through an effect, which also reports the emptied search.
  rerender(<Formulario disabled />);
  expect(abierta()).toBe(false);
  expect(buscado).toHaveBeenLastCalledWith("");
  // The event still reaches the handler of a disabled field, so opening itself has to refuse.
  pulsar("ArrowDown");
  expect(abierta()).toBe(false);
});

test("Enter that finds nobody doesn't send the form around it", () => {
  render(
    <form>
      <Formulario />
    </form>,
  );
  fireEvent.focus(campo());
  escribir("Tienda Ningun@");
  // Prevented: the browser would send it.
  expect(fireEvent.keyDown(campo(), { key: "Enter" })).toBe(false);
  expect(elegido).not.toHaveBeenCalled();
});
