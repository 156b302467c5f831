/*
 * Looks up the route name of a client in an index built anew from the route documents on each
 * call, and warns on the console when an array seen for the first time holds contradictory keys.
 */
import type { DocumentRecord } from "#domain/documents";
import {
  buildClientRouteIndex,
  countContradictoryKeys,
  type RouteClient,
  type RouteOptions,
  uniqueRouteNameForClient,
} from "#domain/rutas/pertenencia";

/**
 * Remembers arrays by identity and weakly: a list no longer used can still be collected, and a new
 * array with the same routes is counted again.
 */
const checked = new WeakSet<readonly DocumentRecord[]>();

export function clientRouteNameFromDocs(
  routes: readonly DocumentRecord[],
  client: RouteClient,
  options?: RouteOptions,
): string | null {
  const index = buildClientRouteIndex(routes);
  if (!checked.has(routes)) {
    checked.add(routes);
    warnOfContradictions(countContradictoryKeys(index));
  }
  return uniqueRouteNameForClient(index, client, options);
}

function warnOfContradictions(keys: number): void {
  if (keys === 0) return;
  console.warn(
    `[RutasCliente] ${keys} identificador(es) tienen pertenencias contradictorias; no se elegirá una ruta automáticamente.`,
  );
}
