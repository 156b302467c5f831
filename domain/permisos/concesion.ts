import { mayHoldOrderCopy } from "./copiaPedidos";
import {
  EXPENSE_ACCOUNT_PREFIX,
  effectivePosPermissions,
  expenseAccountsOfRole,
  FULL_ACCESS,
  holds,
  permissionsOfRole,
  type RegistroRol,
} from "./permisos";
import { isOfficeRole } from "./roles";

type RolConNombre = RegistroRol & { id?: unknown; nombre?: unknown };

/** Somebody who gives rights to others, or would change somebody who has some. */
export interface QuienConcede {
  usuario: { puede_ver_todos_pedidos?: unknown };
  roleId: string;
  /** With its id. */
  rol: RolConNombre;
}

/** Nobody gives away a right that he doesn't have: else the right to edit roles would be every right. */
export function concedePermisos(
  { rol }: Pick<QuienConcede, "rol">,
  antes: RegistroRol | null,
  despues: RegistroRol | null,
): boolean {
  const tenidos = new Set([...losQueDa(antes), ...losQueDa(rol)]);
  const cuentas = new Set([...expenseAccountsOfRole(antes), ...expenseAccountsOfRole(rol)]);
  return (
    losQueDa(despues).every((id) => tenidos.has(id) || holds(rol, id)) &&
    (holds(rol, "gastos:ver") || expenseAccountsOfRole(despues).every((cuenta) => cuentas.has(cuenta)))
  );
}

/** The largest discount that a person may give, in percent: only profiles of the counter have a limit. */
export function limiteDeDescuento(rol: RegistroRol & { descuentoMaximo?: unknown }): number {
  return rol.tipo === "POS" && typeof rol.descuentoMaximo === "number" ? rol.descuentoMaximo : 100;
}

/** Nobody lets others give more of a discount than he may give himself. */
export function concedeDescuento(
  { rol }: Pick<QuienConcede, "rol">,
  antes: RegistroRol | null,
  despues: RegistroRol | null,
): boolean {
  const daHasta = (uno: RegistroRol | null) =>
    uno && holds(uno, "pedidos:editar_descuentos") ? limiteDeDescuento(uno) : 0;
  return daHasta(despues) <= Math.max(daHasta(antes), daHasta(rol));
}

/** Names open doors, too: a seller may hold all orders on his device, and the office sells where others can't. */
export function concedeNombre(
  quien: QuienConcede,
  id: string,
  antes: RolConNombre | null,
  despues: RolConNombre | null,
): boolean {
  if (!despues || holds(quien.rol, FULL_ACCESS)) return true;
  const puertas = [
    { abre: (rol: RolConNombre) => mayHoldOrderCopy({}, id, rol), suya: recibePedidos(quien) },
    { abre: (rol: RolConNombre) => isOfficeRole({ ...rol, id }), suya: isOfficeRole(quien.rol) },
  ];
  return puertas.every(({ abre, suya }) => !abre(despues) || suya || (antes !== null && abre(antes)));
}

/** What can't be given can't be taken away either: else one edit would undo all administrators. */
export function alcanzaRol(has: (permiso: string) => boolean, rol: RegistroRol | null): boolean {
  return !permissionsOfRole(rol).includes(FULL_ACCESS) || has(FULL_ACCESS);
}

/** Whether he may make somebody work in this role. */
export function puedeDarRol(quien: QuienConcede, roleId: string, rol: RolConNombre | null): boolean {
  return concedePermisos(quien, null, rol) && concedeNombre(quien, roleId, null, rol);
}

export function puedeAbrirPedidos(quien: QuienConcede): boolean {
  return holds(quien.rol, FULL_ACCESS) || recibePedidos(quien);
}

/** Who may do more than somebody is not renamed, moved, switched off or given a password by him. */
export function puedeCambiarA(
  quien: QuienConcede,
  persona: { roleId?: unknown; puede_ver_todos_pedidos?: unknown },
  suRol: RolConNombre | null,
): boolean {
  const roleId = typeof persona.roleId === "string" ? persona.roleId : "";
  return (
    puedeDarRol(quien, roleId, suRol) &&
    (persona.puede_ver_todos_pedidos !== true || puedeAbrirPedidos(quien))
  );
}

function recibePedidos({ usuario, roleId, rol }: QuienConcede): boolean {
  return mayHoldOrderCopy(usuario, roleId, rol);
}

/** Expense accounts aside, which a role may also name in a list of their own. */
function losQueDa(rol: RegistroRol | null): string[] {
  const permissions = permissionsOfRole(rol).filter((id) => !id.startsWith(EXPENSE_ACCOUNT_PREFIX));
  return [...permissions, ...effectivePosPermissions(permissions, rol?.posVersion)];
}
