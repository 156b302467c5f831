import { distanceMeters, type Posicion } from "#domain/mapas/geometria";

const ENTRE_MOVIMIENTOS_MS = 1000 / 24;

interface Cambio {
  desde: Posicion;
  hasta: Posicion;
  /** Since the position before, in ms. */
  intervalo: number;
}

/** How long a marker takes from one fix to the next; 0: it jumps, because nobody drives that far or sees so little. */
export function duracionDeslizamiento({ desde, hasta, intervalo }: Cambio): number {
  const metros = distanceMeters(desde, hasta);
  if (intervalo > 10_000 || metros > 200 || metros < 0.1) return 0;
  return Math.min(600, Math.max(180, 0.7 * intervalo));
}

/** Moves something along a straight way, 24 times a second at most. The answered function stops it where it is. */
export function deslizar(
  { desde, hasta }: Pick<Cambio, "desde" | "hasta">,
  duracion: number,
  mover: (posicion: Posicion) => void,
): () => void {
  const inicio = performance.now();
  let ultimo = inicio;
  let cuadro = requestAnimationFrame(function avanzar(ahora) {
    const avance = Math.min(1, Math.max(0, (ahora - inicio) / duracion));
    if (avance === 1 || ahora - ultimo >= ENTRE_MOVIMIENTOS_MS) {
      ultimo = ahora;
      mover({
        lat: desde.lat + (hasta.lat - desde.lat) * avance,
        lng: desde.lng + (hasta.lng - desde.lng) * avance,
      });
    }
    if (avance < 1) cuadro = requestAnimationFrame(avanzar);
  });
  return () => cancelAnimationFrame(cuadro);
}
