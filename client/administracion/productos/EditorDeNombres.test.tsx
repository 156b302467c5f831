// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { EditorDeNombres } from "./EditorDeNombres";

test("whoever types the next name while the last one is saved goes on typing", async () => {
  // Each save puts its own resolver here, so the test decides when the answer comes and can type
  // before it.
  let responder = () => {};
  render(
    <EditorDeNombres
      titulo="Categorías"
      nuevo="Nueva categoría"
      items={[{ id: "1", nombre: "Granos" }]}
      porLlegar={false}
      guardar={() => new Promise((resolve) => (responder = resolve))}
      alCerrar={() => undefined}
    />,
  );
  const campo = screen.getByLabelText<HTMLInputElement>("Nueva categoría");
  const escribir = (value: string) => fireEvent.change(campo, { target: { value } });
  const pulsar = (name: string) => fireEvent.click(screen.getByRole("button", { name }));
  const responde = () => act(async () => responder());
  escribir("Lácteos");
  pulsar("Agregar");
  // Typed while «Lácteos» is still on its way: the field no longer holds what was sent, so the
  // answer must not empty it.
  escribir("Ase");
  await responde();
  expect(campo.value).toBe("Ase");
  // A removal makes the list shorter, and the field is emptied only after a save that made it
  // longer.
  pulsar("Quitar Granos");
  await responde();
  expect(campo.value).toBe("Ase");
  pulsar("Agregar");
  await responde();
  expect(campo.value).toBe("");
});
