/*
 * Holds the permissions as blocks that give a section name and an icon once for many ids, and
 * unrolls them on load into one flat list of rows. The payment methods bring their own permission
 * ids and names, which are spread in at the end of the first block, so a method added there
 * appears here without an edit. The types are read off the same literal, which leaves the block
 * list as the one place to change. Order matters at both levels: that of the blocks gives the
 * order of the sections, that of the keys within a block gives the order of its rows.
 */
import { MEDIOS_DE_PAGO } from "../punto-venta/medios";

/**
 * Every permission that a role can be given, in the order in which screens show them. Rows with the same group
 * stand together and are one section; only the icon differs.
 */
const CATALOGO = [
  {
    group: "Punto de venta",
    icon: "Package",
    permissions: {
      "pos:ver": "Acceder al punto de venta",
      "pos:vender": "Cobrar ventas en caja",
      "pos:abrir": "Abrir caja",
      "pos:cerrar": "Realizar arqueo y cierre",
      "pos:movimientos": "Registrar ingresos y retiros de caja",
      "pos:devolver": "Devolver ventas del POS",
      "pos:administrar": "Configurar cajas y supervisar turnos",
      "pos:ingresos": "Registrar ingresos de caja",
      "pos:retiros": "Registrar retiros de caja",
      "pos:historial": "Consultar historial y movimientos",
      "pos:reimprimir": "Reimprimir comprobantes",
      ...Object.fromEntries(
        MEDIOS_DE_PAGO.map(({ permiso, nombreDelPermiso }) => [permiso, nombreDelPermiso]),
      ),
    },
  },
  {
    group: "Administración",
    icon: "Shield",
    permissions: { "admin:full_access": "Acceso Total (Super Admin)" },
  },
  { group: "Dashboard", icon: "BarChart", permissions: { "dashboard:ver": "Ver Dashboard" } },
  {
    group: "Pedidos",
    icon: "Package",
    permissions: {
      "pedidos:ver": "Ver Pedidos",
      "pedidos:crear": "Crear Pedidos Nuevos",
      "pedidos:editar": "Editar Pedidos Existentes",
      "pedidos:eliminar": "Eliminar Pedidos",
      "pedidos:cambiar_estado": "Cambiar Estado de Pedidos",
      "pedidos:imprimir": "Imprimir Pedidos",
      "pedidos:anular": "Anular Pedidos",
      "pedidos:editar_descuentos": "Modificar Descuentos en Pedidos",
      "pedidos:editar_precios": "Modificar Precios en Pedidos",
      "pedidos:gestionar_devoluciones": "Gestionar Devoluciones",
    },
  },
  {
    group: "Productos e Inventario",
    icon: "Box",
    permissions: {
      "productos:ver": "Ver Productos",
      "productos:crear": "Crear Productos",
      "productos:editar": "Editar Productos",
      "productos:eliminar": "Eliminar Productos",
      "productos:ver_costos": "Ver Costos de Productos",
      "productos:editar_costos": "Editar Costos de Productos",
      "productos:ver_precios": "Ver Precios de Productos",
      "productos:editar_precios": "Editar Precios de Productos",
      "inventario:ver": "Ver Inventario",
      "inventario:editar": "Editar Inventario",
      "inventario:ajustar_stock": "Ajustar Existencias",
    },
  },
  {
    group: "Clientes",
    icon: "Users",
    permissions: {
      "clientes:ver": "Ver Clientes",
      "clientes:crear": "Crear Clientes Nuevos",
      "clientes:editar": "Editar Clientes",
      "clientes:eliminar": "Eliminar Clientes",
      "clientes:ver_detalle": "Ver Detalle de Clientes",
      "clientes:ver_kpi": "Ver Indicadores de Clientes",
      "clientes:ver_seguimiento": "Ver Seguimiento de Clientes",
      "clientes:agregar_comentarios": "Agregar Comentarios a Clientes",
      "clientes:ver_facturas": "Ver Facturas de Clientes",
      "clientes:ver_todos": "Consultar cualquier cliente de la empresa",
    },
  },
  {
    group: "CRM",
    icon: "Activity",
    permissions: {
      "tareas:ver": "Ver Mis Tareas",
      "tareas:crear": "Crear Tareas",
      "tareas:editar": "Editar Tareas Propias",
      "tareas:eliminar": "Eliminar Tareas",
      "tareas:aprobar": "Aprobar Tareas",
    },
  },
  {
    group: "CRM",
    icon: "Briefcase",
    permissions: {
      "crm:ver": "Ver CRM",
      "crm:oportunidades_crear": "Crear Oportunidades",
      "crm:oportunidades_editar": "Editar Oportunidades",
      "crm:oportunidades_eliminar": "Eliminar Oportunidades",
    },
  },
  {
    group: "CRM",
    icon: "Activity",
    permissions: {
      "crm:actividades_crear": "Crear Actividades",
      "crm:actividades_editar": "Editar Actividades",
      "crm:actividades_eliminar": "Eliminar Actividades",
      "crm:actividades_finalizar": "Finalizar Actividades",
    },
  },
  { group: "CRM", icon: "TrendingUp", permissions: { "crm:campanas_gestionar": "Gestionar Campañas" } },
  {
    group: "Supervisión",
    icon: "Eye",
    permissions: { "supervision:ver": "Ver registros propios de supervisión" },
  },
  {
    group: "Supervisión",
    icon: "Activity",
    permissions: { "supervision:gestionar": "Crear auditorías, coaching e intervenciones" },
  },
  {
    group: "Supervisión",
    icon: "Users",
    permissions: { "supervision:ver_equipo": "Ver registros de todo el equipo de supervisión" },
  },
  {
    group: "Visitas",
    icon: "MapPin",
    permissions: {
      "visitas:ver": "Ver Visitas",
      "visitas:crear": "Crear Visitas",
      "visitas:editar": "Editar Visitas",
      "visitas:eliminar": "Eliminar Visitas",
      "visitas:finalizar": "Finalizar Visitas",
    },
  },
  {
    group: "Ofertas",
    icon: "Gift",
    permissions: {
      "ofertas:ver": "Ver Ofertas",
      "ofertas:crear": "Crear Ofertas",
      "ofertas:editar": "Editar Ofertas",
      "ofertas:eliminar": "Eliminar Ofertas",
      "ofertas:activar_desactivar": "Activar y Desactivar Ofertas",
    },
  },
  {
    group: "Ventas",
    icon: "DollarSign",
    permissions: {
      "ventas:ver": "Ver Ventas",
      "ventas:ver_detalle": "Ver Detalle de Ventas",
      "ventas:exportar": "Exportar Ventas",
    },
  },
  {
    group: "Entregas",
    icon: "Truck",
    permissions: {
      "entregas:ver": "Ver Entregas",
      "entregas:crear_manifiesto": "Crear Manifiestos",
      "entregas:asignar": "Asignar Entregas",
      "entregas:editar": "Editar Entregas",
      "entregas:registrar": "Registrar Entregas",
      "entregas:ver_rastreo": "Ver Rastreo de Entregas",
      "entregas:configurar_tarifas": "Configurar Tarifas/Rutas de Despacho",
      "entregas:eliminar_manifiesto": "Eliminar Manifiestos",
    },
  },
  {
    group: "Auditoría",
    icon: "TrendingUp",
    permissions: {
      "reportes:ver": "Ver módulo Auditoría (panel principal)",
      "reportes:ventas": "Ver Reporte de Ventas",
      "reportes:inventario": "Ver Reporte de Inventario",
      "reportes:clientes": "Ver Reporte de Clientes",
      "reportes:exportar": "Exportar Reportes",
      "reportes:compras": "Ver Reporte de Compras",
    },
  },
  {
    group: "Cargue de Datos",
    icon: "Upload",
    permissions: {
      "cargue:ver": "Ver Cargue de Datos",
      "cargue:clientes": "Cargar Clientes",
      "cargue:productos": "Cargar Productos",
      "cargue:pedidos": "Cargar Pedidos",
      "cargue:precios": "Cargar Precios",
      "cargue:costos": "Cargar Costos",
    },
  },
  {
    group: "Financiero",
    icon: "PieChart",
    permissions: {
      "costos:ver": "Ver Costos",
      "costos:editar": "Editar Costos",
      "utilidad:ver": "Ver Utilidad",
      "utilidad:ver_detalle": "Ver Detalle de Utilidad",
      "rentabilidad:ver": "Ver módulo Financiero general",
      "rentabilidad:ver_producto": "Ver Rentabilidad por Producto",
      "rentabilidad:ver_cliente": "Ver Rentabilidad por Cliente",
    },
  },
  {
    group: "Cartera",
    icon: "CreditCard",
    permissions: {
      "contabilidad:ver_cartera": "Ver cartera de clientes",
      "contabilidad:gestionar_creditos": "Configurar cupos y plazos",
      "contabilidad:registrar_cobros": "Registrar cobros de cartera",
      "contabilidad:editar_cobros": "Editar cobros de cartera",
      "contabilidad:anular_cobros": "Anular cobros de cartera",
      "contabilidad:gestionar_cobranza": "Gestionar cobranza y compromisos de pago",
    },
  },
  {
    group: "Fidelización",
    icon: "CreditCard",
    permissions: {
      "fidelizacion:ver": "Consultar programas y puntos",
      "fidelizacion:gestionar": "Administrar programas, niveles y recompensas",
      "fidelizacion:canjear": "Canjear beneficios del cliente",
    },
  },
  {
    group: "Contabilidad",
    icon: "CreditCard",
    permissions: {
      "contabilidad:ver": "Ver todas las vistas contables",
      "contabilidad:ver_resumen": "Ver Resumen Contable",
      "contabilidad:ver_estados_financieros": "Ver Estados Financieros",
      "contabilidad:ver_movimientos": "Ver Movimientos Contables",
      "contabilidad:ver_auxiliares": "Ver Auxiliares",
      "contabilidad:ver_catalogo_cuentas": "Ver Catálogo de Cuentas",
      "contabilidad:ver_control": "Ver Control Contable",
      "contabilidad:ver_configuracion": "Ver Configuración Contable",
      "contabilidad:crear_borradores": "Gestionar todos los borradores",
      "contabilidad:crear_comprobantes_manuales": "Crear Comprobantes Manuales",
      "contabilidad:reprocesar_operaciones": "Reprocesar Operaciones",
      "contabilidad:registrar_saldos_favor": "Registrar saldos a favor",
      "contabilidad:conciliar_historico": "Conciliar Histórico",
      "contabilidad:contabilizar": "Contabilizar Comprobantes",
      "contabilidad:reversar": "Reversar Comprobantes",
      "contabilidad:configurar": "Administrar toda la configuración contable",
      "contabilidad:configurar_empresa": "Configurar Empresa Contable",
      "contabilidad:configurar_automatizacion": "Configurar Automatización Contable",
      "contabilidad:administrar_catalogo": "Administrar Catálogo de Cuentas",
      "contabilidad:administrar_periodos": "Administrar Periodos Contables",
      "facturas_venta_electronicas:ver": "Ver documentos electrónicos",
      "documentos_electronicos:ver_facturas_venta": "Ver facturas y notas crédito electrónicas",
      "documentos_electronicos:ver_soportes": "Ver documentos soporte electrónicos",
      "facturas_venta_electronicas:crear_borrador": "Crear borradores de venta en Alegra",
      "facturas_venta_electronicas:sincronizar": "Sincronizar estados de facturas en Alegra",
      "documentos_electronicos:configurar_resoluciones": "Configurar resoluciones fiscales DIAN en Alegra",
    },
  },
  {
    group: "KPIs",
    icon: "Activity",
    permissions: {
      "kpi:ver_config": "Ver Configuración de KPIs",
      "kpi:editar_config": "Editar Configuración de KPIs",
      "kpi:ver_cliente": "Ver KPIs de Clientes",
      "kpi:ver_global": "Ver KPIs Globales",
    },
  },
  {
    group: "Gastos",
    icon: "CreditCard",
    permissions: {
      "gastos:ver": "Ver todos los gastos",
      "gastos:ver_por_cuenta": "Ver gastos por cuentas contables",
      "gastos:cuentas_crear": "Crear Cuentas de Gastos",
      "gastos:cuentas_editar": "Editar Cuentas de Gastos",
      "gastos:cuentas_eliminar": "Eliminar Cuentas de Gastos",
      "gastos:crear": "Crear Gastos",
      "gastos:editar": "Editar Gastos",
      "gastos:eliminar": "Eliminar Gastos",
      "gastos:aprobar": "Aprobar Gastos",
      "gastos:cambiar_billetera": "Cambiar Billetera de Gasto",
      "gastos:gestionar_presupuesto": "Gestionar Presupuesto de Gastos",
    },
  },
  {
    group: "Buzón ERP",
    icon: "Activity",
    permissions: { "buzon:sincronizar": "Sincronizar buzones de Gmail" },
  },
  { group: "Buzón ERP", icon: "Eye", permissions: { "buzon:revisar": "Revisar Documentos Recibidos" } },
  {
    group: "Buzón ERP",
    icon: "CreditCard",
    permissions: { "buzon:conciliar": "Conciliar Documentos Recibidos" },
  },
  {
    group: "Buzón ERP",
    icon: "Trash",
    permissions: { "buzon:descartar": "Descartar Documentos Recibidos" },
  },
  { group: "Buzón ERP", icon: "Download", permissions: { "buzon:descargar": "Descargar XML y adjuntos" } },
  {
    group: "Buzón ERP",
    icon: "Trash",
    permissions: { "buzon:limpiar": "Limpiar bandeja y resincronizar" },
  },
  {
    group: "Incentivos",
    icon: "Award",
    permissions: {
      "incentivos:ver": "Ver Incentivos",
      "incentivos:crear": "Crear Incentivos",
      "incentivos:editar": "Editar Incentivos",
      "incentivos:eliminar": "Eliminar Incentivos",
      "incentivos:ver_progreso": "Ver Progreso de Incentivos",
    },
  },
  {
    group: "Usuarios y Roles",
    icon: "User",
    permissions: {
      "usuarios:ver": "Ver Usuarios",
      "usuarios:crear": "Crear Usuarios",
      "usuarios:editar": "Editar Usuarios",
      "usuarios:configurar_control_edicion_facturas": "Habilitar Control de Edición de Facturas",
      "usuarios:eliminar": "Eliminar Usuarios",
      "usuarios:resetear_password": "Resetear Contraseñas",
      "roles:ver": "Ver Roles",
      "roles:crear": "Crear Roles",
      "roles:editar": "Editar Roles",
      "roles:eliminar": "Eliminar Roles",
    },
  },
  {
    group: "Soporte",
    icon: "LifeBuoy",
    permissions: {
      "soporte:ver": "Ver Soporte",
      "soporte:crear_casos": "Crear Casos de Soporte",
      "soporte:crear_guias": "Crear Guías de Soporte",
      "soporte:editar_guias": "Editar Guías de Soporte",
      "soporte:gestionar": "Gestionar Soporte",
      "soporte:asignar": "Asignar Casos de Soporte",
      "soporte:resolver": "Resolver Casos de Soporte",
    },
  },
  {
    group: "Ajustes",
    icon: "Settings",
    permissions: {
      "ajustes:ver": "Ver Ajustes",
      "ajustes:editar_empresa": "Editar Datos de la Empresa",
      "ajustes:editar_impresion": "Editar Impresión",
      "ajustes:editar_empaques": "Editar Empaques",
      "ajustes:editar_configuracion": "Editar Configuración",
      "ajustes:editar_maestros": "Editar Maestros",
      "ajustes:editar_numeracion": "Configurar numeración de remisiones",
      "ajustes:editar_listas_precios": "Editar Listas de Precios",
    },
  },
  {
    group: "Bitácora y Seguridad",
    icon: "Eye",
    permissions: {
      "auditoria:ver": "Ver bitácora de seguridad del sistema",
      "auditoria:ver_logs": "Ver historial de cambios y actividad",
    },
  },
  {
    group: "Liquidaciones",
    icon: "Briefcase",
    permissions: {
      "liquidaciones:ver": "Ver Liquidaciones",
      "liquidaciones:calcular": "Calcular Liquidaciones",
      "liquidaciones:editar": "Editar Liquidaciones",
      "liquidaciones:aprobar": "Aprobar Liquidaciones",
    },
  },
  {
    group: "Compras",
    icon: "ShoppingCart",
    permissions: {
      "compras:ver": "Ver Compras",
      "compras:crear": "Crear Compras",
      "compras:editar": "Editar Compras",
      "compras:eliminar": "Eliminar Compras",
      "compras:recibir_mercancia": "Recibir Mercancía",
      "compras:pagar": "Pagar Compras",
    },
  },
] as const;

