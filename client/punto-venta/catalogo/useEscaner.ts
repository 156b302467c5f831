import { useEffect } from "react";
import { dismissSuccess } from "../../ui/notifier";
import type { Mostrador } from "../caja/mostrador";

const DONDE_SE_ESCRIBE = "input, textarea, select, [contenteditable], [role='dialog']";

/**
 * A scanner types into whatever has the focus and ends with Enter. After a touched product that is the product's own
 * button: the code would go nowhere, and its Enter would add the touched product once more. So the first character
 * brings the search field up, and all of them land there. The next customer's first product needn't wait until somebody
 * has put away that the last sale is confirmed.
 */
export function useEscaner(mostrador: Mostrador): void {
  useEffect(() => {
    const recoger = (event: KeyboardEvent) => {
      const { key, ctrlKey, altKey, metaKey, target } = event;
      if (key.length !== 1 || key === " " || ctrlKey || altKey || metaKey || event.defaultPrevented) return;
      if (target instanceof Element && target.closest(DONDE_SE_ESCRIBE)) return;
      dismissSuccess();
      if (document.querySelector("[role='dialog'], [role='alertdialog'], [role='menu']")) return;
      mostrador.buscador?.focus({ preventScroll: true });
    };
    window.addEventListener("keydown", recoger);
    return () => window.removeEventListener("keydown", recoger);
  }, [mostrador]);
}
