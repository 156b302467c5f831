/*
 * Brings the summary tables up to date first, then builds one publisher and gives it to the files
 * as well, so both work from the same instance.
 */
import type { Database } from "../database/database";
import { migrate } from "../database/migrations";
import type { DocumentStore } from "../documents/transaction";
import { createSummaryFiles, type SummaryFiles } from "./files";
import { Publisher } from "./publish";
import { SUMMARY_MIGRATIONS } from "./tables";

/** The company's figures for its dashboards: worked out after writes, handed out as files. */
export interface Summaries {
  publisher: Publisher;
  files: SummaryFiles;
}

export async function openSummaries(database: Database, store: DocumentStore): Promise<Summaries> {
  // Serves the migrations alone and is closed even if one fails; the error then reaches the
  // caller.
  const session = await database.connect();
  try {
    await migrate(session, store.project, SUMMARY_MIGRATIONS);
  } finally {
    await session.end();
  }
  const publisher = new Publisher(database, store);
  return { publisher, files: createSummaryFiles(database, store, publisher) };
}
