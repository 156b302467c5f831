/*
 * Lays out the tables of a project's documents and keeps partitions and indexes in step with the
 * declared collections. `DOCUMENT_MIGRATIONS` is the fixed part, while `arrangeTables` can run
 * again and again: it replaces the storing function, adds partitions that are missing, and then
 * compares the wanted indexes with the present ones. That comparison goes by name alone, so an
 * index whose definition changes under the same name stays as it was.
 */
import { createHash } from "node:crypto";
import type { Client } from "pg";
import type { Migration } from "../database/migrations";
import { COLLECTION_INDEXES, columnOf, EVENT_COLLECTION_INDEXES } from "./collectionIndexes";

/** How the database says that another copy of the server has written meanwhile. */
export const OVERTAKEN = "TV001";

/** The tables of a project's documents. Never change a migration that is in use: add one. */
export const DOCUMENT_MIGRATIONS: readonly Migration[] = [
  {
    name: "documents 1",
    sql: `
      -- Documents are kept as they are up to the size of a page: packing them costs more than the space is worth.
      CREATE TABLE documents (
        collection text NOT NULL,
        id text NOT NULL,
        -- Number of the transaction that wrote it last.
        position bigint NOT NULL,
        data jsonb NOT NULL,
        PRIMARY KEY (collection, id)
      ) PARTITION BY LIST (collection);
      CREATE TABLE documents_of_others PARTITION OF documents DEFAULT WITH (toast_tuple_target = 8160);

      -- Every change of every transaction in order. The change events that devices follow are its rows with a collection.
      CREATE TABLE journal (
        position bigint NOT NULL,
        ordinal int NOT NULL,
        moment bigint NOT NULL,
        collection text NOT NULL,
        id text NOT NULL,
        data jsonb NOT NULL,
        PRIMARY KEY (position, ordinal)
      ) WITH (toast_tuple_target = 8160);

      -- The moment and the number of the project's last transaction.
      CREATE TABLE clock (moment bigint NOT NULL, position bigint NOT NULL) WITH (fillfactor = 10);
      INSERT INTO clock VALUES (0, 0);

      -- Devices may know numbers of a stream that was here before. The milliseconds since 1970 are above all of them,
      -- also when a company was filled with thousands of orders a minute ago.
      INSERT INTO documents
        SELECT 'sistema_sync', 'pedidos_v2_stream', 0, jsonb_build_object(
          'streamId', 'p-' || gen_random_uuid(), 'firstAvailableSequence', now + 1, 'lastSequence', now)
        FROM floor(extract(epoch FROM clock_timestamp()) * 1000) AS now;
    `,
  },
  {
    name: "jobs 1",
    sql: `
      -- The last transaction that each job has taken in which follows what others write.
      CREATE TABLE jobs_done (name text PRIMARY KEY, position bigint NOT NULL);
    `,
  },
];

/**
 * Stores what a group of transactions has written, in one journey and without a plan for each number of rows. Servers of
 * several versions may share it: one that does something else needs another name.
 */
const STORE_GROUP = `
  CREATE OR REPLACE FUNCTION store_group(
    from_position bigint, to_position bigint, to_moment bigint, created jsonb, changed jsonb, deleted jsonb, entries jsonb
  ) RETURNS void LANGUAGE plpgsql AS $$
  BEGIN
    -- First of all: it waits for another copy of the server that is just writing, and fails when that was faster.
    IF from_position IS NOT NULL THEN
      UPDATE clock SET moment = to_moment, position = to_position WHERE position = from_position;
      IF NOT FOUND THEN RAISE EXCEPTION 'overtaken' USING ERRCODE = '${OVERTAKEN}'; END IF;
    END IF;
    IF created IS NOT NULL THEN
      INSERT INTO documents SELECT * FROM jsonb_to_recordset(created)
        AS row (collection text, id text, position bigint, data jsonb);
    END IF;
    IF changed IS NOT NULL THEN
      INSERT INTO documents SELECT * FROM jsonb_to_recordset(changed)
        AS row (collection text, id text, position bigint, data jsonb)
        ON CONFLICT (collection, id) DO UPDATE SET position = excluded.position, data = excluded.data;
    END IF;
    IF deleted IS NOT NULL THEN
      DELETE FROM documents USING jsonb_to_recordset(deleted) AS gone (collection text, id text)
        WHERE documents.collection = gone.collection AND documents.id = gone.id;
    END IF;
    IF entries IS NOT NULL THEN
      INSERT INTO journal SELECT * FROM jsonb_to_recordset(entries)
        AS row (position bigint, ordinal int, moment bigint, collection text, id text, data jsonb);
    END IF;
  END $$`;

