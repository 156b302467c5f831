import type { Project, Query, WireDocument } from "#domain/protocol";
import type { Database } from "./database/database";
import type { History } from "./documents/history";
import type { Journal } from "./documents/journal";
import { openStore } from "./documents/store";
import type { DocumentStore, Transaction } from "./documents/transaction";
import { type CollectionSnapshots, createCollectionSnapshots } from "./files/collectionSnapshot";
import { type OrdersSnapshots, openOrdersSnapshots } from "./files/ordersSnapshot";
import { openUploads, type Uploads } from "./files/uploads";
import { keepingPeopleInStep } from "./identity/alignedStore";
import { type Callers, createCallers } from "./identity/callers";
import { type LiveQueries, openLiveQueries } from "./live/liveQueries";
import type { Settings } from "./settings";
import { openSummaries, type Summaries } from "./summaries/index";

/** One of the server's companies, with accounts, documents and files of its own. */
export interface ProjectHost {
  project: Project;
  settings: Settings;
  store: DocumentStore;
  /** Tells of every committed transaction, of all copies of the server. */
  journal: Journal;
  /** Puts a company with a past of its own in the place of what is here. `check` refuses by throwing. */
  adopt(history: History, check: (transaction: Transaction) => Promise<void>): Promise<void>;
  /** Documents as they are sent, for answers that only pass them on. */
  queryRaw(query: Query): Promise<WireDocument[]>;
  live: LiveQueries;
  callers: Callers;
  uploads: Uploads;
  snapshots: CollectionSnapshots;
  orders: OrdersSnapshots;
  summaries: Summaries;
  close(): Promise<void>;
}

/** The companies that this server has, by their names. */
export type Hosts = ReadonlyMap<Project, ProjectHost>;

/** What a command works with. Not every one needs the companies: some work on what lies below them. */
export interface System {
  database: Database;
  /** Where that is, as people are told. */
  place: string;
  /** Opens the companies, made when they are missing. */
  open(): Promise<Hosts>;
}

export async function openProjects(database: Database, settings: Settings): Promise<Hosts> {
  const open = async (project: Project) => [project, await openProject(database, project, settings)] as const;
  return new Map(await Promise.all(settings.projects.map(open)));
}

async function openProject(database: Database, project: Project, settings: Settings): Promise<ProjectHost> {
  const [documents, uploads, orders] = await Promise.all([
    openStore(database, project),
    openUploads(database, project),
    openOrdersSnapshots(database, project),
  ]);
  const { loginDomain } = settings.page;
  const store = keepingPeopleInStep(documents, loginDomain);
  const summaries = await openSummaries(database, store);
  const live = openLiveQueries(documents);
  const callers = createCallers(store, documents.journal, loginDomain);
  return {
    project,
    settings,
    store,
    journal: documents.journal,
    adopt: (history, check) => documents.adopt(history, check),
    queryRaw: (query) => documents.queryRaw(query),
    live,
    callers,
    uploads,
    snapshots: createCollectionSnapshots(database, store, project),
    orders,
    summaries,
    async close() {
      callers.close();
      live.close();
      await documents.close();
    },
  };
}
