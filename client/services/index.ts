/** The calls of each area: check, call the server, show on this device what it confirmed. */
export { callServer } from "./callServer";
export {
  fetchCreditHistoryDeduped,
  getCreditHistoryCacheKey,
  isCreditHistoryStale,
  readCachedCreditHistory,
  saveCreditHistory,
} from "./cartera/historialSaldo";
export * from "./cartera/llamadas";
export {
  cambiarConfiguracion,
  cambiarListaDeAjustes,
  cargarCatalogosMaestros,
  guardarMaestroNumeraciones,
  leerConfiguracion,
} from "./catalogos/catalogosMaestros";
export {
  ContextoDatosAdministracion,
  ProveedorDatosAdministracion,
} from "./catalogos/ProveedorDatosAdministracion";
export { useCatalogosAdministracion } from "./catalogos/useCatalogosAdministracion";
export { configurarCreditoCliente, guardarClienteSeguro } from "./clientes";
export {
  type CompraEsperada,
  eliminarFacturaCompra,
  guardarFacturaCompra,
  runInventoryOperation,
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
  quitarPedidosDeRuta,
  startDeliveryManifest,
  subscribeDeliveryManifests,
  subscribeManifestOrders,
} from "./entregas";
export { failureCode, isFinalRefusal, leavesOutcomeOpen } from "./failures";
export {
  type EstadoInventarioBodegas,
  loadWarehouseInventoryState,
  readWarehouseInventoryState,
} from "./inventario/estadoBodegas";
export { subscribeWarehouseInventory } from "./inventario/subscribeWarehouseInventory";
export {
  deleteKpiDefinition,
  reorderKpiDefinitions,
  saveKpiDefinition,
} from "./kpi";
export { deleteDocument, inBackground, mirror } from "./mirror";
export { newClientRequestId } from "./newClientRequestId";
export {
  NotificationsContext,
  NotificationsProvider,
  useNotifications,
} from "./notificaciones/NotificationsProvider";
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
  refrescarProductosLocales,
  resolverReferenciasProductos,
} from "./productos";
export { sessionScope } from "./sessionScope";
export { type CuentasTesoreria, fetchTreasuryAccounts, useCuentasTesoreria } from "./tesoreria";
export {
  completarVisitaMercaderista,
  type ProgramacionDeVisita,
  registrarNoVenta,
  requestMerchandiserVisit,
  scheduleMerchandiserVisit,
} from "./visitas";
