/** Permissions that are asked for as a whole: any one of a list opens the area. */

export const ANALYTICS_PERMISSIONS: readonly string[] = [
  "kpi:ver_config",
  "kpi:editar_config",
  "kpi:ver_cliente",
  "kpi:ver_global",
  "incentivos:ver",
  "incentivos:ver_progreso",
  "ventas:ver",
  "reportes:ver",
  "dashboard:ver",
  "liquidaciones:ver",
  "rentabilidad:ver",
];

/** Who sees what can be won, and how far everybody is. */
export const INCENTIVES_PERMISSIONS: readonly string[] = ["incentivos:ver", "incentivos:ver_progreso"];

/** Who reads what was written about clients. */
export const COMMENTS_PERMISSIONS: readonly string[] = [
  "clientes:ver",
  "clientes:ver_detalle",
  "clientes:ver_kpi",
  "clientes:ver_seguimiento",
  "clientes:agregar_comentarios",
  "reportes:clientes",
];

export const EXPENSE_PERMISSIONS: readonly string[] = ["gastos:ver", "gastos:ver_por_cuenta"];

export const MAILBOX_PERMISSIONS: readonly string[] = [
  "buzon:sincronizar",
  "buzon:revisar",
  "buzon:conciliar",
  "buzon:descartar",
  "buzon:descargar",
  "buzon:limpiar",
];

/** Each view of the accounting area with its permission. */
const ACCOUNTING_VIEW_PERMISSIONS = {
  RESUMEN: "contabilidad:ver_resumen",
  ESTADOS: "contabilidad:ver_estados_financieros",
  MOVIMIENTOS: "contabilidad:ver_movimientos",
  AUXILIARES: "contabilidad:ver_auxiliares",
  CATALOGO: "contabilidad:ver_catalogo_cuentas",
  CONTROL: "contabilidad:ver_control",
  CONFIGURACION: "contabilidad:ver_configuracion",
} as const;

export const ACCOUNTING_PERMISSIONS: readonly string[] = [
  "contabilidad:ver",
  ...Object.values(ACCOUNTING_VIEW_PERMISSIONS),
  "documentos_electronicos:ver_facturas_venta",
  "documentos_electronicos:ver_soportes",
  "facturas_venta_electronicas:ver",
];

/** Users and roles are managed by whoever holds one of these. */
export const PERMISOS_GESTION_USUARIOS: readonly string[] = [
  "admin:full_access",
  "roles:ver",
  "roles:crear",
  "roles:editar",
  "roles:eliminar",
  "usuarios:ver",
  "usuarios:crear",
  "usuarios:editar",
  "usuarios:eliminar",
  "usuarios:resetear_password",
];

/** Any one of them shows what the company offers. */
export const OFFERS_PERMISSIONS: readonly string[] = [
  "ofertas:ver",
  "ofertas:crear",
  "ofertas:editar",
  "ofertas:eliminar",
  "ofertas:activar_desactivar",
  "incentivos:ver",
];

/** Each changes something of a product that is there: how it is described, its prices, what it costs, how many there are. */
export const PERMISOS_DE_PRODUCTO: readonly string[] = [
  "productos:editar",
  "productos:editar_precios",
  "productos:editar_costos",
  "inventario:ajustar_stock",
];
