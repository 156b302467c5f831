/*
 * Gathers the services that the order copy reads from behind one interface, narrowed to a few
 * calls, and fills it for the page from the shared session.
 */
import type { BackendAuth, BackendDocuments, BackendFiles } from "../../backend";
import { backendAuth, backendDb, cloudStorage } from "../backendSession";
import { getRuntimeMode } from "../runtimeMode";
import type { Environment } from "./contrato";

/** Where the order copy comes from. Tests bring their own. */
export interface OrdersBackend {
  environment: Environment;
  auth: Pick<BackendAuth, "currentUser" | "ready">;
  documents: Pick<BackendDocuments, "get" | "query" | "listen" | "listenDocument">;
  files: Pick<BackendFiles, "download">;
}

/**
 * The environment is taken once, when the module loads.
 */
export const pageBackend: OrdersBackend = {
  auth: backendAuth,
  documents: backendDb,
  files: cloudStorage,
  environment: getRuntimeMode(),
};
