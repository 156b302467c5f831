/** The device's copy of all orders: what the rest of the application knows of it. */
export { readActiveGeneration, readCheckpoint } from "./almacen";
export { openLocalFirstDb } from "./conexion";
export {
  exportLocalOrdersByDate,
  getLocalOrderDetail,
  getLocalOrdersByIds,
  getLocalOrdersByProducts,
} from "./consultas";
export {
  getLocalClientOrders,
  type LocalFirstOrders,
  peekCachedClientOrders,
  readPinnedClientOrders,
} from "./consultasCliente";
export type { SyncCheckpoint } from "./contrato";
export { fetchOrder, NEWEST_ORDERS, useNewestOrders } from "./delServidor";
export { getLocalOrdersSnapshotDelta } from "./instantaneaKpi";
export { acceptsOrder, listLocalOrders } from "./listado";
export {
  ContextoPedidos,
  type PedidosDelDispositivo,
  usePedidosDelDispositivo,
} from "./PedidosDelDispositivo";
export { porQueNoLlegan } from "./porQueNoLlegan";
export {
  type LocalOrder,
  orderFromLocalDetail,
} from "./registroPedido";
export type { ViewStateRecord } from "./registros";
export {
  scheduleLocalRetry,
  withLocalDbRetry,
} from "./reintento";
export { isSameRevision } from "./revision";
export { readDashboardOrderTotals } from "./totales";
export { inTransaction } from "./transaccion";
export { useLocalOrdersSnapshot } from "./useLocalOrdersSnapshot";
