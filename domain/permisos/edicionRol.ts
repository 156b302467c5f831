import { plegarPalabras } from "../texto";
import { type RoleCategory, roleFromName } from "./categoriaRol";
import { LEGACY_PERMISSION_ALIASES, permissionsOfRole } from "./permisos";
import type { Rol } from "./roles";

/** What somebody has changed of a role. */
export interface CambiosDeRol {
  nombre: string;
  /** By permission: given or taken. What isn't named stays as it is. */
  permisos: Readonly<Record<string, boolean>>;
  expenseAccounts: readonly string[];
}

interface LugarDeTrabajo {
  /** That of its first role. */
  id: string;
  nombre: string;
  /** "Su gente trabaja en …" */
  donde: string;
}

/** Where people work: chosen when their role is made, and kept in its id. */
export const LUGARES_DE_TRABAJO: Readonly<Record<RoleCategory, LugarDeTrabajo>> = {
  admin: { id: "oficina", nombre: "Oficina", donde: "la oficina" },
  vendedor: { id: "vendedor", nombre: "Ventas", donde: "las rutas de ventas" },
  mercaderista: { id: "mercaderista", nombre: "Mercadeo", donde: "las visitas de mercadeo" },
  entregador: { id: "entregador", nombre: "Entregas", donde: "las entregas" },
  supervisor: { id: "supervisor", nombre: "Supervisión", donde: "la supervisión" },
};

/** Where the people of a role work, in the words of the company. */
export function trabajoDeRol({ id, tipo }: Pick<Rol, "id" | "tipo">): string {
  return tipo === "POS" ? "el mostrador" : LUGARES_DE_TRABAJO[roleFromName(id)].donde;
}

/** "vendedor_2": devices tell by a role's id which module its people work in, also for colleagues. */
export function idDeRolNuevo(lugar: string, usados: readonly string[]): string {
  for (let n = 1; ; n += 1) {
    const propuesto = n === 1 ? lugar : `${lugar}_${n}`;
    if (!usados.includes(propuesto)) return propuesto;
  }
}

/** Why a role can't have this name; empty when it can. */
export function motivoDeNombreDeRol(
  nombre: string,
  rol: Pick<Rol, "id"> | null,
  roles: readonly Rol[],
): string {
  const plegado = plegarPalabras(nombre);
  if (plegado === "") return "Escribe el nombre del rol.";
  const otro = roles.find((uno) => uno.id !== rol?.id && plegarPalabras(uno.nombre) === plegado);
  return otro ? `Ya existe el rol ${otro.nombre}.` : "";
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
