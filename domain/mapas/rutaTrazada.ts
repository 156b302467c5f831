import { bearingDegrees, distanceMeters, type Posicion } from "./geometria";

/** A driving route, whichever service found it. */
export interface RutaTrazada {
  /** The line to draw. */
  trazo: Posicion[];
  /** One for each way from a stop to the next. */
  tramos: TramoRuta[];
}

export interface TramoRuta {
  metros: number;
  segundos: number;
  /** Both in the words of the directions service, if it has any. */
  distancia?: string;
  duracion?: string;
  pasos: PasoRuta[];
}

export interface PasoRuta {
  /** Text, or marked-up text of a directions service: it must be cleaned before it is shown. */
  instruccion: string;
  metros: number;
  distancia?: string;
  fin: Posicion;
  trazo: Posicion[];
}

/** Directions services take so many stops in one request: the first, the last and 23 between them. */
const MAX_PARADAS = 25;
const SERVICE_MINUTES_PER_STOP = 15;

/** The stops that one request asks for. Those beyond its limit are drawn, but not routed. */
export function paradasPorTrazar<Parada>(paradas: readonly Parada[]): Parada[] {
  return paradas.length <= MAX_PARADAS
    ? [...paradas]
    : [...paradas.slice(0, MAX_PARADAS - 1), ...paradas.slice(-1)];
}

export interface ResumenRuta {
  travelTime: string;
  serviceTime: string;
  totalTime: string;
  distance: string;
}

export function resumirRuta(ruta: RutaTrazada, paradas: number): ResumenRuta {
  const viaje = ruta.tramos.reduce((suma, tramo) => suma + tramo.segundos, 0);
  const metros = ruta.tramos.reduce((suma, tramo) => suma + tramo.metros, 0);
  const gestion = paradas * SERVICE_MINUTES_PER_STOP * 60;
  return {
    travelTime: formatRouteDuration(viaje),
    serviceTime: formatRouteDuration(gestion),
    totalTime: formatRouteDuration(viaje + gestion),
    distance: formatRouteDistance(metros),
  };
}

export function formatRouteDuration(segundos: number): string {
  const horas = Math.floor(segundos / 3600);
  const minutos = Math.floor((segundos % 3600) / 60);
  return horas > 0 ? `${horas}h ${minutos}min` : `${minutos}min`;
}

export function formatRouteDistance(metros: number): string {
  return `${(metros / 1000).toFixed(1)} km`;
}

/** For the guide: near turns in metres, as a driver counts them. */
export function formatStepDistance(metros: number): string {
  return metros < 1000 ? `${Math.round(metros / 10) * 10} m` : formatRouteDistance(metros);
}

/** Streets bend: a drive is about this much longer than the straight line, at the pace of a town. */
const FACTOR_CALLES = 1.3;
const METROS_POR_SEGUNDO = 25_000 / 3600;
const RUMBOS = ["norte", "noreste", "oriente", "sureste", "sur", "suroeste", "occidente", "noroeste"];

/** Directions without a directions service: straight from stop to stop, with estimated times. */
export function trazarEnLineaRecta(paradas: readonly Posicion[]): RutaTrazada {
  const tramos = paradas.slice(1).flatMap((fin, i) => {
    const inicio = paradas[i];
    return inicio ? [tramoRecto(inicio, fin)] : [];
  });
  return { trazo: [...paradas], tramos };
}

function tramoRecto(inicio: Posicion, fin: Posicion): TramoRuta {
  const metros = Math.round(distanceMeters(inicio, fin) * FACTOR_CALLES);
  const rumbo = RUMBOS[Math.round(bearingDegrees(inicio, fin) / 45) % RUMBOS.length];
  const mitad = { lat: (inicio.lat + fin.lat) / 2, lng: (inicio.lng + fin.lng) / 2 };
  const primera = Math.round(metros / 2);
  return {
    metros,
    segundos: Math.round(metros / METROS_POR_SEGUNDO),
    pasos: [
      { instruccion: `Sal hacia el ${rumbo}`, metros: primera, fin: mitad, trazo: [inicio, mitad] },
      {
        instruccion: `Continúa hacia el ${rumbo} hasta tu destino`,
        metros: metros - primera,
        fin,
        trazo: [mitad, fin],
      },
    ],
  };
}
