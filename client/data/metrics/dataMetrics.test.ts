// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { recordDataMetric, setDataMetricsView, setFeedListenerCount } from "./dataMetrics";

test("the last operations are listed, and totals count them by what they were done on", () => {
  // The label is cut to 80 characters, and the key of the totals below carries the cut one.
  setDataMetricsView("x".repeat(100));
  for (let index = 0; index < 121; index += 1) {
    recordDataMetric({
      source: "feed",
      operation: "batch",
      domain: "visitas",
      records: 2,
      bytes: Number.NaN,
    });
  }
  // This makes 122 operations but adds no records, so they stay at 121 × 2 = 242. NaN bytes count
  // as 0.
  recordDataMetric({ source: "feed", operation: "batch", domain: "visitas", status: "failed" });
  const metrics = window.__TALVO_DATA_METRICS__;
  expect(metrics?.entries).toHaveLength(120);
  expect(metrics?.totals[`${"x".repeat(80)}:feed:batch:visitas`]).toMatchObject({
    operations: 122,
    records: 242,
    bytes: 0,
    failures: 1,
  });
  // One key exists already, so 255 of these domains still get a total and the rest get none.
  for (let index = 0; index < 300; index += 1) {
    recordDataMetric({ source: "feed", operation: "batch", domain: `d${index}` });
  }
  expect(Object.keys(metrics?.totals ?? {})).toHaveLength(256);
});

test("the highest number of feed listeners is remembered", () => {
  setFeedListenerCount(3);
  // The fraction is floored to 1, while the peak stays at 3.
  setFeedListenerCount(1.9);
  expect(window.__TALVO_DATA_METRICS__).toMatchObject({ activeFeedListeners: 1, peakFeedListeners: 3 });
});
