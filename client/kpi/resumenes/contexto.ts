/*
 * Keeps the accompanying lists of a snapshot without its summaries, products and dimensions, and a
 * still smaller extract with users and remuneration rules. A request looks in memory first, then
 * on the device, then in the stored dashboard snapshot, and last loads that snapshot anew.
 * Whatever sets a context also saves its extract. Entries are kept by scoped key, and since others
 * may fill the maps during a wait, they are looked at again before a value read from the device is
 * set.
 */
import { KeyedChains } from "../../base/chain";
import { InFlight } from "../../base/inFlight";
import { readCachedValue, scopedStorageKey, writeCachedValue } from "../../data";
import { loadKpiDashboardSnapshot, readStoredSnapshot, refreshKpiDefinitions } from "./almacen";
import { recentKpiRevision } from "./archivos";
import {
  isNewerOrSameSnapshot,
  isValidPresentationContext,
  isValidStoredContext,
  type KpiAnalyticsRevision,
  type KpiAnalyticsSnapshot,
  type KpiContextProjection,
  type KpiPresentationContext,
  snapshotObjectKey,
  snapshotRevisionKey,
} from "./instantanea";
import { conListas, sinListas } from "./piezas";

/** The lists that come with the figures, for screens and maps that don't need the figures themselves. */

const CONTEXTO = "kpi_dashboard_context_latest_v1";
/**
 * The extract's key is made by replacing one name with the other inside the context's key. It must
 * equal the key that loadPresentationContext builds, or that method won't find what was saved.
 */
const PRESENTACION = "kpi_presentation_context_v1";

const contextos = new Map<string, KpiContextProjection>();
const presentaciones = new Map<string, KpiPresentationContext>();
const cargas = new InFlight<KpiContextProjection | null>();
const lecturas = new InFlight<KpiPresentationContext | null>();
const escrituras = new KeyedChains();

/** Null while there are none; never fails. */
export function loadKpiContext(force = false): Promise<KpiContextProjection | null> {
  const clave = scopedStorageKey(CONTEXTO);
  // Forced and ordinary requests are shared separately, since an ordinary one may be answered with
  // the known copy.
  return cargas.share(`${clave}:${force ? "remote" : "latest"}`, async () => {
    const conocido = await loadKpiContextProjection(clave);
    if (conocido && !force) return conocido;
    if (conocido) {
      const marcador = await marcadorActual();
      if (!marcador) return conocido;
      // For the same edition only the definitions are refreshed, which spares loading the figures
      // again.
      if (snapshotObjectKey(conocido) === snapshotObjectKey(marcador)) {
        return refreshKpiDefinitions(conocido, (nuevo) => buildContextProjection(nuevo, clave));
      }
    } else if (!force) {
      // An ordinary request without a context makes one from the stored dashboard snapshot before
      // turning to the loader.
      const guardada = await readStoredSnapshot(
        scopedStorageKey("kpi_dashboard_latest_v1"),
        "kpi_dashboard:indexeddb",
      );
      if (guardada) return buildContextProjection(guardada, clave);
    }
    const ligera = await loadKpiDashboardSnapshot(force);
    if (!ligera) return null;
    // A context of this revision may already be present, perhaps set while the snapshot loaded;
    // using it spares building and writing it again.
    const presente = contextos.get(clave);
    return presente && snapshotRevisionKey(presente) === snapshotRevisionKey(ligera)
      ? presente
      : buildContextProjection(ligera, clave);
  });
}

async function marcadorActual(): Promise<KpiAnalyticsRevision | null> {
  try {
    return await recentKpiRevision();
  } catch (error) {
    console.warn("[KPI Context] Se conserva el contexto local mientras se recupera la revisión.", error);
    return null;
  }
}

async function buildContextProjection(
  instantanea: KpiAnalyticsSnapshot,
  clave: string,
): Promise<KpiContextProjection> {
  const data = { ...instantanea.data, summaries: [], products: [], dimensions: [] };
  const nuevo: KpiContextProjection = { ...instantanea, data, contextProjectionVersion: 1 };
  const presente = contextos.get(clave);
  if (presente && !isNewerOrSameSnapshot(nuevo, presente)) return presente;
  // Set before the first wait, so that others find it while the writes are still running.
  contextos.set(clave, nuevo);
  await savePresentationContext(nuevo, clave.replace(CONTEXTO, PRESENTACION));
  // Lists that have pieces are stored empty; loadKpiContextProjection fills them again through
  // conListas.
  await writeCachedValue(clave, sinListas(nuevo));
  return contextos.get(clave) ?? nuevo;
}

async function loadKpiContextProjection(clave: string): Promise<KpiContextProjection | null> {
  const presente = contextos.get(clave);
  if (presente) return presente;
  const leido = await readCachedValue(clave);
  // If the lists can't be filled again, the stored copy counts as absent rather than being shown
  // with gaps.
  const guardado = isValidStoredContext(leido) ? await conListas(leido).catch(() => null) : null;
  if (!guardado) return contextos.get(clave) ?? null;
  const entretanto = contextos.get(clave);
  if (entretanto && isNewerOrSameSnapshot(entretanto, guardado)) return entretanto;
  contextos.set(clave, guardado);
  await savePresentationContext(guardado, clave.replace(CONTEXTO, PRESENTACION));
  return guardado;
}

async function savePresentationContext(fuente: KpiContextProjection, clave: string): Promise<void> {
  const { generation, revision, generatedAtMillis, objectGeneration, definitionsRevision, data } = fuente;
  const nuevo: KpiPresentationContext = {
    projectionVersion: 1,
    generation,
    revision,
    generatedAtMillis,
    objectGeneration,
    definitionsRevision,
    users: data.users,
    remunerationRules: data.remunerationRules,
  };
  const presente = presentaciones.get(clave);
  if (presente && !isNewerOrSameSnapshot(nuevo, presente)) return;
  presentaciones.set(clave, nuevo);
  // The value is looked up when the write runs, not when it is queued. If A is saved and then B
  // before A's turn comes, both writes store B, so an older value can't end up last.
  await escrituras.run(clave, () => writeCachedValue(clave, presentaciones.get(clave)));
}

/** The people and their pay, as this device last had them for a user; null when it never did. */
export function loadPresentationContext(userId: string): Promise<KpiPresentationContext | null> {
  const clave = scopedStorageKey(PRESENTACION, "runtime-user", userId);
  const presente = presentaciones.get(clave);
  if (presente) return Promise.resolve(presente);
  return lecturas.share(clave, async () => {
    const guardado = await readCachedValue(clave);
    if (!isValidPresentationContext(guardado)) {
      // Loading the context is done for its side effect: it puts the extract into
      // `presentaciones`, where the next line looks for it.
      await loadKpiContextProjection(scopedStorageKey(CONTEXTO, "runtime-user", userId));
      return presentaciones.get(clave) ?? null;
    }
    const entretanto = presentaciones.get(clave);
    if (entretanto && isNewerOrSameSnapshot(entretanto, guardado)) return entretanto;
    presentaciones.set(clave, guardado);
    return guardado;
  });
}
