import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { watchKeyboard } from "../../ui/keyboardUp";

/** Where the phone's search lies over the page: under its field, and above the keyboard. */
export interface EspacioDelPanel {
  arriba: number;
  alto: number;
  conTeclado: boolean;
}

/** However far down the field stands, this part of the screen belongs to the results. */
const PARTE_PARA_EL_CAMPO = 0.3;
const CUADROS_AL_ABRIR = 4;

export function useEspacioDelPanel(
  abierto: boolean,
  campo: RefObject<HTMLElement | null>,
  escribiendo: () => boolean,
): EspacioDelPanel | null {
  const [espacio, setEspacio] = useState<EspacioDelPanel | null>(null);
  const estaEscribiendo = useEffectEvent(escribiendo);

  useEffect(() => {
    if (!abierto || !campo.current) return;
    const contenedor = campo.current;
    const hayTeclado = watchKeyboard(() => estaEscribiendo());
    const medir = () => {
      const vista = window.visualViewport;
      const comienzo = vista?.offsetTop ?? 0;
      const total = vista?.height ?? window.innerHeight;
      const conTeclado = hayTeclado();
      const bajoElCampo = contenedor.getBoundingClientRect().top;
      const bajoLaPagina = Math.min(Math.max(comienzo, bajoElCampo), comienzo + total * PARTE_PARA_EL_CAMPO);
      // What the keyboard leaves is little: all of it belongs to the search.
      const arriba = conTeclado ? comienzo : bajoLaPagina;
      const nuevo = { arriba, alto: comienzo + total - arriba, conTeclado };
      setEspacio((antes) =>
        antes?.arriba === nuevo.arriba && antes.alto === nuevo.alto && antes.conTeclado === conTeclado
          ? antes
          : nuevo,
      );
    };

    let cuadro = 0;
    let cuadros = 0;
    const seguir = () => {
      medir();
      cuadros += 1;
      if (cuadros < CUADROS_AL_ABRIR) cuadro = requestAnimationFrame(seguir);
    };
    seguir();
    const fin = new AbortController();
    const oyente = { signal: fin.signal, passive: true };
    for (const suceso of ["resize", "orientationchange"]) window.addEventListener(suceso, medir, oyente);
    for (const suceso of ["resize", "scroll"]) window.visualViewport?.addEventListener(suceso, medir, oyente);
    // Scrolling doesn't bubble, whichever of the page's containers does it.
    window.addEventListener("scroll", medir, { ...oyente, capture: true });
    const tamanos = new ResizeObserver(medir);
    tamanos.observe(contenedor);
    const tarjeta = contenedor.closest(".pedido-factura-card");
    if (tarjeta) tamanos.observe(tarjeta);
    return () => {
      cancelAnimationFrame(cuadro);
      fin.abort();
      tamanos.disconnect();
      setEspacio(null);
    };
  }, [abierto, campo]);
  return espacio;
}
