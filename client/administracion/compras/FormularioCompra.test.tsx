// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { FacturaCompraLocal } from "../../data";
import { resetFake } from "../../testing/fakeSession";
import { FormularioCompra } from "./FormularioCompra";

// The form takes its clock from the data layer, so that layer's session is replaced before it
// loads.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

beforeEach(resetFake);
/**
 * The lines add up to 2 × 1000 = 2000 without IVA, yet the total is 5000. That gap makes the form
 * treat the total as typed from the paper, not as a sum, on which the first test relies.
 */
const COMPRA: FacturaCompraLocal = {
  id: "FC-1",
  proveedor: "Molino",
  numeroFactura: "M-7",
  fechaCreacion: "2026-12-01",
  tipoPago: "CONTADO",
  estado: "PENDIENTE",
  total: 5000,
  montoPagado: 0,
  saldoPendiente: 5000,
  lineas: [{ sku: "ARROZ", cantidad: 2, precioUnitario: 1000, ivaPorcentaje: 0 }],
};

/**
 * The event bubbles from the field to its form. The async act waits for the promises of the save,
 * so the state that it sets afterwards is already on screen.
 */
const enviar = () => act(async () => fireEvent.submit(screen.getByLabelText("Remisión")));

test("a correction says nothing of what somebody else may be changing, whether his change has arrived or not", async () => {
  // Answering false keeps the form open, so one test can send several times. The rest parameter
  // gives the recorded calls a type with arguments.
  const saveFacturaCompra = vi.fn(async (..._compra: unknown[]) => false);
  const formulario = (guardada: FacturaCompraLocal) => (
    <FormularioCompra
      factura={COMPRA}
      facturas={[guardada]}
      catalogo={[]}
      clientes={[]}
      porLlegar={false}
      saveFacturaCompra={saveFacturaCompra}
      alCerrar={() => undefined}
    />
  );
  const { rerender } = render(formulario(COMPRA));
  fireEvent.change(screen.getByLabelText("Remisión"), { target: { value: "R-9" } });
  await enviar();
  const lineas = [{ ...COMPRA.lineas[0], cantidad: 3 }];
  // Somebody else's annulment, total and quantity arrive while the form is open with only its
  // delivery note changed.
  rerender(formulario({ ...COMPRA, estado: "ANULADO", total: 5500, lineas }));
  await enviar();
  // Both sendings are the same: the id and the one changed field, with no state, total or lines.
  // The second argument is empty because no lines were changed or sent from here.
  expect(saveFacturaCompra.mock.calls).toEqual(Array(2).fill([{ id: "FC-1", numeroRemision: "R-9" }, []]));

  // The lines are shown as they are now; whoever changes one says on which it rests.
  expect(screen.getByLabelText<HTMLInputElement>("Unidades").value).toBe("3");
  // This first change of a line fixes what it rests on: the stored lines with quantity 3.
  fireEvent.change(screen.getByLabelText("Unidades"), { target: { value: "4" } });
  // The stored quantity goes back to 2, but the basis must remain the 3 that was on screen when
  // the change began.
  rerender(formulario({ ...COMPRA, total: 5500 }));
  await enviar();
  // Lines take the total with them. It is the paper's 5500, not the 4 × 1000 = 4000 that the
  // products now add up to.
  expect(saveFacturaCompra.mock.lastCall).toMatchObject([
    { id: "FC-1", numeroRemision: "R-9", lineas: [{ sku: "ARROZ", cantidad: 4 }], total: 5500 },
    [lineas],
  ]);

  // Only begun, a line is left out; with a price on it nobody means that.
  fireEvent.click(screen.getByRole("button", { name: "Agregar producto" }));
  await enviar();
  // Three earlier sendings and this one: the blank line didn't stop it.
  expect(saveFacturaCompra).toHaveBeenCalledTimes(4);
  // Index 1 is the price of the added line. The fallback only satisfies the type, as an indexed
  // element may be undefined.
  fireEvent.change(screen.getAllByLabelText(/^Precio/)[1] ?? document.body, { target: { value: "900" } });
  await enviar();
  screen.getByText("Elige el producto 2, o quítalo.");
  // Still four: the missing product was noticed before anything was sent.
  expect(saveFacturaCompra).toHaveBeenCalledTimes(4);
});

test.each([
  ["PENDIENTE", true],
  ["ANULADO", false],
])("whoever enters the paper of a purchase that is %s is told: %s", (estado, seDice) => {
  // The two share provider and number but not their ids, so FC-2 is compared with FC-1 instead of
  // being skipped as itself.
  render(
    <FormularioCompra
      factura={{ ...COMPRA, id: "FC-2" }}
      facturas={[{ ...COMPRA, estado }]}
      catalogo={[]}
      clientes={[]}
      porLlegar={false}
      saveFacturaCompra={async () => false}
      alCerrar={() => undefined}
    />,
  );
  expect(screen.queryByText(/^Ya hay una factura M-7/) !== null).toBe(seDice);
});

test("an invoice that would be due before its day isn't sent", async () => {
  const saveFacturaCompra = vi.fn(async () => false);
  // The due day matters only because the purchase is on credit; it falls before the invoice's own
  // day, 2026-12-01.
  const aCredito: FacturaCompraLocal = { ...COMPRA, tipoPago: "CREDITO", fechaVencimiento: "2025-12-31" };
  render(
    <FormularioCompra
      factura={aCredito}
      facturas={[aCredito]}
      catalogo={[]}
      clientes={[]}
      porLlegar={false}
      saveFacturaCompra={saveFacturaCompra}
      alCerrar={() => undefined}
    />,
  );
  fireEvent.change(screen.getByLabelText("Remisión"), { target: { value: "R-9" } });
  await enviar();
  screen.getByText("La factura no puede vencer antes de su fecha.");
  expect(saveFacturaCompra).not.toHaveBeenCalled();
});

test("what somebody scans of a delivery is the product that he has in his hand", () => {
  // The code of CAJA, "17702001", contains the whole code of BOLSA, "7702001", and CAJA comes
  // first in the catalogue. A search that took the first partial match would choose the wrong one.
  const producto = (sku: string, codigoBarras: string) => ({ id: sku, sku, nombre: sku, codigoBarras });
  render(
    <FormularioCompra
      factura={null}
      facturas={[]}
      catalogo={[producto("CAJA", "17702001"), producto("BOLSA", "7702001")]}
      clientes={[]}
      porLlegar={false}
      saveFacturaCompra={async () => false}
      alCerrar={() => undefined}
    />,
  );
  fireEvent.click(screen.getByRole("button", { name: "Producto 1" }));
  const buscador = screen.getByLabelText("Buscar producto");
  fireEvent.change(buscador, { target: { value: "7702001" } });
  // A barcode scanner usually types the digits and ends with Enter, which this imitates.
  fireEvent.keyDown(buscador, { key: "Enter" });
  expect(screen.getByRole("button", { name: "Producto 1" }).textContent).toBe("BOLSA");
});
