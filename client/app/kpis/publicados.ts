import type { DocumentRecord } from "#domain/documents";
import type { ReglaRemuneracion } from "#domain/incentivos/remuneracion";
import {
  type KpiAnalyticsSnapshot,
  loadKpiAnalyticsSnapshot,
  loadKpiContext,
  loadKpiDashboardSnapshot,
  snapshotRevisionKey,
} from "../../kpi/resumenes";
import type { ModoSnapshotKpi } from "../carga/datosDeVista";

/** The company's published figures, as far as the root goes by them: the lists that come with them, and which edition they are. */
export interface SnapshotKpi {
  /** Differs whenever the figures or the cards do. */
  revision: string;
  definitionsRevision: number;
  definitions: readonly DocumentRecord[];
  users: readonly DocumentRecord[];
  clients: readonly DocumentRecord[];
  catalog: readonly DocumentRecord[];
  remunerationRules: readonly ReglaRemuneracion[];
}

const CARGAS: {
  readonly [Modo in ModoSnapshotKpi]: (forzar: boolean) => Promise<KpiAnalyticsSnapshot | null>;
} = {
  context: loadKpiContext,
  dashboard: loadKpiDashboardSnapshot,
  full: loadKpiAnalyticsSnapshot,
};

/** The device's copy, or with `forzar` what the server has now. Null: there are none. */
export async function cargarSnapshotKpi(
  modo: ModoSnapshotKpi,
  { forzar }: { forzar: boolean },
): Promise<SnapshotKpi | null> {
  const instantanea = await CARGAS[modo](forzar);
  if (!instantanea) return null;
  const { definitions, users, clients, catalog, remunerationRules } = instantanea.data;
  return {
    revision: snapshotRevisionKey(instantanea),
    definitionsRevision: instantanea.definitionsRevision,
    definitions,
    users,
    clients,
    catalog,
    remunerationRules,
  };
}
