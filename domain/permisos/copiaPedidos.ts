import { isSellerRoleName, roleFromName } from "./categoriaRol";
import { FULL_ACCESS, holdsAny, permissionsOfRole, type RegistroRol } from "./permisos";

/** One of these lets office and field staff hold all orders on their device. */
export const ORDERS_V2_GLOBAL_PERMISSIONS: readonly string[] = [
  "pedidos:ver",
  "pedidos:crear",
  "pedidos:editar",
  "pedidos:eliminar",
  "pedidos:cambiar_estado",
  "pedidos:imprimir",
  "pedidos:anular",
  "pedidos:editar_descuentos",
  "pedidos:editar_precios",
  "entregas:ver",
  "entregas:asignar",
  "entregas:editar",
  "entregas:registrar",
  "ventas:ver",
  "ventas:ver_detalle",
  "ventas:exportar",
  "reportes:ventas",
  "reportes:ver",
  "dashboard:ver",
  "liquidaciones:ver",
  "rentabilidad:ver",
  "utilidad:ver_detalle",
  "rentabilidad:ver_producto",
  "rentabilidad:ver_cliente",
];

const STAFF_ROLES = ["administrador", "asistente", "entregador", "mercaderista", "supervisor"];

/** The switch of a person that opens the orders to him, whatever his role is. */
export const VE_TODOS_LOS_PEDIDOS = "Ve los pedidos de toda la empresa";

/** Stands where orders would for whoever doesn't get them. */
export const NO_VE_LOS_PEDIDOS = `Tu usuario no recibe los pedidos de la empresa. Pide que enciendan «${VE_TODOS_LOS_PEDIDOS}» en tu ficha, en Personas y roles.`;

/** Whether a person may hold all orders on the device. Server and device make the same test. */
export function mayHoldOrderCopy(
  usuario: { puede_ver_todos_pedidos?: unknown },
  roleId: string,
  rol: RegistroRol & { nombre?: unknown },
): boolean {
  if (isSellerRoleName(roleId) || isSellerRoleName(rol.nombre)) return true;
  if (usuario.puede_ver_todos_pedidos === true) return true;
  if (!STAFF_ROLES.includes(roleId)) return false;
  const held = permissionsOfRole(rol);
  return held.includes(FULL_ACCESS) || ORDERS_V2_GLOBAL_PERMISSIONS.some((id) => held.includes(id));
}

/** Their screens show orders: a route without them says that nobody was visited, and a client's card that he buys nothing. */
const CON_PEDIDOS = [
  "pedidos:ver",
  "pedidos:crear",
  "entregas:ver",
  "entregas:crear_manifiesto",
  "clientes:ver_kpi",
];

/** Whether the screens that a role opens stay empty until its people get the orders by their switch. */
export function necesitaVerTodos(rol: RegistroRol & { id: string; nombre?: unknown }): boolean {
  // Delivery persons work with the orders of their routes.
  if (roleFromName(rol.id) === "entregador") return false;
  return holdsAny(rol, CON_PEDIDOS) && !mayHoldOrderCopy({}, rol.id, rol);
}
