import type { DocumentRecord, Fields, WriteFields } from "#domain/documents";
import type {
  BackendDocuments,
  BackendFailure,
  BackendQuery,
  DocumentSnapshot,
  ListenOptions,
  QuerySnapshot,
  Unsubscribe,
} from "../backend";

/**
 * Gives back the batch, so that writes can be chained.
 */
type Write = (collection: string, id: string, data: WriteFields) => PlainBatch;

export interface PlainBatch {
  create: Write;
  set: Write;
  merge: Write;
  update: Write;
  delete: (collection: string, id: string) => PlainBatch;
}

interface PlainTransaction extends PlainBatch {
  get: (collection: string, id: string) => Promise<Fields | null>;
}

/** The documents of a backend as a test stands in for them: it holds what it was given, of whatever collection. */
export interface PlainDocuments {
  get: (collection: string, id: string) => Promise<Fields | null>;
  query: (query: BackendQuery) => Promise<DocumentRecord[]>;
  count: (collection: string, filters?: BackendQuery["filters"]) => Promise<number>;
  listen: (
    query: BackendQuery,
    onSnapshot: (snapshot: QuerySnapshot) => void,
    onError?: (failure: BackendFailure) => void,
    options?: ListenOptions,
  ) => Unsubscribe;
  listenDocument: (
    collection: string,
    id: string,
    onSnapshot: (snapshot: DocumentSnapshot) => void,
    onError?: (failure: BackendFailure) => void,
  ) => Unsubscribe;
  write: (fill: (batch: PlainBatch) => void) => Promise<number>;
  /**
   * Resolves to what `work` resolves to, whereas `write` resolves to a number.
   */
  transaction: <Result>(work: (transaction: PlainTransaction) => Promise<Result>) => Promise<Result>;
  newId: () => string;
}

/** For whoever asks by collection. */
export function asBackend<Name extends keyof PlainDocuments>(
  plain: Pick<PlainDocuments, Name>,
): Pick<BackendDocuments, Name>;
/**
 * Changes the type alone and returns the very same object. `Name` covers just the methods that
 * were passed in, so a test may stand in for a few of them and the compiler still refuses the use
 * of others.
 */
export function asBackend(plain: object): object {
  return plain;
}
