// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { CampoCantidad } from "../fields/CampoCantidad";
import { Formulario, Renglon } from "./Formulario";

test("Enter ends a figure of a line and goes on, over its buttons, to the one that sends the form", () => {
  render(
    <Formulario titulo="Combo" detenido={false} guardando={false} onEnviar={() => {}} onCancelar={() => {}}>
      {["Arroz", "Panela"].map((producto) => (
        <Renglon key={producto}>
          <CampoCantidad etiqueta={producto} value={1} onValueChange={() => {}} />
          <button type="button">Quitar</button>
        </Renglon>
      ))}
    </Formulario>,
  );
  // fireEvent answers false when a listener has called preventDefault, so each result tells
  // whether enterGoesOn took the key.
  const enter = () => fireEvent.keyDown(document.activeElement ?? document.body, { key: "Enter" });
  screen.getByLabelText("Arroz").focus();
  // Prevented: the browser would send the form.
  expect(enter()).toBe(false);
  expect(document.activeElement).toBe(screen.getByLabelText("Panela"));
  // From Panela two buttons are passed over: its own Quitar, which lies inside the line that hears
  // the key, and Cancelar, which stands outside the fieldset.
  expect(enter()).toBe(false);
  expect(document.activeElement?.textContent).toBe("Guardar configuración");
  // The sending button is in no Renglon, so nothing holds the key back and the browser may press
  // it.
  expect(enter()).toBe(true);
});

test("after the last line Enter stands at the button for one more, not in a field that would send the form", () => {
  render(
    <Formulario titulo="Compra" detenido={false} guardando={false} onEnviar={() => {}} onCancelar={() => {}}>
      <Renglon>
        <CampoCantidad etiqueta="Unidades" value={1} onValueChange={() => {}} />
        <button type="button">Quitar</button>
      </Renglon>
      <button type="button">Agregar producto</button>
      <CampoCantidad etiqueta="Total" value={1} onValueChange={() => {}} />
    </Formulario>,
  );
  const unidades = screen.getByLabelText("Unidades");
  unidades.focus();
  fireEvent.keyDown(unidades, { key: "Enter" });
  // Also of type button, but passed over only if it were inside the line or outside the fieldset;
  // it is neither, so it comes before Total, where Enter isn't caught.
  expect(document.activeElement?.textContent).toBe("Agregar producto");
});
