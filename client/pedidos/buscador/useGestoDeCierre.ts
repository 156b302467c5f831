/*
 * Turns raw touches on the open panel into one drag. Touchstart decides whether a drag may begin,
 * touchmove shifts the panel and reports progress, and touchend either closes or springs back; the
 * distances are judged in gesto. The listeners share `inicio`, which is null while no drag is
 * under way, so a touch that began elsewhere is ignored until the finger lifts.
 */
import { type RefObject, useEffect, useEffectEvent } from "react";
import { cierraAlSoltar, progresoDe, puedeEmpezar, seguir, type VarianteBuscador } from "./gesto";

interface Opciones {
  panel: RefObject<HTMLElement | null>;
  /** What scrolls inside the panel. */
  lista: RefObject<HTMLElement | null>;
  variante: VarianteBuscador;
  alSeguir: (progreso: number) => void;
  alCerrar: () => void;
}

/** Lets a finger drag the open panel away. The panel follows it without being drawn anew. */
export function useGestoDeCierre(
  abierto: boolean,
  { panel, lista, variante, alSeguir, alCerrar }: Opciones,
): void {
  // Effect events call the callbacks of the latest render, so new functions from the caller don't
  // detach the listeners in the middle of a drag.
  const informar = useEffectEvent(alSeguir);
  const cerrar = useEffectEvent(alCerrar);

  useEffect(() => {
    const elemento = panel.current;
    if (!abierto || !elemento) return;
    let inicio: { x: number; y: number } | null = null;
    const mover = (recorrido: number, transicion = "") => {
      elemento.style.transition = transicion;
      elemento.style.transform =
        recorrido === 0 ? "" : `translate${variante === "vendedor" ? "X" : "Y"}(${recorrido}px)`;
    };
    const desdeInicio = ({ clientX, clientY }: Touch) =>
      inicio && { dx: clientX - inicio.x, dy: clientY - inicio.y };
    const volver = () => {
      inicio = null;
      mover(0, "transform 180ms ease");
      informar(0);
    };

    const alTocar = (suceso: TouchEvent) => {
      suceso.stopPropagation();
      const dedo = suceso.touches[0];
      const arriba = lista.current?.scrollTop ?? 0;
      if (!dedo || !puedeEmpezar(variante, { x: dedo.clientX, arriba })) return;
      inicio = { x: dedo.clientX, y: dedo.clientY };
      informar(0);
    };
    const alMover = (suceso: TouchEvent) => {
      suceso.stopPropagation();
      const dedo = suceso.touches[0];
      const camino = dedo && desdeInicio(dedo);
      const recorrido = camino ? seguir(variante, camino) : null;
      // A finger that turns aside leaves the panel where it last was: for a seller, dx 50 and dy
      // 45 give null, since 50 isn't more than 1.2 × 45 = 54.
      if (recorrido === null) return;
      suceso.preventDefault();
      mover(recorrido);
      informar(progresoDe(recorrido));
    };
    const alSoltar = (suceso: TouchEvent) => {
      suceso.stopPropagation();
      // The lifted finger is gone from `touches` by now; `changedTouches` still has it.
      const dedo = suceso.changedTouches[0];
      const camino = dedo && desdeInicio(dedo);
      if (!camino) return;
      // For a seller, dx 80 with dy 30 closes (80 > 70 and 80 > 36), while dx 60 springs back.
      if (!cierraAlSoltar(variante, camino)) return volver();
      inicio = null;
      mover(0);
      cerrar();
    };
    const alCancelar = (suceso: TouchEvent) => {
      suceso.stopPropagation();
      if (inicio) volver();
    };

    const fin = new AbortController();
    const { signal } = fin;
    elemento.addEventListener("touchstart", alTocar, { signal, passive: true });
    // Not passive: while the panel follows, nothing else may scroll.
    elemento.addEventListener("touchmove", alMover, { signal, passive: false });
    elemento.addEventListener("touchend", alSoltar, { signal });
    elemento.addEventListener("touchcancel", alCancelar, { signal });
    return () => fin.abort();
  }, [abierto, panel, lista, variante]);
}
