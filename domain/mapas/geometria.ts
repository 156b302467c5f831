/** Positions on the earth and headings: metres, and degrees clockwise from north. */

export type Posicion = {
  lat: number;
  lng: number;
};

const RADIO_TIERRA_M = 6_371_000;
const aRadianes = (grados: number) => (grados * Math.PI) / 180;
const aGrados = (radianes: number) => (radianes * 180) / Math.PI;

export function distanceMeters(a: Posicion, b: Posicion): number {
  const dLat = aRadianes(b.lat - a.lat);
  const dLng = aRadianes(b.lng - a.lng);
  const h =
    Math.sin(dLat / 2) ** 2 +
    Math.cos(aRadianes(a.lat)) * Math.cos(aRadianes(b.lat)) * Math.sin(dLng / 2) ** 2;
  return 2 * RADIO_TIERRA_M * Math.asin(Math.min(1, Math.sqrt(h)));
}

export function bearingDegrees(desde: Posicion, hacia: Posicion): number {
  const lat1 = aRadianes(desde.lat);
  const lat2 = aRadianes(hacia.lat);
  const dLng = aRadianes(hacia.lng - desde.lng);
  const y = Math.sin(dLng) * Math.cos(lat2);
  const x = Math.cos(lat1) * Math.sin(lat2) - Math.sin(lat1) * Math.cos(lat2) * Math.cos(dLng);
  return normalizeHeading(aGrados(Math.atan2(y, x)));
}

export function pointAhead(desde: Posicion, rumbo: number, metros: number): Posicion {
  const arco = metros / RADIO_TIERRA_M;
  const lat1 = aRadianes(desde.lat);
  const giro = aRadianes(rumbo);
  const lat2 = Math.asin(Math.sin(lat1) * Math.cos(arco) + Math.cos(lat1) * Math.sin(arco) * Math.cos(giro));
  const dLng = Math.atan2(
    Math.sin(giro) * Math.sin(arco) * Math.cos(lat1),
    Math.cos(arco) - Math.sin(lat1) * Math.sin(lat2),
  );
  return { lat: aGrados(lat2), lng: desde.lng + aGrados(dLng) };
}

/** Into [0, 360). */
export function normalizeHeading(rumbo: number): number {
  return ((rumbo % 360) + 360) % 360;
}

export function isUsableHeading(rumbo: unknown): rumbo is number {
  return typeof rumbo === "number" && Number.isFinite(rumbo);
}

/** The shorter way round between two headings, from their difference: 359° to 1° is a turn of 2°. */
export function signedHeadingDelta(diferencia: number): number {
  return ((diferencia + 540) % 360) - 180;
}

/** Turns a heading towards a new one by a share of the difference, across north as well. */
export function smoothHeading(anterior: number, nuevo: number, peso: number): number {
  return normalizeHeading(anterior + signedHeadingDelta(nuevo - anterior) * peso);
}

/** Whether the earth has such a position. */
export function esPosicion({ lat, lng }: Posicion): boolean {
  return Number.isFinite(lat) && Number.isFinite(lng) && Math.abs(lat) <= 90 && Math.abs(lng) <= 180;
}
