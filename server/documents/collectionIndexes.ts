import type { Coleccion, FieldOf } from "#domain/colecciones";

/**
 * The collections that grow, each with the lists of fields by which it is searched: first those compared with `==` or
 * `in`, then the one that orders or bounds the result. Fields may be paths. Each collection named here has a table of
 * its own, and each list an index; both are made, and indexes no longer named are dropped, when the server starts.
 */
export const COLLECTION_INDEXES: { readonly [C in Coleccion]?: readonly (readonly FieldOf<C>[])[] } = {
  cuentas_ingreso: [["email"]],
  sesiones_ingreso: [["uid"], ["usada"]],
  auth_users: [["userId"]],
  usuarios: [["username"]],
  usuarios_secretos: [["authEmail"]],
  clientes: [["codigoClave"]],
  productos: [["sku"]],
  pedidos: [
    ["clienteId", "createdAt"],
    ["vendedorId", "createdAt"],
    ["entregadorAsignadoId", "clienteId"],
    ["manifiestoId"],
    ["pedidoOrigenId"],
    ["estado", "fecha"],
    ["facturaNum"],
    ["createdAt"],
  ],
  facturas_compra_eliminadas: [["numeroFactura"]],
  ajustes_costo_pedido: [["facturaCompraId"]],
  historial_cambios_inventario: [["sku", "createdAt"]],
  inventario_traslados: [["createdAt"]],
  facturas_compra: [["updatedAt"], ["proveedorContactoId"], ["numeroFactura"]],
  gastos_generales: [["manifiestoId"], ["fecha"], ["beneficiarioContactoId"]],
  tesoreria_movimientos: [["documentoId"]],
  clientes_visitas: [["clienteCodigo", "fecha"], ["fecha"]],
  crm_actividades: [
    ["owner_id", "completada"],
    ["owner_id", "fecha"],
    ["cliente_id", "tipo"],
    ["visitaId"],
    ["fecha"],
  ],
  clientes_comentarios: [["clienteCodigo", "createdAt"], ["visitaId"], ["pedidoId"]],
  crm_notificaciones: [
    ["userId", "read", "createdAt"],
    ["userId", "createdAt"],
    ["refId", "read"],
  ],
  manifiestos_entrega: [["entregadorId", "estado"], ["estado"], ["fecha"], ["fechaFinalizacion"]],
  registros_entregas: [["pedidoId"], ["createdAt"]],
  registros_rastreo: [["manifiestoId"], ["pedidoId"]],
  registros_auditorias: [],
  fidelizacion_cuentas: [["clienteId"], ["programaId"]],
  fidelizacion_movimientos: [["clienteId", "createdAt"], ["pedidoId"]],
  fidelizacion_cupones: [["clienteId"], ["pedidoId"], ["programaId"]],
  pos_sesiones: [["cajaId", "openedAt"], ["estado"]],
  pos_movimientos: [["cajaId", "fecha"], ["sesionId", "fecha"], ["usuarioId", "fecha"], ["fecha"]],
  pos_catalogo: [],
  pos_ofertas_usos: [],
  pos_metas_eventos: [],
  pos_metas_avance: [["tipo", "fin"], ["objetivoId"]],
  cartera_facturas: [["clienteId", "createdAt"], ["estado", "vencimiento"], ["createdAt"]],
  cartera_abonos: [["pedidoId"], ["clienteId", "createdAt"], ["reciboId"], ["fecha"]],
  cartera_recibos: [["clienteId", "createdAt"], ["createdAt"]],
  cartera_movimientos: [["clienteId", "createdAt"], ["pedidoId"], ["abonoId"], ["fecha"]],
  cartera_gestiones: [["clienteId", "createdAt"], ["estado", "proximaFecha"], ["pedidoId"]],
  cartera_reportes: [["estado", "createdAt"], ["pedidoId"]],
  saldos_favor_movimientos: [["clienteId", "createdAt"], ["pedidoId"]],
  solicitudes_servidor: [],
};

/** The collections of change events, which only `commit` writes. They share one table, the journal of all changes. */
export const EVENT_COLLECTION_INDEXES = {
  erp_sync_events: [["collection", "occurredAt"]],
  erp_sync_events_expenses_scoped: [["audienceAccountKey", "occurredAt"]],
  erp_sync_events_v2: [["position.sequence"]],
} as const satisfies { [C in Coleccion]?: readonly (readonly FieldOf<C>[])[] };

export type EventCollection = keyof typeof EVENT_COLLECTION_INDEXES;

export function isEventCollection(collection: string): collection is EventCollection {
  return Object.hasOwn(EVENT_COLLECTION_INDEXES, collection);
}

/**
 * The column of the journal that holds the same as a field of its events. Every line of an order has an event: times
 * compared as columns are a good part of what it takes to store one.
 */
export function columnOf(collection: string, field: string): "moment" | null {
  const isTimed = collection === "erp_sync_events" || collection === "erp_sync_events_expenses_scoped";
  return isTimed && field === "occurredAt" ? "moment" : null;
}
