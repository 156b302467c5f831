/*
 * Checks how stored values are worded and which choices are offered, against the real definitions
 * in LISTAS_DE_AJUSTES. Each test finds its field by name and builds a context with just the
 * people it needs.
 */
import { expect, test } from "vitest";
import { LISTAS_DE_AJUSTES } from "#domain/configuracion/listas";
import { fusionarRemuneracionUsuarios } from "#domain/incentivos/remuneracion";
import { normalizarUsuario } from "../../app/estado/registros";
import { opcionesDe, textoDeCampo } from "./textos";

test("what an incentive of the counter measures is read by its name, and isn't offered anew", () => {
  const campo = LISTAS_DE_AJUSTES.incentivos.campos.find((uno) => uno.campo === "metricType");
  const contexto = { adminUsers: [], roles: [], catalogo: [], onOpenMap: () => undefined };
  // Narrows the type too, since opcionesDe takes only fields that have choices.
  if (campo?.tipo !== "opcion") throw new Error("An incentive measures something");
  expect(textoDeCampo(campo, { metricType: "POS_TARGET" }, contexto)).toBe("Ventas del punto de venta");
  const valores = (metricType: string) =>
    opcionesDe(campo, { metricType }, contexto).map(({ valor }) => valor);
  // A value listed in otras is offered only while the entry already holds it.
  expect(valores("POS_TARGET")).toContain("POS_TARGET");
  expect(valores("SALES_VOLUME")).not.toContain("POS_TARGET");
});

test("an incentive is for people who work here, and keeps whom it was for", () => {
  const campo = LISTAS_DE_AJUSTES.incentivos.campos.find((uno) => uno.campo === "assignedUserId");
  if (campo?.tipo !== "persona") throw new Error("An incentive is for somebody");
  const personas = [
    { id: "jose", nombre: "José", activo: true },
    { id: "wilson", nombre: "Wilson", activo: false },
  ];
  // activo has to survive both steps, or the filter in opcionesDe couldn't tell who has left.
  const adminUsers = fusionarRemuneracionUsuarios(personas.map(normalizarUsuario), []);
  const contexto = { adminUsers, roles: [], catalogo: [], onOpenMap: () => undefined };
  const para = (assignedUserId: string) =>
    opcionesDe(campo, { assignedUserId }, contexto).map(({ etiqueta }) => etiqueta);
  // Wilson is inactive, so he is missing from the choices until the entry itself names him.
  expect(para("jose")).toEqual(["Todo el equipo", "José"]);
  expect(para("wilson")).toEqual(["Todo el equipo", "José", "Wilson"]);
  expect(textoDeCampo(campo, { assignedUserId: "wilson" }, contexto)).toBe("Wilson");
});

test("the next number of an invoice is written as invoices write it", () => {
  const campo = LISTAS_DE_AJUSTES.numeraciones.campos.find((uno) => uno.campo === "siguienteNum");
  if (!campo) throw new Error("A numbering has a next number");
  const contexto = { adminUsers: [], roles: [], catalogo: [], onOpenMap: () => undefined };
  // A field marked consecutivo is written with String instead of enCifras.
  expect(textoDeCampo(campo, { siguienteNum: 1909 }, contexto)).toBe("1909");
});
