/*
 * Checks the rows of the spreadsheet and the text blocks of the PDF with one invoice, first
 * reserved and then partly paid.
 */
import { expect, test } from "vitest";
import type { FilaFactura } from "#domain/cartera/consultas";
import { bloqueDe, filasDeEstadoCuenta } from "./estadoCuenta";

test("credit that is only reserved stands apart from what is owed", () => {
  const factura: FilaFactura = {
    id: "P1",
    pedidoId: "P1",
    clienteId: "C1",
    clienteNombre: "Ana",
    facturaNum: "FV1",
    estado: "RESERVADO",
    modalidad: "PLAZO_CLIENTE",
    fechaEntrega: "",
    vencimiento: "",
    importe: 100,
    abonado: 0,
    saldoPendiente: 0,
    comprometido: 100,
    reportadoPendiente: 0,
  };
  // Of 100, 40.5 are paid and 59.5 are left. The last column has to stay 0 although comprometido
  // is 59.5 too, or the debt would appear twice.
  const entregada = { ...factura, estado: "PARCIAL", abonado: 40.5, saldoPendiente: 59.5 } as const;
  expect(filasDeEstadoCuenta([factura, { ...entregada, comprometido: 59.5 }]).slice(1)).toEqual([
    ["FV1", "Ana", "RESERVADO", "", "", 100, 0, 0, 100],
    ["FV1", "Ana", "PARCIAL", "", "", 100, 40.5, 59.5, 0],
  ]);
  // Due on 1 March and read on 2 March: one day late is enough to be overdue.
  const lineas = bloqueDe({ ...entregada, vencimiento: "2026-03-01" }, "2026-03-02");
  expect(lineas[1]).toBe("Vence: 01/03/2026 · Vencida");
  // Neither has a due date, yet they read differently: the reserved one waits for delivery, the
  // cancelled one gets a dash.
  const yDespues = (["RESERVADO", "CANCELADO"] as const).map(
    (estado) => bloqueDe({ ...factura, estado }, "2026-03-02")[1],
  );
  expect(yDespues).toEqual([
    "Vence: Desde la entrega · Por entregar / plazo sin iniciar",
    "Vence: — · Cancelada",
  ]);
});
