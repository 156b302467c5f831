/*
 * Covers the rules a payment passes before it is taken: how much the invoice can still take, a
 * valid amount, how the money came and a written reason. The checks either return cleaned data or
 * throw the message that people read, so the tests match on that text.
 */
import { expect, test } from "vitest";
import {
  exigirCobrable,
  exigirImporteDeCobro,
  importeCobrable,
  revisarMedioCobro,
  revisarMotivo,
  situacionDeFactura,
} from "./cobros";

const factura = { estado: "PARCIAL", saldoPendiente: 100_000, reportadoPendiente: 30_000 } as const;

test("money that was reported can't be paid a second time", () => {
  expect(importeCobrable(factura)).toBe(70_000);
  expect(() => exigirCobrable(factura, 70_000)).not.toThrow();
  expect(() => exigirCobrable(factura, 70_000.01)).toThrow("El abono supera el saldo disponible");
  // Plain subtraction gives 0.19999999999999998; counted in cents it is 30 - 10 = 20, exactly 0.2.
  expect(importeCobrable({ ...factura, saldoPendiente: 0.3, reportadoPendiente: 0.1 })).toBe(0.2);
});

test.each(["RESERVADO", "PAGADA", "CANCELADO"] as const)(
  "an invoice that is %s takes no payment",
  (estado) => {
    // The state decides before the balances: 70,000 would be free here, yet the answer is 0.
    expect(importeCobrable({ ...factura, estado })).toBe(0);
    expect(() => exigirCobrable({ ...factura, estado }, 1)).toThrow("no tiene saldo pendiente de cobro");
  },
);

test.each([0, -1, 0.001, Number.NaN, 1e11, "5"])("%j is no payment", (importe) => {
  expect(() => exigirImporteDeCobro(importe)).toThrow("El importe no es válido.");
});

test("a transfer names its bank, cash has none", () => {
  const observacion = " Consignación ";
  expect(revisarMedioCobro({ metodo: "TRANSFERENCIA", banco: " Banco Uno ", observacion })).toEqual({
    metodo: "TRANSFERENCIA",
    banco: "Banco Uno",
    observacion: "Consignación",
  });
  // Cash drops a bank that was typed earlier instead of refusing it.
  expect(revisarMedioCobro({ metodo: "EFECTIVO", banco: "Banco Uno", observacion }).banco).toBe("");
  expect(() => revisarMedioCobro({ metodo: "TRANSFERENCIA", banco: "  ", observacion })).toThrow(
    "Indica el banco de la transferencia.",
  );
});

test("a reason is a reason only with five letters", () => {
  expect(revisarMotivo("  error  ")).toBe("error");
  // Length counts after trimming: six characters were sent, two remain.
  expect(() => revisarMotivo(" ay   ")).toThrow("al menos 5 caracteres");
  expect(() => revisarMotivo("x".repeat(501))).toThrow("menos de 500");
});

// The due day itself is not late yet; an invoice turns `Vencida` the day after.
test.each([
  ["ABIERTA", "2026-03-01", "Pendiente"],
  ["ABIERTA", "2026-02-28", "Vencida"],
  ["PAGADA", "2026-02-28", "Pagada"],
  ["RESERVADO", "", "Por entregar / plazo sin iniciar"],
] as const)("%s, due on %j, reads %s", (estado, vencimiento, texto) => {
  expect(situacionDeFactura({ estado, vencimiento }, "2026-03-01")).toBe(texto);
});
