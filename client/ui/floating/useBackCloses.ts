import { useEffect, useEffectEvent } from "react";
import { esRegistro } from "#domain/registro";

/** In the browser's history while something lies over the page that a step back closes. */
const OPEN_LAYER = "capaAbierta";

export function isOpenLayer(state: unknown): boolean {
  return esRegistro(state) && state[OPEN_LAYER] === true;
}

/** How many lie over the page, and whether the entry of one that has closed is on its way out of the history. */
let layers = 0;
let entryLeaves = false;

/** Whether one step back only takes away what lies over the page, or has lain there until now. */
export function stepStaysOnPage(): boolean {
  return layers > 0 || entryLeaves;
}

/**
 * Escape and the phone's back button close what lies over the page, and leave the page as it is. Closed otherwise, its
 * entry in the history goes as well, or the next step back would do nothing.
 */
export function useBackCloses(open: boolean, close: () => void): void {
  const onClose = useEffectEvent(close);
  useEffect(() => {
    if (!open) return;
    layers += 1;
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
      layers -= 1;
      if (isOpenLayer(history.state)) dropEntry();
    };
  }, [open]);
}

function dropEntry(): void {
  const done = () => {
    entryLeaves = false;
  };
  entryLeaves = true;
  window.addEventListener("popstate", done, { once: true });
  history.back();
}
