/*
 * Publishes all orders as a manifest and gzip pieces of at most 500 lines, kept in the database so
 * that every copy of the server hands out the same ones. Asking for the manifest compares the one
 * in force with the orders stream and first makes a new one if the stream is another or has run
 * too far ahead. The making holds a lock across servers and runs in one transaction, so pieces,
 * counts and feed position belong to the same moment. Devices find the paths of the pieces in the
 * manifest, with hashes to check them by.
 */
import { createHash } from "node:crypto";
import { promisify } from "node:util";
import { gzip } from "node:zlib";
import type { Client } from "pg";
import type { Project } from "#domain/protocol";
import type { Database } from "../database/database";
import { type Migration, migrate } from "../database/migrations";
import { type OrdersStream, readStream, STREAM_DOCUMENT } from "../documents/ordersStream";
import { RawReader } from "../documents/rawReader";

const compress = promisify(gzip);

const FOLDER = "historical_snapshots/v2/default/pedidos";
export const ORDERS_MANIFEST = `${FOLDER}/latest.manifest.json`;

/** A phone unpacks and stores a piece at a time. */
const ORDERS_A_PIECE = 500;
/** With more events behind it a device is quicker to load a new snapshot than to follow them. */
const MOST_EVENTS_BEHIND = 1000;

/**
 * The snapshot in force is the one whose replaced_at is null. Deleting a snapshot takes its pieces
 * along. They are gzip already, so EXTERNAL keeps PostgreSQL from trying to compress them again.
 */
export const ORDERS_SNAPSHOT_MIGRATIONS: readonly Migration[] = [
  {
    name: "orders snapshots 1",
    sql: `
      CREATE TABLE orders_snapshots (
        generation_id text PRIMARY KEY,
        stream_id text NOT NULL,
        sequence bigint NOT NULL,
        manifest text NOT NULL,
        replaced_at timestamptz,
        created_at timestamptz NOT NULL DEFAULT now()
      );
      CREATE TABLE orders_snapshot_pieces (
        path text PRIMARY KEY,
        generation_id text NOT NULL REFERENCES orders_snapshots ON DELETE CASCADE,
        bytes bytea NOT NULL
      );
      ALTER TABLE orders_snapshot_pieces ALTER COLUMN bytes SET STORAGE EXTERNAL;
    `,
  },
];

export interface OrdersSnapshots {
  /** The manifest in force; a new snapshot is made first when it has fallen behind. */
  manifest(): Promise<string>;
  /**
   * Null for an unknown path, also for a piece whose snapshot has been deleted since it was
   * replaced.
   */
  piece(path: string): Promise<Buffer | null>;
  /** Makes and publishes a snapshot of all orders. */
  publish(): Promise<void>;
}

interface Published {
  streamId: string;
  sequence: number;
  manifest: string;
}

export async function openOrdersSnapshots(database: Database, project: Project): Promise<OrdersSnapshots> {
  const client = await database.connect();
  try {
    await migrate(client, project, ORDERS_SNAPSHOT_MIGRATIONS);
  } finally {
    await client.end();
  }

  // `isNeeded` is asked only once the lock is held, so a server that had to wait judges by what
  // the one before it has published.
  async function publish(
    isNeeded: (latest: Published | null, stream: OrdersStream) => boolean,
  ): Promise<void> {
    const session = await database.connect();
    try {
      // Set for the whole session: the queries in latest, store and piecesOf name their tables
      // without a schema here.
      await session.query("SELECT set_config('search_path', $1, false)", [project]);
      // One copy of the server makes it, the others wait and find it made.
      await session.query("SELECT pg_advisory_lock(hashtext('talvo orders snapshot'), hashtext($1))", [
        project,
      ]);
      // Begun after the lock is held: a view of the data taken earlier would miss the snapshot
      // that another server has just committed, and it would be made twice. Repeatable read then
      // gives the stream's state and all pieces the same view, whatever is written meanwhile.
      await session.query("BEGIN ISOLATION LEVEL REPEATABLE READ");
      const reader = new RawReader(project, ({ text, values }) => session.query(text, values));
      const stream = await readState(reader);
      if (isNeeded(await latest(session), stream)) await store(session, project, stream);
      await session.query("COMMIT");
    } finally {
      // The lock belongs to the session and outlives the commit; closing the connection releases
      // it. After an error this also rolls back the open transaction, so the former snapshot stays
      // in force.
      await session.end();
    }
  }

  return {
    async manifest() {
      // These two reads share no transaction. If a snapshot is published between them, that costs
      // no more than a round through publish, which compares again.
      const current = await latest(database.pool, `${project}.`);
      const stream = await readState(new RawReader(project, (sql) => database.pool.query(sql)));
      if (current && !isBehind(current, stream)) return current.manifest;
      await publish(isBehind);
      // Read again, since another server may have made it while this one waited.
      return (await latest(database.pool, `${project}.`))?.manifest ?? "";
    },
    async piece(path) {
      const { rows } = await database.pool.query<{ bytes: Buffer }>(
        `SELECT bytes FROM ${project}.orders_snapshot_pieces WHERE path = $1`,
        [path],
      );
      return rows[0]?.bytes ?? null;
    },
    publish: () => publish(() => true),
  };
}

