/**
 * What the application takes from newer browsers and can be had in older ones, such as the last that Windows 7 and 8.1 have:
 * many a counter stands on one. The build changes only what the language itself looks like.
 */
const LATER: Readonly<Record<string, (this: unknown[], ...given: never[]) => unknown[]>> = {
  toSorted(compare?: (a: unknown, b: unknown) => number) {
    return [...this].sort(compare);
  },
  toReversed() {
    return [...this].reverse();
  },
  toSpliced(...given: [start: number, deleteCount: number, ...items: unknown[]]) {
    const copy = [...this];
    copy.splice(...given);
    return copy;
  },
  with(index: number, value: unknown) {
    const copy = [...this];
    copy[index < 0 ? index + copy.length : index] = value;
    return copy;
  },
};

/** Before anything else of the page, or of a worker. */
export function bringUpToDate(): void {
  for (const [name, value] of Object.entries(LATER)) {
    if (name in Array.prototype) continue;
    // Not listed with the members of a list.
    Object.defineProperty(Array.prototype, name, { value, configurable: true, writable: true });
  }
}
