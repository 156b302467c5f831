// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { agregarRecompensa, borradorProgramaNuevo } from "#domain/fidelizacion/edicion";
import { alertDialogRef } from "../../ui/notifier";
import { EditorNiveles } from "./EditorNiveles";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
const nivel = (id: string) => ({ id, nombre: id, umbral: 0, multiplicador: 1 });

test("a level goes away at once, unless a reward would be open to everybody without it", () => {
  const conUna = agregarRecompensa(borradorProgramaNuevo("2026-03-10"), "r");
  // The reward is open to "oro" alone. Taking away "plata" doesn't touch it, while without "oro"
  // its list of levels would be empty, which means everybody.
  const recompensas = conUna.recompensas.map((una) => ({ ...una, nombre: "Regalo", niveles: ["oro"] }));
  const draft = { ...conUna, recompensas, niveles: [nivel("plata"), nivel("oro")] };
  const onChange = vi.fn();
  const confirm = vi.fn();
  // This `confirm` only records its arguments, so the test itself decides when the person agrees.
  alertDialogRef.current = { show: () => undefined, confirm };
  render(<EditorNiveles draft={draft} onChange={onChange} />);
  const [deplata, deOro] = screen.getAllByRole("button", { name: "Quitar" });
  fireEvent.click(deplata as HTMLElement);
  expect(onChange).toHaveBeenCalledWith({ ...draft, niveles: [nivel("oro")] });

  // Forgets the call for "plata", so that the next check speaks of "oro" alone.
  onChange.mockClear();
  fireEvent.click(deOro as HTMLElement);
  expect(onChange).not.toHaveBeenCalled();
  const [texto, alConfirmar] = confirm.mock.calls[0] ?? [];
  expect(texto).toBe("Solo el nivel oro puede canjear: Regalo. Sin él, lo podrán todos los clientes.");
  // Runs the callback as if the person had agreed; only then does the change reach `onChange`.
  alConfirmar();
  expect(onChange.mock.calls[0]?.[0].recompensas).toMatchObject([{ niveles: [] }]);
});
