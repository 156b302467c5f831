// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { FilaFactura } from "#domain/cartera/consultas";
import { PermissionsProvider } from "../auth";
import {
  abonoPendiente,
  cobroGrupoPendiente,
  reporteDineroPendiente,
  saldoFavorPendiente,
} from "../services/cartera/solicitudes";
import { failure, fake, resetFake } from "../testing/fakeSession";
import CarteraClientesTab from "./CarteraClientesTab";
import { SaldoPendienteCliente } from "./saldos/SaldoPendienteCliente";

vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

/** One person has two windows open: what he typed in one outlives what happens in the other, and is paid once. */

const factura = (id: string): FilaFactura => ({
  id,
  pedidoId: id,
  clienteId: "C1",
  clienteNombre: "Ana",
  facturaNum: `FV-${id}`,
  estado: "ABIERTA",
  modalidad: "PLAZO_CLIENTE",
  fechaEntrega: "2026-12-01",
  vencimiento: "2026-12-31",
  importe: 180_000,
  abonado: 0,
  saldoPendiente: 180_000,
  comprometido: 180_000,
  reportadoPendiente: 0,
});
const facturas = [factura("P1"), factura("P2")];
const EFECTIVO = { metodo: "EFECTIVO", banco: "", observacion: "" } as const;
/**
 * Read by the fake server at each call, so a test can type and load normally and lose the answer
 * only from the moment it sets this.
 */
let perdida = false;

// Clears the fake session and the local storage, so that no test finds a payment left open by the
// one before.
beforeEach(() => {
  resetFake();
  localStorage.clear();
  perdida = false;
  // The fake clock also moves along with real time. Without that, the waiting queries of the tests
  // could hang, while enLaOtra still has to jump ahead by itself.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  fake.answer = (name, request) => {
    // Matches the calls whose name begins with registrar or reportar, those that write. With
    // perdida set they fail as unavailable, which leaves open whether the money was recorded;
    // reading goes on working.
    if (/^registrar|^reportar/.test(name)) {
      if (perdida) throw failure("functions/unavailable", "Sin conexión.");
      return { numero: "R-1", importe: 1, estado: "PENDIENTE" };
    }
    if (name === "consultarCarteraClientes") {
      // An empty order id stands for all invoices; otherwise only the invoice of that order comes
      // back.
      const pedidoId = request.pedidoId ?? "";
      const filas = facturas.filter(({ id }) => pedidoId === "" || id === pedidoId);
      return { facturas: filas, siguiente: "", cliente: null };
    }
    if (name === "consultarHistorialCreditoCliente") {
      return { movimientos: [], siguiente: "", totalAbonos: 0, totalMovimientos: 0 };
    }
    if (name === "consultarSaldoComercialCliente") {
      // Two invoices of 180,000 each make the 360,000.
      return { saldoPendiente: 360_000, saldoVencido: 0, cantidad: 2, facturas, siguiente: "" };
    }
    // One answer serves the remaining queries: each finds its own list in it, and finds it empty.
    return { reportes: [], recibos: [], gestiones: [], siguiente: "" };
  };
});

const boton = (name: string) => screen.findByRole("button", { name });
const pulsar = async (name: string) => fireEvent.click(await boton(name));
const escribir = (campo: HTMLElement, value: string) => fireEvent.change(campo, { target: { value } });

/** The other window has written to the device, or cleared it. */
async function enLaOtra(cambio: Promise<void>): Promise<void> {
  // The write is already under way when it is passed in, and has to finish before the event tells
  // the screen to look.
  await cambio;
  // Browsers raise this event only in the other windows of the same origin. The test has one
  // window for both parts, so it raises the event itself.
  window.dispatchEvent(new Event("storage"));
  // Moves the clock 3100 ms inside act, so that timers due by then, and the renders they cause,
  // are done before the test looks again.
  await act(() => vi.advanceTimersByTimeAsync(3100));
}

function abrirCartera(): void {
  // The permission names get the prefix of the role here, as the components ask for them:
  // contabilidad:registrar_cobros, for example.
  const permissions = ["ver_cartera", "registrar_cobros", "registrar_saldos_favor"].map(
    (permiso) => `contabilidad:${permiso}`,
  );
  const rol = { id: "contabilidad", nombre: "Contabilidad", expenseAccounts: [], permissions };
  render(
    <PermissionsProvider roleId="contabilidad" roles={[rol]}>
      <CarteraClientesTab clientes={[{ id: "C1", codigo: "C1", nombre: "Ana" }]} clienteFijoId="C1" />
    </PermissionsProvider>,
  );
}
async function abrirAbono(): Promise<HTMLElement> {
  // Both invoices have this button; the first one opens the form. The query fails by itself when
  // there is none, so the condition below only satisfies the type checker.
  const [primera] = await screen.findAllByRole("button", { name: "Registrar abono" });
  if (primera) fireEvent.click(primera);
  return screen.findByLabelText(/Importe \*/);
}

/**
 * A payment that this window never sent, on the invoice of choice. Each call builds an equal one
 * with the same requestId, so the one that is forgotten matches the one that was kept.
 */
const ajeno = (pedidoId: string) => ({
  requestId: "la-otra-ventana",
  clienteId: "C1",
  factura: factura(pedidoId),
  solicitud: { pedidoId, importe: 30_000, ...EFECTIVO, requestId: "la-otra-ventana" },
});

