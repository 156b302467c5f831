import { setTimeout as wait } from "node:timers/promises";
import type { DatabaseError } from "pg";
import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import { serverTime } from "../serverClock";
import {
  causedByData,
  OUTAGE_LIMIT_MS,
  reasonOf,
  refusalFor,
  reportOutage,
  unavailable,
} from "./databaseFailure";
import type { Journal } from "./journal";
import type { KeptCollections } from "./keptCollections";
import type { Sql } from "./querySql";
import { RawReader } from "./rawReader";
import { ReadingSession } from "./readingSession";
import { type WrittenGroup, writeOut } from "./storedGroup";
import type { AnyNeed } from "./transaction";
import { type Standing, TransactionGroup } from "./transactionGroup";
import { Uncommitted } from "./uncommitted";
import type { WorkingCopy } from "./workingCopy";
import { Overtaken, WriterSession } from "./writerSession";

/** How long a group that keeps other copies from writing takes in further transactions. */
const GROUP_MS = 20;
/** How long this copy takes turns with another one that was seen writing. */
const TURNS_MS = 2000;
const RETRY_MS = 100;
/** So many of those in line are read for together. */
const READ_AHEAD = 16;

interface Job {
  /** Runs its transaction in a group and says how to answer once the group is stored. */
  run: (group: TransactionGroup) => Promise<() => void>;
  reject: (error: unknown) => void;
  needs: readonly AnyNeed[];
  number: number;
  queuedAt: number;
  /** It was in a group that the database refused: on its own it shows whether it was the cause. */
  alone: boolean;
}

/** Transactions that have run and are stored together. */
interface Batch {
  group: TransactionGroup;
  /** Made ready while the former group is still being stored. */
  written: WrittenGroup;
  /** By the clock: none of them took place before. */
  began: number;
  /** Position of the project when they began. */
  from: number;
  jobs: readonly Job[];
  answers: readonly (() => void)[];
}

/**
 * Runs the transactions of a project one after another, in memory. While some are being stored, those behind them run
 * already, on what will be there then; all are answered only when they are stored themselves. If it turns out that the
 * former ones can't be stored, or that another copy of the server was faster, they run again.
 */
export class Writer {
  readonly #database: Database;
  readonly #project: Project;
  readonly #journal: Journal;
  readonly #kept: KeptCollections;
  readonly #reading: ReadingSession;
  readonly #reader: RawReader;
  #waiting: Job[] = [];
  #jobs = 0;
  #session: WriterSession | null = null;
  /** One that was lost or given up. */
  #former: WriterSession | null = null;
  /** Where the project stands once everything is stored that has run. Null: only the database knows. */
  #standing: Standing | null = null;
  /** What is being stored; answers whether that went well. */
  #storing: Promise<boolean> | null = null;
  /** Its confirmation was lost: only the database knows whether it is stored. */
  #doubtful: Batch | null = null;
  /** Why the last group could not be stored, when that may pass. */
  #failure: unknown = null;
  /** Why somebody has waited in vain, with nothing stored since: whoever fails for the same reason hears it after one try. */
  #outage = "";
  #running: Promise<void> | null = null;
  #takeTurnsUntil = 0;
  /** When the batch began that runs, and the one that is being stored. */
  #runningSince: number | null = null;
  #storingSince: number | null = null;
  /** Transactions that wrote nothing have moments too, which the database does not keep. */
  #lastMoment = 0;

  constructor(database: Database, project: Project, journal: Journal, kept: KeptCollections) {
    this.#database = database;
    this.#project = project;
    this.#journal = journal;
    this.#kept = kept;
    this.#reading = new ReadingSession(database);
    this.#reader = new RawReader(project, (sql) => this.#read(sql));
  }

  commit<Result>(
    work: (transaction: WorkingCopy) => Promise<Result>,
    needs: readonly AnyNeed[] = [],
  ): Promise<Result> {
    return new Promise<Result>((resolve, reject) => {
      const run = async (group: TransactionGroup) => {
        try {
          const result = await group.run(work);
          return () => resolve(result);
        } catch (error) {
          return () => reject(error instanceof Error ? refusalFor(error) : error);
        }
      };
      this.#jobs += 1;
      const number = this.#jobs;
      this.#waiting.push({ run, reject, needs, number, queuedAt: performance.now(), alone: false });
      this.#wake();
    });
  }

