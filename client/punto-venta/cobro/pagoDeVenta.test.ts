/*
 * Checks how a sale's payment adds up while it is entered: which means are offered, when a payment
 * counts as complete, and what becomes of a bank reference once an amount changes. The amounts
 * have fractions on purpose, so that the sums have to come out exact to the cent.
 */
import { expect, test } from "vitest";
import { MEDIOS_DE_PAGO, type MedioDePago } from "#domain/punto-venta/medios";
import {
  asignarImporteMixto,
  cuentasDePago,
  elegirMedioCobro,
  estaCompleto,
  mediosCobroPos,
} from "./pagoDeVenta";

test("a mixed payment is offered to who has at least two means", () => {
  const [efectivo, tarjeta] = MEDIOS_DE_PAGO.filter(({ medio }) => medio !== "transferencia");
  if (!efectivo || !tarjeta) throw new Error("A till takes cash and cards.");
  const ofrece = (medios: MedioDePago[], mixto: boolean) =>
    mediosCobroPos(medios, mixto).map(({ nombre }) => nombre);
  expect(ofrece([efectivo, tarjeta], true)).toEqual(["Efectivo", "Datáfono", "Mixto"]);
  expect(ofrece([efectivo], true)).toEqual(["Efectivo"]);
  expect(ofrece([efectivo, tarjeta], false)).toEqual(["Efectivo", "Datáfono"]);
});

test("cash is paid with any note that covers it", () => {
  const pago = elegirMedioCobro("efectivo", 37_850.5);
  expect(estaCompleto(pago)).toBe(true);
  // 50,000 − 37,850.5 leaves 12,149.5. The payment above was complete without typing, because the
  // cash handed over starts equal to the total.
  expect(cuentasDePago({ ...pago, entregado: 50_000 }).cambio).toBe(12_149.5);
  expect(estaCompleto({ ...pago, entregado: 30_000 })).toBe(false);
});

test("the parts of a mixed payment add up to the cent, and what comes by bank is checked anew with each change", () => {
  let pago = asignarImporteMixto(elegirMedioCobro("mixto", 0.3), "efectivo", 0.1);
  expect(cuentasDePago(pago)).toMatchObject({ falta: 0.2, cambio: 0 });
  pago = { ...asignarImporteMixto(pago, "tarjeta", 0.2), referencia: "9913", verificado: true };
  expect([cuentasDePago(pago).falta, estaCompleto(pago)]).toEqual([0, true]);
  // Changing the cash also clears the card's reference and check, though the card still stands at
  // 0.2.
  const cambiado = asignarImporteMixto(pago, "efectivo", 0);
  expect(cambiado).toMatchObject({ entregado: 0, referencia: "", verificado: false });
  // 0.3 − (0.1 + 5) = −4.8: too much was entered.
  expect(cuentasDePago(asignarImporteMixto(pago, "tarjeta", 5)).falta).toBe(-4.8);
});