// Both the first invoice in the list, whose payment form is opened, and the other one: the draft
// has to survive in either case.
test.each(["P1", "P2"])("a payment stays as typed while another window leaves one of %s open", async (id) => {
  abrirCartera();
  escribir(await abrirAbono(), "50.000");
  await enLaOtra(abonoPendiente.keep(ajeno(id)));
  await boton("Verificar cobro");
  // With nothing open any more, the button to verify goes and the typed amount is there again.
  await enLaOtra(abonoPendiente.forget(ajeno(id)));
  expect(screen.queryByRole("button", { name: "Verificar cobro" })).toBeNull();
  expect(screen.getByLabelText(/Importe \*/)).toHaveProperty("value", "50.000");
});

test("a payment that the other window verified isn't offered a second time", async () => {
  abrirCartera();
  escribir(await abrirAbono(), "50.000");
  // Set only after typing. The payment is sent, its answer is lost, and so it stays on the device
  // as one to verify.
  perdida = true;
  fireEvent.submit(screen.getByRole("form", { name: "Registrar abono" }));
  await boton("Verificar cobro");
  // Read back from the device, since its requestId was made by the form. The amount typed as
  // 50.000 was kept as the number 50,000.
  const enviado = await abonoPendiente.read();
  if (!enviado) throw new Error("The payment wasn't kept");
  expect(enviado.solicitud.importe).toBe(50_000);
  // Here the payment that goes is this window's own. Its form closes with it; were the amount
  // still there, the same money could be recorded twice.
  await enLaOtra(abonoPendiente.forget(enviado));
  expect(screen.queryByRole("form", { name: "Registrar abono" })).toBeNull();
});

test("a collection over several invoices stays as typed, and one that was verified elsewhere goes", async () => {
  abrirCartera();
  await pulsar("Cobros");
  const importe = () => screen.findByLabelText("Importe para FV-P1");
  escribir(await importe(), "50.000");
  const requestId = "la-otra-ventana";
  // Differs from the draft in both invoice and amount, 7 on P2 against 50.000 on P1, so neither
  // can be mistaken for the other.
  const otro = { clienteId: "C1", requestId, ...EFECTIVO, aplicaciones: [{ pedidoId: "P2", importe: 7 }] };
  await enLaOtra(cobroGrupoPendiente.keep(otro));
  // This time the window settles the foreign collection itself, and the server answers because
  // perdida is still false. Afterwards the draft for P1 has to be back.
  await pulsar("Verificar cobro");
  fireEvent.submit(screen.getByRole("form", { name: "Registrar cobro" }));
  await boton("Confirmar cobro");
  expect(await importe()).toHaveProperty("value", "50.000");

  perdida = true;
  fireEvent.submit(screen.getByRole("form", { name: "Registrar cobro" }));
  await boton("Verificar cobro");
  const enviado = await cobroGrupoPendiente.read();
  if (!enviado) throw new Error("The collection wasn't kept");
  await enLaOtra(cobroGrupoPendiente.forget(enviado));
  // The collection sent from here was settled elsewhere, so the field is empty, where the foreign
  // one above left the draft in place.
  expect(await importe()).toHaveProperty("value", "");
});

test("a credit balance stays as typed, and one that was verified elsewhere goes", async () => {
  abrirCartera();
  await pulsar("Saldos a favor");
  const anticipo = () => screen.findByLabelText(/Anticipo/);
  escribir(await anticipo(), "50.000");
  // This store is asked for by client, unlike the ones for payments and collections, which are
  // used without one.
  const deC1 = saldoFavorPendiente("C1");
  const saldo = { motivo: "Anticipo recibido", motivoTipo: "ANTICIPO", explicacion: "", documentoOrigen: "" };
  const otro = { clienteId: "C1", anticipo: 7, ...saldo, requestId: "la-otra-ventana-abierta" };
  await enLaOtra(deC1.keep(otro));
  // The open balance takes the place of the draft in the same field: 7 is shown while it is open,
  // and 50.000 returns once it is forgotten.
  expect(await anticipo()).toHaveProperty("value", "7");
  await enLaOtra(deC1.forget(otro));
  expect(await anticipo()).toHaveProperty("value", "50.000");

  // From here on the balance is the window's own. It gets no answer, stays on the device and is
  // offered for another try.
  perdida = true;
  escribir(screen.getByLabelText(/Motivo/), "ANTICIPO");
  fireEvent.submit(screen.getByRole("form", { name: "Saldo a favor" }));
  await boton("Reintentar");
  const enviado = await deC1.read();
  if (!enviado) throw new Error("The balance wasn't kept");
  await enLaOtra(deC1.forget(enviado));
  // Empty and not 50.000: the draft was the very balance that has been settled.
  expect(await anticipo()).toHaveProperty("value", "");
});

test("money that a seller is reporting stays as typed", async () => {
  const roles = [{ id: "vendedor", nombre: "Vendedor", expenseAccounts: [], permissions: ["pedidos:crear"] }];
  render(
    <PermissionsProvider roleId="vendedor" roles={roles}>
      <SaldoPendienteCliente clienteId="C1" revision="" permitirReporte />
    </PermissionsProvider>,
  );
  fireEvent.click(await screen.findByRole("button", { name: /Ver saldo pendiente/ }));
  const [primera] = await screen.findAllByRole("button", { name: "Reportar dinero recibido" });
  if (primera) fireEvent.click(primera);
  escribir(await screen.findByLabelText(/Importe recibido/), "50.000");
  // Belongs to another client and another order. It still makes this form offer to verify it
  // first, and the amount typed for C1 has to outlast that.
  const otro = { clienteId: "C2", pedidoId: "P9", requestId: "la-otra-ventana", importe: 1, ...EFECTIVO };
  await enLaOtra(reporteDineroPendiente.keep(otro));
  await boton("Verificar envío");
  await enLaOtra(reporteDineroPendiente.forget(otro));
  expect(screen.getByLabelText(/Importe recibido/)).toHaveProperty("value", "50.000");
});