  /** No transaction that took place up to this moment is still to be stored. */
  get settledUntil(): number {
    const open = [this.#runningSince, this.#storingSince, this.#doubtful?.began];
    return Math.min(serverTime(), ...open.filter((since) => typeof since === "number")) - 1;
  }

  async close(): Promise<void> {
    while (this.#running || this.#storing) await (this.#running ?? this.#storing);
    await Promise.all([this.#session?.end(), this.#reading.end()]);
    this.#session = null;
  }

  /** In the session that has stored the last group, while it has nothing else to do: two would take turns to wake up. */
  async #read(sql: Sql): Promise<{ rows: unknown[] }> {
    if (!this.#storing && this.#session?.isIdle) {
      try {
        return await this.#session.read(sql);
      } catch (error) {
        if (causedByData(error)) throw error;
      }
    }
    return this.#reading.query(sql);
  }

  #wake(): void {
    this.#running ??= this.#runAll();
  }

  async #runAll(): Promise<void> {
    while (this.#waiting.length > 0 || this.#doubtful) {
      try {
        await this.#runNext();
      } catch (error) {
        // The database can't be reached, or not now. What waits too long is told so; the rest is tried again.
        this.#runningSince = null;
        this.#dropSession();
        this.#refuseOverdue(error);
        await wait(RETRY_MS);
      }
    }
    this.#running = null;
  }

  async #runNext(): Promise<void> {
    if (!this.#standing) await this.#storing;
    const failure = this.#failure;
    this.#failure = null;
    if (failure) throw failure;
    const former = this.#storing;
    const session = await this.#openSession();
    const inTurns = !this.#standing;
    const before = this.#standing ?? (await this.#begin(session));
    const batch = await this.#run(before, inTurns);
    const isFormerStored = !former || (await former);
    this.#runningSince = null;
    if (!isFormerStored) return this.#putBack(batch.jobs);
    this.#standing = batch.group.end();
    this.#storing = this.#store(session, batch);
    if (!inTurns) return;
    await this.#storing;
    if (performance.now() < this.#takeTurnsUntil) this.#standing = null;
  }

  async #begin(session: WriterSession): Promise<Standing> {
    const beginning = await session.begin();
    if (this.#doubtful) await this.#resolveDoubt(this.#doubtful, session);
    const moment = Math.max(beginning.moment, this.#lastMoment);
    return { ...beginning, moment, shown: beginning.position, known: new Uncommitted() };
  }

  async #run(before: Standing, inTurns: boolean): Promise<Batch> {
    const reader = this.#kept.readerFrom(before.shown, this.#reader);
    const began = serverTime();
    this.#runningSince = began;
    const group = new TransactionGroup(this.#project, before, reader);
    const jobs: Job[] = [];
    const answers: (() => void)[] = [];
    const end = performance.now() + GROUP_MS;
    let readFor = 0;
    while (this.#waiting[0]) {
      const [job] = this.#waiting;
      // As long as the former group is on its way nothing is lost by taking in more; what was read for is soon done.
      const goesOn = inTurns ? performance.now() < end : this.#storing || job.number <= readFor;
      if (jobs.length > 0 && !goesOn) break;
      if (job.alone && jobs.length > 0) break;
      if (job.number > readFor) {
        const next = this.#waiting.slice(0, READ_AHEAD);
        readFor = next.at(-1)?.number ?? job.number;
        await group.readAhead(next.flatMap(({ needs }) => needs));
        // Others may have come back to the head of the line.
        continue;
      }
      this.#waiting.shift();
      jobs.push(job);
      answers.push(await job.run(group));
      if (job.alone) break;
    }
    this.#lastMoment = group.clock.moment;
    return { group, written: writeOut(group), began, from: before.position, jobs, answers };
  }

  /** Answers whether the group is stored. What is not runs again. */
  async #store(session: WriterSession, batch: Batch): Promise<boolean> {
    this.#storingSince = batch.began;
    const failure = await session.commit(batch.written, batch.from).then(
      () => null,
      (error: unknown) => error,
    );
    this.#storingSince = null;
    this.#storing = null;
    if (!failure) {
      this.#confirm(batch);
      return true;
    }
    this.#standing = null;
    if (failure instanceof Overtaken) {
      this.#takeTurnsUntil = performance.now() + TURNS_MS;
      this.#putBack(batch.jobs);
    } else if (causedByData(failure)) this.#findCulprit(batch.jobs, failure);
    else {
      this.#doubtful = batch;
      this.#failure = failure;
      this.#dropSession();
    }
    this.#wake();
    return false;
  }

  #confirm({ answers, group }: Batch): void {
    // On a full disk those still succeed that write nothing.
    if (group.journal.length > 0) this.#outage = "";
    for (const answer of answers) answer();
    this.#journal.handOver(group.committed);
  }

  /** Among several, each one has to run on its own to show it. */
  #findCulprit(jobs: readonly Job[], failure: DatabaseError): void {
    if (jobs.length === 1) {
      jobs[0]?.reject(refusalFor(failure));
      return;
    }
    for (const job of jobs) job.alone = true;
    this.#putBack(jobs);
  }

  #putBack(jobs: readonly Job[]): void {
    this.#waiting = [...jobs, ...this.#waiting].sort((a, b) => a.number - b.number);
  }

  /** Only now, when nobody else is writing and the lost session has ended, is it certain. */
  async #resolveDoubt(batch: Batch, session: WriterSession): Promise<void> {
    const [entry] = batch.group.journal;
    const stored = entry !== undefined && (await session.isStored(entry));
    this.#doubtful = null;
    if (stored) this.#confirm(batch);
    else this.#putBack(batch.jobs);
  }

  async #openSession(): Promise<WriterSession> {
    this.#session ??= await WriterSession.open(this.#database, this.#project, this.#former);
    this.#former = null;
    return this.#session;
  }

  #dropSession(): void {
    this.#standing = null;
    if (!this.#session) return;
    this.#session.end().catch(() => undefined);
    this.#former = this.#session;
    this.#session = null;
  }

  #refuseOverdue(cause: unknown): void {
    const reason = reasonOf(cause);
    // A lost session tells nothing: the next one may find all well.
    const isKnown = reason !== "" && reason === this.#outage;
    const limit = isKnown ? 0 : OUTAGE_LIMIT_MS;
    const overdue = (job: Job) => performance.now() - job.queuedAt > limit;
    const refused = this.#waiting.filter(overdue);
    this.#waiting = this.#waiting.filter((job) => !overdue(job));
    if (this.#doubtful?.jobs.every(overdue)) {
      refused.push(...this.#doubtful.jobs);
      this.#doubtful = null;
    }
    if (refused.length === 0) return;
    this.#outage = reason;
    reportOutage("The database can't be written to.", cause);
    for (const job of refused) {
      job.reject(unavailable());
    }
  }
}
