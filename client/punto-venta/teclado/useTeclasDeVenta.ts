import { useEffect } from "react";
import { flushSync } from "react-dom";
import { dismissSuccess } from "../../ui/notifier";
import { type Mostrador, usePos } from "../caja/mostrador";
import type { PanelMovil } from "../catalogo/venta";

/** What a phone or a narrow window has to show for a key to lead there. */
const PANELES: Readonly<Record<string, PanelMovil>> = {
  F2: "CATALOGO",
  F4: "VENTA",
  F8: "VENTA",
  F9: "VENTA",
};

const ENCIMA = "[role=dialog], [role=alertdialog], [role=menu]";

/**
 * The function keys of the sale: each leads to the control that names it in `aria-keyshortcuts`. Letters and digits are
 * the scanner's, and keys with Ctrl or Alt the browser's.
 */
export function useTeclasDeVenta(): void {
  const { mostrador } = usePos();
  useEffect(() => {
    const alPulsar = (event: KeyboardEvent) => {
      const { key, ctrlKey, altKey, metaKey, shiftKey, repeat } = event;
      const panelMovil = PANELES[key];
      if (!panelMovil || ctrlKey || altKey || metaKey || shiftKey) return;
      // Some browsers open their own things with them, also over a dialog.
      event.preventDefault();
      if (!repeat) ir(mostrador, key, panelMovil);
    };
    window.addEventListener("keydown", alPulsar);
    return () => window.removeEventListener("keydown", alPulsar);
  }, [mostrador]);
}

function ir({ estado, despachar }: Mostrador, tecla: string, panel: PanelMovil): void {
  dismissSuccess();
  if (document.querySelector(ENCIMA) || estado().creandoCliente) return;
  flushSync(() => {
    despachar({ tipo: "vistaElegida", vista: "VENTA" });
    despachar({ tipo: "panelElegido", panel });
  });
  const control = document.querySelector<HTMLElement>(`[aria-keyshortcuts="${tecla}"]`);
  if (!control) return;
  // What was typed elsewhere counts when its field is left; if it was refused, that has to be read first.
  flushSync(() => control.focus({ preventScroll: true }));
  if (control instanceof HTMLButtonElement && !document.querySelector(ENCIMA)) control.click();
}
