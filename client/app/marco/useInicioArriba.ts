/*
 * Scrolls to the top whenever the page becomes visible or gets the focus again while enInicio
 * holds.
 */
import { useEffect } from "react";
import { resetViewScroll } from "../../ui/resetViewScroll";

/** Whoever takes the phone out of his pocket finds his first view from its top. */
export function useInicioArriba(enInicio: boolean): void {
  useEffect(() => {
    if (!enInicio) return;
    let cuadro = 0;
    const alVolver = () => {
      if (document.visibilityState !== "visible") return;
      cancelAnimationFrame(cuadro);
      // One return can fire several of these events; cancelling the earlier frame leaves a single
      // scroll.
      cuadro = requestAnimationFrame(resetViewScroll);
    };
    window.addEventListener("pageshow", alVolver);
    window.addEventListener("focus", alVolver);
    document.addEventListener("visibilitychange", alVolver);
    return () => {
      // A frame still pending would otherwise scroll the view that comes next.
      cancelAnimationFrame(cuadro);
      window.removeEventListener("pageshow", alVolver);
      window.removeEventListener("focus", alVolver);
      document.removeEventListener("visibilitychange", alVolver);
    };
  }, [enInicio]);
}
