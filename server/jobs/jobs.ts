/*
 * Lists the work that a project does unasked, as plain descriptions that something else has to
 * schedule. Some jobs run at fixed intervals, others after writes to the collections they follow.
 * The work itself is done by the functions called here, which get the project's store and, where
 * they need it, the server's time at the moment of the run.
 */
import { z } from "zod";
import { DIA_MS } from "#domain/tiempo";
import type { Database } from "../database/database";
import { dropOvertakenEvents, pruneEvents } from "../documents/pruneEvents";
import { forgetDirectWrites } from "../documents/rememberedRequests";
import type { ProjectHost } from "../project";
import { serverTime } from "../serverClock";
import { DEFINITIONS, FOLLOWED } from "../summaries/publish";
import { avisarFidelizacion } from "./avisarFidelizacion";
import type { Job } from "./job";
import { recordarCobros } from "./recordarCobros";

const DIRECT_WRITES_KEPT_MS = 30 * DIA_MS;

/**
 * Only the sequence is needed. A manifest without it makes `parse` throw, and then nothing is
 * pruned.
 */
const manifestSchema = z.object({ feedPosition: z.object({ sequence: z.number() }) });

/** What a project does by itself. */
export function jobsOf(database: Database, { store, orders, summaries }: ProjectHost): Job[] {
  return [
    {
      name: "prune events",
      everyMs: DIA_MS,
      async run() {
        // Asking for it brings the snapshot up to date, so that the events before it can go.
        const { feedPosition } = manifestSchema.parse(JSON.parse(await orders.manifest()));
        await pruneEvents(database, store, { ordersSnapshot: feedPosition.sequence, now: serverTime() });
      },
    },
    {
      name: "drop overtaken events",
      everyMs: 600_000,
      run: () => dropOvertakenEvents(database, store, serverTime()),
    },
    {
      name: "forget direct writes",
      everyMs: DIA_MS,
      run: () => forgetDirectWrites(store, serverTime() - DIRECT_WRITES_KEPT_MS),
    },
    {
      name: "collection reminders",
      everyMs: 60_000,
      // Asked every minute although it gives tasks once a day: it returns early before the chosen
      // hour and once today is noted.
      run: () => recordarCobros(store, serverTime()),
    },
    {
      name: "publish figures",
      follows: FOLLOWED,
      // Seconds after a sale, also while the whole company sells: the office follows its day by these.
      quietMs: 3000,
      latestMs: 10_000,
      run: () => summaries.publisher.publish(),
    },
    {
      name: "publish dashboard cards",
      follows: [DEFINITIONS],
      quietMs: 100,
      latestMs: 1000,
      run: () => summaries.publisher.publishDefinitions(),
    },
    {
      name: "loyalty calls",
      everyMs: 60_000,
      // As with the reminders, most runs find no programme due.
      run: () => avisarFidelizacion(store, serverTime()),
    },
  ];
}
