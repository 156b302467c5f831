import { type RefObject, useEffect, useRef } from "react";

/**
 * A form that a button opens may stand far from it, above all on a phone: it comes into sight, ready to be typed in.
 * `abierto` names what it was opened for; empty for nothing.
 */
export function useALaVista(abierto: string): RefObject<HTMLDivElement | null> {
  const marco = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (abierto === "") return;
    marco.current?.scrollIntoView({ block: "center" });
    marco.current?.querySelector<HTMLElement>("input:enabled")?.focus({ preventScroll: true });
  }, [abierto]);
  return marco;
}
