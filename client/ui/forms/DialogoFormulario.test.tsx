// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { CampoArea } from "../fields/CampoArea";
import { DialogoFormulario } from "./DialogoFormulario";

test("what is on its way can't be changed any more; when it fails, it is there to be sent again", async () => {
  // Each call of guardar puts the resolve of its new promise here, so the test decides when a
  // sending ends and whether it was done.
  let responder = (_hecho: boolean) => {};
  const alCerrar = vi.fn();
  render(
    <DialogoFormulario
      titulo="Terminar"
      subtitulo=""
      texto="Terminar"
      listo
      guardar={() => new Promise((resolve) => (responder = resolve))}
      alCerrar={alCerrar}
    >
      <CampoArea etiqueta="Resultado" value="Prometió pagar" onValueChange={() => undefined} />
    </DialogoFormulario>,
  );
  const cerrado = () => screen.getByLabelText("Resultado").closest("fieldset")?.disabled;
  // The button reads "Guardando…" meanwhile, so the second call finds it by this name only because
  // the failure has brought its text back.
  const terminar = () => act(async () => fireEvent.click(screen.getByRole("button", { name: "Terminar" })));
  await terminar();
  expect(cerrado()).toBe(true);
  await act(async () => responder(false));
  expect(cerrado()).toBe(false);
  await terminar();
  await act(async () => responder(true));
  // Once for two sendings: the answer false skips leaveSaved, and only true leads to alCerrar.
  expect(alCerrar).toHaveBeenCalledOnce();
});
