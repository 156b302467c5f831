import { type CSSProperties, type KeyboardEvent, type ReactNode, useEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { useDismissal } from "../floating/useDismissal";
import { usePlacedPanel } from "../floating/usePlacedPanel";
import { joinClasses } from "../joinClasses";
import { menuVistaStyles as styles } from "../toolbar";
import { entryByKey } from "./entryByKey";
import { NOTHING_TYPED } from "./typeAhead";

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
  className?: string;
  style?: CSSProperties;
  panelStyle?: CSSProperties;
  panelId?: string;
  /** False while only the pointer passes over it: whoever goes on typing elsewhere isn't called away. */
  tomaFoco?: boolean;
  onPanelMouseEnter?: () => void;
  onPanelMouseLeave?: () => void;
}

/**
 * A panel of entries at its button. By keyboard it begins in its search, at the chosen entry or at the first one; arrows,
 * Home, End and letters move between them, Tab and Escape go back to the button.
 */
export function MenuDesplegable({
  abierto,
  onCerrar,
  boton,
  children,
  etiquetaAccesible,
  resumen,
  alineacion = "derecha",
  className,
  style,
  panelStyle,
  panelId,
  tomaFoco = true,
  onPanelMouseEnter,
  onPanelMouseLeave,
}: MenuDesplegableProps) {
  const anchor = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const options = useRef<HTMLDivElement>(null);
  const typed = useRef(NOTHING_TYPED);

  usePlacedPanel({
    open: abierto,
    anchor,
    panel,
    align: alineacion === "derecha" ? "right" : "left",
    margin: 12,
    heightWithin: "side",
  });
  useDismissal({
    open: abierto,
    inside: [anchor, panel],
    onPressOutside: onCerrar,
    onEscape: closeToButton,
  });

  function closeToButton() {
    onCerrar();
    anchor.current?.querySelector("button")?.focus();
  }

  useEffect(() => {
    if (!abierto || !tomaFoco) return;
    const search = panel.current?.querySelector("input");
    const entries = entriesOf(options.current);
    const start = search ?? entries.find(({ ariaChecked }) => ariaChecked === "true") ?? entries[0];
    start?.focus({ preventScroll: true });
    if (start !== search) start?.scrollIntoView({ block: "nearest" });
  }, [abierto, tomaFoco]);

  function moveFocus(event: KeyboardEvent) {
    // Not prevented: the browser moves on from the button, as if the menu had never been open.
    if (event.key === "Tab") return closeToButton();
    if (event.target instanceof HTMLInputElement && event.key !== "ArrowDown") return;
    const moved = entryByKey(event, entriesOf(options.current), typed.current);
    typed.current = moved.typed;
    if (!moved.entry) return;
    event.preventDefault();
    moved.entry.focus();
  }

  // A menu may hold nothing but its items. With something above them, only the items are the menu.
  const menu = { role: "menu", "aria-label": etiquetaAccesible };
  return (
    <div ref={anchor} className={joinClasses(styles.anclaDesplegableV3, className)} style={style}>
      {boton}
      {abierto &&
        createPortal(
          // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the entries inside
          <div
            ref={panel}
            id={panelId}
            className={styles.menuDesplegableV3}
            style={panelStyle}
            onKeyDown={moveFocus}
            onMouseEnter={onPanelMouseEnter}
            onMouseLeave={onPanelMouseLeave}
            {...(!resumen && menu)}
          >
            {resumen && <div className={styles.resumenDesplegableV3}>{resumen}</div>}
            <div ref={options} className={styles.opcionesDesplegableV3} {...(resumen && menu)}>
              {children}
            </div>
          </div>,
          document.body,
        )}
    </div>
  );
}

function entriesOf(options: HTMLElement | null): HTMLElement[] {
  return [...(options?.querySelectorAll<HTMLElement>("button:not(:disabled)") ?? [])];
}
