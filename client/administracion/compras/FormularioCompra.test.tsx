// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { FacturaCompraLocal } from "../../data";
import { resetFake } from "../../testing/fakeSession";
import { FormularioCompra } from "./FormularioCompra";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

beforeEach(resetFake);
afterEach(cleanup);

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

test("a correction leaves alone what somebody else has changed while the form was open", async () => {
  const saveFacturaCompra = vi.fn(async (_factura: object) => true);
  const formulario = (guardada: FacturaCompraLocal) => (
    <FormularioCompra
      factura={COMPRA}
      facturas={[guardada]}
      catalogo={[]}
      clientes={[]}
      saveFacturaCompra={saveFacturaCompra}
      alCerrar={() => undefined}
    />
  );
  const { rerender } = render(formulario(COMPRA));
  fireEvent.change(screen.getByLabelText("Remisión"), { target: { value: "R-9" } });
  rerender(formulario({ ...COMPRA, estado: "ANULADO", total: 5500 }));
  await act(async () => fireEvent.submit(screen.getByLabelText("Remisión")));
  expect(saveFacturaCompra.mock.calls).toMatchObject([
    [{ id: "FC-1", numeroRemision: "R-9", estado: "ANULADO", total: 5500 }],
  ]);
});
