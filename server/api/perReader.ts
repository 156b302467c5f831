import type { Asker } from "./senders";

/** Adds up what somebody has on all his connections: he can have as many of those as he likes. */
export class PerReader {
  readonly #amounts = new Map<Asker["reader"], Set<() => number>>();

  /** Answers how to stop counting. */
  count(reader: Asker["reader"], amount: () => number): () => void {
    const his = this.#amounts.get(reader) ?? new Set();
    this.#amounts.set(reader, his);
    his.add(amount);
    return () => {
      his.delete(amount);
      if (his.size === 0 && this.#amounts.get(reader) === his) this.#amounts.delete(reader);
    };
  }

  isMoreThan(most: number, reader: Asker["reader"]): boolean {
    let sum = 0;
    for (const amount of this.#amounts.get(reader) ?? []) {
      sum += amount();
      if (sum > most) return true;
    }
    return false;
  }
}
