import type { Client } from "pg";
import type { Edicion } from "#domain/kpi/resumenes/registros";
import type { Database } from "../database/database";
import type { DocumentStore } from "../documents/transaction";
import { serverTime } from "../serverClock";
import { type Changes, changesSince } from "./changes";
import {
  affectedRecords,
  gatherContributions,
  renewContributions,
  renewZones,
  SOURCES,
} from "./contributions";
import { Directory, LISTS } from "./directory";

/** Everything that the figures and the lists published with them are made of. */
export const FOLLOWED = [...SOURCES, ...Object.keys(LISTS), "configuracion", "kpi_ruta_diaria"];

export const DEFINITIONS = "sys_kpi_definitions";

/**
 * By which rules the stored sums were counted; under other ones all figures begin anew. It is the digest of what a made-up
 * company adds to them: a test works it out and names the new one.
 */
export const RULES = 0x55f44e0;

/** Before the first transaction: nothing was counted yet. */
const NEVER = -1;

/** Open screens follow this document: a change of it tells them to look for new figures. */
const NOTICE = ["kpi_analytics", "revision"] as const;

interface Publication {
  generation: string;
  rules: number;
  revision: number;
  generatedAt: number;
  position: number;
  takenAt: number;
}

/** A bigint arrives as a number only when it is asked for as one. */
const PUBLICATION = `SELECT generation, rules, revision::float8, generated_at::float8 AS "generatedAt",
  position::float8, taken_at::float8 AS "takenAt" FROM`;

/** Keeps the company's figures in step with its records, and says so. */
export class Publisher {
  readonly #database: Database;
  readonly #store: DocumentStore;
  readonly #directory: Directory;
  /** The last transaction that the directory knows. Another copy of the server may have gone on without it. */
  #known = -1;

  constructor(database: Database, store: DocumentStore) {
    this.#database = database;
    this.#store = store;
    this.#directory = new Directory(store);
  }

  async edition(): Promise<Edicion> {
    const { project } = this.#store;
    const { rows } = await this.#database.pool.query<Omit<Edicion, "objectGeneration">>(
      `SELECT generation, publication.revision::float8, generated_at::float8 AS "generatedAtMillis",
         cards.revision::float8 AS "definitionsRevision"
       FROM ${project}.kpi_publication AS publication, ${project}.kpi_cards AS cards`,
    );
    const edition = only(rows);
    const { generation, revision, generatedAtMillis } = edition;
    return { ...edition, objectGeneration: `${generation}:${revision}:${generatedAtMillis}` };
  }

  /** Takes in what was written since the last time. */
  async publish(): Promise<void> {
    await this.#inTransaction(async (session, publication) => {
      const { rows } = await session.query<{ position: number }>("SELECT position::float8 FROM clock");
      const to = only(rows).position;
      const now = serverTime();
      const from = publication.rules === RULES ? publication.position : NEVER;
      const changes = await changesSince(session, { from, to, takenAt: publication.takenAt, now });
      const months = changes
        ? await this.#take(session, changes, from)
        : await this.#beginAnew(session, publication);
      this.#known = to;
      const isNew = !changes || FOLLOWED.some((collection) => changes.has(collection));
      if (isNew) await raiseRevision(session, [...months], now);
      await session.query("UPDATE kpi_publication SET position = $1, taken_at = $2", [to, now]);
    });
    await this.#tell();
  }

  /** For a database that devices know a later state of: nothing that they hold may pass for its figures. */
  async startAnew(): Promise<void> {
    await this.#database.pool.query(`UPDATE ${this.#store.project}.kpi_publication SET rules = 0`);
  }

  /** The cards of the dashboards, whose every change must show as a new number. */
  async publishDefinitions(): Promise<void> {
    const { project } = this.#store;
    await this.#database.pool.query(
      `UPDATE ${project}.kpi_cards SET revision = revision + 1, version = present.version
       FROM (SELECT concat(max(position), '/', count(*)) AS version FROM ${project}.documents WHERE collection = $1) AS present
       WHERE kpi_cards.version <> present.version`,
      [DEFINITIONS],
    );
    await this.#tell();
  }

  async #take(session: Client, changes: Changes, from: number): Promise<Set<string>> {
    if (this.#known !== from) await this.#directory.load();
    const affected = await this.#directory.take(session, changes);
    const records = await affectedRecords(session, affected);
    const months = affected.zones ? await renewZones(session, this.#directory.current) : new Set<string>();
    for (const source of SOURCES) {
      const ids = new Set(changes.get(source));
      for (const record of records) if (record.source === source) ids.add(record.id);
      const { current } = this.#directory;
      for (const month of await renewContributions(session, this.#store, current, source, [...ids]))
        months.add(month);
    }
    return months;
  }

  async #beginAnew(session: Client, { rules }: Publication): Promise<Set<string>> {
    // Not emptied in one stroke: that would make everybody wait who reads figures until the new ones are there.
    await session.query("DELETE FROM kpi_contributions");
    if (rules !== RULES) {
      await session.query("UPDATE kpi_publication SET rules = $1, generation = 'g-' || gen_random_uuid()", [
        RULES,
      ]);
    }
    await this.#directory.begin(session);
    for (const source of SOURCES) {
      await gatherContributions(session, this.#store, this.#directory.current, source);
    }
    const { rows } = await session.query<{ month: string }>(
      "SELECT month FROM kpi_months UNION SELECT left(dia, 7) FROM kpi_contributions",
    );
    return new Set(rows.map(({ month }) => month));
  }

  async #inTransaction(work: (session: Client, publication: Publication) => Promise<void>): Promise<void> {
    const session = await this.#database.connect();
    try {
      await session.query("SELECT set_config('search_path', $1, false)", [this.#store.project]);
      await session.query("BEGIN");
      const { rows } = await session.query<Publication>(`${PUBLICATION} kpi_publication FOR UPDATE`);
      await work(session, only(rows));
      await session.query("COMMIT");
    } catch (error) {
      // What the directory has taken in may not be stored.
      this.#known = -1;
      throw error;
    } finally {
      await session.end();
    }
  }

  /** Last of all: whoever hears of an edition finds it. */
  async #tell(): Promise<void> {
    const edition = await this.edition();
    const told = await this.#store.get(...NOTICE);
    const isTold = told?.objectGeneration === edition.objectGeneration;
    if (isTold && told.definitionsRevision === edition.definitionsRevision) return;
    // Read anew in turn: of two who tell at one moment the later must not name an earlier edition.
    await this.#store.commit(async (tx) => tx.set(...NOTICE, { ...(await this.edition()) }));
  }
}

/** Both numbers only grow: of two copies devices keep the one with the later time, then the higher revision. */
async function raiseRevision(session: Client, months: readonly string[], now: number): Promise<void> {
  await session.query(
    "UPDATE kpi_publication SET revision = revision + 1, generated_at = greatest(generated_at + 1, $1)",
    [now],
  );
  await session.query(
    `INSERT INTO kpi_months SELECT month, revision FROM unnest($1::text[]) AS month, kpi_publication
     ON CONFLICT (month) DO UPDATE SET revision = excluded.revision`,
    [months],
  );
}

function only<Row>(rows: readonly Row[]): Row {
  const [row] = rows;
  if (!row) throw new Error("The state of the published figures is missing.");
  return row;
}
