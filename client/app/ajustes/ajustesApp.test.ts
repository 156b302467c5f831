/*
 * Checks how stored company settings become complete ones and how they go back to storage. Reading
 * fills gaps from the defaults, empties invented company data and drops what belongs to one
 * device, while saving turns built-in logos into empty text. The two tables pin the rules both
 * directions rest on: the limits and steps of a scale, and which addresses count as built-in.
 */
import { describe, expect, test } from "vitest";
import { normalizarEscalaLogo } from "#domain/configuracion/ajustesApp";
import { AJUSTES_APP_PREDETERMINADOS, ajustesParaGuardar, normalizarAjustesApp } from "./ajustesApp";
import { esLogoPredeterminado } from "./marca";

// The results keep to 50 through 150 in steps of 5, a half step going up: 52.5 gives 55. Null and
// empty text end at the lower limit like 7, whereas undefined and text that is no number give 100.
test.each([
  [52.5, 55],
  [7, 50],
  [500, 150],
  [undefined, 100],
  ["grande", 100],
  [null, 50],
  ["", 50],
])("a scale of %s is %d", (valor, escala) => {
  expect(normalizarEscalaLogo(valor)).toBe(escala);
});

// The query is cut off and only the last part of the path is compared, whatever its case. A full
// web address counts as the company's own even with the same file name.
test.each([
  ["", true],
  ["/assets/Logo-Normal.0af3.png?v=2", true],
  ["logo-normal.png", true],
  ["https://empresa.co/logo-normal.png", false],
  ["DATA:image/png;base64,xx", false],
  ["/img/otro.png", false],
])("the logo %s is the built-in one: %s", (valor, esperado) => {
  expect(esLogoPredeterminado(valor)).toBe(esperado);
});

describe("settings read", () => {
  test("nothing stored gives the defaults", () => {
    expect(normalizarAjustesApp(null)).toEqual(AJUSTES_APP_PREDETERMINADOS);
  });

  test("one option changed leaves the others, also of its own layout", () => {
    const { printSettings, companyName } = normalizarAjustesApp({
      settings: { companyName: "Distri Ñ", printSettings: { receipt: { showLogo: true } } },
    });
    const { printSettings: defecto } = AJUSTES_APP_PREDETERMINADOS;
    expect(companyName).toBe("Distri Ñ");
    expect(printSettings).toEqual({ ...defecto, receipt: { ...defecto.receipt, showLogo: true } });
  });

  test("what was invented for a company, and stored with its other settings, is none of its data", () => {
    const settings = {
      companyName: "Distri Ñ",
      companyNit: "900.000.000-0",
      companyAddress: "Calle 1",
      companyPhone: "300 000 0000",
    };
    // Only an exact match with the invented value of the same field is emptied, so "Calle 1"
    // stays.
    expect(normalizarAjustesApp({ settings })).toMatchObject({
      ...settings,
      companyNit: "",
      companyPhone: "",
    });
  });

  test("what others keep there passes through, what is spoiled doesn't, addresses of a device neither", () => {
    const ajustes = normalizarAjustesApp({
      settings: { inicioSummaryCards: { a: 1 }, companyPhone: { mal: 1 }, resolvedInterfaceBranding: {} },
    });
    expect(ajustes).toMatchObject({ inicioSummaryCards: { a: 1 }, companyPhone: "" });
    expect(ajustes.resolvedInterfaceBranding).toBeUndefined();
  });
});

test("a built-in logo is stored as nothing and comes back", () => {
  const propio = { ...AJUSTES_APP_PREDETERMINADOS, headerLogoUrl: "https://empresa.co/l.png", logoScale: 52 };
  const guardados = ajustesParaGuardar(propio);
  expect(guardados).toMatchObject({ logoUrl: "", headerLogoUrl: "https://empresa.co/l.png", logoScale: 50 });
  expect(normalizarAjustesApp({ settings: guardados })).toEqual({ ...propio, logoScale: 50 });
});
