import type { WriteFields } from "#domain/documents";
import {
  backendDb,
  recordLocalMutation,
  subscribeClientVisits,
  subscribeRoutesCachedFeed,
} from "../../client/data";
import { coreCollection } from "../../client/data/feeds/coreCollection";
import { openLocalCollection } from "../../client/data/feeds/localCollection";

/** A page that only keeps copies, and shows them to the test. */
export interface PaginaDeCopias {
  /** Every copy as JSON records by id. */
  copias: Record<"clientes" | "visitas" | "visitasDeUno" | "rutas", { id: string }[] | null>;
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
  copias: { clientes: null, visitas: null, visitasDeUno: null, rutas: null },
  fallas: [],
  async guardarCliente(id, cambios) {
    let versionMillis: number;
    try {
      versionMillis = await backendDb.write((batch) => batch.update("clientes", id, cambios));
    } catch (error) {
      if (await backendDb.get("clientes", id)) throw error;
      return;
    }
    await recordLocalMutation({ collection: "clientes", id, type: "upsert", data: cambios, versionMillis });
  },
};
window.pagina = pagina;

const guardar = (copia: keyof PaginaDeCopias["copias"]) => (registros: { id: string }[]) => {
  pagina.copias[copia] = registros;
};
const anotar = (error: unknown) => pagina.fallas.push(String(error));

openLocalCollection(
  coreCollection(
    {
      collectionName: "clientes",
      cacheKey: "app_cached_clientes_v1",
      transform: (registro) => registro,
      resolveId: ({ id }) => id,
    },
    guardar("clientes"),
  ),
  anotar,
);
subscribeClientVisits(guardar("visitas"), anotar);
subscribeClientVisits(guardar("visitasDeUno"), anotar, ["C 1"]);
subscribeRoutesCachedFeed("rutas", guardar("rutas"), anotar);
