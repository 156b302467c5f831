import { z } from "zod";
import type { Database } from "../database/database";
import { pruneEvents } from "../documents/pruneEvents";
import type { ProjectHost } from "../project";
import { serverTime } from "../serverClock";
import type { Job } from "./schedule";

const DAY_MS = 24 * 60 * 60 * 1000;

const manifestSchema = z.object({ feedPosition: z.object({ sequence: z.number() }) });

/** What a project does by itself. */
export function jobsOf(database: Database, { store, orders }: ProjectHost): Job[] {
  return [
    {
      name: "prune events",
      everyMs: DAY_MS,
      async run() {
        // Asking for it brings the snapshot up to date, so that the events before it can go.
        const { feedPosition } = manifestSchema.parse(JSON.parse(await orders.manifest()));
        await pruneEvents(database, store, { ordersSnapshot: feedPosition.sequence, now: serverTime() });
      },
    },
  ];
}
