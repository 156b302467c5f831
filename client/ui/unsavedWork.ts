import { useEffect, useState } from "react";
import { showConfirm } from "./notifier";

/**
 * Whoever has typed something is asked before it goes, by whatever road he leaves: a button of the form, the menu, the
 * browser's back button, signing out, closing the page. A form says what is typed (`useUnsavedWork`), whatever leads
 * elsewhere goes through `leave`.
 */

/** In the order in which they were begun. */
const unsaved = new Set<object>();

export function hasUnsavedWork(): boolean {
  return unsaved.size > 0;
}

/** Goes, after asking when something would be lost. */
export function leave(go: () => void): void {
  leaveBehind([...unsaved], go);
}

/** Goes without asking, as after saving. */
export function leaveSaved(go: () => void): void {
  unsaved.clear();
  go();
}

function leaveBehind(works: readonly object[], go: () => void): void {
  const abandon = () => {
    for (const work of works) unsaved.delete(work);
    go();
  };
  if (works.length === 0) go();
  else showConfirm("Lo que escribiste no se ha guardado y se perderá.", abandon, [], "¿Salir sin guardar?");
}

/**
 * What somebody has typed and not saved; false, null or the empty text for nothing. Each change is a new value. The
 * answer leaves this form alone, such as for the view over which it lies.
 *
 *     const leaveForm = useUnsavedWork(hayCambios && cambios);
 *     <BotonAccion onClick={() => leaveForm(onClose)}>Cancelar</BotonAccion>
 */
export function useUnsavedWork(typed: unknown): (go: () => void) => void {
  const [work] = useState(() => ({}));
  useEffect(() => {
    if (!typed) return;
    unsaved.add(work);
    const release = holdPage();
    return () => {
      unsaved.delete(work);
      release();
    };
  }, [typed, work]);
  return (go) => leaveBehind(unsaved.has(work) ? [work] : [], go);
}

/** The way out of a dialog: asks for what was typed in it, not for the form beneath. */
export function useLeaveDialog(): (go: () => void) => void {
  const [beneath] = useState(() => new Set(unsaved));
  return (go) =>
    leaveBehind(
      [...unsaved].filter((work) => !beneath.has(work)),
      go,
    );
}

let holders = 0;
let letGo: (() => void) | undefined;

/** Keeps the page and its place in the browser's history for as long as anybody holds it. */
function holdPage(): () => void {
  holders += 1;
  letGo ??= watchBrowser();
  return () => {
    holders -= 1;
    if (holders > 0) return;
    letGo?.();
    letGo = undefined;
  };
}

function watchBrowser(): () => void {
  /** How far the last step led. Browsers that don't tell are taken to have gone back by one. */
  let steps = -1;
  let returning = false;
  const noteSteps = ({ from }: NavigationCurrentEntryChangeEvent) => {
    const now = window.navigation.currentEntry?.index ?? 0;
    steps = now - from.index || -1;
  };
  // The browser has gone already when it tells: it is sent back, and nobody else hears of either step.
  const onStep = (event: PopStateEvent) => {
    if (returning) {
      returning = false;
      event.stopImmediatePropagation();
      return;
    }
    if (!hasUnsavedWork()) return;
    event.stopImmediatePropagation();
    const wanted = steps;
    returning = true;
    history.go(-wanted);
    leave(() => history.go(wanted));
  };
  const onClose = (event: BeforeUnloadEvent) => {
    if (hasUnsavedWork()) event.preventDefault();
  };
  const navigation: Navigation | undefined = window.navigation;
  navigation?.addEventListener("currententrychange", noteSteps);
  window.addEventListener("popstate", onStep, { capture: true });
  window.addEventListener("beforeunload", onClose);
  return () => {
    navigation?.removeEventListener("currententrychange", noteSteps);
    window.removeEventListener("popstate", onStep, { capture: true });
    window.removeEventListener("beforeunload", onClose);
  };
}
