/** What the rest of the application knows of the data layer. */
export type { DocumentRecord } from "#domain/documents";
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
export { GUARDADO_AQUI } from "./dispositivo/guardadoAqui";
export {
  acknowledgeServerChanges,
  applyPendingMutations,
  type ConfirmedMutation,
  recordLocalMutation,
  subscribeConfirmedMutations,
} from "./dispositivo/mutationLedger";
export {
  othersWith,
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
  subscribeRoutesCachedFeed,
} from "./feeds/cachedFeeds";
export type { ChangeRecord } from "./feeds/changes";
export { isFeedCheckpointFresh } from "./feeds/checkpoint";
export {
  guardarArregloCacheado,
  leerArregloCacheado,
  reconstruirBaseDesdeCache,
} from "./feeds/coreCollection";
export { endIdleSources, subscribeSharedSource } from "./feeds/sharedSource";
export { loadSharedHistoricalSnapshot } from "./feeds/snapshotFile";
export { downloadStorageText } from "./feeds/storageText";
export { subscribeSyncEvents } from "./feeds/syncEventFeed";
export { forgetOwner } from "./forgetOwner";
export type { ClaveHistorica } from "./historico/colecciones";
export { useComentariosLocales, useFacturasCompraLocales, useVisitasLocales } from "./historico/listas";
export type { Comentario, FacturaCompraLocal, Visita } from "./historico/registros";
export { type EstadoClave, useSincronizacionHistorica } from "./historico/useSincronizacionHistorica";
export { useConfigDocument } from "./hooks/useConfigDocument";
export { type Consulta, consultasPor, useConsultaViva } from "./hooks/useConsultaViva";
export { useCoreCollection } from "./hooks/useCoreCollection";
export { useLiveCollection } from "./hooks/useLiveCollection";
export { useTodayKey } from "./hooks/useTodayKey";
export { enqueueLoadTask, prioritizeLoadTask } from "./loadTasks";
export { recordDataMetric, setDataMetricsView } from "./metrics/dataMetrics";
export { hasDebugFlag, pageClock, recordStartupMetric } from "./metrics/startupMetrics";
export {
  clearSecureSession,
  getRuntimeMode,
  isDemoBackendConfigured,
  purgeRuntimeCaches,
  type RuntimeMode,
  savePendingLoginSelection,
  setRuntimeMode,
  takePendingLoginSelection,
} from "./runtimeMode";
export { clientRouteNameFromDocs } from "./rutas/pertenencia";
export { subscribeLocalRoutes, subscribeOptimizedRoutes } from "./rutas/suscripcion";
export { locationZonesFeed } from "./rutas/zonas";
