// @vitest-environment happy-dom
import { renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test } from "vitest";
import { normalizeRole, type Rol } from "#domain/permisos/roles";
import { ProveedorRolPermisos, usePermissions } from "./PermissionsContext";

/**
 * Zero is a real limit, distinct from an absent one, which would give 100.
 */
const cajero = normalizeRole({ id: "caja", tipo: "POS", permissions: ["pos:ver"], descuentoMaximo: 0 });

/**
 * The wrapper closes over one `props` object, so a rerender passes the same references again.
 */
function permissionsOf(props: { idRol: string; roles?: Rol[]; rolAsignado?: Rol; listo?: boolean }) {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <ProveedorRolPermisos {...props}>{children}</ProveedorRolPermisos>
  );
  return renderHook(() => usePermissions(), { wrapper });
}

// `every` on an empty list yields true, so the default context has to answer false by itself.
test("outside a session nothing is granted, not even nothing", () => {
  const { result } = renderHook(() => usePermissions());
  expect(result.current.hasAll([])).toBe(false);
  expect(result.current.posDiscountLimit).toBe(100);
});

// Both roles share an id once the spaces are trimmed. The listed copy must be dropped, since the
// lookup takes the first match.
test("a session's own role counts, not the older copy in the list", () => {
  const antes = normalizeRole({ id: "caja", permissions: ["admin:full_access"] });
  const { result } = permissionsOf({ idRol: " caja ", roles: [antes], rolAsignado: cajero });
  expect(result.current.has("pos:ver")).toBe(true);
  expect(result.current.has("pedidos:ver")).toBe(false);
  expect(result.current.posDiscountLimit).toBe(0);
});

// `hasFullAccess` reads the role's list and ignores readiness, while `has` and the expense check
// built on it wait for it.
test("nothing is granted before the role is settled", () => {
  const jefe = normalizeRole({ id: "jefe", permissions: ["admin:full_access"] });
  const { result } = permissionsOf({ idRol: "jefe", rolAsignado: jefe, listo: false });
  expect(result.current.has("pedidos:ver")).toBe(false);
  expect(result.current.canAccessExpenses).toBe(false);
  expect(result.current.hasFullAccess).toBe(true);
});

// `toBe` compares identity. It holds because the value is memoised and the omitted `roles` falls
// back to one shared array; a fresh default would rebuild it on each render.
test("screens are not drawn anew while the role stays the same", () => {
  const { result, rerender } = permissionsOf({ idRol: "caja", rolAsignado: cajero });
  const first = result.current;
  rerender();
  expect(result.current).toBe(first);
});
