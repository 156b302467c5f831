/*
 * Passes on the route documents of a cached feed, which starts only once there is a signed-in
 * user. The unsubscribe function is returned at once while the start is still waiting, and the two
 * share `open` and `stop`.
 */
import type { DocumentRecord } from "#domain/documents";
import { ROUTE_MIGRATION_ID } from "#domain/rutas/pertenencia";
import { backendAuth, waitForAuthReady } from "../backendSession";
import { type RouteCollection, subscribeRoutesCachedFeed } from "../feeds/cachedFeeds";

/** The routes as documents, once somebody is signed in; first as the device has them, then `certified` by the server. */
export function subscribeLocalRoutes(
  collection: RouteCollection,
  onData: (routes: DocumentRecord[], certified: boolean) => void,
  onError?: (error: unknown) => void,
): () => void {
  let open = true;
  let stop: () => void = () => undefined;
  const start = async () => {
    if (!backendAuth.currentUser) await waitForAuthReady();
    // The caller may have left during the wait; without this check a feed would start after the
    // only call to `stop` had passed.
    if (!open) return;
    if (!backendAuth.currentUser) {
      throw new Error("La sesión no está disponible para consultar las rutas locales.");
    }
    // The record that carries the migration's id is no route and is dropped. The others are
    // reshaped: `{ id: "r1", nombre: "A" }` becomes `{ id: "r1", data: { nombre: "A" } }`.
    stop = subscribeRoutesCachedFeed(
      collection,
      (records, certified) =>
        onData(
          records.filter(({ id }) => id !== ROUTE_MIGRATION_ID).map(({ id, ...data }) => ({ id, data })),
          certified,
        ),
      onError,
    );
  };
  start().catch((error: unknown) => {
    if (open) onError?.(error);
  });
  return () => {
    open = false;
    stop();
  };
}

export function subscribeOptimizedRoutes(
  onData: (routes: DocumentRecord[]) => void,
  onError?: (error: unknown) => void,
): () => void {
  return subscribeLocalRoutes("rutas_optimizadas", onData, onError);
}
