import type { Pool } from "pg";
import type { Project } from "#domain/protocol";

/** The long lists that are published with the figures, by the name that devices know them by. */
const LISTS: ReadonlyMap<string, string> = new Map([
  ["clients", "clientes"],
  ["catalog", "productos"],
  ["dailyRouteKpis", "kpi_ruta_diaria"],
]);

const RECORDS_A_PIECE = 250;

/** A piece of a list, and what tells whether it has changed. */
export interface ListPiece {
  path: string;
  version: string;
}

/**
 * Long lists in pieces that keep their records: a changed client costs a device the piece that he is in, and no phone
 * has to read thousands of records in one go.
 */
export class Lists {
  readonly #pool: Pool;
  readonly #table: string;

  constructor(pool: Pool, project: Project) {
    this.#pool = pool;
    this.#table = `${project}.documents`;
  }

  async pieces(): Promise<{ [list: string]: ListPiece[] }> {
    const lists = await Promise.all(
      [...LISTS].map(async ([name, collection]) => [name, await this.#piecesOf(name, collection)]),
    );
    return Object.fromEntries(lists);
  }

  async #piecesOf(name: string, collection: string): Promise<ListPiece[]> {
    const { rows } = await this.#pool.query<{ piece: number; pieces: number; version: string }>(
      `WITH size AS (
         SELECT greatest(1, 2 ^ ceil(log(2, greatest(1, count(*)) / ${RECORDS_A_PIECE}.0)))::int AS pieces
         FROM ${this.#table} WHERE collection = '${collection}'
       )
       SELECT pieces, ${PIECE} AS piece, concat(max(position), '/', count(*)) AS version
       FROM ${this.#table}, size WHERE collection = '${collection}' GROUP BY pieces, piece ORDER BY piece`,
    );
    return rows.map(({ piece, pieces, version }) => ({ path: `lists/${name}/${pieces}-${piece}`, version }));
  }

  /** Null where there is no such list. */
  async read(name: string, piece: string): Promise<string | null> {
    const collection = LISTS.get(name);
    const [pieces = 0, wanted = 0] = piece.split("-").map(Number);
    if (!collection || !/^\d{1,4}-\d{1,4}$/.test(piece) || pieces === 0) return null;
    const { rows } = await this.#pool.query<{ text: string }>(
      `SELECT json_build_object('version', concat(max(position), '/', count(*)),
         'documents', coalesce(json_agg(json_build_object('id', id, 'data', data) ORDER BY id), '[]'))::text AS text
       FROM ${this.#table}, (SELECT $1::int AS pieces) AS size
       WHERE collection = '${collection}' AND ${PIECE} = $2`,
      [pieces, wanted],
    );
    return rows[0]?.text ?? null;
  }
}

/** A record stays in its piece whatever comes and goes beside it. */
const PIECE = "((hashtext(id) % pieces) + pieces) % pieces";
