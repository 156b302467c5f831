import { setTimeout as wait } from "node:timers/promises";
import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import { causedByData, OUTAGE_LIMIT_MS, refusalFor, unavailable } from "./databaseFailure";
import type { Journal } from "./journal";
import { TransactionGroup } from "./transactionGroup";
import type { WorkingCopy } from "./workingCopy";
import { WriterSession } from "./writerSession";

/** How long a group takes in further transactions before it is stored. */
const GROUP_MS = 20;
const RETRY_MS = 100;

interface Job {
  /** Runs its transaction in a group and says how to answer once the group is stored. */
  run: (group: TransactionGroup) => Promise<() => void>;
  reject: (error: unknown) => void;
  queuedAt: number;
  /** It was in a group that the database refused: on its own it shows whether it was the cause. */
  alone: boolean;
}

/** A group whose confirmation was lost: only the database knows whether it is stored. */
interface DoubtfulGroup {
  group: TransactionGroup;
  jobs: readonly Job[];
  confirm: () => void;
}

/**
 * Runs the transactions of a project one after another. If each waited for the disk, all others would wait with it:
 * those that queue up meanwhile run as a group, in memory, and are stored together.
 */
export class Writer {
  readonly #database: Database;
  readonly #project: Project;
  readonly #journal: Journal;
  readonly #waiting: Job[] = [];
  #session: WriterSession | null = null;
  /** One that was lost or given up. */
  #former: WriterSession | null = null;
  #doubtful: DoubtfulGroup | null = null;
  #running: Promise<void> | null = null;
  /** Transactions that wrote nothing have moments too, which the database does not keep. */
  #lastMoment = 0;

  constructor(database: Database, project: Project, journal: Journal) {
    this.#database = database;
    this.#project = project;
    this.#journal = journal;
  }

  commit<Result>(work: (transaction: WorkingCopy) => Promise<Result>): Promise<Result> {
    return new Promise<Result>((resolve, reject) => {
      const run = async (group: TransactionGroup) => {
        try {
          const result = await group.run(work);
          return () => resolve(result);
        } catch (error) {
          return () => reject(error);
        }
      };
      this.#waiting.push({ run, reject, queuedAt: performance.now(), alone: false });
      this.#running ??= this.#runAll();
    });
  }

  async close(): Promise<void> {
    await this.#running;
    await this.#session?.end();
    this.#session = null;
  }

  async #runAll(): Promise<void> {
    while (this.#waiting.length > 0 || this.#doubtful) {
      try {
        await this.#runGroup(await this.#openSession());
      } catch (error) {
        // The database can't be reached, or not now. What waits too long is told so; the rest is tried again.
        this.#dropSession();
        this.#refuseOverdue(error);
        await wait(RETRY_MS);
      }
    }
    this.#running = null;
  }

  /** Throws when the database fails; the jobs are then waiting again. */
  async #runGroup(session: WriterSession): Promise<void> {
    const beginning = await session.begin();
    if (this.#doubtful) await this.#resolveDoubt(this.#doubtful, session);
    beginning.moment = Math.max(beginning.moment, this.#lastMoment);
    const group = new TransactionGroup(this.#project, beginning, session.reader);
    const jobs: Job[] = [];
    const answers: (() => void)[] = [];
    const end = performance.now() + GROUP_MS;
    while (this.#waiting[0] && performance.now() < end) {
      const [job] = this.#waiting;
      if (job.alone && jobs.length > 0) break;
      this.#waiting.shift();
      jobs.push(job);
      answers.push(await job.run(group));
      if (session.failure) return this.#withdraw(session, session.failure, jobs, job);
      if (job.alone) break;
    }
    const confirm = () => {
      for (const answer of answers) answer();
      this.#journal.handOver(group.committed);
    };
    this.#lastMoment = group.clock.moment;
    if (group.journal.length === 0) {
      await session.rollback();
      return confirm();
    }
    try {
      await session.commit(group, this.#journal.sender);
    } catch (error) {
      if (session.failure && causedByData(session.failure)) {
        return this.#withdraw(session, session.failure, jobs, jobs.length === 1 ? jobs[0] : undefined);
      }
      this.#doubtful = { group, jobs, confirm };
      throw error;
    }
    confirm();
  }

  /** Nothing of the group is stored. The cause is refused, when it is known; the others run again. */
  async #withdraw(
    session: WriterSession,
    failure: Error,
    jobs: readonly Job[],
    culprit?: Job,
  ): Promise<void> {
    const known = culprit !== undefined && causedByData(failure);
    const again = known ? jobs.filter((job) => job !== culprit) : jobs;
    if (!culprit) for (const job of again) job.alone = true;
    this.#waiting.unshift(...again);
    if (known) culprit.reject(refusalFor(failure));
    else if (culprit) throw failure;
    await session.rollback();
  }

  /** Only now, when nobody else is writing, has the lost session surely ended. */
  async #resolveDoubt({ group, jobs, confirm }: DoubtfulGroup, session: WriterSession): Promise<void> {
    const [entry] = group.journal;
    const stored = entry !== undefined && (await session.isStored(entry));
    this.#doubtful = null;
    if (stored) confirm();
    else this.#waiting.unshift(...jobs);
  }

  async #openSession(): Promise<WriterSession> {
    this.#session ??= await WriterSession.open(this.#database, this.#project, this.#former);
    this.#former = null;
    return this.#session;
  }

  #dropSession(): void {
    if (!this.#session) return;
    this.#session.end().catch(() => undefined);
    this.#former = this.#session;
    this.#session = null;
  }

  #refuseOverdue(cause: unknown): void {
    const overdue = (job: Job) => performance.now() - job.queuedAt > OUTAGE_LIMIT_MS;
    const waiting = this.#waiting.splice(0);
    this.#waiting.push(...waiting.filter((job) => !overdue(job)));
    const refused = waiting.filter(overdue);
    if (this.#doubtful?.jobs.every(overdue)) {
      refused.push(...this.#doubtful.jobs);
      this.#doubtful = null;
    }
    if (refused.length > 0) console.error("The database can't be written to.", cause);
    for (const job of refused) {
      job.reject(unavailable());
    }
  }
}
