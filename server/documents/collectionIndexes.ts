/**
 * The collections that grow, each with the lists of fields by which it is searched: first those compared with `==` or
 * `in`, then the one that orders or bounds the result. Fields may be paths. Each collection named here has a table of
 * its own, and each list an index; both are made, and indexes no longer named are dropped, when the server starts.
 */
export const COLLECTION_INDEXES: Readonly<Record<string, readonly (readonly string[])[]>> = {
  auth_users: [["userId"]],
  usuarios: [["username"], ["authUid"], ["authEmail"], ["roleId"]],
  usuarios_secretos: [["authUid"], ["authEmail"]],
  clientes: [["vendedor_id"], ["codigo"], ["updatedAt"]],
  productos: [["sku"], ["updatedAt"]],
  pedidos: [
    ["clienteId", "createdAt"],
    ["vendedorId", "createdAt"],
    ["entregadorAsignadoId", "estado"],
    ["manifiestoId"],
    ["estado", "createdAt"],
    ["facturaNum"],
    ["pedidoOrigenId"],
    ["sesionId"],
    ["createdAt"],
  ],
  historial_cambios_inventario: [["sku", "createdAt"]],
  inventario_bodegas: [["sku"]],
  inventario_traslados: [["createdAt"]],
  facturas_compra: [["proveedorId", "createdAt"], ["createdAt"]],
  gastos_generales: [["manifiestoId"], ["codigoCuentaContable", "fecha"], ["fecha"]],
  tesoreria_movimientos: [["cuentaId", "createdAt"]],
  clientes_visitas: [["usuarioId", "fecha"], ["clienteId", "fecha"], ["fecha"]],
  crm_actividades: [["owner_id", "fecha"], ["cliente_id", "fecha"], ["visitaId"], ["fecha"]],
  clientes_comentarios: [["clienteCodigo", "createdAt"], ["pedidoId"], ["createdAt"]],
  crm_notificaciones: [
    ["userId", "read"],
    ["userId", "createdAt"],
  ],
  manifiestos_entrega: [["entregadorId", "estado"], ["estado"], ["fecha"]],
  registros_entregas: [["pedidoId"], ["manifiestoId"], ["createdAt"]],
  registros_rastreo: [["manifiestoId"], ["pedidoId"]],
  registros_auditorias: [["createdAt"]],
  fidelizacion_cuentas: [["clienteId"], ["programaId"]],
  fidelizacion_movimientos: [["clienteId", "createdAt"], ["pedidoId"]],
  fidelizacion_cupones: [["clienteId", "estado"], ["pedidoId"]],
  pos_sesiones: [["cajaId", "openedAt"], ["estado"], ["usuarioId", "openedAt"]],
  pos_movimientos: [
    ["cajaId", "fecha"],
    ["sesionId", "fecha"],
    ["usuarioId", "fecha"],
    ["tipo", "fecha"],
    ["fecha"],
  ],
  pos_catalogo: [],
  cartera_facturas: [
    ["clienteId", "createdAt"],
    ["estado", "vencimiento"],
    ["estado", "createdAt"],
    ["createdAt"],
  ],
  cartera_abonos: [["pedidoId", "createdAt"], ["clienteId", "createdAt"], ["reciboId"], ["fecha"]],
  cartera_recibos: [["clienteId", "createdAt"], ["createdAt"]],
  cartera_movimientos: [["clienteId", "createdAt"], ["pedidoId"], ["abonoId"], ["fecha"]],
  cartera_gestiones: [["clienteId", "createdAt"], ["estado", "proximaFecha"], ["pedidoId"]],
  cartera_reportes: [["estado", "createdAt"], ["pedidoId"], ["reportadoPor", "createdAt"]],
  saldos_favor_movimientos: [["clienteId", "createdAt"], ["pedidoId"]],
  solicitudes_servidor: [],
};

/** The collections of change events, which only `commit` writes. They share one table, the journal of all changes. */
export const EVENT_COLLECTION_INDEXES = {
  erp_sync_events: [["collection", "occurredAt"]],
  erp_sync_events_expenses_scoped: [["audienceAccountKey", "occurredAt"]],
  erp_sync_events_v2: [["position.sequence"]],
} as const;

export type EventCollection = keyof typeof EVENT_COLLECTION_INDEXES;

export function isEventCollection(collection: string): collection is EventCollection {
  return Object.hasOwn(EVENT_COLLECTION_INDEXES, collection);
}
