/*
 * Follows one finger from the left edge of the window and calls `retroceder` when it has gone
 * right far or fast enough. A touch start opens the gesture, the moves measure it and shift the
 * root container a little, and the release either goes back or lets the container glide into
 * place. The handlers share `inicio`, which is null while no gesture is followed. The returned
 * function removes the listeners.
 */
import { colocar, contenedorRaiz, soltar } from "./transicion";

/** A swipe from the left edge goes back, as phones without a gesture of their own lack it. */

/** How far the finger has come since it touched the screen. */
export interface Trazo {
  dx: number;
  dy: number;
  ms: number;
}

const EJE_PX = 7;

export function anchoDelBorde(anchoVentana: number): number {
  return Math.min(64, Math.max(48, anchoVentana * 0.16));
}

/** Which way the finger goes; null while it has hardly moved. */
export function ejeDe({ dx, dy }: Trazo): "atras" | "otro" | null {
  if (dx < -8) return "otro";
  if (Math.max(Math.abs(dx), Math.abs(dy)) < EJE_PX) return null;
  // Some slant is allowed: 20 right and 20 down is still a swipe, as 20 >= 17, but 10 right and 20
  // down is not.
  return dx > 0 && dx >= 0.85 * Math.abs(dy) ? "atras" : "otro";
}

/** Far enough, or a short way quickly. */
export function vaHaciaAtras({ dx, dy, ms }: Trazo): boolean {
  // The height allowed grows with the way across: 70 px at first, 130 px when the finger has come
  // 200 px.
  if (ms > 1000 || Math.abs(dy) > Math.max(70, 0.65 * dx)) return false;
  return dx >= 56 || (dx >= 36 && dx / ms >= 0.32);
}

const SIN_GESTO =
  'input, textarea, select, button, a, [role="button"], [data-no-edge-back="true"], .no-edge-back';

/** Until the view before is there, a second swipe is the same wish. */
const PAUSA_MS = 520;

export function seguirGesto({
  puedeRetroceder,
  retroceder,
}: {
  puedeRetroceder: () => boolean;
  retroceder: () => void;
}): () => void {
  const borde = anchoDelBorde(window.innerWidth);
  let inicio: { x: number; y: number; ms: number } | null = null;
  let trazo: Trazo = { dx: 0, dy: 0, ms: 0 };
  let haciaAtras = false;
  let pausaHasta = 0;

  const cancelar = () => {
    if (!inicio) return;
    inicio = null;
    const contenedor = contenedorRaiz();
    if (!contenedor) return;
    colocar(contenedor, 0, 1, "transform 220ms cubic-bezier(0.22, 1, 0.36, 1), opacity 180ms ease");
    setTimeout(() => soltar(contenedor), 240);
  };
  const alTocar = ({ touches, target, timeStamp }: TouchEvent) => {
    const dedo = touches[0];
    const enControl = target instanceof Element && target.closest(SIN_GESTO) !== null;
    if (touches.length !== 1 || !dedo || dedo.clientX > borde || enControl) return;
    if (timeStamp < pausaHasta || !puedeRetroceder()) return;
    inicio = { x: dedo.clientX, y: dedo.clientY, ms: timeStamp };
    // `trazo` still holds the last gesture's values here; a release without a move can't use them,
    // because `haciaAtras` is false.
    haciaAtras = false;
  };
  const alMover = ({ touches, timeStamp }: TouchEvent) => {
    const dedo = touches[0];
    if (!inicio || !dedo) return;
    trazo = { dx: dedo.clientX - inicio.x, dy: dedo.clientY - inicio.y, ms: timeStamp - inicio.ms };
    // Once the swipe is recognised, height no longer ends it, only going more than 8 px left of
    // the start; height is judged again on release.
    const eje = haciaAtras && trazo.dx >= -8 ? "atras" : ejeDe(trazo);
    if (touches.length !== 1 || eje === "otro") return cancelar();
    haciaAtras = eje === "atras";
    const contenedor = haciaAtras && contenedorRaiz();
    const avance = Math.max(0, trazo.dx);
    // The shift is 8% of the way and stops at 12 px, reached at 150 px; opacity falls to 0.99 at
    // most.
    if (contenedor) colocar(contenedor, Math.min(avance * 0.08, 12), 1 - 0.01 * Math.min(1, avance / 56));
  };
  const alSoltar = ({ timeStamp }: TouchEvent) => {
    if (!inicio) return;
    // Time runs until the release, so a finger that rests before lifting makes the swipe slower.
    const completo = { ...trazo, ms: timeStamp - inicio.ms };
    if (!haciaAtras || !vaHaciaAtras(completo)) return cancelar();
    inicio = null;
    const contenedor = contenedorRaiz();
    if (contenedor) soltar(contenedor);
    // Set before going back, so that the popstate which follows can clear it; without a popstate
    // it runs its full time.
    pausaHasta = timeStamp + PAUSA_MS;
    retroceder();
  };

  const alHaberVuelto = () => {
    pausaHasta = 0;
  };

  const pasivo = { passive: true };
  window.addEventListener("popstate", alHaberVuelto);
  window.addEventListener("touchstart", alTocar, pasivo);
  window.addEventListener("touchmove", alMover, pasivo);
  window.addEventListener("touchend", alSoltar, pasivo);
  window.addEventListener("touchcancel", cancelar, pasivo);
  return () => {
    window.removeEventListener("popstate", alHaberVuelto);
    window.removeEventListener("touchstart", alTocar);
    window.removeEventListener("touchmove", alMover);
    window.removeEventListener("touchend", alSoltar);
    window.removeEventListener("touchcancel", cancelar);
  };
}
