import type { Posicion } from "./geometria";

/** Whether a point lies in an area: a ray to its right crosses the border an odd number of times. */
export function isPointInPolygon(punto: Posicion, poligono: readonly Posicion[]): boolean {
  let dentro = false;
  let anterior = poligono.at(-1);
  for (const vertice of poligono) {
    if (anterior && vertice.lat > punto.lat !== anterior.lat > punto.lat) {
      const tramo = (punto.lat - vertice.lat) / (anterior.lat - vertice.lat);
      if (punto.lng < vertice.lng + tramo * (anterior.lng - vertice.lng)) dentro = !dentro;
    }
    anterior = vertice;
  }
  return dentro;
}
