import type { CollectionName, FieldOf, StoredIn, WrittenTo } from "#domain/colecciones";
import type { DocumentRecord, Fields, Value } from "#domain/documents";
import type { FilterOperator } from "#domain/protocol";

/**
 * What the application knows of its server. `client/backend` alone knows the wire; everybody else uses these
 * four doors and the clock.
 */

/** Every failure of the backend. Functions prefix their code with "functions/", files with "storage/", sign-in with "auth/". */
export interface BackendFailure extends Error {
  code: string;
}

export interface BackendFilter<C extends string = string> {
  field: FieldOf<C>;
  operator: FilterOperator;
  value: Value;
}

export interface BackendQuery<C extends string = string> {
  collection: CollectionName<C>;
  filters?: BackendFilter<C>[];
  orderBy?: { field: FieldOf<C>; direction?: "asc" | "desc" };
  limit?: number;
  startAfter?: DocumentRecord<StoredIn<C>>;
}

interface SnapshotState {
  /** True while the connection is lost: the result is the last one that the server confirmed. */
  fromCache: boolean;
  /** True while a write of this page to one of these documents is on its way: `documents` doesn't show it yet. */
  hasPendingWrites: boolean;
}

export interface QuerySnapshot<Stored = Fields> extends SnapshotState {
  documents: DocumentRecord<Stored>[];
  /** Since the last snapshot; all documents as `added` in the first one. */
  changes: { type: "added" | "modified" | "removed"; document: DocumentRecord<Stored> }[];
  /** The documents hold every change up to this moment of the server's clock; a later one may be on its way. */
  completeUntil: number;
}

export interface DocumentSnapshot<Stored = Fields> extends SnapshotState {
  id: string;
  data: Stored | null;
}

export interface ListenOptions {
  /** Also report a snapshot when only `fromCache` or `hasPendingWrites` changed. */
  includeMetadataChanges?: boolean;
  /** The connection is gone, or the server can't read just now: what it was about to answer is asked for anew. */
  onLost?: () => void;
}

export type Unsubscribe = () => void;

export interface WriteBatch {
  create<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): WriteBatch;
  set<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): WriteBatch;
  merge<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): WriteBatch;
  /** Field names are paths; the document must exist. */
  update<C extends string, Data extends object>(
    collection: CollectionName<C>,
    id: string,
    data: WrittenTo<C, Data>,
  ): WriteBatch;
  delete<C extends string>(collection: CollectionName<C>, id: string): WriteBatch;
}

export interface BackendDocuments {
  /** Always answered by the server, never from memory. `once`: isn't asked again while nobody answers. */
  get<C extends string>(
    collection: CollectionName<C>,
    id: string,
    options?: { once?: boolean },
  ): Promise<StoredIn<C> | null>;
  query<C extends string>(query: BackendQuery<C>): Promise<DocumentRecord<StoredIn<C>>[]>;
  count<C extends string>(collection: CollectionName<C>, filters?: BackendFilter<C>[]): Promise<number>;
  /**
   * The first snapshot comes with the server's first answer, also when it is empty; then one per committed change. After
   * a lost connection or an outage of the server it listens again by itself, and reports one snapshot even when nothing
   * changed. `onError` ends the listener.
   */
  listen<C extends string>(
    query: BackendQuery<C>,
    onSnapshot: (snapshot: QuerySnapshot<StoredIn<C>>) => void,
    onError?: (failure: BackendFailure) => void,
    options?: ListenOptions,
  ): Unsubscribe;
  listenDocument<C extends string>(
    collection: CollectionName<C>,
    id: string,
    onSnapshot: (snapshot: DocumentSnapshot<StoredIn<C>>) => void,
    onError?: (failure: BackendFailure) => void,
    options?: ListenOptions,
  ): Unsubscribe;
  /** Up to 500 writes, all or none. Answers the moment (epoch ms) that they carry as their version. */
  write(fill: (batch: WriteBatch) => void): Promise<number>;
  /** Reads, then writes; runs `work` again when a document that it read has changed meanwhile. */
  transaction<Result>(work: (transaction: BackendTransaction) => Promise<Result>): Promise<Result>;
  newId(): string;
}

export interface BackendTransaction extends WriteBatch {
  get<C extends string>(collection: CollectionName<C>, id: string): Promise<StoredIn<C> | null>;
}

export interface BackendUser {
  uid: string;
  email: string;
  /** Proves with the server that the session still stands when `refresh` is true. */
  getToken(refresh?: boolean): Promise<string>;
}

/** Where the session outlives the page: this tab only, the object database, or local storage. */
export type SessionPersistence = "session" | "database" | "local";

export interface BackendAuth {
  readonly currentUser: BackendUser | null;
  /** Completes when a stored session has been restored, or none was found. */
  ready(): Promise<void>;
  onChange(listener: (user: BackendUser | null) => void, onError?: (failure: Error) => void): Unsubscribe;
  setPersistence(persistence: SessionPersistence): Promise<void>;
  signIn(email: string, password: string): Promise<BackendUser>;
  signOut(): Promise<void>;
}

export interface BackendFiles {
  /**
   * Fails with "storage/object-not-found", "storage/unauthorized" or "storage/too-large". `onProgress`: another piece of
   * the file has come.
   */
  download(
    path: string,
    options?: { maxBytes?: number; signal?: AbortSignal; onProgress?: () => void },
  ): Promise<ArrayBuffer>;
  /** Answers the address under which an image element shows the file. */
  upload(path: string, content: Blob, options?: { cacheControl?: string }): Promise<string>;
}

export interface BackendFunctions {
  /** Fails with "functions/<code>" and the server's sentence; "functions/deadline-exceeded" after `timeoutMs` (70,000). */
  call(name: string, payload: unknown, options?: { timeoutMs?: number }): Promise<unknown>;
}

export interface Backend {
  documents: BackendDocuments;
  auth: BackendAuth;
  files: BackendFiles;
  functions: BackendFunctions;
  /** The present moment by the server's clock, in epoch ms. Before its first answer the device's own clock may run ahead. */
  now(): number;
  /** The same, once the server has told it. For whatever is called complete until now. */
  confirmedNow(): Promise<number>;
}
