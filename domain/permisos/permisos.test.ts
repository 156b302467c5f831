/*
 * Checks how a role's list of permission ids becomes a yes or a no. A table of records goes
 * through holds, covering full access, renamed ids, the widening of older point-of-sale profiles
 * and malformed records. A second table runs vieneCon over the whole catalogue and compares it
 * with holds, so the explanation of where a permission comes from can't drift from the decision
 * itself. The rest covers the cashier's role and the expense accounts.
 */
import { expect, test } from "vitest";
import { PERMISSION_CATALOG } from "./catalogo";
import { expenseAccountsOfRole, holds, isPosOnlyRole, vieneCon } from "./permisos";

const rol = (permissions: string[], rest: object = {}) => ({ permissions, ...rest });

test.each([
  ["full access grants what no catalogue knows", rol(["admin:full_access"]), "x:y", true],
  [
    "full access stands above a closed profile",
    rol(["admin:full_access"], { tipo: "POS", activo: false }),
    "pos:ver",
    true,
  ],
  ["an old id answers for the current one", rol(["facturacion_electronica:revisar"]), "buzon:revisar", true],
  ["a current id answers for the old one", rol(["buzon:revisar"]), "facturacion_electronica:revisar", true],
  [
    "version 2 names every action",
    rol(["pos:ver", "pos:vender"], { tipo: "POS", posVersion: 2 }),
    "pos:efectivo",
    false,
  ],
  [
    "older profiles are widened",
    rol(["pos:ver", "pos:vender"], { tipo: "POS", posVersion: 1 }),
    "pos:efectivo",
    true,
  ],
  ["the old cash permission gives both directions", rol(["pos:movimientos"]), "pos:retiros", true],
  ["and is never granted itself", rol(["pos:movimientos"]), "pos:movimientos", false],
  ["a closed profile has no counter", rol(["pos:ver"], { tipo: "POS", activo: false }), "pos:ver", false],
  [
    "a closed profile keeps the rest",
    rol(["clientes:crear"], { tipo: "POS", activo: false }),
    "clientes:crear",
    true,
  ],
  ["a spoiled record grants nothing", { permissions: "admin:full_access" }, "pos:ver", false],
  ["nor do names that every object has", rol(["pos:ver"]), "constructor", false],
])("%s", (_title, record, permission, granted) => {
  // Full access is tested first and the closed profile only afterwards, for ids that begin with
  // pos: alone. That is why the same closed profile loses pos:ver but keeps clientes:crear.
  expect(holds(record, permission)).toBe(granted);
});

test.each([
  [["pos:vender", "clientes:ver"]],
  [["pos:movimientos"]],
  [["pos:ver", "pos:vender", "pos:efectivo"]],
  [["admin:full_access"]],
])("whatever a role with %j grants is listed, or comes with something that is", (permissions) => {
  for (const { id } of PERMISSION_CATALOG) {
    const origen = vieneCon(id, permissions);
    if (origen !== "") expect(permissions).toContain(origen);
    // The old cash permission only stands for others.
    if (id !== "pos:movimientos") {
      // An empty origin means either listed or not granted, so the list has to be asked too. With
      // pos:movimientos alone, pos:retiros isn't listed but has an origin, and both sides are
      // true.
      expect(permissions.includes(id) || origen !== "").toBe(holds({ permissions }, id));
    }
  }
});

test("a cashier's role holds the counter and nothing else", () => {
  expect(isPosOnlyRole(rol(["pos:ver", "clientes:crear", "pos:movimientos"]))).toBe(true);
  // One id outside the two cashier lists is enough to fail; the next case fails because pos:ver is
  // missing.
  expect(isPosOnlyRole(rol(["pos:ver", "pedidos:ver"]))).toBe(false);
  expect(isPosOnlyRole(rol(["clientes:crear"]))).toBe(false);
});

test("expense accounts come from the role's list, else from its permissions", () => {
  const permissions = ["gastos:cuenta:Aseo%20y%20cafe", "gastos:cuenta:100%"];
  // Both entries of the role's own list come out blank, so the permissions are read instead. A
  // lone % can't be decoded, and the text is then kept as it stands.
  expect(expenseAccountsOfRole({ permissions, expenseAccounts: [" ", null] })).toEqual([
    "Aseo y cafe",
    "100%",
  ]);
  // Names are trimmed before duplicates are dropped, which makes these two one.
  expect(expenseAccountsOfRole({ permissions, expenseAccounts: ["Fletes", "Fletes "] })).toEqual(["Fletes"]);
});
