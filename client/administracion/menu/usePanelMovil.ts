/*
 * Decides whether the phone's menu is open and filters the touches made on it. The open state
 * comes from the host when it passes one, otherwise from local state that window events switch;
 * cerrar clears the local state and tells the host. Losing focus, hiding the page, turning the
 * phone or resizing it all end in cerrar. The touch handlers note when the menu last scrolled, and
 * alTocar compares that moment with the clock before it runs an entry's action.
 */
import { type TouchEvent, useEffect, useRef, useState } from "react";
import { useBackCloses } from "../../ui/floating/useBackCloses";

declare global {
  interface WindowEventMap {
    "admin:mobile-menu-toggle": Event;
    "admin:mobile-menu-open": Event;
    "admin:mobile-menu-close": Event;
  }
}

/**
 * A tap 200 ms after the last scroll is dropped, one after 220 ms runs; a second tap needs 180 ms
 * since the last one that ran.
 */
const DESPUES_DE_DESPLAZAR_MS = 220;
const ENTRE_TOQUES_MS = 180;
const DESPLAZA_PX = 8;

interface Opciones {
  isMobile: boolean;
  mobileHeaderMenuOpen?: boolean;
  onCloseMobileHeaderMenu?: () => void;
}

/** The phone's menu: open by the host or by itself, closed as soon as the page loses the person's attention. */
export function usePanelMovil({ isMobile, mobileHeaderMenuOpen, onCloseMobileHeaderMenu }: Opciones) {
  const [propio, setPropio] = useState(false);
  // Undefined, not false, leaves the state to this hook: a host that passes false keeps control,
  // and the window events go unheard.
  const esPropio = mobileHeaderMenuOpen === undefined;
  const abierto = isMobile && (mobileHeaderMenuOpen ?? propio);
  const avisar = useRef(onCloseMobileHeaderMenu);
  // Renewed at each render, so that the cerrar made at the first one still calls the host's latest
  // callback.
  avisar.current = onCloseMobileHeaderMenu;

  const cerrar = useRef(() => {
    setPropio(false);
    avisar.current?.();
  }).current;

  useEffect(() => {
    if (!esPropio) return;
    const alternar = () => setPropio((estaba) => !estaba);
    const alAbrir = () => setPropio(true);
    const alCerrar = () => setPropio(false);
    window.addEventListener("admin:mobile-menu-toggle", alternar);
    window.addEventListener("admin:mobile-menu-open", alAbrir);
    window.addEventListener("admin:mobile-menu-close", alCerrar);
    return () => {
      window.removeEventListener("admin:mobile-menu-toggle", alternar);
      window.removeEventListener("admin:mobile-menu-open", alAbrir);
      window.removeEventListener("admin:mobile-menu-close", alCerrar);
    };
  }, [esPropio]);

  useBackCloses(abierto, cerrar);
  useEffect(() => {
    if (!isMobile) return;
    const alOcultar = () => {
      if (document.visibilityState === "hidden") cerrar();
    };
    const eventos = ["blur", "pagehide", "orientationchange", "resize"];
    for (const evento of eventos) window.addEventListener(evento, cerrar);
    document.addEventListener("visibilitychange", alOcultar);
    return () => {
      for (const evento of eventos) window.removeEventListener(evento, cerrar);
      document.removeEventListener("visibilitychange", alOcultar);
    };
  }, [isMobile, cerrar]);

  return { abierto, cerrar, ...useToques() };
}

/** A finger that scrolls the menu, or taps twice, doesn't mean the entry under it. */
function useToques() {
  const inicio = useRef<number | null>(null);
  const desplazadoEn = useRef(-Infinity);
  const tocadoEn = useRef(-Infinity);
  const desplazar = () => {
    desplazadoEn.current = performance.now();
  };
  return {
    alTocar(accion: () => void) {
      const ahora = performance.now();
      if (ahora - desplazadoEn.current < DESPUES_DE_DESPLAZAR_MS) return;
      // A refused tap doesn't move tocadoEn: of taps at 0, 100 and 200 ms, the first and the third
      // run.
      if (ahora - tocadoEn.current < ENTRE_TOQUES_MS) return;
      tocadoEn.current = ahora;
      accion();
    },
    gestos: {
      onScroll: desplazar,
      onTouchStart({ touches }: TouchEvent) {
        inicio.current = touches[0]?.clientY ?? null;
      },
      onTouchMove({ touches }: TouchEvent) {
        const dedo = touches[0];
        if (inicio.current === null || !dedo) return;
        // Measured from where the finger landed, not from the last move, so a slow drag counts too
        // once it passes 8 px.
        if (Math.abs(dedo.clientY - inicio.current) > DESPLAZA_PX) desplazar();
      },
      onTouchEnd() {
        inicio.current = null;
      },
      onTouchCancel() {
        inicio.current = null;
      },
    },
  };
}
