import { isMerchandiserRoleName, moduloDeRol } from "../permisos/categoriaRol";
import { MODULOS, nombreDePermiso } from "../permisos/modulos";
import { FULL_ACCESS, holds, holdsAny, type RegistroRol } from "../permisos/permisos";
import { leerAcceso } from "../punto-venta/accesos";
import type { Usuario } from "./usuario";

type Persona = Pick<Usuario, "roleId" | "activo" | "accesoPos">;

/** Who can end each kind of work that people are given. What it takes is his place of work, and what his role grants. */
const QUIEN_PUEDE = [
  // Calls, promises, tasks: everybody has them in his calendar.
  ["ACTIVIDADES", () => true],
  // He finds them in the module of the visits.
  ["VISITAS", ({ roleId }, rol) => isMerchandiserRoleName(roleId) && holdsAny(rol, MODULOS.VISITAS.abren)],
  // He starts and closes them in the panel of the delivery persons, and nowhere else.
  ["RUTAS", ({ roleId }, rol) => moduloDeRol(roleId) === "entregador" && holds(rol, "entregas:registrar")],
  // A cashier whose access to the tills is switched off doesn't come in any more; who sets them up does.
  [
    "TURNOS",
    ({ accesoPos }, rol) =>
      (leerAcceso(accesoPos).activo || holds(rol, "pos:administrar")) && holds(rol, "pos:cerrar"),
  ],
] as const satisfies readonly (readonly [string, (persona: Persona, rol: RegistroRol) => boolean])[];

export type Encargo = (typeof QUIEN_PUEDE)[number][0];

/** What somebody can be given to do. The server notes it in his profile: a device knows no colleague's rights. */
export function encargosDe(persona: Persona, rol: RegistroRol): Encargo[] {
  if (persona.activo === false) return [];
  return QUIEN_PUEDE.filter(([, puede]) => puede(persona, rol)).map(([encargo]) => encargo);
}

const SIN_ESTO: readonly (readonly [Encargo, permiso: string, loQuePierde: string])[] = [
  ["VISITAS", MODULOS.VISITAS.abren[0], "no recibe visitas"],
  ["RUTAS", "entregas:registrar", "no recibe rutas"],
];

/** What people of a place of work aren't given for want of one right; empty where nothing is missing. */
export function loQueNoRecibe(roleId: string, permissions: readonly string[]): string {
  const todo = encargosDe({ roleId }, { permissions: [FULL_ACCESS] });
  const recibe = encargosDe({ roleId }, { permissions });
  const falta = SIN_ESTO.find(([encargo]) => todo.includes(encargo) && !recibe.includes(encargo));
  return falta ? `Sin «${nombreDePermiso(falta[1])}» ${falta[2]}.` : "";
}

/** Whether somebody can be given this, as his profile says. */
export function puedeRecibir(persona: Pick<Usuario, "encargos">, encargo: Encargo): boolean {
  return persona.encargos?.includes(encargo) === true;
}
