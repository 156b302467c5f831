import { type RefObject, useLayoutEffect, useRef } from "react";

/** Each tab is found again where it was left; a delivery starts at its top (`pestana` null). */
export function useDesplazamiento(contenido: RefObject<HTMLElement | null>, pestana: string | null): void {
  const lugares = useRef(new Map<string, number>());

  useLayoutEffect(() => {
    const contenedor = contenedorDe(contenido.current);
    const lugar = pestana === null ? 0 : (lugares.current.get(pestana) ?? 0);
    contenedor.scrollTo({ top: lugar, behavior: "instant" });
    if (pestana === null) return;
    // Noted while it scrolls: when the next screen is there, the place is already lost.
    const anotar = () => lugares.current.set(pestana, contenedor.scrollTop);
    const origen = contenedor === document.scrollingElement ? document : contenedor;
    origen.addEventListener("scroll", anotar, { passive: true });
    return () => origen.removeEventListener("scroll", anotar);
  }, [contenido, pestana]);
}

/** The page scrolls as a whole on wide screens; on phones the root gives the panel a container of its own. */
function contenedorDe(elemento: HTMLElement | null): Element {
  for (let padre = elemento?.parentElement; padre; padre = padre.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(padre).overflowY)) return padre;
  }
  return document.scrollingElement ?? document.documentElement;
}
