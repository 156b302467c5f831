import type { Client } from "pg";

/** What was written since the figures were last worked out: ids by collection. */
export type Changes = Map<string, Set<string>>;

/** Entries of some collections are kept for a day only. */
const JOURNAL_KEPT_MS = 20 * 3_600_000;
/** With more than this behind it is quicker to begin anew. */
const MOST_CHANGES = 50_000;

/** Null: more has happened than can be told. */
export async function changesSince(
  session: Client,
  { from, to, takenAt, now }: { from: number; to: number; takenAt: number; now: number },
): Promise<Changes | null> {
  const isKept = now - takenAt < JOURNAL_KEPT_MS;
  if (from < 0 || from > to || !(isKept || (await isWhole(session, from, to)))) return null;
  const { rows } = await session.query<{ collection: string; id: string }>(
    `SELECT DISTINCT CASE collection WHEN 'erp_sync_events_v2' THEN 'pedidos' ELSE data ->> 'collection' END AS collection,
       coalesce(data ->> 'entityId', data ->> 'documentId') AS id
     FROM journal
     WHERE position > $1 AND position <= $2 AND collection <> 'erp_sync_events_expenses_scoped'
     LIMIT ${MOST_CHANGES}`,
    [from, to],
  );
  if (rows.length === MOST_CHANGES) return null;
  const changes: Changes = new Map();
  for (const { collection, id } of rows) {
    const ids = changes.get(collection) ?? new Set();
    changes.set(collection, ids.add(id));
  }
  return changes;
}

/** Whether no transaction in between has been forgotten: each has left at least one entry. */
async function isWhole(session: Client, from: number, to: number): Promise<boolean> {
  const { rows } = await session.query<{ transactions: number }>(
    "SELECT count(DISTINCT position)::float8 AS transactions FROM journal WHERE position > $1 AND position <= $2",
    [from, to],
  );
  return rows[0]?.transactions === to - from;
}
