import type { DocumentRecord } from "#domain/documents";
import type { Edicion } from "#domain/kpi/resumenes/registros";
import { InFlight } from "../../base/inFlight";
import { isRefusal, onRightsChange } from "../../base/refusal";
import {
  pageClock,
  readCachedValue,
  recordStartupMetric,
  scopedStorageKey,
  writeCachedValue,
} from "../../data";
import {
  downloadKpiDefinitions,
  downloadKpiSnapshot,
  fetchDefinitionsRevision,
  recentKpiRevision,
} from "./archivos";
import { isValidStoredSnapshot, type KpiAnalyticsSnapshot, snapshotObjectKey } from "./instantanea";
import { conListas, sinListas } from "./piezas";

/** The last good copy of the published figures, in memory and on the device. */

interface Clase {
  coleccion: "kpi_analytics" | "kpi_dashboard";
  archivo: string;
  clave: string;
}

const COMPLETA: Clase = {
  coleccion: "kpi_analytics",
  archivo: "latest.json",
  clave: "kpi_analytics_latest_v4",
};
const LIGERA: Clase = {
  coleccion: "kpi_dashboard",
  archivo: "dashboard.json",
  clave: "kpi_dashboard_latest_v1",
};
const CLASES = [COMPLETA, LIGERA];

/** By device key, which names the user: nobody is shown the figures of who was signed in before him. */
const presentes = new Map<string, KpiAnalyticsSnapshot>();
const lecturas = new InFlight<KpiAnalyticsSnapshot | null>();
const cargas = new InFlight<KpiAnalyticsSnapshot>();
const descargas = new InFlight<KpiAnalyticsSnapshot>();

async function actual({ clave, coleccion }: Clase): Promise<KpiAnalyticsSnapshot | null> {
  const propia = scopedStorageKey(clave);
  const presente = presentes.get(propia);
  if (presente) return presente;
  const guardada = await readStoredSnapshot(propia, `${coleccion}:indexeddb`);
  if (guardada && !presentes.has(propia)) presentes.set(propia, guardada);
  return presentes.get(propia) ?? null;
}

/** The device's copy; null when it has none, or one that can't be used any more. */
export function readStoredSnapshot(clave: string, etiqueta: string): Promise<KpiAnalyticsSnapshot | null> {
  return lecturas.share(clave, async () => {
    const comienzo = pageClock();
    const guardada = await readCachedValue(clave);
    recordStartupMetric(etiqueta, comienzo);
    return isValidStoredSnapshot(guardada) ? conListas(guardada).catch(() => null) : null;
  });
}

async function guardar(clave: string, instantanea: KpiAnalyticsSnapshot): Promise<KpiAnalyticsSnapshot> {
  presentes.set(clave, instantanea);
  await writeCachedValue(clave, sinListas(instantanea));
  return instantanea;
}

/** Fails only where there is neither a copy here nor a way to the server. */
async function cargar(clase: Clase, forzar: boolean, avisoConCopia: string): Promise<KpiAnalyticsSnapshot> {
  const local = await actual(clase);
  if (local && !forzar) return local;
  const clave = scopedStorageKey(clase.clave);
  return cargas.share(`${clave}:${forzar ? "remote" : "latest"}`, async () => {
    try {
      const marcador = await recentKpiRevision();
      const propia = (instantanea: KpiAnalyticsSnapshot) => guardar(clave, instantanea);
      if (local && esDe(local, marcador)) return await refreshKpiDefinitions(local, propia);
      // Both files begin with the same figures and lists: whichever comes first serves for the other.
      const otra = CLASES.map((una) => presentes.get(scopedStorageKey(una.clave))).find(
        (presente) => presente && esDe(presente, marcador),
      );
      const nueva =
        otra ??
        (await descargas.share(scopedStorageKey(snapshotObjectKey(marcador)), async () =>
          conListas(await downloadKpiSnapshot(marcador, clase.archivo, clase.coleccion)),
        ));
      return await refreshKpiDefinitions(await propia(nueva), propia);
    } catch (error) {
      if (!local) throw error;
      console.warn(avisoConCopia, error);
      return local;
    }
  });
}

function esDe(instantanea: Edicion, marcador: Edicion): boolean {
  return snapshotObjectKey(instantanea) === snapshotObjectKey(marcador);
}

/** All figures and lists. */
export function loadKpiAnalyticsSnapshot(force = false): Promise<KpiAnalyticsSnapshot> {
  return cargar(
    COMPLETA,
    force,
    "[KPI Snapshot] Se conserva la instantánea local mientras Storage se recupera.",
  );
}

/** What the company's dashboard begins with; null while there is none. */
export async function loadKpiDashboardSnapshot(force = false): Promise<KpiAnalyticsSnapshot | null> {
  try {
    return await cargar(
      LIGERA,
      force,
      "[KPI Dashboard] Se conserva la instantánea local mientras Storage se recupera.",
    );
  } catch (error) {
    console.warn("[KPI Dashboard] La instantánea ligera aún no está disponible.", error);
    return null;
  }
}

const definiciones = new Map<number, Promise<readonly DocumentRecord[]>>();

function definitionsForRevision(revision: number): Promise<readonly DocumentRecord[]> {
  const conocidas = definiciones.get(revision);
  if (conocidas) return conocidas;
  const descarga = downloadKpiDefinitions(revision);
  definiciones.set(revision, descarga);
  descarga.catch((fallo) => {
    const olvidar = () => void definiciones.delete(revision);
    // Without a right to figures the file holds only the zones of his maps, and he would be refused at every look.
    if (isRefusal(fallo)) onRightsChange(olvidar);
    else olvidar();
  });
  return descarga;
}

/** The cards have a number and a file of their own: a changed one doesn't bring all figures along. */
export async function refreshKpiDefinitions<Instantanea extends KpiAnalyticsSnapshot>(
  instantanea: Instantanea,
  guardarCopia: (instantanea: Instantanea) => Promise<Instantanea>,
): Promise<Instantanea> {
  try {
    const definitionsRevision = await fetchDefinitionsRevision();
    const { data } = instantanea;
    if (instantanea.definitionsRevision === definitionsRevision && data.definitions.length > 0) {
      return instantanea;
    }
    const definitions = await definitionsForRevision(definitionsRevision);
    return await guardarCopia({ ...instantanea, definitionsRevision, data: { ...data, definitions } });
  } catch (error) {
    if (!isRefusal(error)) {
      console.warn("[KPI Snapshot] Se conserva la definición incluida en la instantánea principal.", error);
    }
    return instantanea;
  }
}
