/*
 * Draws a navigation row of tab buttons inside the scrolling frame and reports the id of the one
 * clicked. The active tab is marked with `aria-current`, and the effect later finds it in the DOM
 * by that same mark. When asked to, the effect and the click handler both scroll the element that
 * really moves, which may be an ancestor of the row.
 */
import { type ReactNode, useEffect, useRef } from "react";
import { joinClasses } from "../joinClasses";
import { scrollerOf, scrollIntoMenuView } from "./horizontalOverflow";
import { MarcoDesplazamiento } from "./MarcoDesplazamiento";
import styles from "./menuVistaStyles.module.css";
import type { Tono } from "./tones";

interface OpcionMenuTexto {
  id: string;
  etiqueta: string;
  /** When given, it alone decides whether the tab shows as active. */
  activa?: boolean;
  deshabilitada?: boolean;
  /** Undefined also while what is counted hasn't come: none of it would be a lie. */
  contador?: number | string | undefined;
}

export interface MenuTextoProps {
  opciones: readonly OpcionMenuTexto[];
  /**
   * Matched against `id` just for the options that leave `activa` undefined.
   */
  valorActivo?: string;
  alSeleccionar: (id: string) => void;
  etiquetaAccesible: string;
  tono?: Tono;
  /**
   * Has an effect up to 768 px of width; above that `scrollIntoMenuView` returns at once.
   */
  mantenerSeleccionVisibleEnMovil?: boolean;
  children?: ReactNode;
}

export function MenuTexto({
  opciones,
  valorActivo,
  alSeleccionar,
  etiquetaAccesible,
  tono = "azul",
  mantenerSeleccionVisibleEnMovil = false,
  children,
}: MenuTextoProps) {
  const menu = useRef<HTMLElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another active tab has to come into view
  useEffect(() => {
    if (!mantenerSeleccionVisibleEnMovil) return;
    const showActive = () => {
      // Effects run after the DOM is updated, so the mark already sits on the tab of the new
      // `valorActivo`. With no active tab nothing scrolls.
      const active = menu.current?.querySelector<HTMLElement>('[aria-current="page"]');
      if (menu.current && active) scrollIntoMenuView(scrollerOf(menu.current), active);
    };
    showActive();
    // The row also gets narrower when the button beside it appears.
    const sizes = new ResizeObserver(showActive);
    // The observer watches the scroller, not the nav: when a toolbar zone around the menu does the
    // scrolling, it is that zone's width that decides what is cut off.
    if (menu.current) sizes.observe(scrollerOf(menu.current));
    window.addEventListener("resize", showActive);
    return () => {
      sizes.disconnect();
      window.removeEventListener("resize", showActive);
    };
  }, [mantenerSeleccionVisibleEnMovil, valorActivo]);

  return (
    <MarcoDesplazamiento
      as="nav"
      ref={menu}
      className={joinClasses(styles.menuTexto, styles[tono])}
      aria-label={etiquetaAccesible}
    >
      {opciones.map(({ id, etiqueta, activa = id === valorActivo, deshabilitada, contador }) => (
        <button
          key={id}
          type="button"
          data-control-size="menu"
          className={joinClasses(styles.botonTexto, activa && styles.activo)}
          aria-current={activa ? "page" : undefined}
          data-colores-fijos={activa || undefined}
          disabled={deshabilitada}
          onClick={(event) => {
            // The caller hears of the click first. The scrolling below doesn't wait for a new
            // `valorActivo`, so a clicked tab comes into view even if the caller leaves the
            // selection as it was.
            alSeleccionar(id);
            if (!mantenerSeleccionVisibleEnMovil || !menu.current) return;
            // `currentTarget` is the whole button even when the click landed on the counter inside
            // it, so the full tab is measured.
            scrollIntoMenuView(scrollerOf(menu.current), event.currentTarget);
          }}
        >
          {etiqueta}
          {contador !== undefined && <span className={styles.contador}>{contador}</span>}
        </button>
      ))}
      {children}
    </MarcoDesplazamiento>
  );
}
