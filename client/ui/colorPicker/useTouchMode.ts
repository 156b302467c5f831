import { useSyncExternalStore } from "react";

const COARSE_POINTER = "(pointer: coarse)";

/** True on phones and tablets, where an on-screen keyboard would cover what is being chosen. */
export function useTouchMode(): boolean {
  return useSyncExternalStore(subscribe, isTouchMode, () => false);
}

function isTouchMode(): boolean {
  return window.innerWidth <= 768 || window.matchMedia(COARSE_POINTER).matches;
}

function subscribe(listener: () => void): () => void {
  const pointer = window.matchMedia(COARSE_POINTER);
  window.addEventListener("resize", listener);
  pointer.addEventListener("change", listener);
  return () => {
    window.removeEventListener("resize", listener);
    pointer.removeEventListener("change", listener);
  };
}
