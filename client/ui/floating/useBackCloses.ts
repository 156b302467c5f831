import { useEffectEvent, useLayoutEffect } from "react";
import { esRegistro } from "#domain/registro";

/**
 * What a step back closes before it leads to another view. Each has an entry of its own in the browser's history, marked
 * with how many are open there; however one closes, its entry goes as well, or the next step back would do nothing.
 */
interface Layer {
  close: () => void;
  byEscape: boolean;
}

/** The uppermost last. */
const layers: Layer[] = [];

const OPEN_LAYERS = "capasAbiertas";

function depthOf(state: unknown): number {
  const depth = esRegistro(state) ? state[OPEN_LAYERS] : 0;
  return typeof depth === "number" ? depth : 0;
}

export function isOpenLayer(state: unknown): boolean {
  return depthOf(state) > 0;
}

/** Whether one step back only closes something, which asks by itself for what was typed in it. */
export function stepStaysOnPage(): boolean {
  return layers.length > 0;
}

/** What waits while the browser is on its way to the entry that fits the open layers. */
let walking: (() => void)[] | null = null;
/** A browser that has no such entry says nothing. */
const LONGEST_WALK_MS = 1000;

/** Writes into the history where it will stand: what is written while the browser walks would be lost. */
export function whenHistoryRests(write: () => void): void {
  if (walking) walking.push(write);
  else write();
}

function walk(steps: number): void {
  const waiting: (() => void)[] = [];
  walking = waiting;
  history.go(steps);
  setTimeout(() => walking === waiting && rest(), LONGEST_WALK_MS);
}

function rest(): void {
  const waiting = walking ?? [];
  walking = null;
  for (const write of waiting) write();
  settle();
}

/** Gives what has opened its entry, and takes away those of what has closed. */
function settle(): void {
  if (walking) return;
  for (let depth = depthOf(history.state) + 1; depth <= layers.length; depth += 1) {
    history.pushState({ ...history.state, [OPEN_LAYERS]: depth }, "");
  }
  const closed = depthOf(history.state) - layers.length;
  if (closed > 0) walk(-closed);
}

/** Nothing changes on the page by these steps, so nobody else hears of them. That takes the first listener. */
function onArrival(event: PopStateEvent): void {
  if (!walking) return;
  event.stopImmediatePropagation();
  rest();
}

function onStep({ state }: PopStateEvent): void {
  for (const layer of layers.slice(depthOf(state)).reverse()) {
    if (layers.includes(layer)) layer.close();
  }
  setTimeout(() => {
    // One stays, since it asks first or is saving: the browser goes back to its entry.
    const stay = layers.length - depthOf(history.state);
    if (!walking && stay > 0) walk(stay);
    else settle();
  });
}

if (typeof window !== "undefined") {
  // A reload keeps the mark of what was open, and the next view would take the place of the one that shows now.
  if (isOpenLayer(history.state)) history.replaceState({ ...history.state, [OPEN_LAYERS]: 0 }, "");
  window.addEventListener("popstate", onArrival);
}

function onKey(event: KeyboardEvent): void {
  const top = layers.at(-1);
  if (event.key !== "Escape" || !top?.byEscape) return;
  event.preventDefault();
  top.close();
}

/**
 * For whoever shows the views to which steps lead: what a step closes has the last word, since it may lead elsewhere. To be
 * called once he listens.
 */
export function closeAfterViews(): void {
  window.removeEventListener("popstate", onStep);
  window.addEventListener("popstate", onStep);
}

/** Escape and the browser's back button close what lies over the page, and leave the page as it is. */
export function useBackCloses(open: boolean, close: () => void): void {
  useLayers(open ? 1 : 0, close, true);
}

/**
 * The browser's back button leads through as many steps within the page before it leaves it: out of a form that has taken
 * the place of its list, out of a dialog that has an Escape of its own.
 */
export function useBackSteps(steps: number, back: () => void): void {
  useLayers(steps, back, false);
}

function useLayers(count: number, close: () => void, byEscape: boolean): void {
  const onClose = useEffectEvent(close);
  // At once, for whoever presses as soon as he sees it.
  useLayoutEffect(() => {
    if (count === 0) return;
    const own = Array.from({ length: count }, (): Layer => ({ close: () => onClose(), byEscape }));
    layers.push(...own);
    // Added once, after whoever may hold the step.
    window.addEventListener("popstate", onStep);
    window.addEventListener("keydown", onKey);
    queueMicrotask(settle);
    return () => {
      for (const layer of own) layers.splice(layers.indexOf(layer), 1);
      queueMicrotask(settle);
    };
  }, [count, byEscape]);
}
