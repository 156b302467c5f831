import { useEffect, useRef, useState, useSyncExternalStore } from "react";
import { holdSession } from "../shell/busySession";
import { stepStaysOnPage } from "./floating/useBackCloses";
import { mildAnswer, showConfirm } from "./notifier";

/**
 * Whoever has typed something is asked before it goes, by whatever road he leaves: a button of the form, the menu, the
 * browser's back button, signing out, closing the page. A form says what is typed (`useUnsavedWork`), whatever leads
 * elsewhere goes through `leave`.
 */

/** In the order in which they were begun. */
const unsaved = new Set<object>();
const followers = new Set<() => void>();

function changeUnsaved(change: (works: Set<object>) => void): void {
  const before = hasUnsavedWork();
  change(unsaved);
  if (hasUnsavedWork() !== before) for (const tell of followers) tell();
}

function followUnsaved(tell: () => void): () => void {
  followers.add(tell);
  return () => followers.delete(tell);
}

export function hasUnsavedWork(): boolean {
  return unsaved.size > 0;
}

/** For a screen that closes other roads meanwhile. */
export function useHasUnsavedWork(): boolean {
  return useSyncExternalStore(followUnsaved, hasUnsavedWork);
}

/** What is being typed and is kept on the device meanwhile: nobody is asked about it, and nothing takes it out of his hands. */
const kept = new Set<object>();

export function useKeptWork(typed: unknown): void {
  const isTyped = Boolean(typed);
  useEffect(() => {
    if (!isTyped) return;
    const work = {};
    kept.add(work);
    for (const tell of followers) tell();
    return () => {
      kept.delete(work);
      for (const tell of followers) tell();
    };
  }, [isTyped]);
}

/**
 * What decides over the screen by itself, such as the role that somebody has in the office's books: while anything is
 * typed it stays as it was, or a change would take the form away with what stands in it.
 */
export function useOnceSaved<Value>(current: Value): Value {
  const waits = useSyncExternalStore(followUnsaved, () => hasUnsavedWork() || kept.size > 0);
  const [settled, settle] = useState(() => current);
  if (!waits && settled !== current) settle(() => current);
  return waits ? settled : current;
}

/** Goes, after asking when something would be lost. */
export function leave(go: () => void): void {
  leaveBehind([...unsaved], go);
}

function leaveBehind(works: readonly object[], go: () => void): void {
  const abandon = () => {
    changeUnsaved((all) => {
      for (const work of works) all.delete(work);
    });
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
    changeUnsaved((all) => all.add(work));
    const release = holdSession();
    const keepPage = (event: BeforeUnloadEvent) => {
      if (unsaved.has(work)) event.preventDefault();
    };
    window.addEventListener("beforeunload", keepPage);
    return () => {
      changeUnsaved((all) => all.delete(work));
      release();
      window.removeEventListener("beforeunload", keepPage);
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

/**
 * The way out of a form that has been saved: without asking, and only for who is still in it. The answer may come when he
 * has given up waiting, and is typing elsewhere by now.
 */
export function useLeaveSaved(): (go: () => void) => void {
  const [beneath] = useState(() => new Set(unsaved));
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  return (go) => {
    if (!isOpen.current) return;
    changeUnsaved((all) => {
      for (const work of all) if (!beneath.has(work)) all.delete(work);
    });
    go();
  };
}

/** Whether the step that the browser is about to tell of is the page's own. */
let ownStep = false;

/** Out of a form that has been saved, or given up. Nobody pressed the back button: it answers no notice, and asks nothing. */
export function stepBack(): void {
  ownStep = true;
  history.back();
}

/**
 * The browser has gone already when it tells of a step through its history. With work unsaved it is sent back, and nobody
 * else hears of either step. That takes the first listener of the page, so this one is there from the start.
 */
function holdSteps(): void {
  /** How far the last step led. Browsers that don't tell are taken to have gone back by one. */
  let steps = -1;
  /** While the browser is on its way back to the form: what waits for that. Two steps at once would cancel each other. */
  let returning: (() => void)[] | null = null;
  const navigation: Navigation | undefined = window.navigation;
  navigation?.addEventListener("currententrychange", ({ from }) => {
    steps = (navigation.currentEntry?.index ?? 0) - from.index || -1;
  });
  window.addEventListener("popstate", (event) => {
    if (returning) {
      const waiting = returning;
      returning = null;
      event.stopImmediatePropagation();
      for (const go of waiting) go();
      return;
    }
    if (ownStep) {
      ownStep = false;
      return;
    }
    const answer = mildAnswer();
    if (!answer && (!hasUnsavedWork() || (steps === -1 && stepStaysOnPage()))) return;
    event.stopImmediatePropagation();
    const wanted = steps;
    returning = [];
    history.go(-wanted);
    if (answer) {
      returning.push(answer);
      return;
    }
    leave(() => {
      const go = () => history.go(wanted);
      if (returning) returning.push(go);
      else go();
    });
  });
}

if (typeof window !== "undefined") holdSteps();
