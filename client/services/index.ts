/** The calls of each area: check, call the server, show on this device what it confirmed. */
export { callServer } from "./callServer";
export {
  fetchCreditHistoryDeduped,
  isCreditHistoryStale,
  readCachedCreditHistory,
} from "./cartera/historialSaldo";
export * from "./cartera/llamadas";
export {
  cambiarConfiguracion,
  cambiarListaDeAjustes,
  guardarMaestroNumeraciones,
  leerConfiguracion,
} from "./catalogos/catalogosMaestros";
export {
  ContextoDatosAdministracion,
  ProveedorDatosAdministracion,
} from "./catalogos/ProveedorDatosAdministracion";
export { configurarCreditoCliente, crearCliente, guardarClienteSeguro } from "./clientes";
export {
  type CompraEsperada,
  eliminarFacturaCompra,
  guardarFacturaCompra,
  settlePendingOperation,
} from "./compras";
export {
  addTrackingRecord,
  cambiarEntregador,
  corregirKilometros,
  crearManifiesto,
  eliminarManifiesto,
  enviarRegistroEntrega,
  finalizeDeliveryManifest,
  type Manifiesto,
  type PedidoDeRuta,
  pagarConTarifasDeHoy,
  quitarPedidosDeRuta,
  startDeliveryManifest,
  subscribeDeliveryManifests,
  subscribeManifestOrders,
} from "./entregas";
export { failureCode, isFinalRefusal, leavesOutcomeOpen } from "./failures";
export { readWarehouseInventoryState } from "./inventario/estadoBodegas";
export { subscribeWarehouseInventory } from "./inventario/subscribeWarehouseInventory";
export { deleteDocument, inBackground, mirror } from "./mirror";
export { newClientRequestId } from "./newClientRequestId";
export { useNotifications } from "./notificaciones/NotificationsProvider";
export type { Notificacion } from "./notificaciones/notificaciones";
export {
  actualizarEstadoPedido,
  actualizarPedido,
  corregirPedido,
  eliminarPedido,
  enviarPedido,
  leerVentasDelDia,
} from "./pedidos";
export { deviceKeeper, type RequestKeeper, sendKept } from "./pendingRequest";
export {
  leerMovimientos,
  type MovimientoDeProducto,
  movimientosDesde,
  refrescarProductosLocales,
} from "./productos";
export { sessionScope } from "./sessionScope";
export { type CuentasTesoreria, useCuentasTesoreria } from "./tesoreria";
export {
  completarVisitaMercaderista,
  type ProgramacionDeVisita,
  registrarNoVenta,
  requestMerchandiserVisit,
  scheduleMerchandiserVisit,
} from "./visitas";
