import { announceClockSet } from "../base/clockSet";

/** Less is a slow answer, and moves nobody to another day. */
const NOTICEABLE_MS = 120_000;

/** What a page knew of the server's clock, for the next one that opens where there is no network. */
export interface ClockMemory {
  read(): number;
  keep(ahead: number, deviceTime: number): void;
}

/**
 * The server's clock, as well as its answers tell it. An answer's time was true at some moment between asking and
 * hearing it. So the server's clock now shows at least that time, and at most that time plus the whole wait. `now`
 * takes the latest lower bound: it never runs ahead of the server, and one quick answer outweighs any number of
 * slow ones. What is confirmed "until now" therefore never hides a change that is still to come.
 */
export class ServerClock {
  /** Bounds of (server time − device time). Null until the first answer: what is remembered counts. */
  private ahead: { least: number; most: number } | null = null;
  private readonly remembered: number;

  constructor(
    private readonly deviceTime: () => number = Date.now,
    private readonly memory: ClockMemory = { read: () => 0, keep: () => undefined },
  ) {
    this.remembered = memory.read();
  }

  /** Whether the server has spoken. Until then the time is the device's, or what is remembered of it. */
  get isSet(): boolean {
    return this.ahead !== null;
  }

  now(): number {
    return Math.floor(this.deviceTime() + (this.ahead?.least ?? this.remembered));
  }

  /** `waited`: the longest time that can have passed since the server read its clock. */
  heard(serverTime: number, waited: number): void {
    const before = this.now();
    const deviceTime = this.deviceTime();
    const least = serverTime - deviceTime;
    const most = least + Math.max(0, waited);
    const known = this.ahead;
    // Bounds that don't meet mean that the device's clock was set meanwhile: what was known is void.
    const stillTrue = known !== null && least <= known.most && most >= known.least;
    this.ahead = stillTrue
      ? { least: Math.max(least, known.least), most: Math.min(most, known.most) }
      : { least, most };
    this.memory.keep(this.ahead.least, deviceTime);
    if (Math.abs(this.now() - before) >= NOTICEABLE_MS) announceClockSet();
  }
}

const KEY = "talvo_backend_clock";
const KEEP_EVERY_MS = 60_000;

/**
 * A phone that is a day off must find today's route without a network, too, and so must one that has begun anew with an old
 * date. What the server said last can't lie ahead: a clock that shows less is wrong.
 */
export function deviceClockMemory(
  storage: () => Storage | undefined = () => globalThis.localStorage,
): ClockMemory {
  let keptAt = Number.NEGATIVE_INFINITY;
  return {
    read() {
      try {
        const { ahead, deviceTime } = JSON.parse(storage()?.getItem(KEY) ?? "{}");
        return Number.isFinite(ahead + deviceTime) ? aheadSince({ ahead, deviceTime }, Date.now()) : 0;
      } catch {
        return 0;
      }
    },
    keep(ahead, deviceTime) {
      if (Math.abs(deviceTime - keptAt) < KEEP_EVERY_MS) return;
      keptAt = deviceTime;
      try {
        storage()?.setItem(KEY, JSON.stringify({ ahead, deviceTime }));
      } catch {
        // Without storage the device's own clock counts.
      }
    },
  };
}

/** How far the server is ahead of a device whose clock shows `now`, by what was known at another moment. */
function aheadSince(known: { ahead: number; deviceTime: number }, now: number): number {
  const lastHeard = known.deviceTime + known.ahead;
  const hasGoneOn = now >= known.deviceTime;
  if (now < lastHeard) return hasGoneOn ? known.ahead : lastHeard - now;
  // One that ran ahead and shows less than then has been put right, and so has one that was behind and isn't any more.
  return hasGoneOn && known.ahead <= -NOTICEABLE_MS ? known.ahead : 0;
}
