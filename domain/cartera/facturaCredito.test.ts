/*
 * Pins how the terms of a credit invoice become instalments, balances and a state, and when the
 * client's credit refuses an order. Most cases vary one base invoice and read what
 * `calcularFacturaCredito` derives from it; the cancelled one goes through
 * `cancelarFacturaCredito` and compares both results with `cambioDeCredito`. One test tries 500
 * seeded plans instead of fixed numbers.
 */
import { expect, test } from "vitest";
import { azarCon } from "../azar";
import { SIN_CREDITO } from "./configuracionCredito";
import {
  type BaseFacturaCredito,
  calcularFacturaCredito,
  cambioDeCredito,
  cancelarFacturaCredito,
  exigirCupo,
  terminosDePedido,
} from "./facturaCredito";

/**
 * The uneven cent is deliberate: 33.33% of 100.01 rounds to 33.33 twice, so the last instalment
 * takes the remaining 33.35 and not its own rounded share.
 */
const tercios: BaseFacturaCredito = {
  modalidad: "PLAZO_CLIENTE",
  dias: 60,
  planPagos: [
    { dias: 0, porcentaje: 33.33 },
    { dias: 30, porcentaje: 33.33 },
    { dias: 60, porcentaje: 33.34 },
  ],
  importe: 100.01,
  abonado: 0,
  fechaEntrega: "2026-01-31",
};

test("before the delivery credit is held and nothing is owed", () => {
  // An empty delivery day makes the whole amount count as held credit, while the debt stays 0 and
  // there is no due day.
  expect(calcularFacturaCredito({ ...tercios, fechaEntrega: "" })).toMatchObject({
    estado: "RESERVADO",
    saldoPendiente: 0,
    comprometido: 100.01,
    vencimiento: "",
  });
});

test("payments fill the instalments as they fall due", () => {
  const factura = calcularFacturaCredito({ ...tercios, abonado: 40 });
  expect(factura).toMatchObject({
    estado: "PARCIAL",
    saldoPendiente: 60.01,
    comprometido: 60.01,
    vencimiento: "2026-03-02",
  });
  // The 40 fills the first 33.33 and leaves 6.67 for the second. That one still lacks 26.66, so
  // its day, 30 days after January 31, is the due day of the invoice.
  expect(factura.cuotas.map(({ importe, abonado, saldo }) => [importe, abonado, saldo])).toEqual([
    [33.33, 33.33, 0],
    [33.33, 6.67, 26.66],
    [33.35, 0, 33.35],
  ]);
});

test.each([
  [0, "ABIERTA", "2026-01-31"],
  [100.01, "PAGADA", "2026-04-01"],
])("with %d paid it is %s, due %s", (abonado, estado, vencimiento) => {
  expect(calcularFacturaCredito({ ...tercios, abonado })).toMatchObject({ estado, vencimiento });
});

test("a cancelled invoice frees all that it held", () => {
  const abierta = calcularFacturaCredito(tercios);
  const cancelada = cancelarFacturaCredito(tercios);
  expect(cancelada).toMatchObject({ estado: "CANCELADO", importe: 0, comprometido: 0 });
  expect(cambioDeCredito(abierta, cancelada)).toEqual({ deltaSaldo: -100.01, deltaCupo: -100.01 });
});

test("instalments always add up to what is owed", () => {
  for (let seed = 1; seed <= 500; seed++) {
    const azar = azarCon(seed);
    const importe = azar(100_000) / 100;
    const abonado = azar(Math.round(importe * 100) + 1) / 100;
    const cortes = Array.from({ length: azar(11) }, () => 1 + azar(9999));
    // Sorted cuts between 0 and 10,000 become shares in hundredths of a percent that add up to
    // 100: cuts at 2500 and 7000 give 25, 45 and 30. The Set drops repeated cuts, which would make
    // shares of 0.
    const limites = [0, ...new Set(cortes.sort((a, b) => a - b)), 10_000];
    const planPagos = limites
      .slice(1)
      .map((limite, i) => ({ dias: i, porcentaje: (limite - (limites[i] ?? 0)) / 100 }));
    const { cuotas, saldoPendiente } = calcularFacturaCredito({ ...tercios, planPagos, importe, abonado });
    const suma = (campo: "importe" | "abonado" | "saldo") =>
      Math.round(cuotas.reduce((total, cuota) => total + cuota[campo] * 100, 0)) / 100;
    expect([suma("importe"), suma("abonado"), suma("saldo")], `seed ${seed}`).toEqual([
      importe,
      abonado,
      saldoPendiente,
    ]);
    // The sums could be right even with one instalment below 0 and another too high, so the sign
    // is checked apart.
    expect(cuotas.every(({ saldo }) => saldo >= 0)).toBe(true);
  }
});

test("an invoice may have a term of its own", () => {
  const cliente = { ...SIN_CREDITO, dias: 30, planPagos: [{ dias: 30, porcentaje: 100 }] };
  expect(terminosDePedido({ creditoModalidad: "PLAZO_FACTURA", creditoPlazoDias: 8 }, cliente)).toEqual({
    modalidad: "PLAZO_FACTURA",
    dias: 8,
  });
  expect(terminosDePedido({}, cliente).planPagos).toHaveLength(1);
  // Without days the term falls back to 0, which is outside the range, so the order is refused
  // instead of taking the client's 30 days.
  expect(() => terminosDePedido({ creditoModalidad: "PLAZO_FACTURA" }, cliente)).toThrow("entre 1 y 365");
});

test.each([
  ["covers it to the cent", 300, 0, true, null],
  ["is a cent short", 300.01, 0, true, "El cupo disponible no cubre esta factura."],
  ["counts what the order holds", 400, 100, true, null],
  ["is closed", 10, 0, false, "El cliente no tiene crédito habilitado."],
  ["is closed, for an order that shrinks", 90, 100, false, null],
])("the credit %s", (_titulo, importe, yaReservado, habilitado, mensaje) => {
  // 1000 less 700 leaves 300 free. An order that already holds 100 may therefore reach 400, and
  // one that shrinks from 100 to 90 passes before `habilitado` is even read.
  const cliente = {
    creditoConfiguracion: { ...SIN_CREDITO, habilitado, cupo: 1000 },
    creditoComprometido: 700,
  };
  const pedir = () => exigirCupo(cliente, importe, yaReservado);
  if (mensaje) expect(pedir).toThrow(mensaje);
  else expect(pedir).not.toThrow();
});
