/*
 * Passes purchases and expenses to comprasComoGastos and checks which purchases are left to count
 * as expenses of their own.
 */
import { expect, test } from "vitest";
import { comprasComoGastos } from "./comoGastos";

test("what was bought counts once among what a provider is paid for", () => {
  const compra = { proveedor: "Molinos", proveedorContactoId: "P1", fecha: "2026-12-03", total: 900 };
  const compras = [
    { ...compra, numeroFactura: "A-77" },
    { ...compra, numeroFactura: "A-78" },
    { ...compra, numeroFactura: "A-79", estado: "ANULADO" },
    { ...compra, numeroFactura: "S/N" },
  ];
  const gastos = [
    { concepto: "Pago factura a-77, S/N", beneficiario: "MOLINOS", monto: 900 },
    { concepto: "Pago factura A-78", beneficiario: "Otro", monto: 10 },
  ];
  // A-77 is named by an expense of Molinos, A-78 only by somebody else's, and A-79 is void. S/N
  // stays although named: without a digit it identifies no invoice.
  expect(comprasComoGastos(compras, gastos)).toMatchObject([
    { concepto: "Compra A-78", monto: 900, fecha: "2026-12-03", cuentaContable: "Compras" },
    { concepto: "Compra S/N" },
  ]);
});