async function readState(reader: RawReader): Promise<OrdersStream> {
  const [state] = await reader.getMany(STREAM_DOCUMENT.collection, [STREAM_DOCUMENT.id]);
  return readStream(state?.data ?? {});
}

/**
 * Without a snapshot the stream ids differ, so the second half never meets null. With a snapshot
 * at 100, a stream at 1100 is still close enough and one at 1101 is not.
 */
function isBehind(latest: Published | null, { streamId, lastSequence }: OrdersStream): boolean {
  return latest?.streamId !== streamId || lastSequence - latest.sequence > MOST_EVENTS_BEHIND;
}

/**
 * The cast is there because pg hands out a bigint as text. `schema` includes its dot and is needed
 * with the pool, whose connections have no search path set here.
 */
async function latest(session: Pick<Client, "query">, schema = ""): Promise<Published | null> {
  const { rows } = await session.query<Published>(
    `SELECT stream_id AS "streamId", sequence::float8 AS sequence, manifest
     FROM ${schema}orders_snapshots WHERE replaced_at IS NULL`,
  );
  return rows[0] ?? null;
}

/**
 * Must run inside the transaction of publish: the manifest is empty until the last query, and
 * nobody else may see it so.
 */
async function store(session: Client, project: Project, stream: OrdersStream): Promise<void> {
  const generatedAt = new Date();
  // A device refuses an id that it has seen before.
  const generationId = `g-${generatedAt.getTime()}-${stream.lastSequence}`;
  const position = { streamId: stream.streamId, sequence: stream.lastSequence };
  // Comes before the insert, or it would retire the new snapshot too.
  await session.query("UPDATE orders_snapshots SET replaced_at = now() WHERE replaced_at IS NULL");
  // Devices may be in the middle of the one before.
  await session.query("DELETE FROM orders_snapshots WHERE replaced_at < now() - interval '1 hour'");
  // The row has to exist before its pieces, which refer to it, while the manifest can be written
  // only when all of them are counted and hashed.
  await session.query(
    "INSERT INTO orders_snapshots (generation_id, stream_id, sequence, manifest) VALUES ($1, $2, $3, '')",
    [generationId, position.streamId, position.sequence],
  );

  const chunks: { index: number; path: string; count: number; compressedBytes: number; sha256: string }[] =
    [];
  const digests = createHash("sha256");
  for await (const { text, count } of piecesOf(session)) {
    const bytes = await compress(text);
    const digest = createHash("sha256").update(text).digest();
    const index = chunks.length;
    // The generation in the path keeps pieces of two snapshots apart while both are stored. The
    // third piece is 00002.ndjson.gz.
    const path = `${FOLDER}/${generationId}/${String(index).padStart(5, "0")}.ndjson.gz`;
    digests.update(digest);
    chunks.push({
      index,
      path,
      count,
      compressedBytes: bytes.length,
      sha256: digest.toString("hex"),
    });
    await session.query("INSERT INTO orders_snapshot_pieces VALUES ($1, $2, $3)", [
      path,
      generationId,
      bytes,
    ]);
  }

  const manifest = {
    schemaVersion: 2,
    environment: project,
    tenantId: "default",
    audience: { type: "global" },
    domain: "pedidos",
    generationId,
    feedPosition: position,
    count: chunks.reduce((total, { count }) => total + count, 0),
    sha256: digests.digest("hex"),
    format: "ndjson+gzip-chunks",
    generatedAt: generatedAt.toISOString(),
    chunks,
  };
  await session.query("UPDATE orders_snapshots SET manifest = $2 WHERE generation_id = $1", [
    generationId,
    JSON.stringify(manifest),
  ]);
}

/** Devices store orders as they come: their times are plain maps of seconds and nanoseconds. */
const TIME_MARK = ', "__snapshotType": "timestamp"';

/**
 * A line an order, written out by the database: reading and writing so many here would hold up everybody else. Inside a
 * text the mark can't stand so, since its quotes are escaped there.
 */
async function* piecesOf(session: Client): AsyncGenerator<{ text: string; count: number }> {
  // Goes on after the last id instead of skipping rows. 1100 orders give 500, 500 and 100, and the
  // short piece ends it; with exactly 1000 a third query finds nothing and yields nothing.
  for (let after = ""; ; ) {
    const { rows } = await session.query<{ text: string | null; count: number; last: string | null }>(
      `SELECT string_agg(line, E'\\n' ORDER BY id) AS text, count(*)::int AS count, max(id) AS last FROM (
         SELECT id, replace(concat('{"id":', to_json(id), ',"data":', data,
           ',"sourceVersion":', coalesce(data -> 'syncV2Version', data -> 'updatedAt', 'null'), '}'), $2, '') AS line
         FROM documents WHERE collection = 'pedidos' AND id > $1 ORDER BY id LIMIT ${ORDERS_A_PIECE}
       ) AS piece`,
      [after, TIME_MARK],
    );
    // Over no orders the query still gives one row, with a count of 0 and null for the text and
    // the last id.
    const [{ text, count, last } = { text: null, count: 0, last: null }] = rows;
    if (text !== null) yield { text, count };
    if (last === null || count < ORDERS_A_PIECE) return;
    after = last;
  }
}
