import { plegarPalabras } from "../texto";
import { type RoleCategory, roleFromName } from "./categoriaRol";
import { LEGACY_PERMISSION_ALIASES, permissionsOfRole } from "./permisos";
import { categoryOfRole, type Rol } from "./roles";

/** What somebody has changed of a role. */
export interface CambiosDeRol {
  nombre: string;
  /** By permission: given or taken. What isn't named stays as it is. */
  permisos: Readonly<Record<string, boolean>>;
  expenseAccounts: readonly string[];
}

/** The id of a new role follows from its name: devices tell by either which module its people work in. */
export function idDeRolNuevo(nombre: string, usados: readonly string[]): string {
  const id = plegarPalabras(nombre).replaceAll(" ", "_");
  for (let n = 1; ; n += 1) {
    const propuesto = n === 1 ? id : `${id}_${n}`;
    if (!usados.includes(propuesto)) return propuesto;
  }
}

/** Why a role can't have this name; empty when it can. */
export function motivoDeNombreDeRol(nombre: string, rol: Rol | null, roles: readonly Rol[]): string {
  const plegado = plegarPalabras(nombre);
  if (plegado === "") return "Escribe el nombre del rol.";
  const otro = roles.find((uno) => uno.id !== rol?.id && plegarPalabras(uno.nombre) === plegado);
  if (otro) return `Ya existe el rol ${otro.nombre}.`;
  if (rol && categoryOfRole(rol) !== roleFromName(nombre)) {
    return "Con ese nombre su gente pasaría a otro módulo. Crea un rol nuevo y dáselo.";
  }
  return "";
}

/** The permissions that the role lists, under their present ids. */
export function permisosElegidos(rol: { permissions?: unknown } | null): ReadonlySet<string> {
  return new Set(permissionsOfRole(rol).map(idVigente));
}

/** The list to store: `guardados` is what stands there now, which somebody else may have changed meanwhile. */
export function conPermisos(
  guardados: readonly string[],
  cambios: Readonly<Record<string, boolean>>,
): string[] {
  const quedan = guardados.filter((id) => cambios[idVigente(id)] === undefined);
  const dados = Object.entries(cambios).flatMap(([id, dado]) => (dado ? [id] : []));
  return [...quedan, ...dados];
}

const idVigente = (id: string): string => LEGACY_PERMISSION_ALIASES[id] ?? id;

/** Where the people of a role work, in the words of the sign-in screen. */
export const TRABAJO_DE_ROL: Readonly<Record<RoleCategory, string>> = {
  admin: "la oficina",
  vendedor: "la ruta de ventas",
  mercaderista: "las visitas de mercaderistas",
  entregador: "las entregas",
  supervisor: "la supervisión",
};
