/** What the data layer does, counted on the window for whoever inspects a running page. Nothing reads it back. */

export interface DataMetricEntry {
  /** The layer that did the work: "cache", "coordination", "feed", "docstore" (the documents) or "storage" (files). */
  source: string;
  operation: string;
  /** What it was done on: a collection or a feed. */
  domain: string;
  records: number;
  bytes: number;
  durationMs: number;
  status: string;
  /** The screen that was open. */
  view: string;
  recordedAt: number;
}

interface MetricTotals {
  operations: number;
  records: number;
  bytes: number;
  durationMs: number;
  failures: number;
}

interface DataMetrics {
  entries: DataMetricEntry[];
  totals: { [viewSourceOperationDomain: string]: MetricTotals };
  activeFeedListeners: number;
  peakFeedListeners: number;
}

declare global {
  interface Window {
    __TALVO_DATA_METRICS__?: DataMetrics;
  }
}

const MAX_ENTRIES = 120;
const MAX_TOTALS = 256;
const MAX_VIEW_LENGTH = 80;

let currentView = "unassigned";

/** The root calls this on every navigation. */
export function setDataMetricsView(label: string): void {
  currentView = label.slice(0, MAX_VIEW_LENGTH) || "unassigned";
}

export function recordDataMetric(
  metric: Pick<DataMetricEntry, "source" | "operation" | "domain"> & Partial<DataMetricEntry>,
): void {
  const metrics = metricsOfPage();
  if (!metrics) return;
  const entry: DataMetricEntry = {
    ...metric,
    view: currentView,
    records: positive(metric.records),
    bytes: positive(metric.bytes),
    durationMs: positive(metric.durationMs),
    status: metric.status ?? "ready",
    recordedAt: Date.now(),
  };
  metrics.entries.push(entry);
  if (metrics.entries.length > MAX_ENTRIES) metrics.entries.shift();
  addToTotals(metrics.totals, entry);
}

export function setFeedListenerCount(count: number): void {
  const metrics = metricsOfPage();
  if (!metrics) return;
  metrics.activeFeedListeners = Math.floor(positive(count));
  metrics.peakFeedListeners = Math.max(metrics.peakFeedListeners, metrics.activeFeedListeners);
}

function metricsOfPage(): DataMetrics | null {
  if (typeof window === "undefined") return null;
  window.__TALVO_DATA_METRICS__ ??= {
    entries: [],
    totals: {},
    activeFeedListeners: 0,
    peakFeedListeners: 0,
  };
  return window.__TALVO_DATA_METRICS__;
}

function addToTotals(totals: DataMetrics["totals"], entry: DataMetricEntry): void {
  const key = [entry.view, entry.source, entry.operation, entry.domain].join(":");
  if (!totals[key] && Object.keys(totals).length >= MAX_TOTALS) return;
  const total = totals[key] ?? { operations: 0, records: 0, bytes: 0, durationMs: 0, failures: 0 };
  total.operations += 1;
  total.records += entry.records;
  total.bytes += entry.bytes;
  total.durationMs += entry.durationMs;
  if (entry.status === "failed") total.failures += 1;
  totals[key] = total;
}

function positive(value: number | undefined): number {
  return Number.isFinite(value) ? Math.max(0, value ?? 0) : 0;
}
