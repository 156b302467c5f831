/*
 * Defines the roles that firstRecords.ts stores in a new company, or adds to one that was never
 * given them. Permissions are either named one by one or gathered by prefix from the catalogue
 * when the module loads. A stored role keeps the list it was created with, so a later change here
 * doesn't reach companies that already have it. The id "administrador" must match the one in
 * firstAdministrator.ts, which writes that role for the first user.
 */
import { PERMISSION_CATALOG } from "#domain/permisos/catalogo";
import { PERMISOS_DE_COBRO } from "#domain/permisos/permisos";
import type { Rol } from "#domain/permisos/roles";

/** Every permission whose id begins so. */
function todos(...prefijos: string[]): string[] {
  // The answer follows the catalogue's order, and an id that fits several prefixes comes once. A
  // prefix that fits nothing adds nothing and raises no error. The colon matters: "ventas:" takes
  // one whole group, while "productos:ver" also takes any longer id that begins so.
  return PERMISSION_CATALOG.map(({ id }) => id).filter((id) => prefijos.some((uno) => id.startsWith(uno)));
}

/**
 * Shared by `cajero` and `supervisor_caja`, so a permission added here widens both; what only the
 * supervisor may do belongs in his own list.
 */
const CAJERO = [
  "pos:ver",
  "pos:vender",
  "pos:abrir",
  "pos:cerrar",
  "pos:historial",
  "pos:reimprimir",
  ...PERMISOS_DE_COBRO,
  "clientes:crear",
];

/**
 * Only the name and the permissions are required; the two till roles also set fields such as
 * `posVersion` and `descuentoMaximo`.
 */
export type FirstRole = Partial<Rol> & Pick<Rol, "nombre" | "permissions">;

/**
 * The work that people of a distributor do, by role id. Who holds a copy of all orders on his device, and which module
 * opens for whom, also rests on these ids.
 */
export const FIRST_ROLES: Readonly<Record<string, FirstRole>> = {
  administrador: { nombre: "Administrador", permissions: ["admin:full_access"] },
  asistente: {
    nombre: "Asistente",
    permissions: [
      ...todos("pedidos:", "entregas:", "clientes:", "visitas:", "ventas:", "crm:", "tareas:", "ofertas:"),
      ...todos("productos:ver", "inventario:ver", "reportes:"),
      "dashboard:ver",
      "kpi:ver_global",
      "kpi:ver_cliente",
      "incentivos:ver",
      "fidelizacion:ver",
    ],
  },
  contabilidad: {
    nombre: "Contabilidad",
    permissions: [
      ...todos("contabilidad:"),
      "pedidos:ver",
      "pedidos:imprimir",
      "ventas:exportar",
      "gastos:ver",
      "compras:ver",
      "compras:crear",
      "compras:editar",
      "compras:recibir_mercancia",
      "liquidaciones:ver",
    ],
  },
  vendedor: {
    nombre: "Vendedor",
    permissions: [
      ...todos("ventas:", "fidelizacion:").filter((id) => id !== "fidelizacion:gestionar"),
      "pedidos:ver",
      "pedidos:crear",
      "pedidos:editar",
      "pedidos:imprimir",
      "clientes:ver",
      "clientes:crear",
      "clientes:editar",
      "clientes:ver_kpi",
      "clientes:agregar_comentarios",
      "visitas:ver",
      "ofertas:ver",
      "incentivos:ver_progreso",
    ],
  },
  mercaderista: {
    nombre: "Mercaderista",
    permissions: [
      "clientes:ver",
      "clientes:agregar_comentarios",
      "visitas:ver",
      "visitas:finalizar",
      "pedidos:ver",
    ],
  },
  supervisor: {
    nombre: "Supervisor",
    permissions: [
      ...todos("supervision:", "visitas:", "ventas:"),
      "pedidos:ver",
      "clientes:ver",
      "clientes:ver_seguimiento",
      "clientes:agregar_comentarios",
      "reportes:ver",
      "kpi:ver_global",
    ],
  },
  entregador: {
    nombre: "Entregador",
    permissions: ["entregas:registrar", "entregas:ver", "clientes:ver"],
  },
  cajero: {
    nombre: "Cajero",
    tipo: "POS",
    descripcion: "Vende, abre y cierra su caja.",
    activo: true,
    posVersion: 2,
    descuentoMaximo: 5,
    permissions: CAJERO,
  },
  supervisor_caja: {
    nombre: "Supervisor de caja",
    tipo: "POS",
    descripcion: "Además revisa cierres, recibe devoluciones y configura las cajas.",
    activo: true,
    posVersion: 2,
    descuentoMaximo: 20,
    permissions: [
      ...CAJERO,
      "pos:ingresos",
      "pos:retiros",
      "pos:devolver",
      "pos:administrar",
      "pedidos:editar_descuentos",
    ],
  },
};
