import { findUserInList, type Usuario } from "../identidad/usuario";
import { aNumero } from "../numero";
import { aTexto, enMinusculas } from "../texto";
import { type RoleCategory, roleFromName } from "./categoriaRol";
import { PERMISOS_GESTION_USUARIOS } from "./grupos";
import { holds, holdsAny, isPosOnlyRole, permissionsOfRole, type RegistroRol } from "./permisos";

/** A role as every screen has it. Stored under `roles/<id>`. */
export type Rol = {
  id: string;
  nombre: string;
  permissions: string[];
  expenseAccounts: string[];
  /** Only on the profile of a cashier, as are the next four. */
  tipo?: "POS";
  descripcion?: string;
  activo?: boolean;
  /** 2: every action is held by its own permission; before that broad ones implied narrower ones. */
  posVersion?: number;
  /** The largest discount, in percent, that the cashier may give. */
  descuentoMaximo?: number;
};

/** A role record of any age, or whatever else was stored, as a role. */
export function normalizeRole(valor: unknown): Rol {
  const campos: { [campo: string]: unknown } =
    typeof valor === "object" && valor !== null ? { ...valor } : {};
  const rol: Rol = {
    id: aTexto(campos.id).trim(),
    nombre: aTexto(campos.nombre).trim() || "Sin Nombre",
    permissions: textos(campos.permissions),
    expenseAccounts: textos(campos.expenseAccounts),
  };
  if (campos.tipo !== "POS") return rol;
  return {
    ...rol,
    tipo: "POS",
    descripcion: aTexto(campos.descripcion).trim(),
    activo: campos.activo !== false,
    posVersion: aNumero(campos.posVersion) || 1,
    descuentoMaximo: typeof campos.descuentoMaximo === "number" ? campos.descuentoMaximo : 100,
  };
}

function textos(valor: unknown): string[] {
  if (!Array.isArray(valor)) return [];
  return [...new Set(valor.map((elemento) => aTexto(elemento).trim()).filter((texto) => texto !== ""))];
}

type RolConId = RegistroRol & { id?: unknown };

/** Whether the role with this id, among those known, grants a permission. */
export function roleHasPermission(roleId: string, permission: string, roles: readonly RolConId[]): boolean {
  return holds(
    roles.find(({ id }) => id === roleId),
    permission,
  );
}

/**
 * As `roleHasPermission`, for any of several and before the roles are settled. It looks at the list of permissions
 * only, so a closed point-of-sale profile passes here: what it opens asks again.
 */
export function roleHasAnyPermission(
  roleId: string,
  permissions: readonly string[],
  roles: readonly RolConId[] = [],
): boolean {
  if (roleId === "") return false;
  const rol = roles.find(({ id }) => id === roleId);
  return holdsAny({ permissions: rol?.permissions }, permissions);
}

/** Whether a role is of the office: its people work there, and it holds more than the counter. */
export function isOfficeRole(rol: RolConId & { nombre?: unknown }): boolean {
  return categoryOfRole(rol) === "admin" && !isPosOnlyRole(rol);
}

/**
 * The category of a role record. Its id says it, which is all that devices know of a colleague's role: whatever the role
 * is called, its people stay where they work.
 */
export function categoryOfRole(rol: { id?: unknown; nombre?: unknown }): RoleCategory {
  return roleFromName(aTexto(rol.id).trim() || rol.nombre);
}

export function puedeGestionarUsuarios(rol: RegistroRol | null | undefined, habilitado: boolean): boolean {
  return habilitado && permissionsOfRole(rol).some((id) => PERMISOS_GESTION_USUARIOS.includes(id));
}

/** The open session, as kept on the device. */
export interface SesionAplicacion {
  /** Id of the profile. */
  user: string;
  role: string;
  roleId?: string;
  displayName?: string;
}

/** The role id of a session: by the profile's present record, else by what the session was opened with. */
export function resolverIdRolSesion(
  sesion: SesionAplicacion | null | undefined,
  usuarios: readonly Usuario[] = [],
): string {
  if (!sesion) return "";
  const usuario = findUserInList(usuarios, sesion.user);
  return aTexto(usuario?.roleId).trim() || aTexto(sesion.roleId).trim() || aTexto(sesion.role).trim();
}

export function clasificarRolSesion(
  sesion: SesionAplicacion | null | undefined,
  rol?: string,
): RoleCategory | undefined {
  return sesion ? roleFromName(rol || sesion.roleId || sesion.role) : undefined;
}

/** The one field role that an application is built for. */
export type DistributionTarget = Exclude<RoleCategory, "admin">;

const TARGETS: readonly DistributionTarget[] = ["vendedor", "mercaderista", "entregador", "supervisor"];

/** Reads the build's setting; any other text means that the application serves all roles. */
export function readDistributionTarget(setting: unknown): DistributionTarget | undefined {
  const folded = enMinusculas(setting);
  return TARGETS.find((target) => target === folded);
}

export function roleMatchesTarget(
  target: DistributionTarget | undefined,
  rol: string | undefined,
  alternativa?: string,
): boolean {
  return target === undefined || roleFromName(rol || alternativa) === target;
}
