import { aNumero } from "../numero";
import { MEDIOS_DE_PAGO } from "../punto-venta/medios";
import { aTexto } from "../texto";

/**
 * What a role grants. The screens ask it to show, the server to decide; a role record may come straight from the
 * database, so nothing about its fields is taken for granted.
 */
export interface RegistroRol {
  permissions?: unknown;
  expenseAccounts?: unknown;
  tipo?: unknown;
  activo?: unknown;
  posVersion?: unknown;
}

export const FULL_ACCESS = "admin:full_access";

/** Older ids that roles still hold, with their present ones. Each answers for the other. */
export const LEGACY_PERMISSION_ALIASES: Readonly<Record<string, string>> = {
  "facturacion_electronica:sincronizar": "buzon:sincronizar",
  "facturacion_electronica:revisar": "buzon:revisar",
  "facturacion_electronica:descartar": "buzon:descartar",
  "facturacion_electronica:descargar": "buzon:descargar",
  "facturacion_electronica:limpiar": "buzon:limpiar",
  "facturas_venta_electronicas:configurar": "documentos_electronicos:configurar_resoluciones",
};

const LEGACY_ID_OF = new Map(
  Object.entries(LEGACY_PERMISSION_ALIASES).map(([old, current]) => [current, old]),
);

/** Taking money by each means. */
export const PERMISOS_DE_COBRO: readonly string[] = MEDIOS_DE_PAGO.map(({ permiso }) => permiso);

/** All that a point-of-sale profile may hold. */
export const POS_ONLY_PERMISSIONS: readonly string[] = [
  "pos:ver",
  "pos:vender",
  "pos:abrir",
  "pos:cerrar",
  "pos:ingresos",
  "pos:retiros",
  "pos:devolver",
  "pos:administrar",
  "pos:historial",
  "pos:reimprimir",
  ...PERMISOS_DE_COBRO,
  "pedidos:editar_descuentos",
  "clientes:crear",
];

/** What a cashier's role may hold besides without becoming more than that. */
const POS_EXTRA_PERMISSIONS: readonly string[] = [
  "pos:movimientos",
  "facturas_venta_electronicas:crear_borrador",
  "facturas_venta_electronicas:sincronizar",
];

/** One older permission stood for several of today's. */
const POS_WIDENING: readonly [held: string, gives: readonly string[]][] = [
  ["pos:movimientos", ["pos:ingresos", "pos:retiros"]],
  ["pos:vender", PERMISOS_DE_COBRO],
  ["pos:ver", ["pos:historial", "pos:reimprimir"]],
];

export function permissionsOfRole(rol: RegistroRol | null | undefined): string[] {
  const permissions = rol?.permissions;
  return Array.isArray(permissions) ? permissions.filter((id): id is string => typeof id === "string") : [];
}

/** Whether a role grants a permission. */
export function holds(rol: RegistroRol | null | undefined, permission: string): boolean {
  const held = permissionsOfRole(rol);
  if (held.includes(FULL_ACCESS)) return true;
  const asked = currentId(permission);
  if (asked.startsWith("pos:")) {
    if (rol?.tipo === "POS" && rol.activo === false) return false;
    return effectivePosPermissions(held, rol?.posVersion).includes(asked);
  }
  return held.includes(asked) || held.includes(LEGACY_ID_OF.get(asked) ?? asked);
}

export function holdsAny(rol: RegistroRol | null | undefined, permissions: readonly string[]): boolean {
  return permissions.some((permission) => holds(rol, permission));
}

function currentId(permission: string): string {
  return Object.hasOwn(LEGACY_PERMISSION_ALIASES, permission)
    ? (LEGACY_PERMISSION_ALIASES[permission] ?? permission)
    : permission;
}

/** The point-of-sale permissions behind a list of held ids. Version 2 of the profiles names each of them itself. */
export function effectivePosPermissions(permissions: readonly string[], posVersion?: unknown): string[] {
  const effective = new Set(permissions.filter((id) => POS_ONLY_PERMISSIONS.includes(id)));
  if (aNumero(posVersion) !== 2) {
    for (const [held, gives] of POS_WIDENING) {
      if (permissions.includes(held)) for (const id of gives) effective.add(id);
    }
  }
  return [...effective];
}

/** The listed permission that brings this one along, where it isn't listed itself. */
export function vieneCon(permission: string, permissions: readonly string[]): string {
  if (permissions.includes(permission)) return "";
  if (permissions.includes(FULL_ACCESS)) return FULL_ACCESS;
  if (!effectivePosPermissions(permissions).includes(permission)) return "";
  return (
    POS_WIDENING.find(([held, gives]) => permissions.includes(held) && gives.includes(permission))?.[0] ?? ""
  );
}

/** A cashier's role: the counter and nothing else. */
export function isPosOnlyRole(rol: RegistroRol | null | undefined): boolean {
  const held = permissionsOfRole(rol);
  return (
    held.includes("pos:ver") &&
    held.every((id) => POS_ONLY_PERMISSIONS.includes(id) || POS_EXTRA_PERMISSIONS.includes(id))
  );
}

/** Sees the expenses of some accounts only. */
export function isRestrictedExpenseView(permissions: readonly string[]): boolean {
  return (
    !permissions.includes(FULL_ACCESS) &&
    !permissions.includes("gastos:ver") &&
    permissions.includes("gastos:ver_por_cuenta")
  );
}

/** Begins the permissions that open one expense account each. */
export const EXPENSE_ACCOUNT_PREFIX = "gastos:cuenta:";

/** The expense accounts of a role; its own list wins over its permission entries when it names any. */
export function expenseAccountsOfRole(rol: RegistroRol | null | undefined): string[] {
  const listed = Array.isArray(rol?.expenseAccounts) ? rol.expenseAccounts.map(nombreDeCuenta) : [];
  const named = listed.filter((cuenta) => cuenta !== "");
  if (named.length > 0) return [...new Set(named)];
  const granted = permissionsOfRole(rol)
    .filter((id) => id.startsWith(EXPENSE_ACCOUNT_PREFIX))
    .map((id) => decodeAccount(id.slice(EXPENSE_ACCOUNT_PREFIX.length)).trim());
  return [...new Set(granted.filter((cuenta) => cuenta !== ""))];
}

function nombreDeCuenta(valor: unknown): string {
  return valor === 0 || valor === false ? "" : aTexto(valor).trim();
}

function decodeAccount(encoded: string): string {
  try {
    return decodeURIComponent(encoded);
  } catch {
    return encoded;
  }
}
