import { useEffect } from "react";
import { flushSync } from "react-dom";
import { dismissSuccess } from "../../ui/notifier";
import type { EstadoMostrador } from "../caja/estado";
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
    let dejarDeEsperar = () => {};
    const alPulsar = (event: KeyboardEvent) => {
      dejarDeEsperar();
      const { key, ctrlKey, altKey, metaKey, shiftKey, repeat } = event;
      const panelMovil = PANELES[key];
      if (!panelMovil || ctrlKey || altKey || metaKey || shiftKey) return;
      // Some browsers open their own things with them, also over a dialog.
      event.preventDefault();
      const loQueFalta = repeat ? undefined : ir(mostrador, key, panelMovil);
      if (loQueFalta) dejarDeEsperar = cuandoEsteLista(mostrador, loQueFalta);
    };
    window.addEventListener("keydown", alPulsar);
    return () => {
      dejarDeEsperar();
      window.removeEventListener("keydown", alPulsar);
    };
  }, [mostrador]);
}

/**
 * After each sale its receipt is fetched and the register loaded anew: for a moment nothing can be charged, and what was
 * scanned since isn't on the screen yet. Whoever is faster needn't press again; another key takes the place of the one
 * that waits.
 */
function cuandoEsteLista({ almacen, estado }: Mostrador, hacer: () => void): () => void {
  const espera = ({ cargando, confirmando }: EstadoMostrador) => cargando || confirmando;
  if (!espera(estado())) {
    hacer();
    return () => {};
  }
  const olvidar = almacen.subscribe((siguiente) => {
    if (espera(siguiente)) return;
    olvidar();
    // The controls have to be drawn as they are now.
    setTimeout(hacer);
  });
  return olvidar;
}

/** Leads to the control of a key; answers what is left to do once the sale is ready. */
function ir(mostrador: Mostrador, tecla: string, panel: PanelMovil): (() => void) | undefined {
  const { estado, despachar } = mostrador;
  dismissSuccess();
  if (document.querySelector(ENCIMA) || estado().creandoCliente) return undefined;
  flushSync(() => {
    despachar({ tipo: "vistaElegida", vista: "VENTA" });
    despachar({ tipo: "panelElegido", panel });
  });
  const control = document.querySelector<HTMLElement>(`[aria-keyshortcuts="${tecla}"]`);
  if (control instanceof HTMLButtonElement) return () => pulsar(control);
  control?.focus({ preventScroll: true });
  // A field that isn't there yet, or can't be used, takes no cursor.
  const llego = control !== null && control === document.activeElement;
  return llego ? undefined : () => void ir(mostrador, tecla, panel);
}

/**
 * What was typed elsewhere counts when its field is left; if it was refused, that has to be read first. That the sale
 * before went well may have been told while the key waited.
 */
function pulsar(boton: HTMLButtonElement): void {
  dismissSuccess();
  flushSync(() => boton.focus({ preventScroll: true }));
  if (!document.querySelector(ENCIMA)) boton.click();
}
