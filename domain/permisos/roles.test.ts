/*
 * Checks how stored role records, sessions and the build's setting are read. Records of any shape
 * are normalised first, then permissions are asked for by role id, with and without regard to a
 * closed profile. The remaining cases settle which of several sources wins when a role is named in
 * more than one place.
 */
import { expect, test } from "vitest";
import {
  isOfficeRole,
  normalizeRole,
  readDistributionTarget,
  resolverIdRolSesion,
  roleHasAnyPermission,
  roleHasPermission,
  roleMatchesTarget,
} from "./roles";

test("a role record of any age becomes a role", () => {
  // Only the exact text POS adds the cashier's fields, so pos in small letters gets none. Entries
  // become trimmed text before blanks and duplicates go.
  expect(normalizeRole({ id: " r1 ", tipo: "pos", permissions: ["a:b", " a:b ", "", 5, null] })).toEqual({
    id: "r1",
    nombre: "Sin Nombre",
    permissions: ["a:b", "5"],
    expenseAccounts: [],
  });
  expect(normalizeRole("nada").permissions).toEqual([]);
});

test.each([
  [{}, { posVersion: 1, descuentoMaximo: 100, activo: true }],
  [
    { posVersion: "2", descuentoMaximo: "30" },
    { posVersion: 2, descuentoMaximo: 100 },
  ],
  [
    { posVersion: 0, descuentoMaximo: 0, activo: false },
    { posVersion: 1, descuentoMaximo: 0, activo: false },
  ],
])("a cashier's profile stored as %o reads as %o", (campos, esperado) => {
  // A version may be stored as text, and 0 falls back to 1. A discount counts only when it is a
  // number: "30" reads as 100, while 0 stays 0.
  expect(normalizeRole({ tipo: "POS", ...campos })).toMatchObject(esperado);
});

test("a closed profile is refused, except by the look ahead", () => {
  const roles = [{ id: "caja", permissions: ["pos:ver"], tipo: "POS", activo: false }];
  expect(roleHasPermission("caja", "pos:ver", roles)).toBe(false);
  // Only the permissions are handed on to holds here, so tipo and activo can't refuse anything.
  expect(roleHasAnyPermission("caja", ["pos:ver"], roles)).toBe(true);
  expect(roleHasAnyPermission("", ["pos:ver"], roles)).toBe(false);
});

test("a cashier is not of the office, whatever the role is called", () => {
  expect(isOfficeRole({ nombre: "Cajero", permissions: ["pos:ver"] })).toBe(false);
  expect(isOfficeRole({ nombre: "Contabilidad", permissions: ["gastos:ver"] })).toBe(true);
  // Without pos:ver this isn't a cashier's role, so the refusal comes from the category read from
  // the id.
  expect(isOfficeRole({ id: "vendedor", permissions: [] })).toBe(false);
});

test("the profile's present role counts more than the session's", () => {
  const sesion = { user: "ana", role: "vendedor", roleId: "viejo" };
  expect(resolverIdRolSesion(sesion, [{ id: "ana", roleId: "nuevo" }])).toBe("nuevo");
  expect(resolverIdRolSesion(sesion)).toBe("viejo");
  expect(resolverIdRolSesion(null)).toBe("");
});

test("an application built for one role takes no other", () => {
  const target = readDistributionTarget(" Entregador ");
  expect(target).toBe("entregador");
  expect(roleMatchesTarget(target, "Conductor")).toBe(true);
  expect(roleMatchesTarget(target, "", "vendedor")).toBe(false);
  // admin isn't among the targets, so it reads as undefined and every role matches.
  expect(roleMatchesTarget(readDistributionTarget("admin"), "vendedor")).toBe(true);
});
