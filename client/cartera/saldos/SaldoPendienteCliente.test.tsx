// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { PermissionsProvider } from "../../auth";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { alertDialogRef } from "../../ui/notifier";
import { SaldoPendienteCliente } from "./SaldoPendienteCliente";

// Lifted above the imports by Vitest, so the component's services find the fake session from the
// start.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * What can still be reported is the balance less what already awaits confirmation.
 */
const factura = (pedidoId: string, saldoPendiente: number, reportadoPendiente: number) => ({
  pedidoId,
  facturaNum: `FV-${pedidoId}`,
  saldoPendiente,
  reportadoPendiente,
  vencimiento: "2020-01-01",
});
/**
 * Invoice 1 leaves 120,000 - 20,000 = 100,000 to report, invoice 2 leaves 50,000 - 50,000 = 0. The
 * total owed stays 170,000, since unconfirmed reports don't lower it.
 */
const DEUDA = {
  saldoPendiente: 170_000,
  saldoVencido: 170_000,
  cantidad: 2,
  siguiente: "",
  facturas: [factura("1", 120_000, 20_000), factura("2", 50_000, 50_000)],
};

// A report kept by an earlier test would otherwise open as pending in the next one.
beforeEach(() => {
  resetFake();
  localStorage.clear();
});
const mostrar = (clienteId = "C1") => {
  // `pedidos:crear` is one of the permissions that let the debt be seen; without any of them
  // nothing is rendered.
  const roles = [{ id: "vendedor", nombre: "Vendedor", expenseAccounts: [], permissions: ["pedidos:crear"] }];
  render(
    <PermissionsProvider roleId="vendedor" roles={roles}>
      <SaldoPendienteCliente clienteId={clienteId} revision="" permitirReporte />
    </PermissionsProvider>,
  );
};
/**
 * The button exists only once a debt above zero has been read, so it has to be waited for.
 */
const abrir = async (clienteId = "C1") => {
  mostrar(clienteId);
  fireEvent.click(await screen.findByRole("button", { name: /Ver saldo pendiente/ }));
};
/** The test's browser takes amounts for out of step, and would keep the button from sending them. */
const enviar = () => fireEvent.submit(screen.getByRole("form"));
/**
 * Debt queries pass through the same fake and are left out.
 */
const reportes = () =>
  fake.calls.filter(({ name }) => name === "reportarCobroCliente").map(({ request }) => request);

test("money that a client paid on the spot is reported once, also when the answer gets lost", async () => {
  const avisos: string[] = [];
  // Stands in for the dialog that shows warnings, so that their texts can be checked.
  alertDialogRef.current = { show: (texto) => void avisos.push(texto), confirm: vi.fn() };
  let perdida = true;
  fake.answer = (name) => {
    // The debt is the same for whichever client asks, so C2 has a button to open too.
    if (name !== "reportarCobroCliente") return DEUDA;
    if (perdida) throw failure("functions/unavailable", "Sin conexión.");
    return { estado: "PENDIENTE" };
  };
  await abrir();
  // The second invoice has been reported whole.
  const [boton, ...otros] = await screen.findAllByRole("button", { name: "Reportar dinero recibido" });
  expect(otros).toEqual([]);
  if (boton) fireEvent.click(boton);
  const importe = screen.getByLabelText<HTMLInputElement>(/Importe recibido/);
  // The proposal is the 100,000 not yet reported, not the 120,000 owed.
  expect(importe.value).toBe("100.000");
  // Whoever was paid another amount types over it.
  fireEvent.focus(importe);
  expect([importe.selectionStart, importe.selectionEnd]).toEqual([0, importe.value.length]);
  enviar();
  // The lost answer turns the new report into the pending one, and the form is replaced by the one
  // that verifies it.
  await screen.findByRole("button", { name: "Verificar envío" });
  expect(avisos.at(-1)).toMatch(/se envía solo cuando cierres esta ventana/);

  // The page is closed, and another client opened: the report is still the first thing to settle.
  cleanup();
  // The kept report isn't tied to the client on screen, so it shows up under C2.
  await abrir("C2");
  await screen.findByText(/corresponde a otro cliente/);
  perdida = false;
  enviar();
  await waitFor(() => expect(screen.queryByRole("button", { name: "Verificar envío" })).toBeNull());
  const [enviado, verificado, ...mas] = reportes();
  // It still carries the client and the invoice it was made for.
  expect(enviado).toMatchObject({ clienteId: "C1", pedidoId: "1", importe: 100_000 });
  // The second call repeats the first in full, requestId included, and no third one follows.
  expect([verificado, mas]).toEqual([enviado, []]);
});

// Each row gives the words for the title, the debt answered once there is a network, and the
// button expected; null expects the line that nothing is owed.
test.each([
  ["owes something", DEUDA, { name: /Ver saldo pendiente/ }],
  ["owes nothing", { ...DEUDA, saldoPendiente: 0, cantidad: 0, facturas: [] }, null],
])(
  "a client whose debt couldn't be read doesn't pass for one without, also if he %s",
  async (_caso, deuda, boton) => {
    let sinRed = true;
    fake.answer = () => {
      if (sinRed) throw failure("functions/unavailable", "Sin conexión.");
      return deuda;
    };
    mostrar();
    // The dialog is closed, so this is the notice that stands in place of the debt button.
    const aviso = await screen.findByRole("alert");
    expect(aviso.textContent).toBe("No se pudo consultar la deuda del cliente.");
    // Coming back to the page asks again.
    sinRed = false;
    // The component listens for the window's focus; no button is pressed to retry.
    fireEvent.focus(window);
    // The answer takes the line of the notice: what stands below stays where it is.
    await (boton ? screen.findByRole("button", boton) : screen.findByText("No hay saldo pendiente."));
    expect(screen.queryByRole("alert")).toBeNull();
  },
);

test("a next page that can't be read says so, and can be asked for again", async () => {
  let sinRed = true;
  // The empty cursor asks for the first page, which points to a second. Only that second one
  // fails, so the invoices already read remain.
  fake.answer = (_name, { cursor = "" }) => {
    if (cursor === "") return { ...DEUDA, siguiente: "dos" };
    if (sinRed) throw failure("functions/unavailable", "Sin conexión.");
    return { ...DEUDA, facturas: [factura("3", 10, 0)] };
  };
  await abrir();
  const mas = () => screen.findByRole("button", { name: "Más facturas pendientes" });
  fireEvent.click(await mas());
  // The bare message: the notice that the debt couldn't be read belongs to a failing first page.
  expect((await screen.findByRole("alert")).textContent).toBe("Sin conexión.");
  sinRed = false;
  // The same button repeats the page that failed.
  fireEvent.click(await mas());
  await screen.findByText("FV-3");
  expect(screen.queryByRole("alert")).toBeNull();
});
