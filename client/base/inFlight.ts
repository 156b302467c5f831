/** One load in flight per key: whoever asks meanwhile gets the same answer. Nothing is kept once it has settled. */
export class InFlight<Result> {
  private readonly running = new Map<string, Promise<Result>>();

  share(key: string, load: () => Promise<Result>): Promise<Result> {
    const current = this.running.get(key);
    if (current) return current;
    const started = load().finally(() => {
      if (this.running.get(key) === started) this.running.delete(key);
    });
    this.running.set(key, started);
    return started;
  }

  get(key: string): Promise<Result> | undefined {
    return this.running.get(key);
  }
}
