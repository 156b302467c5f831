/** What the rest of the application knows of the data layer. */
export type { DocumentRecord } from "#domain/documents";
export { aMilisegundosExactos as timestampToMillis } from "#domain/tiempo";
export { pictureHere } from "../backend";
export { cederAlPlanificador } from "../base/blocks";
export { announceRightsChange } from "../base/refusal";
export {
  backendAuth,
  backendDb,
  backendFunctions,
  backendProjectId,
  cloudStorage,
  configureAuthPersistence,
  isIosStandalonePwa,
  requireAuthenticatedUser,
  serverNow,
  signOutBackend,
  waitForAuthReady,
} from "./backendSession";
export {
  deleteCachedValue,
  readCachedArray,
  readCachedValue,
  readInCache,
  updateCachedValue,
  writeCachedArray,
  writeCachedValue,
  writeInCache,
} from "./dispositivo/arrayCache";
export {
  isOfClients,
  normalizeClientKey,
  readClientActivityCheckpoint,
  readClientActivityRecords,
} from "./dispositivo/clientActivityStore";
export {
  acknowledgeServerChanges,
  applyPendingMutations,
  type ConfirmedMutation,
  type LocalMutation,
  recordLocalMutation,
  subscribeConfirmedMutations,
  toConfirmedChange,
} from "./dispositivo/mutationLedger";
export {
  readScopedItem,
  readScopedJson,
  removeScopedItem,
  removeScopedItemsExcept,
  type ScopedStorageOptions,
  STORED_SESSION_KEY,
  scopedItemsUnder,
  scopedStorageKey,
  writeScopedItem,
  writeScopedJson,
} from "./dispositivo/scopedStorage";
export { deviceStorages, parseJson } from "./dispositivo/storages";
export {
  type FeedRecord,
  preloadOperationalFeeds,
  subscribeAudits,
  subscribeCachedDeliveryManifests,
  subscribeClientComments,
  subscribeClientVisits,
  subscribeDeliveryRecords,
  subscribeGeneralExpenses,
  subscribeReturns,
  subscribeRouteDailyKpis,
  subscribeRoutesCachedFeed,
  subscribeSupplierPayments,
} from "./feeds/cachedFeeds";
export type { ChangeRecord } from "./feeds/changes";
export { type FeedCheckpoint, isFeedCheckpointFresh } from "./feeds/checkpoint";
export {
  guardarArregloCacheado,
  leerArregloCacheado,
  reconstruirBaseDesdeCache,
} from "./feeds/coreCollection";
export { type KpiImpact, parseKpiImpact } from "./feeds/kpiImpact";
export { subscribeScopedExpenseEvents } from "./feeds/scopedExpenses";
export { endIdleSources, type SharedSourceDescriptor, subscribeSharedSource } from "./feeds/sharedSource";
export { type CollectionSnapshot, loadSharedHistoricalSnapshot } from "./feeds/snapshotFile";
export { downloadStorageText } from "./feeds/storageText";
export { catchUpSyncFeeds, type SyncEventOptions, subscribeSyncEvents } from "./feeds/syncEventFeed";
export { forgetOwner } from "./forgetOwner";
export { type ClaveHistorica, COLECCIONES_HISTORICAS } from "./historico/colecciones";
export { useComentariosLocales, useFacturasCompraLocales, useVisitasLocales } from "./historico/listas";
export type { Comentario, FacturaCompraLocal, Visita } from "./historico/registros";
export { type EstadoClave, useSincronizacionHistorica } from "./historico/useSincronizacionHistorica";
export { useConfigDocument } from "./hooks/useConfigDocument";
export { type Consulta, consultasPor, useConsultaViva } from "./hooks/useConsultaViva";
export { useCoreCollection } from "./hooks/useCoreCollection";
export { useLiveCollection } from "./hooks/useLiveCollection";
export { useTodayKey } from "./hooks/useTodayKey";
export { enqueueLoadTask, prioritizeLoadTask } from "./loadTasks";
export { recordDataMetric, setDataMetricsView, setFeedListenerCount } from "./metrics/dataMetrics";
export { hasDebugFlag, pageClock, recordStartupMetric, type StartupMetric } from "./metrics/startupMetrics";
export {
  clearSecureSession,
  getRuntimeMode,
  isDemoBackendConfigured,
  type PendingLoginSelection,
  purgeRuntimeCaches,
  type RuntimeMode,
  savePendingLoginSelection,
  setRuntimeMode,
  takePendingLoginSelection,
} from "./runtimeMode";
export { clientRouteNameFromDocs } from "./rutas/pertenencia";
export { subscribeLocalRoutes, subscribeOptimizedRoutes } from "./rutas/suscripcion";
export { type KpiContextSource, locationZonesFeed } from "./rutas/zonas";
