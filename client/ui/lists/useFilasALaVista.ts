import { useVirtualizer, useWindowVirtualizer } from "@tanstack/react-virtual";
import { type RefObject, useLayoutEffect, useState } from "react";
import { panelAround } from "../useScrollPlace";

/** Where a list stands, and how much each of its rows takes. */
interface Sitio {
  /** What scrolls around the list; null where the page does. */
  panel: Element | null;
  /** Pixels from the beginning of what scrolls to the first row. */
  comienzo: number;
  /** From the top of one row to that of the next. */
  alto: number;
}

/** Until the first rows are drawn. */
const ALTO_DE_FILA = 61;

/** The rows of a long table that are in view, and the room that those before and after them take. */
export function useFilasALaVista(cuerpo: RefObject<HTMLTableSectionElement | null>, cuantas: number) {
  const [sitio, setSitio] = useState<Sitio | null>(null);
  const { panel = null, comienzo = 0, alto = ALTO_DE_FILA } = sitio ?? {};
  const comun = { count: cuantas, estimateSize: () => alto, overscan: 12, scrollMargin: comienzo };
  const enPagina = useWindowVirtualizer({ ...comun, enabled: sitio !== null && !panel });
  const enPanel = useVirtualizer({ ...comun, enabled: panel !== null, getScrollElement: () => panel });
  const filas = panel ? enPanel : enPagina;
  // biome-ignore lint/correctness/useExhaustiveDependencies: rows of another height stand elsewhere
  useLayoutEffect(() => filas.measure(), [alto]);

  const aLaVista = filas.getVirtualItems().map(({ index }) => index);
  const hayFilas = aLaVista.length > 0;
  // Once to find what scrolls, and again when there is a row to be measured.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useLayoutEffect(() => {
    const elemento = cuerpo.current;
    const marco = elemento?.closest("table")?.parentElement;
    if (!elemento || !marco) return;
    const medir = () => setSitio((antes) => iguales(antes, sitioDe(elemento)));
    medir();
    // Where it becomes narrow the rows are cards.
    const ancho = new ResizeObserver(medir);
    ancho.observe(marco);
    return () => ancho.disconnect();
  }, [cuerpo, hayFilas]);

  const [primera = 0] = aLaVista;
  return {
    aLaVista,
    antes: primera * alto,
    despues: (cuantas - 1 - (aLaVista.at(-1) ?? -1)) * alto,
  };
}

function iguales(antes: Sitio | null, ahora: Sitio): Sitio {
  const igual =
    antes?.panel === ahora.panel && antes.comienzo === ahora.comienzo && antes.alto === ahora.alto;
  return igual ? antes : ahora;
}

function sitioDe(cuerpo: HTMLTableSectionElement): Sitio {
  const encontrado = panelAround(cuerpo);
  const panel = encontrado === document.scrollingElement ? null : encontrado;
  const desde = panel ? panel.getBoundingClientRect().top - panel.scrollTop : -window.scrollY;
  const [una, otra] = cuerpo.querySelectorAll("tr:not([aria-hidden])");
  const alto = una && otra ? otra.getBoundingClientRect().top - una.getBoundingClientRect().top : 0;
  return {
    panel,
    comienzo: cuerpo.getBoundingClientRect().top - desde,
    alto: alto || ALTO_DE_FILA,
  };
}
