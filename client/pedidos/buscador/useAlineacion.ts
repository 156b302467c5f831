import { type RefObject, useCallback, useEffect, useRef } from "react";
import { SCROLL_CONTAINER_SELECTORS } from "../../ui/resetViewScroll";

const AL_ABRIR_MS = [160, 360, 520];
const AL_CERRAR_MS = [140, 360];
const ESPERA_DE_LA_VISTA_MS = 700;

/**
 * Keeps what is typed into in sight while a phone's keyboard comes and goes. It moves the page when it likes, so that
 * one correction isn't enough; those of an earlier opening end with the next one.
 */
export function useAlineacion(campo: RefObject<HTMLElement | null>) {
  const pendiente = useRef<AbortController | null>(null);
  const cancelar = useCallback(() => pendiente.current?.abort(), []);
  useEffect(() => cancelar, [cancelar]);

  return useCallback(
    (momento: "abrir" | "cerrar") => {
      cancelar();
      const fin = new AbortController();
      pendiente.current = fin;
      const subir = (behavior: ScrollBehavior = "instant") => {
        if (fin.signal.aborted) return;
        const contenedor = campo.current?.closest(SCROLL_CONTAINER_SELECTORS);
        if (contenedor) contenedor.scrollTo({ top: 0, behavior });
        else campo.current?.closest(".pedido-factura-card")?.scrollIntoView({ block: "start", behavior });
        if (momento === "abrir") window.scrollTo({ top: 0, behavior });
      };
      const relojes = (momento === "abrir" ? AL_ABRIR_MS : AL_CERRAR_MS).map((ms) => setTimeout(subir, ms));
      const cuadro = requestAnimationFrame(() => subir(momento === "abrir" ? "instant" : "smooth"));
      const vista = new AbortController();
      const unaVez = { signal: vista.signal, once: true };
      window.visualViewport?.addEventListener("resize", () => subir(), unaVez);
      if (momento === "abrir") window.visualViewport?.addEventListener("scroll", () => subir(), unaVez);
      const espera = setTimeout(() => vista.abort(), ESPERA_DE_LA_VISTA_MS);
      if (momento === "cerrar") {
        // Whoever goes on already has what he is about to touch under his finger.
        for (const gesto of ["pointerdown", "wheel", "keydown"]) {
          window.addEventListener(gesto, cancelar, { signal: fin.signal, capture: true, passive: true });
        }
      }
      fin.signal.addEventListener("abort", () => {
        for (const reloj of [...relojes, espera]) clearTimeout(reloj);
        cancelAnimationFrame(cuadro);
        vista.abort();
      });
    },
    [campo, cancelar],
  );
}
