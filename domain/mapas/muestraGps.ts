import { esPosicion, type Posicion } from "./geometria";

/** A position of the device that was good enough to be used. */
export interface PositionFix {
  position: Posicion;
  /** The fix's own time, epoch ms. */
  ts: number;
  /** Metres. */
  accuracy: number;
}

/** What a position watch reports. */
export interface MuestraGps {
  latitude: number;
  longitude: number;
  accuracy: number;
  /** Degrees; not a number while the device stands still. */
  heading?: number | null;
  /** Metres a second. */
  speed?: number | null;
}

/** Neither cached nor from a clock that runs ahead. */
const EDAD_MINIMA_MS = -5000;
const EDAD_MAXIMA_MS = 15_000;
const PRECISION_MAXIMA_M = 100;

export function esMuestraReciente(muestra: MuestraGps, ts: number, ahora: number): boolean {
  const edad = ahora - ts;
  return edad >= EDAD_MINIMA_MS && edad <= EDAD_MAXIMA_MS && esPosicion(posicionDeMuestra(muestra));
}

export function posicionDeMuestra({ latitude, longitude }: MuestraGps): Posicion {
  return { lat: latitude, lng: longitude };
}

/** Whether the last fix is so fresh and exact that a route may start from it without asking the device again. */
export function sirveUltimaPosicion(ultima: PositionFix | null, ahora: number): ultima is PositionFix {
  if (!ultima) return false;
  const edad = ahora - ultima.ts;
  return edad >= 0 && edad <= 5000 && ultima.accuracy <= 40;
}

/**
 * The fix from which a route may start; null to wait for a better one. When a newer one is known already, that one
 * stays.
 */
export function aceptarPosicionPrecisa(
  muestra: MuestraGps,
  ts: number,
  ultima: PositionFix | null,
  ahora: number,
): PositionFix | null {
  const { accuracy } = muestra;
  const precisa = accuracy >= 0 && accuracy <= PRECISION_MAXIMA_M;
  if (!precisa || !esMuestraReciente(muestra, ts, ahora)) return null;
  if (ultima && ultima.ts > ts) return ultima;
  return { position: posicionDeMuestra(muestra), ts, accuracy };
}
