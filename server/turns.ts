/** Lets each person have so many things done at once; his others wait, and nobody else does. */
export class Turns {
  readonly #most: number;
  readonly #people = new Map<string, { atWork: number; waiting: (() => void)[] }>();

  constructor(most: number) {
    this.#most = most;
  }

  async take<Result>(person: string, work: () => Promise<Result>): Promise<Result> {
    const state = this.#people.get(person) ?? { atWork: 0, waiting: [] };
    this.#people.set(person, state);
    if (state.atWork >= this.#most) await new Promise<void>((resolve) => state.waiting.push(resolve));
    else state.atWork += 1;
    try {
      return await work();
    } finally {
      const next = state.waiting.shift();
      // His place goes on to the next one.
      if (next) next();
      else state.atWork -= 1;
      if (state.atWork === 0) this.#people.delete(person);
    }
  }
}
