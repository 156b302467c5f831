import type { CompositionEvent } from "react";

/** What the field in the page and the one of the phone's panel have in common. */

export interface AccionesBuscador {
  escribir: (texto: string) => void;
  alternar: (sku: string) => void;
  agregar: () => void;
  cerrar: (como: { olvidar: boolean }) => void;
}

/** Sent over the page by whoever needs the room: the search closes, and keeps what it has found. */
export const CERRAR_SUGERENCIAS = "pelsun:close-product-suggestions";

/** Products are no words of the language: a phone must not correct them. */
export const SOLO_TEXTO = {
  autoComplete: "off",
  autoCorrect: "off",
  autoCapitalize: "none",
  spellCheck: false,
  enterKeyHint: "search",
} as const;

/** Whether letters are still being put together: then the focus must stay where it is. */
export function composicion(componiendo: { current: boolean }) {
  const anotar = ({ type }: CompositionEvent) => {
    componiendo.current = type === "compositionstart";
  };
  return { onCompositionStart: anotar, onCompositionEnd: anotar };
}
