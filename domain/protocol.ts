import type { Json } from "./documents";

/**
 * What the application and the server say to each other. Values travel in the JSON form of `documents.ts`.
 *
 * Requests: `POST <API_PREFIX>/<project>/<operation>` with a JSON body, answered by `Answer`. The token of a
 * session stands in the header `Authorization: Bearer <token>`.
 * Files: `GET` and `PUT <API_PREFIX>/<project>/files/<path>`, the bytes as body, each segment of the path
 * URI-encoded. `PUT` answers `Answer<Upload>`; a failure answers `Answer` in both.
 * Live queries: a WebSocket at `<API_PREFIX>/<project>/live`, one for all listeners of a page.
 *
 * The prefix is left alone by the service worker: no answer of the server may come from a cache.
 */
export const API_PREFIX = "/__/talvo";

export type Project = "production" | "demo";

/** Id of the element in the index page that holds `PageSettings` as JSON (`<script type="application/json">`). */
export const PAGE_SETTINGS_ELEMENT = "talvo-settings";

/** What the page has to know before its modules start. The server writes it into every index page that it sends. */
export interface PageSettings {
  /** The domain of the sign-in addresses made from user names. */
  loginDomain: string;
  /** Key of the maps service; empty when none is connected. */
  mapsKey: string;
  /** Version of the maps script. */
  mapsVersion: string;
  /** Web page of the maps service, on which links to positions open. */
  mapsSite: string;
  /** Where a message to a mobile number is begun. */
  messagesSite: string;
  /** Where the tax authority shows an electronic invoice. */
  invoicesSite: string;
  /** Address of the map tiles with `{z}`, `{x}` and `{y}`; empty for no maps without a key. */
  tileAddress: string;
  /** Names of the projects, by which a device keeps its copies apart. No `demo`: the demo company is not offered. */
  projectIds: { production: string; demo?: string };
}

/** The same for the page on which a mailbox is connected. */
export interface MailboxSettings {
  /** The account that each of the two mailboxes needs. */
  addresses: { electronica: string; erp: string };
  /** Origins whose windows may ask for the permission. */
  openers: readonly string[];
}

/** Where the script of the maps service comes from. */
export const MAPS_SCRIPT = "https://maps.googleapis.com/maps/api/js";

/** What the page goes by when nobody wrote its settings into it: in development and in tests. */
export const DEFAULT_PAGE_SETTINGS: PageSettings = {
  loginDomain: "usuarios.talvo.local",
  mapsKey: "",
  mapsVersion: "weekly",
  mapsSite: "https://www.google.com/maps",
  messagesSite: "https://wa.me",
  invoicesSite: "https://catalogo-vpfe.dian.gov.co",
  tileAddress: "https://tile.openstreetmap.org/{z}/{x}/{y}.png",
  projectIds: { production: "talvo-produccion", demo: "talvo-demo" },
};

/** Codes of refusals and failures. The last six leave open whether the request took effect. */
export type FailureCode =
  | "unauthenticated"
  | "permission-denied"
  | "invalid-argument"
  | "not-found"
  | "already-exists"
  | "failed-precondition"
  | "resource-exhausted"
  | "aborted"
  | "cancelled"
  | "deadline-exceeded"
  | "internal"
  | "unknown"
  | "unavailable";

export interface Failure {
  code: FailureCode;
  /** One whole Spanish sentence for the user. */
  message: string;
}

/** `time` is the server's clock in epoch milliseconds: devices correct their own by it. */
export type Answer<Result> = { time: number; result: Result } | { time: number; error: Failure };

/** The field name that stands for a document's id in filters and orders. */
export const DOCUMENT_ID = "__id__";

export type FilterOperator = "==" | ">=" | ">" | "<=" | "<" | "in";

/** `field` may be a path (`position.sequence`). A value only meets stored values of its own type. */
export interface Filter {
  field: string;
  operator: FilterOperator;
  value: Json;
}

