import type { Cliente } from "../clientes/cliente";
import { aNumero } from "../numero";
import { aTexto } from "../texto";
import { esPosicion, type Posicion } from "./geometria";

/** The ways in which map links and pasted texts carry a position, the most telling first. */
const NUMERO = String.raw`([+-]?\d+\.\d+)`;
const FORMAS: readonly RegExp[] = [
  new RegExp(`@${NUMERO},${NUMERO}`),
  new RegExp(`q=${NUMERO},${NUMERO}`),
  new RegExp(`ll=${NUMERO},${NUMERO}`),
  /([+-]?\d{1,2}\.\d+),\s*([+-]?\d{1,3}\.\d+)/,
  new RegExp(`!3d${NUMERO}!4d${NUMERO}`),
  new RegExp(`place/${NUMERO},${NUMERO}`),
];

export function parseCoordinatesFromUrl(enlace: unknown): Posicion | null {
  // As links write "4.44, -75.22".
  const texto = aTexto(enlace)
    .replace(/%2C/gi, ",")
    .replace(/,(?:\+|%20)+/g, ",");
  for (const forma of FORMAS) {
    const encontrada = forma.exec(texto);
    const posicion = encontrada && posicionConocida(encontrada[1], encontrada[2]);
    if (posicion) return posicion;
  }
  return null;
}

/** The link that a position is stored and shared with: on `sitio`, the web page of the maps service. */
export function enlaceDePosicion({ lat, lng }: Posicion, sitio: string): string {
  return `${sitio}?q=${lat},${lng}`;
}

/** The link that opens the way over these points in the maps application, with the last one as its end. */
export function enlaceDeRuta(puntos: readonly Posicion[], sitio: string): string {
  const escritos = puntos.map(({ lat, lng }) => `${lat},${lng}`);
  const intermedios = escritos.slice(0, -1).join("|");
  const consulta = `api=1&destination=${encodeURIComponent(escritos.at(-1) ?? "")}&travelmode=driving`;
  return `${sitio}/dir/?${consulta}${intermedios && `&waypoints=${encodeURIComponent(intermedios)}`}`;
}

/** Everything that says where a client is, so that nobody who asks finds an older place; null: it isn't known. */
export function camposDePosicion(posicion: Posicion | null) {
  const { lat = null, lng = null } = posicion ?? {};
  return {
    gps_lat: lat,
    gps_lon: lng,
    latitud: lat === null ? null : String(lat),
    longitud: lng === null ? null : String(lng),
    lat,
    lng,
  } satisfies Cliente;
}

/**
 * A client's link with the place that it names. One that names none, such as a short one, leaves him where he was: only
 * without a link nobody says any more where he is.
 */
export function camposDeEnlace(gps_url: string, antes: Cliente = {}) {
  const sigue = gps_url.trim() === "" ? null : resolveClientCoordinates(antes);
  return { gps_url, ...camposDePosicion(parseCoordinatesFromUrl(gps_url) ?? sigue) } satisfies Cliente;
}

/** Where a client is, for routes and lists. */
export function resolveClientCoordinates(cliente: Cliente): Posicion | null {
  return (
    posicionConocida(cliente.lat, cliente.lng) ??
    posicionConocida(cliente.gps_lat, cliente.gps_lon) ??
    posicionConocida(cliente.latitud, cliente.longitud) ??
    parseCoordinatesFromUrl(cliente.gps_url)
  );
}

/** Ibagué, where the pin of a client without a position starts. */
export const DEFAULT_MAP_CENTER: Posicion = { lat: 4.4389, lng: -75.2322 };

/**
 * Where the pin of a client stands while his place is edited. Unlike for routes, what the form holds counts as it
 * was typed, and a position that came from elsewhere (`lat`, `lng`) doesn't. One that the earth hasn't comes last and
 * stays: the town in its place would be saved as if he were there.
 */
export function posicionDeEdicion(cliente: Cliente): Posicion {
  const escritas = [
    posicionEscrita(cliente.gps_lat, cliente.gps_lon),
    posicionEscrita(cliente.latitud, cliente.longitud),
  ].filter((posicion) => posicion !== null);
  return (
    escritas.find(esPosicion) ?? parseCoordinatesFromUrl(cliente.gps_url) ?? escritas[0] ?? DEFAULT_MAP_CENTER
  );
}

function posicionEscrita(latitud: unknown, longitud: unknown): Posicion | null {
  if (!latitud || !longitud) return null;
  const posicion = { lat: aNumero(latitud, Number.NaN), lng: aNumero(longitud, Number.NaN) };
  return Number.isFinite(posicion.lat) && Number.isFinite(posicion.lng) ? posicion : null;
}

/** A zero stands for a coordinate that nobody filled in. */
function posicionConocida(latitud: unknown, longitud: unknown): Posicion | null {
  const lat = aNumero(Number.parseFloat(aTexto(latitud)));
  const lng = aNumero(Number.parseFloat(aTexto(longitud)));
  return lat !== 0 && lng !== 0 ? { lat, lng } : null;
}
