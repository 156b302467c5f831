import { useEffect, useEffectEvent } from "react";
import { esRegistro } from "#domain/registro";

/** In the browser's history while something lies over the page that a step back closes. */
export const OPEN_LAYER = "capaAbierta";

export function isOpenLayer(state: unknown): boolean {
  return esRegistro(state) && state[OPEN_LAYER] === true;
}

/**
 * Escape and the phone's back button close what lies over the page, and leave the page as it is. Closed otherwise, its
 * entry in the history goes as well, or the next step back would do nothing.
 */
export function useBackCloses(open: boolean, close: () => void): void {
  const onClose = useEffectEvent(close);
  useEffect(() => {
    if (!open) return;
    if (!isOpenLayer(history.state)) history.pushState({ ...history.state, [OPEN_LAYER]: true }, "");
    const onStep = ({ state }: PopStateEvent) => {
      if (!isOpenLayer(state)) onClose();
    };
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== "Escape") return;
      event.preventDefault();
      onClose();
    };
    window.addEventListener("popstate", onStep);
    window.addEventListener("keydown", onKey);
    return () => {
      window.removeEventListener("popstate", onStep);
      window.removeEventListener("keydown", onKey);
      if (isOpenLayer(history.state)) history.back();
    };
  }, [open]);
}
