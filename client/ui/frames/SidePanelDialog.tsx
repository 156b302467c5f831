import { type ReactNode, useEffect, useEffectEvent, useId, useRef } from "react";
import { createPortal } from "react-dom";
import { useBackCloses } from "../floating/useBackCloses";
import { pressWasForPanel } from "../floating/useDismissal";
import { trapTab } from "../focusTrap";
import { joinClasses } from "../joinClasses";
import { BotonIcono, iconX as IconX } from "../toolbar";
import { useLeaveDialog } from "../unsavedWork";

export interface SidePanelDialogProps {
  title: string;
  /** Called by Escape, by a press beside the panel and by the close button. */
  onClose: () => void;
  children?: ReactNode;
  icon?: ReactNode;
  /** After the heading: a cut-off date, a count. */
  caption?: ReactNode;
  /** Screens restyle the panel through these classes on the overlay. */
  className?: string;
}

const SCROLL_LOCK = "pareto-panel-open";

/** The open panels, the uppermost last: only that one keeps Tab inside. */
const openPanels: HTMLElement[] = [];

/** A modal panel along the right edge. The caller mounts it to open it. */
export function SidePanelDialog(props: SidePanelDialogProps): ReactNode {
  if (typeof document === "undefined") return null;
  return createPortal(<SidePanel {...props} />, document.body);
}

function SidePanel({ title, children, icon, caption, className, ...props }: SidePanelDialogProps) {
  const leaveDialog = useLeaveDialog();
  const onClose = () => leaveDialog(props.onClose);
  useBackCloses(true, onClose);
  const panel = useRef<HTMLElement>(null);
  const titleId = useId();

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === "Tab" && panel.current && openPanels.at(-1) === panel.current) {
      trapTab(event, panel.current);
    }
  });

  useEffect(() => {
    const opened = panel.current;
    if (!opened) return;
    const opener = document.activeElement;
    const locksScroll = !document.body.classList.contains(SCROLL_LOCK);
    document.body.classList.add(SCROLL_LOCK);
    openPanels.push(opened);
    opened.querySelector("button")?.focus();
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    document.addEventListener("keydown", listener);
    return () => {
      document.removeEventListener("keydown", listener);
      openPanels.splice(openPanels.indexOf(opened), 1);
      if (locksScroll) document.body.classList.remove(SCROLL_LOCK);
      if (opener instanceof HTMLElement && opener.isConnected) opener.focus();
    };
  }, []);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press beside the panel is a shortcut; Escape and the button close it too
    <div
      className={joinClasses("pareto-side-overlay", "kpi-pareto-style", className)}
      onMouseDown={(event) => {
        if (event.target !== event.currentTarget) return;
        // Else the press itself would take the focus from the opener, which has just got it back.
        event.preventDefault();
        if (!pressWasForPanel()) onClose();
      }}
    >
      <section
        ref={panel}
        className="pareto-side-panel"
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
      >
        <header className="pareto-side-header">
          <div className="pareto-side-heading">
            {icon}
            <h2 id={titleId}>{title}</h2>
            {caption}
          </div>
          <BotonIcono tono="neutro" etiquetaAccesible={`Cerrar ${title.toLowerCase()}`} onClick={onClose}>
            <IconX />
          </BotonIcono>
        </header>
        <div className="pareto-side-body">{children}</div>
      </section>
    </div>
  );
}
