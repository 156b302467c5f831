// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { BotonAccion, BotonIcono, Buscador, CampoBusqueda, Casilla, MenuTexto } from "./index";

// The tests of this file share one window, so the phone width must not carry over into the next.
afterEach(async () => {
  Object.assign(window, { innerWidth: 1024 });
});

/**
 * Narrows the window and announces it, then waits for an animation frame and a timeout after it.
 * Work put off to that frame thus runs inside `act`, and its renders are done when the helper
 * returns.
 */
async function onAPhone(): Promise<void> {
  await act(async () => {
    Object.assign(window, { innerWidth: 375 });
    window.dispatchEvent(new Event("resize"));
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  });
}

test("a tab's own word on being active counts more than the chosen value", () => {
  const chosen = vi.fn();
  render(
    <MenuTexto
      etiquetaAccesible="Vistas"
      valorActivo="lista"
      alSeleccionar={chosen}
      opciones={[
        { id: "lista", etiqueta: "Lista", activa: false },
        { id: "mapa", etiqueta: "Mapa", activa: true, contador: 0 },
        { id: "ruta", etiqueta: "Ruta", deshabilitada: true },
      ]}
    />,
  );
  expect(screen.getByRole("navigation", { name: "Vistas" })).toBeTruthy();
  // "Lista" matches `valorActivo` but says `activa: false`, so "Mapa" is the one current tab. Its
  // text is the label followed by the counter, which shows although it is 0.
  expect(screen.getByRole("button", { current: "page" }).textContent).toBe("Mapa0");
  // A disabled button passes on no click, so "ruta" must be missing from the calls below.
  fireEvent.click(screen.getByText("Ruta"));
  fireEvent.click(screen.getByText("Lista"));
  expect(chosen.mock.calls).toEqual([["lista"]]);
});

test("buttons have a name, a state and a badge that can be zero", () => {
  render(
    <>
      <BotonIcono etiquetaAccesible="Avisos" contador={0} />
      <BotonAccion activo>Vencidas</BotonAccion>
      <BotonAccion>Todas</BotonAccion>
    </>,
  );
  expect(screen.getByRole("button", { name: "Avisos" }).textContent).toBe("0");
  expect(screen.getByRole("button", { pressed: true }).textContent).toBe("Vencidas");
  // The attribute has to be absent, not "false": with "false" a plain action would be announced as
  // a toggle.
  expect(screen.getByText("Todas").hasAttribute("aria-pressed")).toBe(false);
});

test("a box shows that some are chosen for as long as that is so", () => {
  const box = () => screen.getByRole<HTMLInputElement>("checkbox", { name: "Todos" });
  const { rerender } = render(<Casilla etiquetaAccesible="Todos" indeterminada />);
  // `indeterminate` exists as a DOM property with no HTML attribute, so the test reads it from the
  // element; `Casilla` sets it in an effect.
  expect(box().indeterminate).toBe(true);
  rerender(<Casilla etiquetaAccesible="Todos" />);
  // Leaving the prop out counts as false, and the effect has to run again to clear the property.
  expect(box().indeterminate).toBe(false);
});

test("on a phone a search is emptied by the kit's own cross, which keeps the focus in the field", async () => {
  render(<CampoBusqueda aria-label="Buscar cliente" />);
  const field = () => screen.getByRole<HTMLInputElement>("searchbox");
  fireEvent.change(field(), { target: { value: "tienda" } });
  // At the wide width the field has text, yet the kit shows no button of its own.
  expect(screen.queryByRole("button")).toBeNull();

  await onAPhone();
  // The text was typed before the window narrowed, so the switch to the phone layout must not lose
  // it.
  expect(field().value).toBe("tienda");
  fireEvent.click(screen.getByRole("button", { name: "Borrar búsqueda: Buscar cliente" }));
  expect(field().value).toBe("");
  // Clicking the cross removes it, so the focus has to be in the field and not on a button that is
  // gone.
  expect(document.activeElement).toBe(field());
  expect(screen.queryByRole("button")).toBeNull();
});

test("no cross is offered where the caller would not hear of it", async () => {
  await onAPhone();
  // `onChange` alone brings no cross, although there is text to clear. Adding `onClear` makes it
  // appear, and `disabled` takes it away again even with `onClear` present.
  const { rerender } = render(<Buscador value="tienda" onChange={() => {}} />);
  expect(screen.queryByRole("button")).toBeNull();
  rerender(<Buscador value="tienda" onChange={() => {}} onClear={() => {}} />);
  expect(screen.getByRole("button", { name: "Borrar búsqueda: Buscar" })).toBeTruthy();
  rerender(<Buscador value="tienda" onChange={() => {}} onClear={() => {}} disabled />);
  expect(screen.queryByRole("button")).toBeNull();
});
