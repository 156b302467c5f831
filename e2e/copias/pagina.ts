/*
 * Subscribes to several client data feeds in a browser page and mirrors what they deliver onto
 * `window.pagina`, where a test can read it. Three feeds are plain subscriptions started at module
 * load; the other two come from hooks, so a component that draws nothing is mounted to run them.
 * Writes go the other way, through the one method on the same object.
 */
import { createElement } from "react";
import { createRoot } from "react-dom/client";
import type { Fields, WriteFields } from "#domain/documents";
import {
  backendDb,
  recordLocalMutation,
  subscribeClientVisits,
  subscribeRoutesCachedFeed,
  useCoreCollection,
  useSincronizacionHistorica,
  useVisitasLocales,
} from "../../client/data";

/** A page that only keeps copies, and shows them to the test. */
export interface PaginaDeCopias {
  /** Every copy as JSON records by id. */
  copias: Record<"clientes" | "visitas" | "visitasDeUno" | "historico" | "rutas", { id: string }[] | null>;
  /**
   * Holds errors from the three plain subscriptions, as strings. A failed `guardarCliente` rejects
   * its own promise instead.
   */
  fallas: string[];
  /** Writes as a service does: to the server, then into the ledger. A client that is gone can't be changed. */
  guardarCliente(id: string, cambios: WriteFields): Promise<void>;
}

declare global {
  interface Window {
    pagina: PaginaDeCopias;
  }
}

const pagina: PaginaDeCopias = {
  copias: { clientes: null, visitas: null, visitasDeUno: null, historico: null, rutas: null },
  fallas: [],
  async guardarCliente(id, cambios) {
    let versionMillis: number;
    try {
      versionMillis = await backendDb.write((batch) => batch.update("clientes", id, cambios));
    } catch (error) {
      // A failed write is swallowed only when the client no longer exists; then nothing reaches
      // the ledger either. If it is still there, the original error goes to the caller.
      if (await backendDb.get("clientes", id)) throw error;
      return;
    }
    await recordLocalMutation({ collection: "clientes", id, type: "upsert", data: cambios, versionMillis });
  },
};
window.pagina = pagina;

/**
 * Each delivery replaces the whole list. A copy stays null until its first delivery, which tells
 * "nothing yet" apart from an empty list.
 */
const guardar = (copia: keyof PaginaDeCopias["copias"]) => (registros: { id: string }[]) => {
  pagina.copias[copia] = registros;
};
const anotar = (error: unknown) => pagina.fallas.push(String(error));

subscribeClientVisits(guardar("visitas"), anotar);
subscribeClientVisits(guardar("visitasDeUno"), anotar, ["C 1"]);
subscribeRoutesCachedFeed("rutas", guardar("rutas"), anotar);

const conId = (registro: Fields & { id: string }) => registro;
const idDe = ({ id }: { id: string }) => id;

/** The lists that the root holds. */
function Raiz(): null {
  const clientes = useCoreCollection({
    collectionName: "clientes",
    cacheKey: "app_cached_clientes_v1",
    enabled: true,
    transform: conId,
    resolveId: idDe,
  });
  // Set during render, and only once ready, so null here means still loading.
  if (clientes.ready) pagina.copias.clientes = clientes.data;

  const visitas = useVisitasLocales();
  const { estadoCache } = useSincronizacionHistorica({
    habilitada: true,
    identidadSesion: "ana",
    claves: ["visitas"],
    aplicarDocumentos: ({ visitas: documentos = [] }) => visitas.aplicarDocumentosVisitas(documentos),
    aplicarCambios: (_clave, cambios) => visitas.aplicarCambiosVisitas(cambios).length,
    obtenerInstantanea: () => ({
      visitas: visitas.referenciaVisitas.current,
      facturasCompra: [],
      comentarios: [],
    }),
  });
  if (estadoCache === "ready") pagina.copias.historico = visitas.visitas;
  return null;
}

createRoot(document.body).render(createElement(Raiz));
