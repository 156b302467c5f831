import { useCallback, useState } from "react";

const CON_MENU = "kpi-card-head--period-menu";

/** The heading of the card around an element, which makes room for a menu while it is used; null outside a card. */
export function useCabeceraDeTarjeta(): {
  ref: (elemento: HTMLElement | null) => (() => void) | undefined;
  cabecera: Element | null;
} {
  const [cabecera, setCabecera] = useState<Element | null>(null);
  const ref = useCallback((elemento: HTMLElement | null) => {
    const encontrada = elemento?.closest(".kpi-card")?.querySelector(":scope > .kpi-card-head");
    if (!encontrada) return undefined;
    encontrada.classList.add(CON_MENU);
    setCabecera(encontrada);
    return () => {
      encontrada.classList.remove(CON_MENU);
      setCabecera(null);
    };
  }, []);
  return { ref, cabecera };
}
