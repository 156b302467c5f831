/** The calls of each area: check, call the server, show on this device what it confirmed. */
export { callServer } from "./callServer";
export * from "./cartera/llamadas";
export {
  type CatalogosMaestros,
  cambiarConfiguracion,
  cargarCatalogosMaestros,
  guardarMaestroNumeraciones,
  leerConfiguracion,
} from "./catalogos/catalogosMaestros";
export {
  ContextoDatosAdministracion,
  type DatosAdministracion,
  ProveedorDatosAdministracion,
} from "./catalogos/ProveedorDatosAdministracion";
export {
  type CatalogosAdministracion,
  useCatalogosAdministracion,
} from "./catalogos/useCatalogosAdministracion";
export { configurarCreditoCliente, guardarClienteSeguro, type OpcionesCliente } from "./clientes";
export {
  deleteKpiDefinition,
  type KpiPlace,
  type PresentationChange,
  reorderKpiDefinitions,
  saveKpiDefinition,
} from "./definicionesKpi";
export {
  addTrackingRecord,
  crearManifiesto,
  enviarRegistroEntrega,
  finalizeDeliveryManifest,
  type Manifiesto,
  type PedidoDeRuta,
  startDeliveryManifest,
  subscribeDeliveryManifests,
  subscribeManifestOrders,
} from "./entregas";
export { failureCode, isFinalRefusal, leavesOutcomeOpen } from "./failures";
export {
  fetchCreditHistoryDeduped,
  getCreditHistoryCacheKey,
  isCreditHistoryStale,
  readCachedCreditHistory,
  saveCreditHistory,
} from "./historialCredito";
export {
  type CompraEsperada,
  type CompraGuardada,
  eliminarFacturaCompra,
  guardarFacturaCompra,
  runInventoryOperation,
  settlePendingOperation,
} from "./inventario/compras";
export {
  type EstadoInventarioBodegas,
  loadWarehouseInventoryState,
  readWarehouseInventoryState,
  type Traslado,
} from "./inventario/estadoBodegas";
export { subscribeWarehouseInventory } from "./inventario/subscribeWarehouseInventory";
export { deleteDocument, inBackground, mirror, mirrorRemoval } from "./mirror";
export { newClientRequestId } from "./newClientRequestId";
export {
  type Notificaciones,
  NotificationsContext,
  NotificationsProvider,
  useNotifications,
} from "./notificaciones/NotificationsProvider";
export type { Notificacion } from "./notificaciones/notificaciones";
export {
  actualizarEstadoPedido,
  actualizarPedido,
  eliminarPedido,
  enviarPedido,
  type OpcionesDeEdicion,
  type PedidoCreado,
} from "./pedidos";
export { deviceKeeper, type KeptCall, type RequestKeeper, sendKept } from "./pendingRequest";
export { refrescarProductosLocales, resolverReferenciasProductos } from "./productos";
export { type CuentasTesoreria, fetchTreasuryAccounts, useCuentasTesoreria } from "./tesoreria";
export {
  completarVisitaMercaderista,
  type ProgramacionDeVisita,
  registrarNoVenta,
  requestMerchandiserVisit,
  scheduleMerchandiserVisit,
} from "./visitas";
