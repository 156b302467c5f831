import { createContext, type ReactNode, useContext, useMemo } from "react";
import { EXPENSE_PERMISSIONS } from "#domain/permisos/grupos";
import {
  expenseAccountsOfRole,
  FULL_ACCESS,
  holds,
  isRestrictedExpenseView,
  permissionsOfRole,
} from "#domain/permisos/permisos";
import type { Rol } from "#domain/permisos/roles";

/** What the signed-in user may do, as every screen asks it. */
export interface PermissionsContextValue {
  roleId: string;
  /** As the role lists them. Ask `has` instead: a right may also follow from another one. */
  permissions: readonly string[];
  /** False until the role is known; nothing is granted before that. */
  ready: boolean;
  has: (permission: string) => boolean;
  hasAny: (permissions: readonly string[]) => boolean;
  hasAll: (permissions: readonly string[]) => boolean;
  hasFullAccess: boolean;
  canAccessExpenses: boolean;
  canViewAllExpenseAccounts: boolean;
  allowedExpenseAccounts: ReadonlySet<string>;
  /** The largest discount, in percent, that a cashier may give. */
  posDiscountLimit: number;
}

const PermissionsContext = createContext<PermissionsContextValue>({
  roleId: "",
  permissions: [],
  ready: false,
  has: () => false,
  hasAny: () => false,
  hasAll: () => false,
  hasFullAccess: false,
  canAccessExpenses: false,
  canViewAllExpenseAccounts: false,
  allowedExpenseAccounts: new Set(),
  posDiscountLimit: 100,
});

export function usePermissions(): PermissionsContextValue {
  return useContext(PermissionsContext);
}

const NO_ROLES: readonly Rol[] = [];

export function PermissionsProvider({
  roleId,
  roles = NO_ROLES,
  ready = true,
  children,
}: {
  roleId: string;
  roles?: readonly Rol[];
  ready?: boolean;
  children: ReactNode;
}) {
  const id = roleId.trim();
  const value = useMemo(() => permissionsOf(id, roles, ready), [id, roles, ready]);
  return <PermissionsContext value={value}>{children}</PermissionsContext>;
}

function permissionsOf(roleId: string, roles: readonly Rol[], ready: boolean): PermissionsContextValue {
  const rol = roles.find(({ id }) => id === roleId);
  const permissions = permissionsOfRole(rol);
  const has = (permission: string) => roleId !== "" && ready && holds(rol, permission);
  const hasAny = (asked: readonly string[]) => asked.some(has);
  return {
    roleId,
    permissions,
    ready,
    has,
    hasAny,
    hasAll: (asked) => asked.every(has),
    hasFullAccess: permissions.includes(FULL_ACCESS),
    canAccessExpenses: hasAny(EXPENSE_PERMISSIONS),
    canViewAllExpenseAccounts: !isRestrictedExpenseView(permissions),
    allowedExpenseAccounts: new Set(expenseAccountsOfRole(rol)),
    posDiscountLimit: rol?.tipo === "POS" ? (rol.descuentoMaximo ?? 100) : 100,
  };
}

/** The permissions of a session: the live record of its own role counts, whatever the list of roles says. */
export function ProveedorRolPermisos({
  idRol,
  roles = NO_ROLES,
  rolAsignado = null,
  listo = true,
  children,
}: {
  idRol: string;
  roles?: readonly Rol[];
  rolAsignado?: Rol | null;
  listo?: boolean;
  children: ReactNode;
}) {
  const known = useMemo(
    () => (rolAsignado ? [...roles.filter(({ id }) => id !== rolAsignado.id), rolAsignado] : roles),
    [roles, rolAsignado],
  );
  return (
    <PermissionsProvider roleId={idRol} roles={known} ready={listo}>
      {children}
    </PermissionsProvider>
  );
}