export interface Query {
  collection: string;
  filters?: Filter[];
  /** Ties are broken by document id in the same direction. Without an order: by document id. */
  orderBy?: { field: string; direction: "asc" | "desc" };
  limit?: number;
  /** The last document already read: its id and its value of the order field. */
  startAfter?: { id: string; value: Json };
}

export interface WireDocument {
  id: string;
  data: { [field: string]: Json };
}

/**
 * - `create`: the document must not exist yet.
 * - `set`: replaces the whole document.
 * - `merge`: maps join member by member at every depth, lists and simple values replace; creates when missing.
 * - `update`: field names are paths split at their dots; the document must exist.
 */
export type Write =
  | {
      type: "create" | "set" | "merge" | "update";
      collection: string;
      id: string;
      data: { [field: string]: Json };
    }
  | { type: "delete"; collection: string; id: string };

/** How a refused sign-in is called in the application. The same for a wrong name and a wrong password. */
export const SIGN_IN_FAILURES: Partial<Record<FailureCode, string>> = {
  unauthenticated: "auth/invalid-credential",
  "resource-exhausted": "auth/too-many-requests",
};

/** Each operation with what it is sent and what it answers. */
export interface Operations {
  /**
   * Opens a session. Refusals: see `SIGN_IN_FAILURES`. `device` tells the browser by which somebody has signed in before
   * from others; it outlives the session, and is sent the next time.
   */
  signIn: {
    request: { email: string; password: string; device?: string };
    result: SessionGrant & { device: string };
  };
  /** Ends the session of the token at once, everywhere. */
  signOut: { request: Record<string, never>; result: Record<string, never> };
  /** Tells whose token this is; `unauthenticated` when it has ended. */
  session: { request: Record<string, never>; result: { uid: string; email: string } };
  get: { request: { collection: string; id: string }; result: { document: WireDocument | null } };
  query: { request: Query; result: { documents: WireDocument[] } };
  count: { request: { collection: string; filters?: Filter[] }; result: { count: number } };
  /**
   * Up to 500 writes, all or none. Sent again with the same `requestId` it has no second effect. `expected` names
   * documents that a transaction has read, with the version it saw (null: missing); `aborted` when one has changed.
   */
  write: {
    request: {
      requestId: string;
      writes: Write[];
      expected?: { collection: string; id: string; version: number | null }[];
    };
    result: { moment: number };
  };
  /** Calls a named server function. */
  call: { request: { name: string; payload: Json }; result: { value: Json } };
}

export type Operation = keyof Operations;

export interface SessionGrant {
  token: string;
  uid: string;
  email: string;
}

/** An uploaded file. */
export interface Upload {
  /**
   * Path and query on the server's host. Resolved against the address of the server it shows the file without a
   * session, in an image element too, for as long as the file exists.
   */
  address: string;
}

/** A live target: a query, or one document (its query has one filter `==` on DOCUMENT_ID). */
export type LiveRequest =
  /** Always first, and again after signing in or out. `token` null: nobody is signed in. */
  | { type: "identify"; token: string | null }
  | { type: "listen"; listener: number; query: Query }
  | { type: "unlisten"; listener: number }
  | { type: "ping" };

export type LiveMessage =
  | { type: "pong"; time: number }
  /**
   * The first one carries the whole result as `added` changes and `reset` true, also when it is empty. With the changes
   * the result holds everything up to `until`; what changed later may still be on its way.
   */
  | {
      type: "snapshot";
      listener: number;
      time: number;
      until: number;
      reset: boolean;
      changes: LiveChange[];
    }
  /** The listener has ended. */
  | { type: "failure"; listener: number; time: number; error: Failure };

/**
 * Applied one after another: a `removed` or `modified` document first leaves the list, then an `added` or `modified`
 * one enters at `index`.
 */
export type LiveChange =
  { type: "added" | "modified"; document: WireDocument; index: number } | { type: "removed"; id: string };
