/*
 * Builds a client route index from small made-up routes and checks which route name a client gets
 * from it, with and without a day. Each table row is a list of routes that all hold the same
 * client, so the name found depends on the routes' state, kind and spelling alone. The last test
 * covers how a route's day is read.
 */
import { expect, test } from "vitest";
import type { DocumentRecord, Fields } from "../documents";
import {
  buildClientRouteIndex,
  countContradictoryKeys,
  routeDateOf,
  routeNameForClientOnDate,
  uniqueRouteNameForClient,
} from "./pertenencia";

/**
 * The given fields are spread last, so a case can replace the name while the id still comes from
 * the argument: an empty one gives "r-", the fallback for a blank name.
 */
const ruta = (nombre_ruta: string, data: Fields = {}): DocumentRecord => ({
  id: `r-${nombre_ruta}`,
  data: { nombre_ruta, clientes: [{ codigo: "A-1" }], ...data },
});
const cliente = { id: "a-1 " };

test.each<[string, DocumentRecord[], string | null]>([
  ["one route", [ruta("Norte")], "Norte"],
  ["one name in two spellings, as written last", [ruta("Ruta Norte"), ruta("RUTA NORTE")], "RUTA NORTE"],
  ["two names", [ruta("Norte"), ruta("Sur")], null],
  ["a completed route", [ruta("Norte", { estado: "completada" })], null],
  ["a second round", [ruta("Norte", { tipo_ruta: "", tipoRuta: "repaso" })], null],
  ["a running route", [ruta("Norte", { activa: true, estado: "EN_PROGRESO" })], "Norte"],
  ["an unknown state", [ruta("Norte", { estado: "RARA" })], null],
  ["an unknown state of an active route", [ruta("Norte", { estado: "RARA", activa: true })], "Norte"],
  ["a route without a name", [ruta("", { nombre_ruta: "  " })], "r-"],
])("the client of %s", (_case, routes, name) => {
  expect(uniqueRouteNameForClient(buildClientRouteIndex(routes), cliente)).toBe(name);
});

test("between two routes the day decides, and an inactive client has none", () => {
  // Sur has no date. On the 7th the filter leaves Norte alone; on the 8th it leaves none, so both
  // names count again and none is chosen.
  const index = buildClientRouteIndex([ruta("Norte", { fecha: "2026-03-07T10:00:00" }), ruta("Sur")]);
  expect(countContradictoryKeys(index)).toBe(1);
  expect(routeNameForClientOnDate(index, cliente, "2026-03-07")).toBe("Norte");
  expect(routeNameForClientOnDate(index, cliente, "2026-03-08")).toBeNull();
  expect(routeNameForClientOnDate(index, { ...cliente, activo: false }, "2026-03-07")).toBeNull();
  expect(
    routeNameForClientOnDate(index, { ...cliente, activo: false }, "2026-03-07", { includeInactive: true }),
  ).toBe("Norte");
});

test("a route's day comes from any time that it holds", () => {
  expect(routeDateOf({ fecha: " 2025-03-07T10:00:00" })).toBe("2025-03-07");
  // These seconds are exactly midnight UTC on 8 March; a local day west of Greenwich would be the
  // 7th.
  expect(routeDateOf({ fechaRuta: { seconds: 1_741_392_000, nanoseconds: 0 } })).toBe("2025-03-08");
  expect(routeDateOf({ fecha: true })).toBe("");
});
