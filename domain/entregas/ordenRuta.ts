import { aNumero } from "../numero";
import { aTexto } from "../texto";

export interface PuntoPartida {
  lat: number;
  lng: number;
  nombre: string;
}

interface Parada {
  lat?: number;
  lng?: number;
  estadoDetallado?: string;
}

interface Posicion {
  lat: number;
  lng: number;
}

/** A start point as stored; null when it names no place. An empty coordinate is missing, not the equator. */
export function leerPuntoPartida(punto: unknown, nombreSinNombre: string): PuntoPartida | null {
  if (typeof punto !== "object" || punto === null) return null;
  const { lat, lng, nombre }: { lat?: unknown; lng?: unknown; nombre?: unknown } = punto;
  const latitud = aNumero(lat, Number.NaN);
  const longitud = aNumero(lng, Number.NaN);
  if (Number.isNaN(latitud) || Number.isNaN(longitud)) return null;
  return { lat: latitud, lng: longitud, nombre: aTexto(nombre) || nombreSinNombre };
}

/**
 * The route with its open stops ordered from one to the nearest next. Stops already visited stay in front, those
 * without a position come last; both keep their order. Distances are in degrees: within a town that is enough to
 * tell which is nearer.
 */
export function ordenarPorCercania<P extends Parada>(paradas: readonly P[], partida: Posicion): P[] {
  const visitadas = paradas.filter((parada) => parada.estadoDetallado);
  const pendientes = paradas.filter((parada) => !parada.estadoDetallado);
  const porVisitar = pendientes.flatMap((parada) => {
    const posicion = posicionDe(parada);
    return posicion ? [{ parada, posicion }] : [];
  });
  const ordenadas: P[] = [];
  let actual = partida;
  while (porVisitar.length > 0) {
    const distancias = porVisitar.map(({ posicion }) =>
      Math.hypot(posicion.lat - actual.lat, posicion.lng - actual.lng),
    );
    const siguiente = porVisitar.splice(distancias.indexOf(Math.min(...distancias)), 1);
    for (const { parada, posicion } of siguiente) {
      ordenadas.push(parada);
      actual = posicion;
    }
  }
  return [...visitadas, ...ordenadas, ...pendientes.filter((parada) => !posicionDe(parada))];
}

function posicionDe({ lat, lng }: Parada): Posicion | null {
  return lat && lng ? { lat, lng } : null;
}

/**
 * The route after a pending card was dragged over another: it takes that one's place. Positions count among the
 * pending stops; the others keep their order.
 */
export function moverPendiente<P>(
  paradas: readonly P[],
  pendientes: readonly P[],
  { desde, hasta }: { desde: number; hasta: number },
): P[] {
  const arrastrada = pendientes[desde];
  const destino = pendientes[hasta];
  if (arrastrada === undefined || destino === undefined || desde === hasta) return [...paradas];
  const lugar = paradas.indexOf(destino);
  const otras = paradas.filter((parada) => parada !== arrastrada);
  return [...otras.slice(0, lugar), arrastrada, ...otras.slice(lugar)];
}
