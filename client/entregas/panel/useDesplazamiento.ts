import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";
import { useStore } from "zustand";
import type { EstadoPanel } from "./estado";
import type { Panel } from "./panel";

/** Each tab is found again where it was left; a delivery starts at its top. */
export function useDesplazamiento(panel: Panel, contenido: RefObject<HTMLElement | null>): void {
  const lugares = useRef(new Map<string, number>());
  const pantalla = useStore(panel.almacen, pantallaDe);

  // The store tells of a change before anything is drawn: the old screen still stands where it is.
  useEffect(
    () =>
      panel.almacen.subscribe((estado, anterior) => {
        const dejada = pantallaDe(anterior);
        if (dejada === pantallaDe(estado)) return;
        lugares.current.set(dejada, contenedorDe(contenido.current)?.scrollTop ?? 0);
      }),
    [panel, contenido],
  );

  useLayoutEffect(() => {
    const lugar = PESTANAS.test(pantalla) ? (lugares.current.get(pantalla) ?? 0) : 0;
    contenedorDe(contenido.current)?.scrollTo({ top: lugar, behavior: "instant" });
  }, [pantalla, contenido]);
}

const PESTANAS = /^MANIFIESTO_VIEW /;

function pantallaDe({ vistaPanel, pestanaActiva }: EstadoPanel): string {
  return vistaPanel === "MANIFIESTO_VIEW" ? `${vistaPanel} ${pestanaActiva}` : vistaPanel;
}

/** The page scrolls as a whole on wide screens; on phones the root gives the panel a container of its own. */
function contenedorDe(elemento: HTMLElement | null): Element | null {
  for (let padre = elemento?.parentElement; padre; padre = padre.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(padre).overflowY)) return padre;
  }
  return document.scrollingElement;
}
