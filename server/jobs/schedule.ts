import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";

/** Work that nobody asks for. Doing it twice does no harm. */
export interface Job {
  name: string;
  everyMs: number;
  run(): Promise<void>;
}

export interface Schedule {
  /** Waits for the jobs that are running. */
  stop(): Promise<void>;
}

const FIRST_RUN_MS = 60_000;

/** Runs each job soon after the start and then again and again; of several copies of the server one at a time. */
export function schedule(database: Database, project: Project, jobs: readonly Job[]): Schedule {
  const timers = new Map<Job, NodeJS.Timeout>();
  const running = new Set<Promise<void>>();
  let stopped = false;

  function runIn(job: Job, delay: number): void {
    if (stopped) return;
    const start = () => {
      const run = runAlone(database, `${project} ${job.name}`, job.run)
        // The next run makes up for it.
        .catch((error) => console.error(`The job "${job.name}" failed.`, error))
        .then(() => {
          running.delete(run);
          runIn(job, job.everyMs);
        });
      running.add(run);
    };
    timers.set(job, setTimeout(start, delay).unref());
  }

  for (const job of jobs) runIn(job, Math.min(job.everyMs, FIRST_RUN_MS));
  return {
    async stop() {
      stopped = true;
      for (const timer of timers.values()) clearTimeout(timer);
      await Promise.all(running);
    },
  };
}

/** Does nothing while another copy of the server is at it. */
export async function runAlone(database: Database, name: string, run: () => Promise<void>): Promise<void> {
  const session = await database.connect();
  try {
    const { rows } = await session.query<{ free: boolean }>(
      "SELECT pg_try_advisory_lock(hashtext('talvo job'), hashtext($1)) AS free",
      [name],
    );
    if (rows[0]?.free) await run();
  } finally {
    // The lock ends with the session.
    await session.end();
  }
}
