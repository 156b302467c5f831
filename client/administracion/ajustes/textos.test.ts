import { expect, test } from "vitest";
import { LISTAS_DE_AJUSTES } from "#domain/configuracion/listas";
import { opcionesDe, textoDeCampo } from "./textos";

test("what an incentive of the counter measures is read by its name, and isn't offered anew", () => {
  const campo = LISTAS_DE_AJUSTES.incentivos.campos.find((uno) => uno.campo === "metricType");
  const contexto = { adminUsers: [], roles: [], catalogo: [], onOpenMap: () => undefined };
  if (campo?.tipo !== "opcion") throw new Error("An incentive measures something");
  expect(textoDeCampo(campo, { metricType: "POS_TARGET" }, contexto)).toBe("Ventas del punto de venta");
  const valores = (metricType: string) =>
    opcionesDe(campo, { metricType }, contexto).map(({ valor }) => valor);
  expect(valores("POS_TARGET")).toContain("POS_TARGET");
  expect(valores("SALES_VOLUME")).not.toContain("POS_TARGET");
});

test("the next number of an invoice is written as invoices write it", () => {
  const campo = LISTAS_DE_AJUSTES.numeraciones.campos.find((uno) => uno.campo === "siguienteNum");
  if (!campo) throw new Error("A numbering has a next number");
  const contexto = { adminUsers: [], roles: [], catalogo: [], onOpenMap: () => undefined };
  expect(textoDeCampo(campo, { siguienteNum: 1909 }, contexto)).toBe("1909");
});
