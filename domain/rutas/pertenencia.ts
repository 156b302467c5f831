import type { DocumentRecord, Fields, Value } from "../documents";
import { esRegistro } from "../registro";
import { aTexto, enMayusculas, primerPresente } from "../texto";
import { aMilisegundos, type Dia, diaUtc, esDia } from "../tiempo";
import { esRutaRepaso } from "./rutaDelDia";

/** Which route a client belongs to, worked out from the routes that are being driven. */
interface RouteMembership {
  routeId: string;
  name: string;
  /** Empty when the route has none. */
  date: Dia;
}

/** By client key: trimmed, upper case. */
export type ClientRouteIndex = ReadonlyMap<string, readonly RouteMembership[]>;

export interface RouteClient {
  id?: unknown;
  codigo?: unknown;
  activo?: unknown;
}

export interface RouteOptions {
  includeInactive?: boolean;
}

/** A record that only says up to where older routes were moved. */
export const ROUTE_MIGRATION_ID = "__migration_v1";

const DATE_FIELDS = ["fecha_vigencia", "fecha", "fechaRuta", "fecha_ruta"];
const CLIENT_LIST_FIELDS = ["clientes_ordenados", "clientes", "items"];
const CLIENT_KEY_FIELDS = ["id", "codigo", "clienteId", "cliente_id"];

const ENDED_STATES = new Set([
  "BORRADOR",
  "COMPLETADA",
  "COMPLETADO",
  "FINALIZADA",
  "FINALIZADO",
  "HISTORICA",
  "HISTÓRICA",
  "CANCELADA",
  "CANCELADO",
  "ELIMINADA",
  "ELIMINADO",
  "INACTIVA",
  "INACTIVO",
]);
const RUNNING_STATES = new Set(["", "ACTIVA", "ACTIVO", "ASIGNADA", "EN_PROGRESO"]);

const indexes = new WeakMap<readonly DocumentRecord[], ClientRouteIndex>();

/** The same list gives the same index: screens ask for it with every client that they draw. */
export function buildClientRouteIndex(routes: readonly DocumentRecord[]): ClientRouteIndex {
  const known = indexes.get(routes);
  if (known) return known;
  const index = new Map<string, RouteMembership[]>();
  for (const { id, data } of routes) {
    if (id === ROUTE_MIGRATION_ID || !isRunning(data)) continue;
    const membership = { routeId: id, name: aTexto(data.nombre_ruta).trim() || id, date: routeDateOf(data) };
    for (const key of clientKeysOf(data)) index.set(key, [...(index.get(key) ?? []), membership]);
  }
  indexes.set(routes, index);
  return index;
}

/** How many client keys stand in routes of different names, so that no route can be chosen for them. */
export function countContradictoryKeys(index: ClientRouteIndex): number {
  return [...index.values()].filter((memberships) => distinctNames(memberships).size > 1).length;
}

/** The client's route, when all that list him have one name. */
export function uniqueRouteNameForClient(
  index: ClientRouteIndex,
  client: RouteClient,
  options: RouteOptions = {},
): string | null {
  return isOffered(client, options) ? onlyName(membershipsOf(index, client)) : null;
}

/** The client's route on a day; where none is of that day, the one that he has anyway. */
export function routeNameForClientOnDate(
  index: ClientRouteIndex,
  client: RouteClient,
  date: unknown,
  options: RouteOptions = {},
): string | null {
  const day = aTexto(date).trim().slice(0, 10);
  if (!isOffered(client, options)) return null;
  const ofDay = esDia(day)
    ? membershipsOf(index, client).filter((membership) => membership.date === day)
    : [];
  return ofDay.length > 0 ? onlyName(ofDay) : uniqueRouteNameForClient(index, client, options);
}

export function routeDateOf(route: Fields): Dia {
  const date = primerPresente(route, DATE_FIELDS);
  if (typeof date === "string") return date.trim().slice(0, 10);
  const millis = aMilisegundos(date);
  return millis > 0 ? diaUtc(millis) : "";
}

function isRunning(route: Fields): boolean {
  const state = enMayusculas(route.estado);
  if (esRutaRepaso(route)) return false;
  return !ENDED_STATES.has(state) && (route.activa === true || RUNNING_STATES.has(state));
}

function clientKeysOf(route: Fields): Set<string> {
  const list = CLIENT_LIST_FIELDS.map((field) => route[field]).find((value): value is Value[] =>
    Array.isArray(value),
  );
  const clients: readonly unknown[] = list ?? [];
  const keys = clients
    .filter(esRegistro)
    .flatMap((client) => CLIENT_KEY_FIELDS.map((field) => enMayusculas(client[field])));
  return new Set(keys.filter((key) => key !== ""));
}

function membershipsOf(index: ClientRouteIndex, { id, codigo }: RouteClient): RouteMembership[] {
  return [...new Set([enMayusculas(id), enMayusculas(codigo)])].flatMap((key) => index.get(key) ?? []);
}

function onlyName(memberships: readonly RouteMembership[]): string | null {
  const names = [...distinctNames(memberships).values()];
  return names.length === 1 ? (names[0] ?? null) : null;
}

/** By their capitals, each as it was written last. */
function distinctNames(memberships: readonly RouteMembership[]): Map<string, string> {
  return new Map(memberships.map(({ name }) => [name.toUpperCase(), name]));
}

function isOffered({ activo }: RouteClient, { includeInactive = false }: RouteOptions): boolean {
  return includeInactive || activo !== false;
}
