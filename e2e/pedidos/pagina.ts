/*
 * Follows the orders feed for the person named in the address and keeps what it hears on
 * `window.pedidos`, where the test reads it. Each announcement moves `revision` on, and leer
 * queries the local orders at that revision.
 */
import { resolveOrdersAccessScope } from "../../client/data/pedidos/acceso";
import { exportLocalOrdersByDate, getLocalOrdersByIds } from "../../client/data/pedidos/consultas";
import { ordersFeedManager } from "../../client/data/pedidos/gestorFeed";
import type { LocalOrder } from "../../client/data/pedidos/registroPedido";

/** A page that only follows the orders, and shows them to the test. */
export interface PaginaDePedidos {
  revision: number;
  generaciones: string[];
  fallas: string[];
  /** All orders with their items at the revision announced last; null when they have just changed. */
  leer(): Promise<LocalOrder[] | null>;
}

declare global {
  interface Window {
    pedidos: PaginaDePedidos;
  }
}

async function seguir(userId: string): Promise<void> {
  const { scope, grantedGlobalAccess } = await resolveOrdersAccessScope(userId);
  const pagina: PaginaDePedidos = {
    revision: -1,
    generaciones: [],
    fallas: [],
    async leer() {
      try {
        // Two steps: the export by date gives the ids, and those ids fetch the orders with their
        // items.
        const headers = await exportLocalOrdersByDate(scope, pagina.revision);
        const ids = headers?.map(({ id }) => id) ?? [];
        return await getLocalOrdersByIds(scope, ids, pagina.revision);
      } catch {
        // A read that fails counts as not ready, so the test polls again instead of breaking off.
        return null;
      }
    },
  };
  // Set before subscribing, so the test can already ask while the subscription is being made.
  window.pedidos = pagina;
  await ordersFeedManager.subscribe(
    scope,
    grantedGlobalAccess,
    (revision, generationId) => {
      pagina.revision = revision;
      // Only a change is noted: announcements from g1, g1 and g2 leave two entries.
      if (pagina.generaciones.at(-1) !== generationId) pagina.generaciones.push(generationId);
    },
    (error) => pagina.fallas.push(String(error)),
  );
}

void seguir(new URLSearchParams(location.search).get("usuario") ?? "");
