import { notify } from "../../base/notify";
import { backendDb, waitForAuthReady } from "../../data";
import { fetchDefinitionsRevision, fetchKpiRevision } from "./archivos";
import { type KpiAnalyticsRevision, snapshotRevisionKey } from "./instantanea";

/** Tells of new figures and new cards while somebody wants to know. */

interface RevisionListener {
  onRevision: (revision: KpiAnalyticsRevision) => void;
  onError: ((error: unknown) => void) | undefined;
  /** What it was told last. */
  lastKey: string;
}

/** The server changes this document when new files are ready. */
const AVISO = ["kpi_analytics", "revision"] as const;

const oyentes = new Set<RevisionListener>();
let detener: (() => void) | null = null;
let comprobacion: Promise<void> | null = null;
/** Something may have changed since the check that is running began. */
let otraVez = false;

/** Hears of the present figures first, then of all that follow. */
export function subscribeKpiRevision(
  onRevision: (revision: KpiAnalyticsRevision) => void,
  onError?: (error: unknown) => void,
): () => void {
  const oyente: RevisionListener = { onRevision, onError, lastKey: "" };
  oyentes.add(oyente);
  if (detener) void checkKpiRevision();
  else detener = startKpiRevisionWatch();
  return () => {
    oyentes.delete(oyente);
    if (oyentes.size > 0) return;
    detener?.();
    detener = null;
  };
}

function startKpiRevisionWatch(): () => void {
  let abierta = true;
  let dejar: () => void = () => undefined;
  const mirar = () => {
    if (document.visibilityState !== "hidden") void checkKpiRevision();
  };
  waitForAuthReady().then(() => {
    if (!abierta) return;
    void checkKpiRevision();
    dejar = backendDb.listenDocument(...AVISO, ({ data }) => void alAvisar(data), avisarFallo);
  }, avisarFallo);
  // A phone that slept, or lost its network, may have missed the notice.
  document.addEventListener("visibilitychange", mirar);
  window.addEventListener("online", mirar);
  return () => {
    abierta = false;
    dejar();
    document.removeEventListener("visibilitychange", mirar);
    window.removeEventListener("online", mirar);
  };
}

/** The edition that a check found last. */
let conocida = "";

/** The notice names the edition: what the check at the start has found already isn't asked for once more. */
async function alAvisar(aviso: object | null): Promise<void> {
  await comprobacion;
  const { generation, revision, objectGeneration, definitionsRevision }: Partial<KpiAnalyticsRevision> =
    aviso ?? {};
  const clave = [generation, revision, objectGeneration, definitionsRevision].join(":");
  if (clave !== conocida && document.visibilityState !== "hidden") await checkKpiRevision();
}

function checkKpiRevision(): Promise<void> {
  if (comprobacion) {
    otraVez = true;
    return comprobacion;
  }
  comprobacion = comprobar().finally(() => {
    comprobacion = null;
    if (!otraVez) return;
    otraVez = false;
    void checkKpiRevision();
  });
  return comprobacion;
}

async function comprobar(): Promise<void> {
  if (oyentes.size === 0) return;
  try {
    const [revision, definitionsRevision] = await Promise.all([
      fetchKpiRevision(),
      fetchDefinitionsRevision(),
    ]);
    notifyKpiRevision({ ...revision, definitionsRevision });
  } catch (error) {
    avisarFallo(error);
  }
}

function notifyKpiRevision(revision: KpiAnalyticsRevision): void {
  const clave = snapshotRevisionKey(revision);
  conocida = clave;
  for (const oyente of [...oyentes]) {
    if (oyente.lastKey === clave) continue;
    oyente.lastKey = clave;
    notify(() => oyente.onRevision(revision));
  }
}

function avisarFallo(error: unknown): void {
  for (const { onError } of [...oyentes]) notify(() => onError?.(error));
}