/** Makes what storing rests on, and gives each collection that grows its table and each declared list of fields its index. */
export async function arrangeTables(client: Client): Promise<void> {
  await client.query(STORE_GROUP);
  // The kind 'r' takes in partitions that are ordinary tables, but not `documents` itself, which
  // is partitioned and has the kind 'p'.
  const tables = new Set(
    (
      await client.query<{ name: string }>(
        "SELECT relname AS name FROM pg_class WHERE relnamespace = current_schema::regnamespace AND relkind = 'r'",
      )
    ).rows.map((row) => row.name),
  );
  // From the name of each index to the part of its statement that follows the name.
  const wanted = new Map<string, string>();
  for (const [collection, lists] of Object.entries(COLLECTION_INDEXES)) {
    const table = `documents_${collection}`;
    // The table has to exist before the index statements at the end, which name it.
    if (!tables.has(table)) await client.query(tableSql(client, table, collection));
    for (const fields of lists)
      wanted.set(indexName(collection, fields), indexSql(client, table, fields, ""));
  }
  for (const [collection, lists] of Object.entries(EVENT_COLLECTION_INDEXES)) {
    // The journal holds the changes of all collections in one table, so each of its indexes covers
    // the rows of one collection only. A query has to carry the same condition for the database to
    // use it.
    const only = ` WHERE collection = ${client.escapeLiteral(collection)}`;
    for (const fields of lists) {
      // A field that has a column of its own is indexed by that column, and the index is named
      // after it too.
      const names = fields.map((field) => columnOf(collection, field) ?? field);
      wanted.set(indexName(collection, names), indexSql(client, "journal", names, only));
    }
  }
  // The backslash makes the underscore literal, where LIKE would otherwise take any character.
  // Primary keys don't begin with "by_" and so are never dropped below, but any other index of
  // this schema that does is dropped once it is no longer declared.
  const present = new Set(
    (
      await client.query<{ name: string }>(
        "SELECT indexname AS name FROM pg_indexes WHERE schemaname = current_schema AND indexname LIKE 'by\\_%'",
      )
    ).rows.map((row) => row.name),
  );
  const statements = [
    ...[...present]
      .filter((name) => !wanted.has(name))
      .map((name) => `DROP INDEX ${client.escapeIdentifier(name)}`),
    ...[...wanted]
      .filter(([name]) => !present.has(name))
      .map(([name, on]) => `CREATE INDEX ${client.escapeIdentifier(name)} ${on}`),
  ];
  // Sent as one text, the statements take effect together or not at all. With nothing to change,
  // nothing is sent.
  if (statements.length > 0) await client.query(statements.join(";\n"));
}

/** Documents of the collection that were stored before it had a table of its own move there. */
function tableSql(client: Client, table: string, collection: string): string {
  const name = client.escapeIdentifier(table);
  const value = client.escapeLiteral(collection);
  // The order matters: a partition can't be attached while the default one still holds rows that
  // belong to it. Deleting and inserting are one statement, so no row is lost between them. The
  // copied definition brings the primary key along.
  return `
    CREATE TABLE ${name} (LIKE documents INCLUDING ALL) WITH (toast_tuple_target = 8160);
    WITH moved AS (DELETE FROM documents_of_others WHERE collection = ${value} RETURNING *)
      INSERT INTO ${name} SELECT * FROM moved;
    ALTER TABLE documents ATTACH PARTITION ${name} FOR VALUES IN (${value});
  `;
}

/** The expressions are those that `querySql` writes: only then does the database use the index. */
function indexSql(client: Client, table: string, fields: readonly string[], only: string): string {
  const expressions = fields.map((field) => {
    // A column of the journal, not a field inside `data`.
    if (field === "moment") return field;
    // "sku" becomes `(data -> 'sku'::text)`, and "direccion.barrio" becomes `(data #>
    // '{direccion,barrio}'::text[])`.
    const path = field.split(".");
    return path.length === 1
      ? `(data -> ${client.escapeLiteral(field)}::text)`
      : `(data #> ${client.escapeLiteral(`{${path.join(",")}}`)}::text[])`;
  });
  // With `id` last, documents that are equal in all the fields still have a fixed order within the
  // index.
  return `ON ${client.escapeIdentifier(table)} (${[...expressions, "id"].join(", ")})${only}`;
}

/** Short enough for the database, which cuts longer names. */
function indexName(collection: string, fields: readonly string[]): string {
  const name = `by_${collection}_${fields.join("_")}`;
  if (name.length <= 63) return name;
  // 50 characters, an underscore and 12 of the hash make exactly 63. The hash is taken of the
  // whole name, so long names that begin alike stay apart. If the database did the cutting,
  // `arrangeTables` would not find its own name again and would drop and create the index on each
  // run.
  return `${name.slice(0, 50)}_${createHash("sha256").update(name).digest("hex").slice(0, 12)}`;
}
