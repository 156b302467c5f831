import { locationZonesFeed } from "../../data";
import { loadKpiContext } from "./contexto";
import { subscribeKpiRevision } from "./vigilancia";

/** The figures that the server publishes: the company's, and those of each seller and client. */
export { loadKpiAnalyticsSnapshot, loadKpiDashboardSnapshot } from "./almacen";
export {
  cifrasHasta,
  type MaterializedRevisionEvent,
  subscribeMaterializedRevision,
} from "./consultasVigentes";
export { loadKpiContext, loadPresentationContext } from "./contexto";
export { loadMaterializedChartDetail } from "./detalle";
export { type InicioPublicado, loadInicioSummaryStats, peekInicioSummaryStats } from "./inicio";
export { type KpiAnalyticsSnapshot, snapshotRevisionKey } from "./instantanea";
export { requestMaterializedKpiValue } from "./peticiones";
export { subscribeKpiRevision } from "./vigilancia";

/** The distribution zones of the company, whoever is signed in: they come with the figures. */
export const subscribeLocationZones = locationZonesFeed({ loadKpiContext, subscribeKpiRevision });
