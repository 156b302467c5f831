import { SYNC_FEED_COLLECTIONS } from "#domain/feeds";
import type { Project } from "#domain/protocol";
import { DIA_MS } from "#domain/tiempo";
import type { Database } from "../database/database";
import { readStream, STREAM_DOCUMENT } from "./ordersStream";
import type { DocumentStore } from "./transaction";

const KEPT_DAYS = 30;
/** Entries that no device follows only bridge the time that a copy of the server was cut off. */
const KEPT_DAYS_UNFOLLOWED = 1;
/** Devices that were confirmed lately follow the stream without asking where it begins. */
const KEPT_ORDER_EVENTS = 1000;
const ROWS_AT_ONCE = 5000;
/** Whoever reads the last events in pieces finds them as they were. */
const OVERTAKEN_AFTER_MS = 600_000;
/** A device that was away for longer loads its lists as a whole. */
const READ_BY_DEVICES_MS = 2 * DIA_MS;

export interface PruneOptions {
  /** Position of the published snapshot of all orders: events after it are needed by those who load it. */
  ordersSnapshot: number;
  now: number;
}

/** Deletes the change events that no device needs any more. Nobody hears of it. */
export async function pruneEvents(
  database: Database,
  store: DocumentStore,
  options: PruneOptions,
): Promise<void> {
  const { project } = store;
  const old = options.now - KEPT_DAYS * DIA_MS;
  const first = await raiseFirstOrderEvent(database, store, old, options.ordersSnapshot);
  await remove(
    database,
    project,
    "collection = 'erp_sync_events_v2' AND data #> '{position,sequence}' < to_jsonb($1::bigint)",
    first,
  );
  await remove(
    database,
    project,
    "collection LIKE 'erp_sync_events%' AND collection <> 'erp_sync_events_v2' AND moment < $1",
    old,
  );
  await remove(
    database,
    project,
    "collection = '' AND moment < $1",
    options.now - KEPT_DAYS_UNFOLLOWED * DIA_MS,
  );
}

/**
 * Deletes the events that a later one of the same document has overtaken. Each sale changes the stock of its products:
 * a phone that comes back in the morning would hear of every change of the day before.
 */
export async function dropOvertakenEvents(
  { pool }: Database,
  { project }: DocumentStore,
  now: number,
): Promise<void> {
  for (const collection of new Set(Object.values(SYNC_FEED_COLLECTIONS))) {
    const { rows } = await pool.query<{ position: string; ordinal: number }>(
      `SELECT position, ordinal FROM (
         SELECT position, ordinal, moment,
           lead(true) OVER (PARTITION BY data -> 'documentId' ORDER BY position, ordinal) AS overtaken
         FROM ${project}.journal
         WHERE collection = 'erp_sync_events' AND data -> 'collection' = to_jsonb($1::text) AND moment >= $2
       ) AS event
       WHERE overtaken AND moment < $3`,
      [collection, now - READ_BY_DEVICES_MS, now - OVERTAKEN_AFTER_MS],
    );
    for (let done = 0; done < rows.length; done += ROWS_AT_ONCE) {
      const portion = rows.slice(done, done + ROWS_AT_ONCE);
      await pool.query(
        `DELETE FROM ${project}.journal USING unnest($1::bigint[], $2::int[]) AS gone (position, ordinal)
         WHERE journal.position = gone.position AND journal.ordinal = gone.ordinal`,
        [portion.map(({ position }) => position), portion.map(({ ordinal }) => ordinal)],
      );
    }
  }
}

/**
 * Says what will be the first event of the orders stream, before the older ones go: a device that finds fewer events
 * than were promised would stop following.
 */
async function raiseFirstOrderEvent(
  database: Database,
  store: DocumentStore,
  old: number,
  ordersSnapshot: number,
): Promise<number> {
  const { rows } = await database.pool.query<{ sequence: number }>(
    `SELECT (data #> '{position,sequence}')::float8 AS sequence FROM ${store.project}.journal
     WHERE collection = 'erp_sync_events_v2' AND moment >= $1 ORDER BY data #> '{position,sequence}' LIMIT 1`,
    [old],
  );
  const firstYoung = rows[0]?.sequence ?? Number.POSITIVE_INFINITY;
  const { collection, id } = STREAM_DOCUMENT;
  return store.commit(async (transaction) => {
    const { firstAvailableSequence, lastSequence } = readStream(
      (await transaction.get(collection, id)) ?? {},
    );
    const first = Math.min(firstYoung, ordersSnapshot + 1, lastSequence - KEPT_ORDER_EVENTS + 1);
    if (first <= firstAvailableSequence) return firstAvailableSequence;
    transaction.update(collection, id, { firstAvailableSequence: first });
    return first;
  });
}

/** In small steps: the writers of the same table must not wait. */
async function remove(database: Database, project: Project, condition: string, value: number): Promise<void> {
  for (;;) {
    const { rowCount } = await database.pool.query(
      `DELETE FROM ${project}.journal WHERE (position, ordinal) IN (
         SELECT position, ordinal FROM ${project}.journal WHERE ${condition}
         ORDER BY position, ordinal LIMIT ${ROWS_AT_ONCE})`,
      [value],
    );
    if ((rowCount ?? 0) < ROWS_AT_ONCE) return;
  }
}
