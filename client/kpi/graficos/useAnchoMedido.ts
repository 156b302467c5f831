import { useCallback, useState } from "react";

/**
 * The width of an element on the screen in whole pixels, followed while it is shown; null until it has been measured.
 * An enlarged element is as wide as before, so that its size never decides on itself.
 */
export function useAnchoMedido(): {
  ref: (elemento: HTMLElement | null) => (() => void) | undefined;
  ancho: number | null;
} {
  const [ancho, setAncho] = useState<number | null>(null);
  const ref = useCallback((elemento: HTMLElement | null) => {
    if (!elemento) return undefined;
    const medir = () => setAncho(Math.round(elemento.getBoundingClientRect().width));
    medir();
    const tamanos = new ResizeObserver(medir);
    tamanos.observe(elemento);
    return () => tamanos.disconnect();
  }, []);
  return { ref, ancho };
}
