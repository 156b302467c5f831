import { isSellerRoleName } from "./categoriaRol";
import { FULL_ACCESS, permissionsOfRole, type RegistroRol } from "./permisos";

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
