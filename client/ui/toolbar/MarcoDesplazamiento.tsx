/*
 * Renders a row element of a chosen tag and hands its DOM node both to the overflow hook and to
 * the caller's ref. On wide screens the row stands alone; on narrow ones a wrapper holds it
 * together with the indicator, if the hook gives one.
 */
import { createElement, type HTMLAttributes, type Ref, useCallback } from "react";
import { useHorizontalOverflow } from "./horizontalOverflow";
import styles from "./menuVistaStyles.module.css";

export interface MarcoDesplazamientoProps extends HTMLAttributes<HTMLElement> {
  ref?: Ref<HTMLElement>;
  as?: "div" | "nav" | "section" | "ul";
}

/** A row that may be wider than a phone: it scrolls there, and says so at its right end. */
export function MarcoDesplazamiento({ as = "div", ref, style, children, ...rest }: MarcoDesplazamientoProps) {
  const { ref: measured, mobile, indicator } = useHorizontalOverflow();
  // The function must stay the same between renders: React calls a changed callback ref with null
  // and then with the element, and `measured` is a state setter.
  const attach = useCallback(
    (element: HTMLElement | null) => {
      measured(element);
      if (typeof ref === "function") ref(element);
      else if (ref) ref.current = element;
    },
    [measured, ref],
  );
  // A zero basis and width let the row take just the space the indicator leaves, instead of
  // growing to its content.
  const besideIndicator = indicator ? { ...style, flex: "1 1 0", width: 0, minWidth: 0 } : style;
  const row = createElement(as, { ...rest, ref: attach, style: besideIndicator }, children);

  if (!mobile) return row;
  return (
    <div className={styles.marcoDesplazamiento} data-has-overflow={indicator !== null}>
      {row}
      {indicator}
    </div>
  );
}
