import { type CSSProperties, type ReactNode, useRef } from "react";
import { createPortal } from "react-dom";
import { useDismissal } from "../floating/useDismissal";
import { usePlacedPanel } from "../floating/usePlacedPanel";
import { joinClasses } from "../joinClasses";
import { menuVistaStyles as styles } from "../toolbar";

export interface MenuDesplegableProps {
  abierto: boolean;
  /** The caller owns the open flag; the menu only asks to be closed. */
  onCerrar: () => void;
  boton: ReactNode;
  /** Buttons with the role of a menu item. */
  children?: ReactNode;
  etiquetaAccesible: string;
  resumen?: ReactNode;
  alineacion?: "derecha" | "izquierda";
  anchoDelBoton?: boolean;
  className?: string;
  style?: CSSProperties;
  panelStyle?: CSSProperties;
  panelId?: string;
  onPanelMouseEnter?: () => void;
  onPanelMouseLeave?: () => void;
}

export function MenuDesplegable({
  abierto,
  onCerrar,
  boton,
  children,
  etiquetaAccesible,
  resumen,
  alineacion = "derecha",
  anchoDelBoton = false,
  className,
  style,
  panelStyle,
  panelId,
  onPanelMouseEnter,
  onPanelMouseLeave,
}: MenuDesplegableProps) {
  const anchor = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);

  usePlacedPanel({
    open: abierto,
    anchor,
    panel,
    anchorWidth: anchoDelBoton,
    align: alineacion === "derecha" ? "right" : "left",
    margin: 12,
    heightWithin: "side",
  });
  useDismissal({
    open: abierto,
    inside: [anchor, panel],
    onPressOutside: onCerrar,
    onEscape: () => {
      onCerrar();
      anchor.current?.querySelector("button")?.focus();
    },
  });

  // A menu may hold nothing but its items. With something above them, only the items are the menu.
  const menu = { role: "menu", "aria-label": etiquetaAccesible };
  return (
    <div ref={anchor} className={joinClasses(styles.anclaDesplegableV3, className)} style={style}>
      {boton}
      {abierto &&
        createPortal(
          // biome-ignore lint/a11y/noStaticElementInteractions: the pointer only tells the caller that it is here
          <div
            ref={panel}
            id={panelId}
            className={styles.menuDesplegableV3}
            style={panelStyle}
            onMouseEnter={onPanelMouseEnter}
            onMouseLeave={onPanelMouseLeave}
            {...(!resumen && menu)}
          >
            {resumen && <div className={styles.resumenDesplegableV3}>{resumen}</div>}
            <div className={styles.opcionesDesplegableV3} {...(resumen && menu)}>
              {children}
            </div>
          </div>,
          document.body,
        )}
    </div>
  );
}
