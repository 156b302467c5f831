/*
 * Pins down how a register's stored settings are completed with defaults, which denominations and
 * copy counts are accepted, and how a drawer's cash is added up. Inputs are bare fragments of a
 * register or shift, since the functions under test read plain values and need no storage. Several
 * cases exist for floating-point cents, where a plain sum or product would miss the exact amount.
 */
import { describe, expect, test } from "vitest";
import { cajaVacia, copiasDeRecibo, normalizarConfiguracionCaja, sonDenominacionesValidas } from "./caja";
import { META_INACTIVA } from "./metas";
import { efectivoEsperado, sumarConteo } from "./turno";

describe("the configuration of a register", () => {
  test("means of payment are on where they have an account, unless somebody switched them off", () => {
    const conBanco = { cuentaTransferencia: "1110", cuentaTarjeta: "" };
    expect(normalizarConfiguracionCaja(conBanco).pagos).toMatchObject({
      transferencia: true,
      tarjeta: false,
    });
    // The stored section is spread over defaults derived from the accounts, so an explicit false
    // wins although account 1110 is there.
    const apagada = { ...conBanco, configuracion: { pagos: { transferencia: false } } };
    expect(normalizarConfiguracionCaja(apagada).pagos).toMatchObject({
      efectivo: true,
      transferencia: false,
    });
  });

  test("what was stored stays, what is missing has its default, and strange sections go", () => {
    const metaSemanal = { activo: true, metrica: "VENTAS", meta: 20 };
    // Stored sections are merged whole, which keeps `futura`; the version is written as 1 whatever
    // was stored.
    const configuracion = { version: 2, ventas: { futura: 1 }, metas: { SEMANAL: metaSemanal }, otra: {} };
    const normalizada = normalizarConfiguracionCaja({ configuracion });
    expect(normalizada.version).toBe(1);
    expect(normalizada.ventas).toMatchObject({ futura: 1, descuentoMaximo: 100 });
    expect(normalizada.metas).toEqual({
      DIARIO: META_INACTIVA,
      SEMANAL: metaSemanal,
      MENSUAL: META_INACTIVA,
    });
    expect(normalizada).not.toHaveProperty("otra");
  });

  test("two new registers share no list", () => {
    // Each call copies the default list; were it shared, this push would make the lengths below
    // 12.
    normalizarConfiguracionCaja().controlCaja.denominaciones.push(1);
    expect(cajaVacia.configuracion.controlCaja.denominaciones).toHaveLength(11);
    expect(normalizarConfiguracionCaja().controlCaja.denominaciones).toHaveLength(11);
  });

  // 1.1 * 100 gives 110.00000000000001, hence a tolerance around whole cents; 0.005 is half a cent
  // and fails.
  test.each([
    [[0.05, 1_000_000], true],
    [[1000, 1000], false],
    [[0.005], false],
    [[], false],
    [[Number.NaN], false],
    [[0.1, 0.3, 1.1], true],
  ])("can be counted with %j: %s", (denominaciones, valida) => {
    expect(sonDenominacionesValidas(denominaciones)).toBe(valida);
  });

  // Whole numbers are clamped to 1 through 10; 2.5 isn't rounded but falls back to 1.
  test.each([
    [0, 1],
    [2.5, 1],
    [15, 10],
    [3, 3],
    [undefined, 1],
  ])("%s copies print %i", (copias, impresas) => {
    expect(copiasDeRecibo(copias)).toBe(impresas);
  });
});

describe("the cash in the drawer", () => {
  const turno = { base: 500, efectivo: 250.5, ingresos: 0, retiros: 100, devolucionesEfectivo: 0 };

  test("is what came in less what went out, to the cent", () => {
    expect(efectivoEsperado(turno)).toBe(650.5);
    expect(efectivoEsperado({ ...turno, base: 0.1, efectivo: 0.2, retiros: 0 })).toBe(0.3);
  });

  test("is unknown to whoever counts blind, and never taken for zero", () => {
    expect(efectivoEsperado({ ...turno, arqueoCiego: true })).toBeUndefined();
    expect(efectivoEsperado({ ...turno, devolucionesEfectivo: undefined })).toBeUndefined();
  });

  test("three coins of 0.1 are 0.3", () => {
    expect(sumarConteo([{ valor: 0.1, cantidad: 3 }])).toBe(0.3);
  });
});
