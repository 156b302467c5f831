/*
 * Checks which role names pass through which tile, and what label, icon and colour a role key
 * gets.
 */
import { expect, test } from "vitest";
import { getRoleMeta, roleMatchesTile } from "./loginRoles";

test.each([
  ["asistente", "administrativo", true],
  ["asistente", "supervisor", false],
  ["Asesor de ventas", "vendedor", true],
  ["Conductor", "entregador", true],
  ["", "vendedor", false],
  ["vendedor", "", false],
])("%j enters by the tile %j: %j", (role, tile, matches) => {
  expect(roleMatchesTile(role, tile)).toBe(matches);
});

test("every session has a label, also one of a role that nobody knows", () => {
  expect(getRoleMeta("asistente").label).toBe("Asistente");
  // "auditor" is neither a tile nor one of the other known keys, so the key itself becomes the
  // label.
  expect(getRoleMeta("auditor")).toEqual({ label: "auditor", icon: "USER", color: "#6b7280" });
});
