/** Runs one after another: a task starts when every earlier one has ended, well or badly. */
export class Chain {
  private tail: Promise<unknown> = Promise.resolve();
  private waiting = 0;

  run<Result>(task: () => Promise<Result>): Promise<Result> {
    this.waiting += 1;
    const result = this.tail.then(task).finally(() => {
      this.waiting -= 1;
    });
    this.tail = result.catch(() => undefined);
    return result;
  }

  get idle(): boolean {
    return this.waiting === 0;
  }

  /** Completes when everything asked for so far has ended; never fails. */
  async settled(): Promise<void> {
    await this.tail;
  }
}

/** A chain for each key, forgotten when its last task has ended. */
export class KeyedChains {
  private readonly chains = new Map<string, Chain>();

  run<Result>(key: string, task: () => Promise<Result>): Promise<Result> {
    const chain = this.chains.get(key) ?? new Chain();
    this.chains.set(key, chain);
    return chain.run(task).finally(() => {
      if (chain.idle && this.chains.get(key) === chain) this.chains.delete(key);
    });
  }
}
