import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import type { Journal } from "../documents/journal";
import { runAfterWrites } from "./afterWrites";
import type { Job, JobAtIntervals, Schedule } from "./job";
import { runAlone } from "./runAlone";

const FIRST_RUN_MS = 60_000;

/** Runs the jobs of a project, each when it is due; of several copies of the server one at a time. */
export function schedule(
  database: Database,
  host: { project: Project; journal: Journal },
  jobs: readonly Job[],
): Schedule {
  const schedules = jobs.map((job) =>
    "follows" in job ? runAfterWrites(database, host, job) : runAtIntervals(database, host.project, job),
  );
  return {
    async stop() {
      await Promise.all(schedules.map((one) => one.stop()));
    },
  };
}

/** Soon after the start and then again and again. */
function runAtIntervals(database: Database, project: Project, job: JobAtIntervals): Schedule {
  let timer: NodeJS.Timeout | undefined;
  let running: Promise<void> | null = null;
  let stopped = false;

  function runIn(delay: number): void {
    if (!stopped) timer = setTimeout(start, delay).unref();
  }

  function start(): void {
    running = runAlone(database, `${project} ${job.name}`, job.run)
      // The next run makes up for it.
      .catch((error) => console.error(`The job "${job.name}" failed.`, error))
      .then(() => {
        running = null;
        runIn(job.everyMs);
      });
  }

  runIn(Math.min(job.everyMs, FIRST_RUN_MS));
  return {
    async stop() {
      stopped = true;
      clearTimeout(timer);
      await running;
    },
  };
}
