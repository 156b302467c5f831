/*
 * Checks the database's answers against a plain search in memory, which filters, sorts and cuts
 * all documents with the functions of matchQuery. Random writes and queries are compared three
 * ways: inside the writing transaction, after it, and by that plain search. Further tests read a
 * result page by page and ask the database for its plan, to see that each declared index is really
 * used.
 */
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { type DocumentRecord, encodeFields } from "#domain/documents";
import type { Query } from "#domain/protocol";
import { forThisFile } from "../testing/forThisFile";
import { randomQuery, randomRecord } from "../testing/randomRecords";
import { openTestStore } from "../testing/testDatabase";
import { COLLECTION_INDEXES, columnOf, EVENT_COLLECTION_INDEXES } from "./collectionIndexes";
import { comparePlaces, matchesQuery, placeOf, type StoredDocument } from "./matchQuery";
import { querySql } from "./querySql";

// No collections of the company: the store keeps whatever it is given.
const REGISTROS: string = "registros";
const PAGINAS: string = "paginas";

const testStore = await forThisFile(openTestStore);

test("queries find what going through all documents finds, also inside a transaction", async () => {
  const { store } = testStore;
  const pick = azarCon(Number(process.env.SEED));
  for (let round = 0; round < 6; round++) {
    const queries = Array.from({ length: 60 }, () => randomQuery(pick, REGISTROS));
    // What a transaction reads through its own writes is what everybody reads afterwards.
    const seenInside = await store.commit(async (transaction) => {
      for (let i = 0; i < 25; i++) {
        const id = `R${pick(40)}`;
        if (pick(5) === 0) transaction.delete(REGISTROS, id);
        else if (pick(3) === 0) transaction.merge(REGISTROS, id, randomRecord(pick));
        else transaction.set(REGISTROS, id, randomRecord(pick));
      }
      const results: unknown[] = [];
      for (const query of queries)
        results.push([await transaction.query(query), await transaction.count(REGISTROS, query.filters)]);
      return results;
    });
    // Read without filter or limit once the writes are stored, as the base for the plain search.
    const all = (await store.query({ collection: REGISTROS })).map(stored);
    for (const [index, query] of queries.entries()) {
      const found = await store.query(query);
      expect(found.map(stored), JSON.stringify(query)).toEqual(plainQuery(all, query));
      // Whole records and counts are compared here, so the transaction must have answered as if
      // its own writes were already stored.
      expect([found, await store.count(REGISTROS, query.filters)], JSON.stringify(query)).toEqual(
        seenInside[index],
      );
    }
  }
});

test("pages that start after the last document read cover the result once", async () => {
  const { store } = testStore;
  const pick = azarCon(Number(process.env.SEED));
  await store.commit(async (transaction) => {
    for (let i = 0; i < 50; i++) transaction.set(PAGINAS, `P${i}`, randomRecord(pick));
  });
  for (const direction of ["asc", "desc"] as const) {
    const query: Query = { collection: PAGINAS, orderBy: { field: "estado", direction } };
    const pages: DocumentRecord[] = [];
    for (;;) {
      const last = pages.at(-1);
      // A page goes on from the last record's value and id. Many records can share a value, and
      // the id decides between them, so a page may end amid equal values without repeating or
      // skipping any.
      const startAfter = last && { id: last.id, value: encodeFields(last.data).estado ?? null };
      const page = await store.query({ ...query, limit: 7, startAfter });
      pages.push(...page);
      // A short page is the last: 50 documents make seven pages of 7 and one of 1. Had the number
      // been a multiple of 7, an empty page would end the loop.
      if (page.length < 7) break;
    }
    expect(pages).toEqual(await store.query(query));
    // Ordering leaves out documents that lack the field, so two equal but incomplete results would
    // be noticed here.
    expect(pages).toHaveLength(50);
  }
});

test("each declared index serves the query that it is declared for", async () => {
  // The settings below hold for one connection only, so the plans must be asked for on this same
  // one.
  const session = await testStore.database.connect();
  // With so few documents going through all of them would be cheaper.
  await session.query("SET enable_seqscan = off; SET enable_sort = off; SET enable_bitmapscan = off");
  for (const [collection, lists] of Object.entries({ ...COLLECTION_INDEXES, ...EVENT_COLLECTION_INDEXES })) {
    for (const fields of lists) {
      // The last field of an index gives the order and those before it are compared for equality:
      // for fields a and b the query asks for a equal to x, ordered by b.
      const filters = fields.slice(0, -1).map((field) => ({ field, operator: "==" as const, value: "x" }));
      const orderBy = { field: fields.at(-1) ?? "", direction: "desc" as const };
      const { text, values } = querySql("production", { collection, filters, orderBy, limit: 50 });
      const { rows } = await session.query<{ "QUERY PLAN": string }>(`EXPLAIN ${text}`, values);
      const plan = rows.map((row) => row["QUERY PLAN"].replaceAll('"', "")).join("\n");
      const names = fields.map((field) => columnOf(collection, field) ?? field);
      // The order is descending, so an ascending index is read backward. The words before the
      // index name take 26 of the 76 characters, which leaves the first 50 of a long name to
      // compare.
      expect(plan, fields.join()).toContain(
        `Index Scan Backward using by_${collection}_${names.join("_")}`.slice(0, 76),
      );
      // An index that gives only part of the order could still be scanned and followed by an
      // incremental sort; that fails here too.
      expect(plan, fields.join()).not.toContain("Sort");
    }
  }
  await session.end();
});

/**
 * Brings a record into the encoded form that the functions of matchQuery read.
 */
function stored({ id, data }: DocumentRecord): StoredDocument {
  return { id, data: encodeFields(data) };
}

/**
 * The limit is cut off last, after sorting, because matchesQuery leaves it aside; without a limit
 * the slice keeps everything.
 */
function plainQuery(all: readonly StoredDocument[], query: Query): StoredDocument[] {
  const placed = all.flatMap((document) => {
    const place = placeOf(query, document);
    return place && matchesQuery(query, document) ? [{ document, place }] : [];
  });
  placed.sort((a, b) => comparePlaces(query, a.place, b.place));
  return placed.map(({ document }) => document).slice(0, query.limit);
}
