/*
 * Computes the scenery of the zone map as plain data, which Calles in KpiZoneMiniMap turns into
 * SVG. Positions are in the units of the map and hang from the zone's bounds, from its centre or
 * from shares of the map's size, so the scenery follows the outline without any randomness and the
 * same zone looks the same each time.
 */
import type { ProyeccionDeZona } from "#domain/kpi/tarjetas/zona";

/** Blocks, streets and marks around a zone, so that its outline reads as a piece of a town. They mean nothing. */

export function zoneBlockShapes({ minX, maxX, minY, maxY }: ProyeccionDeZona, ancho: number, alto: number) {
  // The first four stand off the corners of the zone's bounds, the other four at fixed shares of
  // the map, where the zone may cover them. Nothing is clamped: with minX at 20 the first block
  // starts at x = -12.
  return [
    { x: minX - 32, y: minY - 22, w: 28, h: 16, giro: -8 },
    { x: maxX + 8, y: minY - 10, w: 26, h: 14, giro: 10 },
    { x: minX - 26, y: maxY + 10, w: 22, h: 13, giro: 6 },
    { x: maxX + 10, y: maxY + 16, w: 30, h: 16, giro: -6 },
    { x: 0.18 * ancho, y: 0.42 * alto, w: 18, h: 11, giro: -12 },
    { x: 0.76 * ancho, y: 0.34 * alto, w: 20, h: 12, giro: 14 },
    { x: 0.44 * ancho, y: 0.12 * alto, w: 24, h: 12, giro: 8 },
    { x: 0.54 * ancho, y: 0.8 * alto, w: 26, h: 13, giro: -10 },
  ];
}

export function zoneRoadPaths(
  { centroidX: cx, centroidY: cy }: ProyeccionDeZona,
  ancho: number,
  alto: number,
) {
  const [w, h] = [ancho, alto];
  // Main streets cross from left to right, 14 above and 18 below the centre where they reach cx;
  // the lesser ones run from top to bottom. S mirrors the previous control point, so the curve
  // goes through cx without a kink. The paths serve as React keys and have to differ.
  return [
    {
      principal: true,
      d: `M 10 ${cy - 22} C ${0.22 * w} ${cy - 36} ${0.38 * w} ${cy - 8} ${cx} ${cy - 14} S ${0.82 * w} ${cy - 36} ${w - 10} ${cy - 18}`,
    },
    {
      principal: true,
      d: `M 18 ${cy + 24} C ${0.24 * w} ${cy + 8} ${0.42 * w} ${cy + 42} ${cx} ${cy + 18} S ${0.82 * w} ${cy + 6} ${w - 14} ${cy + 28}`,
    },
    {
      principal: false,
      d: `M ${cx - 34} 10 C ${cx - 18} ${0.28 * h} ${cx - 8} ${0.48 * h} ${cx - 18} ${h - 10}`,
    },
    {
      principal: false,
      d: `M ${cx + 28} 16 C ${cx + 18} ${0.24 * h} ${cx + 34} ${0.54 * h} ${cx + 12} ${h - 18}`,
    },
  ];
}

export function zonePinMarks({ minX, maxX, minY, maxY, centroidX: cx, centroidY: cy }: ProyeccionDeZona) {
  // One mark lies outside each side of the bounds: left, right, above and below, 16 to 18 units
  // away. The halo drawn around it adds 2.4 to radio.
  return [
    { x: minX - 18, y: cy - 20, radio: 4.2 },
    { x: maxX + 16, y: cy - 10, radio: 4.6 },
    { x: cx + 12, y: minY - 16, radio: 4 },
    { x: cx - 20, y: maxY + 18, radio: 4.4 },
  ];
}
