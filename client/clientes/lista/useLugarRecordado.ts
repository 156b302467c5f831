import { type RefObject, useLayoutEffect, useState } from "react";
import { backendAuth } from "../../data";

/** What somebody looked for in the list of clients, and how far he had scrolled. */
interface Lugar {
  usuario: string;
  texto: string;
  grupo: string;
  desplazado: number;
}

let recordado: Lugar | undefined;

/** The list as the same person left it: whoever comes back from a client goes on with the next one. */
export function useLugarRecordado(lista: RefObject<Element | null>): Lugar {
  const [lugar] = useState(() => {
    const usuario = backendAuth.currentUser?.uid ?? "";
    if (recordado?.usuario !== usuario) recordado = { usuario, texto: "", grupo: "clientes", desplazado: 0 };
    return recordado;
  });

  useLayoutEffect(() => {
    const panel = panelDe(lista.current);
    const origen = panel === document.scrollingElement ? document : panel;
    const anotar = () => {
      lugar.desplazado = panel.scrollTop;
    };
    // After the frame in which every view is put to its top.
    const { desplazado } = lugar;
    const cuadro = requestAnimationFrame(() => {
      panel.scrollTo({ top: desplazado, behavior: "instant" });
      origen.addEventListener("scroll", anotar, { passive: true });
    });
    return () => {
      cancelAnimationFrame(cuadro);
      origen.removeEventListener("scroll", anotar);
    };
  }, [lista, lugar]);
  return lugar;
}

/** What scrolls around an element; the page where nothing else does. */
export function panelDe(elemento: Element | null): Element {
  for (let padre = elemento?.parentElement; padre && padre !== document.body; padre = padre.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(padre).overflowY)) return padre;
  }
  return document.scrollingElement ?? document.documentElement;
}
