import { ConsultasDeResumenes } from "#domain/kpi/resumenes/consultas";
import { notify } from "../../base/notify";
import { backendAuth, serverNow } from "../../data";
import { loadKpiDashboardSnapshot } from "./almacen";
import { fuenteDeEdicion } from "./edicion";
import type { KpiAnalyticsRevision, KpiAnalyticsSnapshot } from "./instantanea";
import { subscribeKpiRevision } from "./vigilancia";

/** The questions to the present edition, and word of the next one. */

/** New figures are out: whoever shows some asks for them again. */
export interface MaterializedRevisionEvent {
  generation: string;
  revision: number;
  /** When they were worked out. */
  updatedAt: number;
  fullRefresh: true;
}

/** Rises with each edition and with each person: answers of another one are none. */
let epoca = 0;
let consultas: Promise<ConsultasDeResumenes> | null = null;
let usuarioDeConsultas = "";
/** The last edition that the server told of. */
let anunciada: KpiAnalyticsRevision | null = null;

function usuarioActual(): string {
  return backendAuth.currentUser?.uid ?? "";
}

export function epocaDeResumenes(): number {
  if (usuarioActual() !== usuarioDeConsultas) {
    usuarioDeConsultas = usuarioActual();
    anunciada = null;
    resetMaterializedCaches();
  }
  return epoca;
}

/** All that was asked of an edition is dropped with it; whoever still waits for an answer gets his. */
function resetMaterializedCaches(): void {
  epoca += 1;
  consultas = null;
}

export function consultasVigentes(): Promise<ConsultasDeResumenes> {
  epocaDeResumenes();
  if (consultas) return consultas;
  const abiertas = abrir();
  consultas = abiertas;
  abiertas.catch(() => {
    if (consultas === abiertas) consultas = null;
  });
  return abiertas;
}

async function abrir(): Promise<ConsultasDeResumenes> {
  const guardada = await loadKpiDashboardSnapshot();
  const instantanea = guardada && esAnterior(guardada) ? await loadKpiDashboardSnapshot(true) : guardada;
  if (!instantanea) throw new Error("Los resúmenes KPI todavía no están inicializados.");
  return new ConsultasDeResumenes(fuenteDeEdicion(instantanea), serverNow);
}

/** The device's copy may be of yesterday: what the server has told of since counts. */
function esAnterior({ generation, revision }: KpiAnalyticsSnapshot): boolean {
  return anunciada !== null && (generation !== anunciada.generation || revision < anunciada.revision);
}

interface Suscriptor {
  onRevision: (evento: MaterializedRevisionEvent) => void;
  onError: ((error: unknown) => void) | undefined;
}

const DESPEDIDA_MS = 300_000;
const suscriptores = new Set<Suscriptor>();
let vigilancia: { usuario: string; detener: () => void } | null = null;
let despedida: ReturnType<typeof setTimeout> | undefined;
/** What subscribers were told last. */
let ultima: MaterializedRevisionEvent | null = null;

let enLineaHasta = 0;

/** Until when the published figures are known to hold every sale: until now, as long as the page hears of new ones. */
export function cifrasHasta(): number {
  if (navigator.onLine) enLineaHasta = serverNow();
  return enLineaHasta || ultima?.updatedAt || serverNow();
}

/** Whoever comes while an edition is known hears of it at once, but not before this has returned. */
export function subscribeMaterializedRevision(
  onRevision: (evento: MaterializedRevisionEvent) => void,
  onError?: (error: unknown) => void,
): () => void {
  const suscriptor = { onRevision, onError };
  suscriptores.add(suscriptor);
  startMaterializedRevisionListener();
  if (ultima) {
    queueMicrotask(() => {
      if (ultima && suscriptores.has(suscriptor)) onRevision(ultima);
    });
  }
  return () => {
    suscriptores.delete(suscriptor);
    if (suscriptores.size > 0 || despedida !== undefined) return;
    // Views come and go: the next one mustn't begin anew.
    despedida = setTimeout(() => {
      despedida = undefined;
      if (suscriptores.size === 0) stopMaterializedRevisionListener();
    }, DESPEDIDA_MS);
  };
}

function startMaterializedRevisionListener(): void {
  clearTimeout(despedida);
  despedida = undefined;
  const usuario = usuarioActual();
  if (vigilancia?.usuario === usuario) return;
  if (vigilancia) {
    vigilancia.detener();
    ultima = null;
  }
  const detener = subscribeKpiRevision(
    (revision) => void tomarRevision(revision),
    (error) => {
      for (const { onError } of [...suscriptores]) notify(() => onError?.(error));
    },
  );
  vigilancia = { usuario, detener };
}

function stopMaterializedRevisionListener(): void {
  vigilancia?.detener();
  vigilancia = null;
}

/** Subscribers hear of figures that are here: told sooner, they would show the old ones once more. */
async function tomarRevision(revision: KpiAnalyticsRevision): Promise<void> {
  const { generation, generatedAtMillis: updatedAt } = revision;
  epocaDeResumenes();
  if (anunciada?.generation === generation && anunciada.revision === revision.revision) return;
  anunciada = revision;
  resetMaterializedCaches();
  const deEsta = epoca;
  await consultasVigentes().catch(() => undefined);
  if (deEsta !== epoca) return;
  const evento: MaterializedRevisionEvent = {
    generation,
    revision: revision.revision,
    updatedAt,
    fullRefresh: true,
  };
  ultima = evento;
  for (const { onRevision } of [...suscriptores]) notify(() => onRevision(evento));
}
