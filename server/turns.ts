/**
 * Whoever asks for too much waits alone. Each door of the server keeps to this:
 *
 * - Every request to the interface takes a turn, and so does the working out of a password's hash.
 * - A line belongs to a person, or to the strangers of a network together. What one can have as many of as one likes, a
 *   connection, a device or a token, has no line of its own.
 * - In a line that strangers share, a turn ends when the server's work ends. Only in his own may somebody be waited for.
 * - What is left unread counts against whoever leaves it: a person over all his connections, a stranger on each.
 * - Nothing else is counted but wrong passwords. A limit that refuses also refuses those who sit beside him.
 */

/** A place in somebody's line. */
export interface Turn {
  /** Settles when his turn comes; never, once he has left the line. */
  begins: Promise<void>;
  hasBegun(): boolean;
  /** Gives the turn on to his next one, or leaves the line. Ending it twice does no harm. */
  end(): void;
  /** The same after a pause, which begins when those of his other turns are over. Whoever only leaves the line has none. */
  endAfter(pauseMs: number): void;
}

interface Line {
  atWork: number;
  /** When the last of his pauses is over. */
  pausesUntil: number;
  waiting: Set<() => void>;
}

/** Lets each person have so many things done at once; his others wait, and nobody else does. */
export class Turns {
  readonly #most: number;
  readonly #lines = new Map<string, Line>();

  constructor(most: number) {
    this.#most = most;
  }

  async take<Result>(person: string, work: () => Promise<Result>): Promise<Result> {
    const turn = this.ask(person);
    await turn.begins;
    try {
      return await work();
    } finally {
      turn.end();
    }
  }

  /** For work that may no longer be wanted when its turn comes, or that ends elsewhere. */
  ask(person: string): Turn {
    const line = this.#lines.get(person) ?? { atWork: 0, pausesUntil: 0, waiting: new Set() };
    this.#lines.set(person, line);
    let state: "waiting" | "at work" | "over" = "waiting";
    const { promise, resolve } = deferred();
    const begin = () => {
      state = "at work";
      line.waiting.delete(begin);
      line.atWork += 1;
      resolve();
    };
    if (line.atWork < this.#most) begin();
    else line.waiting.add(begin);
    const end = () => {
      line.waiting.delete(begin);
      if (state === "at work") this.#leave(person, line);
      state = "over";
    };
    return {
      begins: promise,
      hasBegun: () => state !== "waiting",
      end,
      endAfter(pauseMs) {
        if (pauseMs === 0 || state !== "at work") return end();
        const now = performance.now();
        line.pausesUntil = Math.max(now, line.pausesUntil) + pauseMs;
        setTimeout(end, line.pausesUntil - now);
      },
    };
  }

  #leave(person: string, line: Line): void {
    line.atWork -= 1;
    const [next] = line.waiting;
    if (next) next();
    else if (line.atWork === 0) this.#lines.delete(person);
  }
}

function deferred(): { promise: Promise<void>; resolve: () => void } {
  let resolve = () => {};
  const promise = new Promise<void>((settle) => {
    resolve = settle;
  });
  return { promise, resolve };
}

/** To read and write out a result of so many documents keeps everybody waiting. */
const LONG_RESULT = 500;
const PAUSES = 3;

/** How long its person then pauses, so that the others get on: for so many times as long. */
export function pauseAfter(documents: number, tookMs: number): number {
  return documents < LONG_RESULT ? 0 : tookMs * PAUSES;
}
