import { useVirtualizer, useWindowVirtualizer } from "@tanstack/react-virtual";
import { type RefObject, useLayoutEffect, useState } from "react";
import { panelAround } from "../../ui/useScrollPlace";

interface Sitio {
  /** What scrolls around the list; null where the page does. */
  panel: Element | null;
  /** Pixels from the beginning of what scrolls to the list. */
  comienzo: number;
}

/** The rows of a long list that are in view, and where each begins within the list. */
export function useFilasALaVista(lista: RefObject<Element | null>, cuantas: number, alto: number) {
  const [sitio, setSitio] = useState<Sitio | null>(null);
  useLayoutEffect(() => {
    if (lista.current) setSitio(sitioDe(lista.current));
  }, [lista]);

  const { panel = null, comienzo = 0 } = sitio ?? {};
  const comun = { count: cuantas, estimateSize: () => alto, overscan: 12, scrollMargin: comienzo };
  const enPagina = useWindowVirtualizer({ ...comun, enabled: sitio !== null && !panel });
  const enPanel = useVirtualizer({ ...comun, enabled: panel !== null, getScrollElement: () => panel });
  const filas = panel ? enPanel : enPagina;
  // biome-ignore lint/correctness/useExhaustiveDependencies: rows of another height stand elsewhere
  useLayoutEffect(() => filas.measure(), [alto]);

  return {
    altoTotal: cuantas * alto,
    filas: filas.getVirtualItems().map(({ index, start }) => ({ index, desde: start - comienzo })),
  };
}

function sitioDe(lista: Element): Sitio {
  const encontrado = panelAround(lista);
  const panel = encontrado === document.scrollingElement ? null : encontrado;
  const desde = panel ? panel.getBoundingClientRect().top - panel.scrollTop : -window.scrollY;
  return { panel, comienzo: lista.getBoundingClientRect().top - desde };
}
