/** Work that nobody asks for. Doing it twice does no harm. */
export type Job = JobAtIntervals | JobAfterWrites;

export interface JobAtIntervals {
  name: string;
  everyMs: number;
  run(): Promise<void>;
}

/**
 * Follows what others write: it runs `quietMs` after the last write to one of these collections, and `latestMs` after
 * the first at the latest, also when the server was stopped in between. `run` reads what is there then; it must not
 * write to what it follows.
 */
export interface JobAfterWrites {
  name: string;
  follows: readonly string[];
  quietMs: number;
  latestMs: number;
  run(): Promise<void>;
}

export interface Schedule {
  /** Waits for the jobs that are running. */
  stop(): Promise<void>;
}