/**
 * The union of the types of all blocks. Because the list is declared `as const`, each block keeps
 * its exact group and icon as literal types; without it both would widen to `string`, and the
 * types derived from here would accept any text. Blocks that repeat a group add nothing to the
 * union of names: the four CRM blocks yield the single member "CRM". A new block with a new group
 * or icon widens the derived types by itself, so there is no second list to keep in step.
 */
type Section = (typeof CATALOGO)[number];

/** The name of a line drawing; what it looks like is the screen's affair. */
export type PermissionIcon = Section["icon"];

/**
 * One permission with all that is needed to show it. Group and icon are copied from the block onto
 * each row, so a row still makes sense after the list has been filtered, and no block has to be
 * looked up. Where a section begins isn't marked: it shows only where the group differs from that
 * of the row before. "tareas:aprobar" and "crm:ver", for instance, are neighbours from two blocks
 * with different icons, but both say "CRM" and so belong to one section. Sorting the rows by
 * anything else would lose these borders.
 */
export interface PermissionDefinition {
  /**
   * Unique in the whole catalogue, not just within its section. The type is a plain string, since
   * the keys are read at run time and some come from the payment methods; the compiler therefore
   * doesn't notice a misspelt id elsewhere, and the tests compare the lists of ids with the
   * catalogue instead. The part before the colon doesn't tell the section:
   * "contabilidad:ver_cartera" stands under "Cartera", "reportes:ver" under "Auditoría", and
   * "auditoria:ver" under "Bitácora y Seguridad". Take the section from `group`, never from the
   * prefix.
   */
  id: string;
  /**
   * The Spanish text for people, taken from the value beside the id, or from `nombreDelPermiso`
   * for a payment method. It can be reworded without touching the id, which is what the permission
   * lists are matched by. Nothing checks that labels differ, so close neighbours need care:
   * "pos:movimientos" covers income and withdrawals together, while "pos:ingresos" and
   * "pos:retiros" name one of them each, and the label is what tells them apart on a screen.
   */
  label: string;
  /**
   * Both the heading of the section and the key that holds its rows together, as there is no
   * separate section id. Comparing it with a literal that no block uses is a compile error. A slip
   * inside the block list isn't: a misspelt group there simply becomes one more member of the
   * union, and shows up as a 29th section in the test that counts them. Renaming a section that
   * has several blocks, such as "Buzón ERP" with its six, means changing each of them.
   */
  group: Section["group"];
  /**
   * Belongs to the block, not to the section, so rows of one section may differ: "buzon:revisar"
   * has "Eye" and "buzon:conciliar" has "CreditCard", both under "Buzón ERP". To give a single
   * permission its own icon, put it in a block of its own beside the others of its group. An icon
   * doesn't identify a section either, since "CreditCard" also serves "Cartera", "Fidelización",
   * "Contabilidad" and "Gastos".
   */
  icon: PermissionIcon;
}

/**
 * The first row is "pos:ver" with its label, "Punto de venta" and "Package"; the payment rows
 * follow "pos:reimprimir", and "admin:full_access" comes after them. `Object.entries` keeps the
 * written order because ids like these aren't whole numbers; a key such as "12" would jump to the
 * front of its block. Within a block a repeated key yields one row with the later label, whereas
 * the same id in two blocks yields two rows. The list is built once and shared by all importers,
 * and `readonly` guards it only at compile time, so copy it before sorting.
 */
export const PERMISSION_CATALOG: readonly PermissionDefinition[] = CATALOGO.flatMap(
  ({ group, icon, permissions }) =>
    Object.entries(permissions).map(([id, label]) => ({ id, label, group, icon })),
);
