import { promisify } from "node:util";
import { constants, crc32, deflateRaw } from "node:zlib";
import { SYNC_FEED_COLLECTIONS } from "#domain/feeds";
import type { Project } from "#domain/protocol";
import { primerDiaDeRutas } from "#domain/rutas/rutaVendedor";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import type { Database } from "../database/database";
import { ORDERS } from "../documents/ordersStream";
import type { DocumentStore } from "../documents/transaction";
import { serverTime } from "../serverClock";

const deflate = promisify(deflateRaw);

/** With 200,000 no browser could open the file. Devices get the orders in pieces, and the figures ready-made. */
const MOST_ORDERS = 50_000;

/** The collections that a device may fetch whole. The indicators have files of their own under their name. */
const SNAPSHOT_COLLECTIONS = new Set<string>([...Object.values(SYNC_FEED_COLLECTIONS), "pedidos"]);
SNAPSHOT_COLLECTIONS.delete("kpi_analytics");

const PATH = /^historical_snapshots\/default\/(\w+)\/latest\.json$/;

/** The collection whose whole content a path asks for. */
export function snapshotCollection(path: string): string | null {
  const collection = PATH.exec(path)?.[1] ?? "";
  return SNAPSHOT_COLLECTIONS.has(collection) ? collection : null;
}

/**
 * Plans of past days stay on the server, but no device shows them: every phone would load all that was ever planned.
 * Older routes have their day in one of two fields, some with an hour.
 */
const PLANS = SYNC_FEED_COLLECTIONS.rutasLegacy;
const STILL_SHOWN = `coalesce(greatest(left(data ->> 'fecha_vigencia', 10), left(data ->> 'fecha', 10)), $2) COLLATE "C" >= $2`;

/** A compressed beginning of the file that can be continued. */
interface Body {
  version: string;
  compressed: Buffer;
  checksum: number;
  bytes: number;
}

export interface CollectionSnapshots {
  /**
   * The whole collection as a gzip file, with every change that was committed before it was asked for; null when it is
   * more than a page can read.
   */
  read(collection: string): Promise<Buffer | null>;
}

/**
 * Snapshot files, built when asked for. A device trusts a file by its time, so each request gets a new one; the
 * documents before it are written out and compressed again only when the collection has changed.
 */
export function createCollectionSnapshots(
  database: Database,
  store: DocumentStore,
  project: Project,
): CollectionSnapshots {
  const bodies = new Map<string, Body>();
  /** Builds that haven't begun yet: whoever comes before they do gets what they will hold. */
  const next = new Map<string, Promise<Body>>();
  let building: Promise<unknown> = Promise.resolve();

  async function build(collection: string, version: string): Promise<Body> {
    // Written out by the database: reading and writing so much here would hold up everybody else.
    const { rows: documents } = await database.pool.query<{ text: string }>(
      `SELECT concat('{"id":', to_json(id), ',"data":', data, '}') AS text
       FROM ${project}.documents WHERE collection = $1 AND ($2 = '' OR ${STILL_SHOWN}) ORDER BY id`,
      [collection, shownSince(collection)],
    );
    const list = documents.map(({ text }) => text).join(",");
    const text = Buffer.from(
      `{"version":1,"scope":"default","collection":"${collection}","count":${documents.length},"documents":[${list}]`,
    );
    // Flushed but not finished: the file's end is compressed by itself and put behind it.
    const compressed = await deflate(text, { finishFlush: constants.Z_FULL_FLUSH });
    return { version, compressed, checksum: crc32(text), bytes: text.length };
  }

  async function hasMoreThan(orders: number): Promise<boolean> {
    const sql = `SELECT FROM ${project}.documents WHERE collection = $1 OFFSET $2 LIMIT 1`;
    return (await database.pool.query(sql, [ORDERS, orders])).rowCount === 1;
  }

  async function versionOf(collection: string): Promise<string> {
    const { rows } = await database.pool.query<{ version: string }>(
      `SELECT concat(max(position), '/', count(*)) AS version FROM ${project}.documents WHERE collection = $1`,
      [collection],
    );
    return `${rows[0]?.version}${shownSince(collection)}`;
  }

  async function upToDate(collection: string): Promise<Body | null> {
    const kept = bodies.get(collection);
    // Writes raise the first number, deletions after the last write lower the second: equal means unchanged.
    return kept && kept.version === (await versionOf(collection)) ? kept : null;
  }

  /** One at a time: a hundred phones that ask for the clients in the morning would each have a file built. */
  function buildInTurn(collection: string): Promise<Body> {
    const waiting = next.get(collection);
    if (waiting) return waiting;
    const turn = building.then(async () => {
      next.delete(collection);
      const body = (await upToDate(collection)) ?? (await build(collection, await versionOf(collection)));
      bodies.set(collection, body);
      return body;
    });
    next.set(collection, turn);
    building = turn.catch(() => undefined);
    return turn;
  }

  return {
    async read(collection) {
      if (collection === ORDERS && (await hasMoreThan(MOST_ORDERS))) return null;
      const moment = await store.commit(async (tx) => tx.moment);
      return finish((await upToDate(collection)) ?? (await buildInTurn(collection)), moment);
    },
  };
}

function shownSince(collection: string): Dia | "" {
  return collection === PLANS ? primerDiaDeRutas(diaEnBogota(serverTime())) : "";
}

const GZIP_HEADER = Buffer.from([0x1f, 0x8b, 8, 0, 0, 0, 0, 0, 0, 0xff]);

async function finish({ compressed, checksum, bytes }: Body, moment: number): Promise<Buffer> {
  const end = Buffer.from(`,"generatedAtMillis":${moment}}`);
  const trailer = Buffer.alloc(8);
  trailer.writeUInt32LE(crc32(end, checksum), 0);
  trailer.writeUInt32LE((bytes + end.length) % 2 ** 32, 4);
  return Buffer.concat([GZIP_HEADER, compressed, await deflate(end), trailer]);
}
