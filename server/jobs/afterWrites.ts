import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import type { Journal } from "../documents/journal";
import type { JobAfterWrites, Schedule } from "./job";
import { runAlone } from "./runAlone";

const RETRY_MS = 10_000;

interface Due {
  /** Number of the last transaction that the job has to take in. */
  position: number;
  /** When the first and the last of them were heard of. */
  first: number;
  last: number;
}

/**
 * Each copy of the server follows the journal and wakes up when the job is due. How far it has come stands in the
 * database: whoever is first runs it, the others find it done, and a start finds what was written before.
 */
export function runAfterWrites(
  database: Database,
  { project, journal }: { project: Project; journal: Journal },
  job: JobAfterWrites,
): Schedule {
  const followed = new Set(job.follows);
  let due: Due | null = null;
  let timer: NodeJS.Timeout | undefined;
  let running: Promise<void> | null = null;
  let stopped = false;

  function note(position: number, delay = 0): void {
    const now = performance.now() + delay;
    due = { position: Math.max(position, due?.position ?? 0), first: due?.first ?? now, last: now };
    plan();
  }

  function plan(): void {
    clearTimeout(timer);
    if (!due || running || stopped) return;
    const at = Math.min(due.last + job.quietMs, due.first + job.latestMs);
    timer = setTimeout(start, Math.max(0, at - performance.now()), due.position).unref();
  }

  function start(position: number): void {
    due = null;
    running = runAlone(database, `${project} ${job.name}`, () => runUpTo(position))
      // Another copy is at it. It may have begun before the last write, or not come to its end.
      .then((free) => free || note(position))
      .catch((error) => {
        console.error(`The job "${job.name}" failed.`, error);
        note(position, RETRY_MS);
      })
      .then(() => {
        running = null;
        plan();
      });
  }

  async function runUpTo(position: number): Promise<void> {
    const { rows } = await database.pool.query<{ present: number; done: number | null }>(
      `SELECT position::float8 AS present, (SELECT position::float8 FROM ${project}.jobs_done WHERE name = $1) AS done
       FROM ${project}.clock`,
      [job.name],
    );
    const { present = 0, done = null } = rows[0] ?? {};
    if (done !== null && done >= position) return;
    await job.run();
    await database.pool.query(
      `INSERT INTO ${project}.jobs_done VALUES ($1, $2) ON CONFLICT (name) DO UPDATE SET position = excluded.position`,
      [job.name, present],
    );
  }

  const unfollow = journal.follow({
    onTransaction({ position, changes }) {
      if (changes.some(({ collection }) => followed.has(collection))) note(position);
    },
    onGap: () => note(journal.position),
  });
  // Whatever was written while no copy was there.
  note(journal.position);

  return {
    async stop() {
      stopped = true;
      unfollow();
      clearTimeout(timer);
      await running;
    },
  };
}
