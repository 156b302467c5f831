/*
 * Reports each read as a metric and, in a browser, adds it to a running total kept in scoped
 * storage for each pair of domain and operation.
 */
import { readScopedJson, writeScopedJson } from "../dispositivo/scopedStorage";
import { recordDataMetric } from "../metrics/dataMetrics";

/** How many documents each kind of read has brought to this device: large reads cost the user's data plan. */
export type ReadOperation = "full" | "count" | "delta" | "snapshot" | "cache" | "skip-recent" | "skip-full";

interface AuditEntry {
  operations: number;
  documents: number;
}

const AUDIT_KEY = "app_docstore_read_audit_v1";

const SOURCES: Partial<Record<ReadOperation, string>> = {
  full: "docstore",
  count: "docstore",
  delta: "docstore",
  snapshot: "storage",
  cache: "cache",
};

export function recordReadAudit(domain: string, operation: ReadOperation, documents: number): void {
  // The two skip operations have no entry in `SOURCES` and are reported as "coordination".
  recordDataMetric({ source: SOURCES[operation] ?? "coordination", operation, domain, records: documents });
  if (operation === "full" || operation === "skip-full") {
    console.info("[DocstoreAudit]", operation, domain, { documents });
  }
  // Without a window there is no total to keep, but the metric above has been recorded.
  if (typeof window === "undefined") return;
  const audit = new Map<string, Partial<AuditEntry>>(Object.entries(readScopedJson(AUDIT_KEY) ?? {}));
  const key = `${domain}:${operation}`;
  const { operations = 0, documents: earlier = 0 } = audit.get(key) ?? {};
  // A negative number counts as a read without documents: calls with 5 and -1 leave 2 operations
  // and 5 documents.
  audit.set(key, { operations: operations + 1, documents: earlier + Math.max(0, documents) });
  writeScopedJson(AUDIT_KEY, Object.fromEntries(audit));
}
