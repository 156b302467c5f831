/** One timer for one purpose: set anew, it forgets what it was set for. */
export class Alarm {
  private timer: ReturnType<typeof setTimeout> | undefined;

  get isSet(): boolean {
    return this.timer !== undefined;
  }

  set(milliseconds: number, ring: () => void): void {
    this.clear();
    this.timer = setTimeout(() => {
      this.timer = undefined;
      ring();
    }, milliseconds);
  }

  clear(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}
