import type { Fields } from "#domain/documents";
import type { LineaPedido } from "#domain/pedidos/pedido";
import type { FeedPosition, SourceVersion, SyncCheckpoint } from "./contrato";

/** The records of the device's order copy. */

/** A generation is one whole import of a server snapshot; every record of it begins its key with these three. */
export interface GenerationKey {
  scopeHash: string;
  domain: string;
  generationId: string;
}

/** An order document as it comes: the document without its items, and what the store reads by name. */
export interface OrderHeader {
  id: string;
  clientId: string;
  date: string;
  sellerId: string;
  status: string;
  invoice: string;
  sourceVersion: SourceVersion;
  data: Fields;
}

export interface OrderLine {
  /** The order's id, a colon and the place of the line in the order, from 0. */
  id: string;
  orderId: string;
  clientId: string;
  date: string;
  sku: string;
  sourceVersion: SourceVersion;
  data: LineaPedido;
}

/** What the indexes of the headers are made of. */
export interface HeaderKeys {
  clientId: string;
  date: string;
  createdKey: number;
  sellerKey: string;
  statusKey: string;
  invoiceKey: string;
  attentionKey: "Y" | "N";
}

export interface StoredOrderHeader extends OrderHeader, HeaderKeys, GenerationKey {
  deleted?: undefined;
}

/** What stays of a deleted order: its version, so that an older upsert does not bring it back. */
interface OrderTombstone extends GenerationKey {
  id: string;
  deleted: true;
  sourceVersion: SourceVersion;
}

export type OrderHeaderRecord = StoredOrderHeader | OrderTombstone;

export interface OrderLineRecord extends OrderLine, GenerationKey {
  skuKey: string;
}

export interface OrderClientAliasRecord extends GenerationKey {
  alias: string;
  orderId: string;
  date: string;
}

export interface SyncMetadata extends GenerationKey {
  key: string;
}

export interface SyncGeneration extends GenerationKey {
  status: "provisional" | "active" | "superseded";
  primaryStore: string;
  expectedCount: number;
  expectedSha256: string;
  feedPosition: FeedPosition;
  createdAt: string;
  activatedAt?: string;
  /** How many pieces of the snapshot are stored, from the first one without a gap. */
  storedChunks?: number;
}

export interface AppliedSyncEvent {
  scopeHash: string;
  domain: string;
  eventId: string;
  position: FeedPosition;
  orderId: string;
  operation: "upsert" | "delete";
}

/** What a screen keeps beside the orders; each view adds fields of its own. */
export interface ViewStateRecord {
  scopeHash: string;
  view: string;
}

export interface OrderTotal {
  amount: number;
  count: number;
}

export interface DashboardOrderTotals extends ViewStateRecord {
  generationId: string;
  revision: number;
  /** By day, YYYY-MM-DD. */
  days: Record<string, OrderTotal>;
  /** By month, YYYY-MM. */
  months: Record<string, OrderTotal>;
}

interface DeltaBase {
  eventId: string;
  orderId: string;
  position: FeedPosition;
  sourceVersion: SourceVersion;
}

export type OrderDelta = DeltaBase &
  (
    | { operation: "upsert"; header: OrderHeader; lines: OrderLine[] }
    | { operation: "delete"; header?: undefined; lines?: undefined }
  );

export interface StoredOrder {
  header: StoredOrderHeader;
  lines: OrderLineRecord[];
}

export type { SyncCheckpoint };
