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
