import { type TouchEvent, useEffect, useRef, useState } from "react";
import { CERRAR_SUGERENCIAS } from "../buscador/escritura";

interface Opciones {
  telefono: boolean;
  /** Whatever makes another order of this one. */
  clave: string;
}

const INTERACTIVO = 'input, textarea, select, button, a, label, [contenteditable="true"], [role="button"]';
const RECORRIDO_PX = 120;
const CLARO_PX = 12;
const CIERRA_PX = 70;
const CIERRA_PROGRESO = 0.58;
const REPOSO_MS = 380;

/**
 * On a phone the search for products takes the screen: the card makes room for it, and a finger that pulls the card
 * down gives the room back.
 */
export function useBusquedaTomada({ telefono, clave }: Opciones) {
  const [tomada, setTomada] = useState(false);
  const [progreso, setProgreso] = useState(0);
  const inicio = useRef<{ x: number; y: number } | null>(null);
  const ultimo = useRef(0);

  function fijar(cuanto: number) {
    ultimo.current = cuanto;
    setProgreso(cuanto);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: another order begins without a search
  useEffect(() => {
    setTomada(false);
    setProgreso(0);
  }, [clave]);

  useEffect(() => {
    if (tomada || progreso === 0) return;
    const reposo = setTimeout(() => setProgreso(0), REPOSO_MS);
    return () => clearTimeout(reposo);
  }, [tomada, progreso]);

  function alEnfocar(enfocada: boolean, cuanto = enfocada ? 0 : 1) {
    if (!telefono) return;
    const acotado = Math.min(1, Math.max(0, cuanto));
    fijar(acotado);
    setTomada(enfocada);
    if (enfocada && acotado === 0) {
      requestAnimationFrame(() =>
        document.querySelector(".vendedor-screen-scroll")?.scrollTo({ top: 0, behavior: "instant" }),
      );
    }
  }

  function cerrar() {
    if (!tomada) return;
    window.dispatchEvent(new Event(CERRAR_SUGERENCIAS));
    fijar(1);
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    setTomada(false);
  }

  function volver() {
    inicio.current = null;
    fijar(0);
  }

  const camino = (dedo: { clientX: number; clientY: number } | undefined) =>
    dedo && inicio.current
      ? { dx: dedo.clientX - inicio.current.x, dy: dedo.clientY - inicio.current.y }
      : null;

  const gestos = {
    onTouchStart({ target, touches }: TouchEvent) {
      const dedo = touches[0];
      if (!dedo || (target instanceof Element && target.closest(INTERACTIVO))) return;
      inicio.current = { x: dedo.clientX, y: dedo.clientY };
      fijar(0);
    },
    onTouchMove({ touches }: TouchEvent) {
      const recorrido = camino(touches[0]);
      if (!recorrido || recorrido.dy < CLARO_PX || recorrido.dy < 1.15 * Math.abs(recorrido.dx)) return;
      // The search itself closes only when the finger has gone far enough: until then it is given back.
      fijar(Math.min(1, recorrido.dy / RECORRIDO_PX));
    },
    onTouchEnd({ changedTouches }: TouchEvent) {
      const recorrido = camino(changedTouches[0]);
      if (!recorrido) return;
      const { dx, dy } = recorrido;
      inicio.current = null;
      if ((dy > CIERRA_PX && dy > 1.2 * Math.abs(dx)) || ultimo.current >= CIERRA_PROGRESO) cerrar();
      else volver();
    },
    onTouchCancel: volver,
  };
  return { tomada, progreso, alEnfocar, ...(tomada && telefono && { gestos }) };
}
