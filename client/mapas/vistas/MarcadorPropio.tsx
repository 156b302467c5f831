/*
 * Draws the user's position as a turned vehicle icon and moves its marker from the last place
 * shown to each new one. It uses the bare marker hook, because the ready-made marker component
 * would jump straight to every new position.
 */
import { useEffect, useMemo, useRef } from "react";
import { normalizeHeading, type Posicion } from "#domain/mapas/geometria";
import { vehicleMarkerIcon } from "../dibujos";
import { deslizar, duracionDeslizamiento } from "../recorrido/deslizamiento";
import { useMarcador } from "./LienzoMapa";

interface Props {
  position: Posicion;
  /** Degrees from the map's upper edge. */
  giro: number;
  animate: boolean;
}

/** The user's own car. While driving it glides from fix to fix. */
export function AnimatedPositionMarker({ position, giro, animate }: Props) {
  // Whole degrees keep the memoised icon: 89.6 and 90.3 both give 90.
  const grados = normalizeHeading(Math.round(giro));
  const icono = useMemo(() => vehicleMarkerIcon(grados), [grados]);
  const marcador = useMarcador({ posicion: position, icono, titulo: "Mi ubicación", orden: 999 });
  const ultimo = useRef({ lugar: position, momento: performance.now() - 500 });
  const { lat, lng } = position;

  useEffect(() => {
    if (!marcador) return;
    const hasta = { lat, lng };
    const { lugar: desde, momento } = ultimo.current;
    const ahora = performance.now();
    const mover = (lugar: Posicion) => {
      // Every step is noted, so a glide cut short by a new fix starts where the marker stands, not
      // where it was heading.
      ultimo.current.lugar = lugar;
      marcador.mover(lugar);
    };
    ultimo.current.momento = ahora;
    const duracion = duracionDeslizamiento({ desde, hasta, intervalo: ahora - momento });
    if (!animate || document.hidden || duracion === 0) return mover(hasta);
    return deslizar({ desde, hasta }, duracion, mover);
  }, [marcador, lat, lng, animate]);
  return null;
}
