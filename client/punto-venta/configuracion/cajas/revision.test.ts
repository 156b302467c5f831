/*
 * Checks that `revisarCaja` names each required figure when it holds NaN, the value that an
 * emptied field leaves.
 */
import { expect, test } from "vitest";
import { normalizarConfiguracionCaja } from "#domain/punto-venta/caja";
import { revisarCaja } from "./revision";

const configuracion = normalizarConfiguracionCaja({});
const { ventas, controlCaja, impresion } = configuracion;
/**
 * Just the cash account is filled in, because `revisarCaja` doesn't look at the other two.
 */
const cuentas = { cuentaEfectivo: "1105", cuentaTarjeta: "", cuentaTransferencia: "" };
const caja = { nombre: "Caja 1", sede: "", ...cuentas, activa: true, bodegaId: "principal", configuracion };

test.each([
  ["descuento máximo", { ventas: { ...ventas, descuentoMaximo: Number.NaN } }],
  ["base sugerida de apertura", { controlCaja: { ...controlCaja, baseSugerida: Number.NaN } }],
  ["base sugerida para conservar", { controlCaja: { ...controlCaja, baseConservar: Number.NaN } }],
  ["copias por impresión", { impresion: { ...impresion, copias: Number.NaN } }],
])("a register without its «%s» isn't saved as one that has 0", (nombre, cambios) => {
  // The untouched register has to pass first, so that the refusal below can come from nothing but
  // the figure replaced with NaN.
  expect(revisarCaja(caja)).toBeNull();
  const falla = revisarCaja({ ...caja, configuracion: { ...configuracion, ...cambios } });
  expect(falla?.mensaje).toBe(`Falta: ${nombre}. Si es 0, escríbelo.`);
});
