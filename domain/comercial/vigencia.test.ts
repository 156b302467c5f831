/*
 * Asks ofertaVigente about one fixed day, 2026-05-10, with bounds on that day and one day to
 * either side.
 */
import { expect, test } from "vitest";
import { ofertaVigente } from "./vigencia";

// Both bounds count: a start of 2026-05-11 or an end of 2026-05-09 misses by a single day.
test.each<[string, Parameters<typeof ofertaVigente>[0], boolean]>([
  ["on its first and last day", { activo: true, fecha_inicio: "2026-05-10", fecha_fin: "2026-05-10" }, true],
  ["without bounds", { activo: true, fecha_inicio: "", fecha_fin: "" }, true],
  ["before it begins", { activo: true, fecha_inicio: "2026-05-11" }, false],
  ["after it has ended", { activo: true, fecha_fin: "2026-05-09" }, false],
  ["switched off", { activo: false }, false],
])("an offer %s", (_cuando, oferta, vigente) => {
  expect(ofertaVigente(oferta, "2026-05-10")).toBe(vigente);
});
