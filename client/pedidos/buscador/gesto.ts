/** How a finger takes the phone's search away: from the left edge on a seller's screen, downwards on the office's. */

export type VarianteBuscador = "vendedor" | "administrador";

export interface Desplazamiento {
  dx: number;
  dy: number;
}

const BORDE_PX = 32;
const RECORRIDO_MAXIMO_PX = 140;
const RECORRIDO_COMPLETO_PX = 120;
const RECORRIDO_QUE_CIERRA_PX = 70;

export function puedeEmpezar(
  variante: VarianteBuscador,
  { x, arriba }: { x: number; arriba: number },
): boolean {
  return variante === "vendedor" ? x <= BORDE_PX : arriba <= 1;
}

/** How far the panel follows; null while the finger does something else. */
export function seguir(variante: VarianteBuscador, { dx, dy }: Desplazamiento): number | null {
  const [propio, otro, claridad] = variante === "vendedor" ? [dx, dy, 1.2] : [dy, dx, 1.15];
  return propio > 0 && propio > claridad * Math.abs(otro) ? Math.min(RECORRIDO_MAXIMO_PX, propio) : null;
}

export function progresoDe(recorrido: number): number {
  return Math.min(1, recorrido / RECORRIDO_COMPLETO_PX);
}

export function cierraAlSoltar(variante: VarianteBuscador, { dx, dy }: Desplazamiento): boolean {
  const [propio, otro] = variante === "vendedor" ? [dx, dy] : [dy, dx];
  return propio > RECORRIDO_QUE_CIERRA_PX && propio > 1.2 * Math.abs(otro);
}
