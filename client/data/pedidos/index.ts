/** The device's copy of all orders: what the rest of the application knows of it. */
export { type OrdersAccess, resolveOrdersAccessScope, watchOrdersAccessRevocation } from "./acceso";
export { openOrdersAccess } from "./accesoRecordado";
export { purgeLocalScope, readActiveGeneration, readCheckpoint } from "./almacen";
export { openLocalFirstDb } from "./conexion";
export {
  type DateRange,
  exportLocalOrdersByDate,
  getLocalOrderChanges,
  getLocalOrderDetail,
  getLocalOrderDetails,
  getLocalOrdersByIds,
  getLocalOrdersByProducts,
  type LocalOrderChanges,
} from "./consultas";
export {
  getLocalClientInvoicePage,
  getLocalClientOrders,
  type LocalClientInvoicePage,
  type LocalFirstOrders,
  peekCachedClientOrders,
  readAllLocalClientOrders,
  readPinnedClientOrders,
} from "./consultasCliente";
export type { LocalFirstScope, SyncCheckpoint } from "./contrato";
export { fetchOrder, NEWEST_ORDERS, useNewestOrders } from "./delServidor";
export { ordersFeedManager } from "./gestorFeed";
export { sha256HexOfJson } from "./huella";
export {
  acquireLocalOrdersSnapshot,
  getLocalOrdersSnapshotDelta,
  type LocalOrdersDelta,
  type LocalOrdersSnapshotResult,
  type SnapshotOptions,
} from "./instantaneaKpi";
export { type OrderQuery, type OrdersPage, queryOrders, readOrdersPage } from "./lecturas";
export { acceptsOrder, listLocalOrders, type OrderFilter, type OrderList } from "./listado";
export { getLocalMaxInvoiceNumber } from "./numeracion";
export {
  ContextoPedidos,
  type PedidosDelDispositivo,
  usePedidosDelDispositivo,
} from "./PedidosDelDispositivo";
export { porQueNoLlegan } from "./porQueNoLlegan";
export { indexRange } from "./rangos";
export {
  type LocalOrder,
  type LocalOrderDetail,
  type LocalOrderSummary,
  orderFromLocalDetail,
  orderSummaryOf,
} from "./registroPedido";
export type { DashboardOrderTotals, StoredOrder, StoredOrderHeader, ViewStateRecord } from "./registros";
export {
  isRetriableLocalDbError,
  SupersededKpiQueryError,
  scheduleLocalRetry,
  withLocalDbRetry,
} from "./reintento";
export { isSameRevision } from "./revision";
export { readDashboardOrderTotals } from "./totales";
export { inTransaction } from "./transaccion";
export { type LocalOrdersView, useLocalOrdersSnapshot } from "./useLocalOrdersSnapshot";
