import { notify } from "./notify";

const waiting = new Set<() => void>();
let clock = () => Date.now();

/** From now on the company's time is told by this clock, and no longer by the device's. */
export function followClock(now: () => number): void {
  clock = now;
}

export function companyNow(): number {
  return clock();
}

/** Calls back when the server has just said that the device's clock is wrong: what was taken for today may be another day. */
export function onClockSet(callback: () => void): () => void {
  waiting.add(callback);
  return () => {
    waiting.delete(callback);
  };
}

export function announceClockSet(): void {
  for (const callback of [...waiting]) notify(callback);
}
