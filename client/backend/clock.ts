/**
 * The server's clock, as well as its answers tell it. An answer's time was true at some moment between asking and
 * hearing it. So the server's clock now shows at least that time, and at most that time plus the whole wait. `now`
 * takes the latest lower bound: it never runs ahead of the server, and one quick answer outweighs any number of
 * slow ones. What is confirmed "until now" therefore never hides a change that is still to come.
 */
export class ServerClock {
  /** Bounds of (server time − device time). Null until the first answer: the device's own clock counts. */
  private ahead: { least: number; most: number } | null = null;

  constructor(private readonly deviceTime: () => number = Date.now) {}

  now(): number {
    return Math.floor(this.deviceTime() + (this.ahead?.least ?? 0));
  }

  /** `waited`: the longest time that can have passed since the server read its clock. */
  heard(serverTime: number, waited: number): void {
    const least = serverTime - this.deviceTime();
    const most = least + Math.max(0, waited);
    const known = this.ahead;
    // Bounds that don't meet mean that the device's clock was set meanwhile: what was known is void.
    const stillTrue = known !== null && least <= known.most && most >= known.least;
    this.ahead = stillTrue
      ? { least: Math.max(least, known.least), most: Math.min(most, known.most) }
      : { least, most };
  }
}
