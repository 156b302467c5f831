/*
 * Reads a whole collection in pages of up to 300 documents and returns it with a moment taken
 * before the first page. Each query and the final count has its own time limit and passes through
 * `measured`, which records how long it took. If the number of documents read differs from the
 * count, the call throws and nothing is returned.
 */
import type { DocumentRecord } from "#domain/documents";
import { cederAlPlanificador } from "../../base/blocks";
import { backendDb, confirmedNow } from "../backendSession";
import { recordDataMetric } from "../metrics/dataMetrics";
import { pageClock } from "../metrics/startupMetrics";
import { recordReadAudit } from "./readAudit";
import type { CollectionSnapshot } from "./snapshotFile";
import { withinTime } from "./storageText";

const PAGE = 300;
const STEP_MS = 12_000;

/** A whole collection page by page, where its file can't be had. Only a read that the server's count confirms counts. */
export async function readHistoricalCollectionPaged(collection: string): Promise<CollectionSnapshot> {
  // Complete only up to its beginning: what changes on a page that was already read comes after this moment.
  const checkpointMillis = await confirmedNow();
  const documents: DocumentRecord[] = [];
  let page: DocumentRecord[];
  // Only a page that isn't full ends the loop: 650 documents take three queries, and 600 also take
  // three, the last of them empty.
  do {
    const last = documents.at(-1);
    const query = { collection, limit: PAGE, ...(last ? { startAfter: last } : {}) };
    const label = `la recuperación paginada de ${collection}`;
    page = await measured("page", collection, () =>
      withinTime(() => backendDb.query(query), { label, timeoutMs: STEP_MS }),
    );
    recordReadAudit(collection, "full", page.length);
    documents.push(...page);
    await cederAlPlanificador();
  } while (page.length === PAGE);
  const label = `la validación de conteo de ${collection}`;
  const count = await measured("count-query", collection, () =>
    withinTime(() => backendDb.count(collection), { label, timeoutMs: STEP_MS }),
  );
  // A document added or deleted during the read can also cause a difference, so a caller must be
  // ready for this error.
  if (documents.length !== count) {
    throw new Error(
      `La recuperación paginada de ${collection} quedó incompleta: ${documents.length}/${count}.`,
    );
  }
  return { documents, checkpointMillis };
}

async function measured<Result>(
  operation: string,
  domain: string,
  work: () => Promise<Result>,
): Promise<Result> {
  const startedAt = pageClock();
  const metric = { source: "docstore", operation, domain };
  try {
    const result = await work();
    // A count resolves to a number, not a list, so it is recorded with 0 records.
    const records = Array.isArray(result) ? result.length : 0;
    recordDataMetric({ ...metric, records, durationMs: pageClock() - startedAt });
    return result;
  } catch (error) {
    recordDataMetric({ ...metric, status: "failed", durationMs: pageClock() - startedAt });
    throw error;
  }
}
