import type { Posicion } from "../../mapas/geometria";
import { isPointInPolygon } from "../../mapas/poligono";
import { aNumero } from "../../numero";
import { aTexto, enMinusculas, plegar, primerPresente } from "../../texto";
import { recordarPorLista, recordarPorListas, recordarRespuestas } from "../memoria";
import type { ClienteKpi } from "./clientes";

/** An area in which the company distributes. Collection `zonas_distribucion`. */
export type ZonaDistribucion = {
  id?: string;
  nombre?: string;
  color?: string;
  coordenadas?: Posicion[];
  /** Codes or ids of clients that belong to it wherever they are. */
  clientes_incluidos?: string[];
};

/** By this the maps below know a client: his code or his id. */
export const claveDeZona = recordarRespuestas(enMinusculas);

/** The zone of each client: where he is decides, then the lists of the zones. Of zones that overlap the smallest. */
export const buildClientZoneMap = recordarPorListas(
  (clientes: readonly ClienteKpi[], zonas: readonly ZonaDistribucion[]): ReadonlyMap<string, string> => {
    const porCliente = new Map<string, string>();
    const porTamano = zonas
      .flatMap(({ nombre, coordenadas }) =>
        coordenadas && coordenadas.length >= 3
          ? [{ nombre: aTexto(nombre).trim(), coordenadas, area: polygonArea(coordenadas) }]
          : [],
      )
      .sort((a, b) => a.area - b.area);
    for (const cliente of clientes) {
      const claves = [claveDeZona(cliente.codigo), claveDeZona(cliente.id)].filter((clave) => clave !== "");
      const lugar = posicionDe(cliente);
      if (!lugar) continue;
      const zona = porTamano.find(({ coordenadas }) => isPointInPolygon(lugar, coordenadas));
      if (zona?.nombre) for (const clave of claves) porCliente.set(clave, zona.nombre);
    }
    for (const { nombre, clientes_incluidos: incluidos = [] } of zonas) {
      const zona = aTexto(nombre).trim();
      if (zona === "") continue;
      for (const clave of incluidos.map(claveDeZona)) {
        if (clave !== "" && !porCliente.has(clave)) porCliente.set(clave, zona);
      }
    }
    return porCliente;
  },
);

/** Where a client is; null while nobody has said so. */
function posicionDe(cliente: ClienteKpi): Posicion | null {
  const grados = (campos: readonly string[]) =>
    campos.map((campo) => aNumero(primerPresente(cliente, [campo]))).find((valor) => valor !== 0);
  const lat = grados(["lat", "gps_lat", "latitud"]);
  const lng = grados(["lng", "gps_lon", "longitud"]);
  return lat && lng ? { lat, lng } : null;
}

/** In square degrees: only to compare zones of one city. */
function polygonArea(vertices: readonly Posicion[]): number {
  if (vertices.length < 3) return Number.POSITIVE_INFINITY;
  let suma = 0;
  let anterior = vertices.at(-1);
  for (const vertice of vertices) {
    if (anterior) suma += anterior.lng * vertice.lat - vertice.lng * anterior.lat;
    anterior = vertice;
  }
  return Math.abs(suma / 2);
}

/** What people enter where they know no zone, and names of whole cities and routes: never the best zone. */
const SIN_ZONA = new Set([
  "",
  "sin zona",
  "sin zona configurada",
  "sin ruta",
  "ruta",
  "zona general",
  "ibague",
  "viajera",
]);

const plegarZona = recordarRespuestas(plegar);

const nombresDeZonas = recordarPorLista(
  (zonas: readonly ZonaDistribucion[]) =>
    new Set(zonas.map(({ nombre }) => plegar(nombre)).filter((nombre) => nombre !== "")),
);

/**
 * The zone that an order's sale belongs to; empty when it belongs to none. Where the map knows nothing, the first zone
 * or route that the client or the order names counts, if there is a zone of that name.
 */
export function zoneOfSale(
  pedido: { clienteId?: unknown; zona?: unknown; ruta?: unknown },
  cliente: ClienteKpi | undefined,
  porCliente: ReadonlyMap<string, string>,
  zonas: readonly ZonaDistribucion[],
): string {
  const enMapa = porCliente.get(claveDeZona(pedido.clienteId));
  if (enMapa) return SIN_ZONA.has(plegarZona(enMapa)) ? "" : enMapa;
  const escrita = [cliente?.zona, cliente?.ruta, pedido.zona, pedido.ruta]
    .map((nombre) => aTexto(nombre).trim())
    .find((nombre) => nombre !== "");
  const plegada = plegarZona(escrita);
  const nombres = nombresDeZonas(zonas);
  if (!escrita || SIN_ZONA.has(plegada) || (nombres.size > 0 && !nombres.has(plegada))) return "";
  return escrita;
}
