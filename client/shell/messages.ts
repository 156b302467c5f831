/** What the pages and the service worker say to each other. */

/** From the worker to every page, controlled by it or not: a page of the version before shows the progress too. */
export type WorkerReport =
  | { type: "UPDATE_PROGRESS"; version: string; progress: number; completed: number; total: number }
  | { type: "UPDATE_READY"; version: string; progress: number }
  | { type: "UPDATE_FAILED"; version: string; message: string }
  | { type: "UPDATE_ACTIVATED"; version: string };

/** From the worker to whoever has asked. */
export type WorkerAnswer =
  | { type: "UPDATE_ACTIVATION_REJECTED"; version: string; targetVersion: string }
  | { type: "SW_VERSION"; version: string };

/** From a page to one worker. */
export type PageMessage = { type: "SKIP_WAITING"; targetVersion: string } | { type: "GET_VERSION" };

export type ServiceWorkerMessage = WorkerReport | WorkerAnswer | PageMessage;

/** `/asset-manifest.json`: every file of a build. */
export interface AssetManifest {
  version: string;
  /** Name without hash → path on the site. */
  files: Record<string, string>;
  entrypoints: string[];
}

/** `/version.json` */
export interface PublishedVersion {
  version: string;
  /** ISO 8601. */
  builtAt: string;
}
