/*
 * Checks the flat catalogue as a whole: its size, unbroken sections, order, and whether the
 * permission lists kept in other modules name only ids that it has.
 */
import { expect, test } from "vitest";
import { PERMISSION_CATALOG } from "./catalogo";
import { ORDERS_V2_GLOBAL_PERMISSIONS } from "./copiaPedidos";
import { ACCOUNTING_PERMISSIONS, ANALYTICS_PERMISSIONS, MAILBOX_PERMISSIONS } from "./grupos";
import { LEGACY_PERMISSION_ALIASES, POS_ONLY_PERMISSIONS } from "./permisos";

const ids = new Set(PERMISSION_CATALOG.map(({ id }) => id));

test("202 permissions stand in 28 sections, each in one piece", () => {
  expect(PERMISSION_CATALOG).toHaveLength(202);
  expect(ids.size).toBe(202);
  // Keeps a group only where it differs from the row before, so a section split in two is counted
  // twice: 29 instead of 28.
  const sections = PERMISSION_CATALOG.map(({ group }) => group).filter(
    (group, index, all) => group !== all[index - 1],
  );
  expect(sections).toHaveLength(28);
  expect(new Set(sections).size).toBe(28);
});

test("the actions of a cashier's profile are shown in the catalogue's order", () => {
  const shown = PERMISSION_CATALOG.filter(({ id }) => POS_ONLY_PERMISSIONS.includes(id)).map(({ id }) => id);
  expect(shown).toHaveLength(15);
  expect(shown.slice(-2)).toEqual(["pedidos:editar_descuentos", "clientes:crear"]);
});

test("every permission that a rule names can be given", () => {
  const named = [
    ...Object.values(LEGACY_PERMISSION_ALIASES),
    ...ORDERS_V2_GLOBAL_PERMISSIONS,
    ...ANALYTICS_PERMISSIONS,
    ...MAILBOX_PERMISSIONS,
    ...ACCOUNTING_PERMISSIONS,
  ];
  // Comparing with an empty list makes a failure print the unknown ids themselves.
  expect(named.filter((id) => !ids.has(id))).toEqual([]);
});
