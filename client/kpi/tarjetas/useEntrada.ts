import { useLayoutEffect, useRef } from "react";
import { isNativeWrapper } from "../../ui/platform";

const SUAVE = "cubic-bezier(0.16, 1, 0.3, 1)";

/**
 * Lets a figure come in, and shows that it has changed. `firma` names what is shown; empty for what moves by itself.
 * Web views of cheap phones can't afford it, and who wants less motion gets none.
 */
export function useEntrada(firma: string, sinEntrada: boolean) {
  const elemento = useRef<HTMLDivElement>(null);
  const anterior = useRef<string>(undefined);

  useLayoutEffect(() => {
    const primera = anterior.current === undefined;
    const cambio = anterior.current !== firma;
    anterior.current = firma;
    if (firma === "" || !cambio || (primera && sinEntrada)) return undefined;
    if (isNativeWrapper() || window.matchMedia("(prefers-reduced-motion: reduce)").matches) return undefined;
    const desde = primera
      ? { opacity: 0, transform: "translateY(7px)" }
      : { opacity: 0.58, transform: "translateY(3px)" };
    const animacion = elemento.current?.animate?.([desde, { opacity: 1, transform: "none" }], {
      duration: primera ? 320 : 220,
      easing: SUAVE,
    });
    return () => animacion?.cancel();
  }, [firma, sinEntrada]);

  return elemento;
}
