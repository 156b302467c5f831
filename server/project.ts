import type { Project } from "#domain/protocol";
import type { DocumentStore } from "./documents/transaction";
import type { Callers } from "./identity/callers";
import type { LiveQueries } from "./live/liveQueries";
import type { Settings } from "./settings";

/** One of the server's companies, with accounts, documents and files of its own. */
export interface ProjectHost {
  project: Project;
  settings: Settings;
  store: DocumentStore;
  live: LiveQueries;
  callers: Callers;
}
