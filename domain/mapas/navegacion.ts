import { clampNumber } from "../numero";
import {
  bearingDegrees,
  distanceMeters,
  isUsableHeading,
  normalizeHeading,
  type Posicion,
  smoothHeading,
} from "./geometria";
import { esMuestraReciente, type MuestraGps, type PositionFix, posicionDeMuestra } from "./muestraGps";

/** What live navigation goes by. Every fix gives a new state and says what the map has to do. */
export interface EstadoNavegacion {
  lastFix: PositionFix | null;
  previousNavigationPosition: Posicion | null;
  /** Smoothed, degrees in [0, 360); null until one was taken. */
  heading: number | null;
  stepIndex: number;
  /** Where and when a route was last asked for. */
  lastRouteRequest: { position: Posicion; ts: number } | null;
}

export const NAVEGACION_INICIAL: EstadoNavegacion = {
  lastFix: null,
  previousNavigationPosition: null,
  heading: null,
  stepIndex: 0,
  lastRouteRequest: null,
};

export interface RespuestaNavegacion {
  estado: EstadoNavegacion;
  /** The position to show; absent: the marker stays. */
  mostrar?: Posicion;
  /** Text for the notice, empty to clear it; absent: it stays. */
  aviso?: string;
  /** A route to the client is due from here. */
  trazarDesde?: Posicion;
}

export const navigationConstants = {
  REROUTE_MIN_INTERVAL_MS: 12_000,
  REROUTE_MIN_DISTANCE_M: 35,
  HEADING_MIN_DISTANCE_M: 4,
  HEADING_MIN_SPEED_MPS: 0.8,
  CAMERA_LOOKAHEAD_NARROW_M: 32,
  CAMERA_LOOKAHEAD_WIDE_M: 20,
} as const;

const VELOCIDAD_EN_MARCHA_MPS = 1.4;
const SIN_SENAL_MS = 15_000;
const SENAL_IMPRECISA = "Señal GPS imprecisa. Esperando una posición más precisa.";

/**
 * Takes one fix of the device. Old, impossible and inexact ones are dropped, and the wandering of a device that
 * stands still moves nothing. `finesDePaso` are the ends of the guide's steps, empty when they aren't known.
 */
export function processNavigationFix(
  estado: EstadoNavegacion,
  muestra: MuestraGps,
  ts: number,
  { ahora, finesDePaso }: { ahora: number; finesDePaso: readonly Posicion[] },
): RespuestaNavegacion {
  const { lastFix, previousNavigationPosition: previous } = estado;
  if (!esMuestraReciente(muestra, ts, ahora) || (lastFix && lastFix.ts > ts)) return { estado };

  const position = posicionDeMuestra(muestra);
  const accuracy = Number.isFinite(muestra.accuracy) ? Math.max(0, muestra.accuracy) : Infinity;
  const speed = isUsableHeading(muestra.speed) ? Math.max(0, muestra.speed) : null;
  const enMarcha = speed !== null && speed >= VELOCIDAD_EN_MARCHA_MPS;
  const moved = previous ? distanceMeters(previous, position) : 0;

  if (accuracy > (enMarcha ? 65 : 40)) {
    const sinSenal = !lastFix || ahora - lastFix.ts > SIN_SENAL_MS;
    return sinSenal ? { estado, aviso: SENAL_IMPRECISA } : { estado };
  }
  if (previous && !enMarcha && moved < clampNumber(0.08 * accuracy, 1, 3)) {
    return { estado: { ...estado, lastFix: { position: previous, ts, accuracy } }, aviso: "" };
  }

  const rumbo = rumboDeMuestra(muestra.heading, { previous, position, moved, accuracy, speed });
  const trazar = tocaTrazar(estado.lastRouteRequest, position, ahora);
  return {
    estado: {
      lastFix: { position, ts, accuracy },
      previousNavigationPosition: position,
      heading: applyHeading(estado.heading, rumbo, speed !== null && speed >= 8 ? 0.52 : 0.38),
      stepIndex:
        finesDePaso.length > 1 ? advanceStepIndex(finesDePaso, estado.stepIndex, position) : estado.stepIndex,
      lastRouteRequest: trazar ? { position, ts: ahora } : estado.lastRouteRequest,
    },
    mostrar: position,
    aviso: "",
    ...(trazar ? { trazarDesde: position } : {}),
  };
}

/** The device's own heading is worth something only in motion; else the way covered tells it. */
function rumboDeMuestra(
  heading: number | null | undefined,
  movimiento: {
    previous: Posicion | null;
    position: Posicion;
    moved: number;
    accuracy: number;
    speed: number | null;
  },
): number | null {
  const { previous, position, moved, accuracy, speed } = movimiento;
  const { HEADING_MIN_DISTANCE_M, HEADING_MIN_SPEED_MPS } = navigationConstants;
  const recorrido = moved >= clampNumber(0.25 * accuracy, HEADING_MIN_DISTANCE_M, 10);
  const conVelocidad = speed !== null && speed >= HEADING_MIN_SPEED_MPS;
  if (isUsableHeading(heading) && (conVelocidad || recorrido)) return heading;
  return previous && recorrido ? bearingDegrees(previous, position) : null;
}

/** Routes cost money and time: not more often than this, and only after some way. */
function tocaTrazar(
  ultima: EstadoNavegacion["lastRouteRequest"],
  position: Posicion,
  ahora: number,
): boolean {
  if (!ultima) return true;
  return (
    distanceMeters(ultima.position, position) >= navigationConstants.REROUTE_MIN_DISTANCE_M &&
    ahora - ultima.ts >= navigationConstants.REROUTE_MIN_INTERVAL_MS
  );
}

/** The first heading counts whole, later ones turn the map gently. */
export function applyHeading(anterior: number | null, nuevo: number | null, peso = 0.38): number | null {
  if (!isUsableHeading(nuevo)) return anterior;
  const rumbo = normalizeHeading(nuevo);
  return anterior === null ? rumbo : smoothHeading(anterior, rumbo, peso);
}

/** The guide goes on by one step at its end, and never past the last. */
export function advanceStepIndex(
  fines: readonly Posicion[],
  actual: number,
  position: Posicion,
  radio = 32,
): number {
  const ultimo = Math.max(0, fines.length - 1);
  const paso = clampNumber(actual, 0, ultimo);
  const fin = fines[paso];
  return fin && paso < ultimo && distanceMeters(position, fin) <= radio ? paso + 1 : paso;
}

/** Which way a step sets out from a position; null when it is too near to tell. */
export function headingTowardsStep(
  paso: { trazo: readonly Posicion[]; fin: Posicion },
  position: Posicion,
): number | null {
  const punto = paso.trazo.find((candidato) => distanceMeters(position, candidato) >= 8) ?? paso.fin;
  return distanceMeters(position, punto) < 2 ? null : bearingDegrees(position, punto);
}
