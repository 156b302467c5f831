// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { act, fireEvent, render, screen } from "@testing-library/react";
import type { ComponentProps } from "react";
import { expect, test, vi } from "vitest";
import {
  type CreditoEnviado,
  revisarConfiguracionCredito,
  SIN_CREDITO,
} from "#domain/cartera/configuracionCredito";
import { useOperacion } from "../../services/useOperacion";
import { failure, fake } from "../../testing/fakeSession";
import { lugarInicial } from "../lugar";
import { MesaCarteraContext } from "../mesa";
import { FormularioCupo } from "./FormularioCupo";

// Vitest hoists this above the imports, so whatever the form loads from that module is the fake
// session from the start.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * Stands in for the screen around the form. The operation runner is the real one, so saving goes
 * through ejecutar as it does in the app; the rest is fixed, with C1 as the client whose limit is
 * saved.
 */
function EnMesa(props: ComponentProps<typeof FormularioCupo>) {
  const mesa = {
    ...useOperacion(String),
    clientes: [],
    clientesPorLlegar: false,
    adminUsers: [],
    clienteFijo: false,
    lugar: lugarInicial({ clienteFijoId: "C1", abono: null, cobro: null }),
    cliente: undefined,
    ir: () => undefined,
    abonoPendiente: null,
    cobroPendiente: null,
  };
  return (
    <MesaCarteraContext value={mesa}>
      <FormularioCupo {...props} />
    </MesaCarteraContext>
  );
}

test("who heard no answer, or was told of another's change, saves his own after that", async () => {
  let guardado = { ...SIN_CREDITO, habilitado: true, dias: 30, cupo: 100_000 };
  let seOye = false;
  // The change is stored before the failure is thrown. A lost answer therefore leaves the new
  // limit in place on the server, and its sender can't tell.
  fake.answer = (_name, { clienteId: _, ...enviado }) => {
    guardado = { ...guardado, ...revisarConfiguracionCredito(enviado as CreditoEnviado, guardado, "") };
    if (!seOye) throw failure("functions/unavailable", "Sin conexión.");
    return { configuracion: guardado, updatedAt: "" };
  };
  const alCerrar = vi.fn();
  const formulario = () => <EnMesa credito={guardado} alCerrar={alCerrar} />;
  const { rerender } = render(formulario());
  const guardar = async (cupo: number) => {
    fireEvent.change(screen.getByLabelText(/^Cupo en pesos/), { target: { value: String(cupo) } });
    await act(async () => fireEvent.click(screen.getByRole("button", { name: "Guardar cupo y plazo" })));
    // What is stored now comes by itself.
    rerender(formulario());
  };
  await guardar(150_000);
  seOye = true;
  await guardar(160_000);
  expect(guardado.cupo).toBe(160_000);
  expect(alCerrar).toHaveBeenCalledOnce();

  // Somebody else's change raises the version while the form still holds that of the 160,000. The
  // first 170,000 is refused and 500,000 stays. The rerender then shows that limit, so the second
  // try carries its version and goes through.
  guardado = { ...guardado, cupo: 500_000, version: guardado.version + 1 };
  await guardar(170_000);
  expect(guardado.cupo).toBe(500_000);
  await guardar(170_000);
  expect(guardado.cupo).toBe(170_000);
});

test("a client who gets his first limit can buy on credit, unless somebody says otherwise", () => {
  render(<EnMesa credito={SIN_CREDITO} alCerrar={() => undefined} />);
  const casilla = screen.getByLabelText<HTMLInputElement>("Habilitar ventas a crédito");
  const escribir = (cupo: string) =>
    fireEvent.change(screen.getByLabelText(/^Cupo en pesos/), { target: { value: cupo } });
  // From 0 to 0 nothing is ticked; from 0 to 5 the limit becomes positive for the first time and
  // ticks the box.
  escribir("0");
  expect(casilla.checked).toBe(false);
  escribir("5");
  expect(casilla.checked).toBe(true);
  // Unticked by hand at a limit of 5. Going on to 500,000 doesn't start from 0, so the box stays
  // as the user left it.
  fireEvent.click(casilla);
  escribir("500000");
  expect(casilla.checked).toBe(false);
});
