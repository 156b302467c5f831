import { readScopedJson, writeScopedJson } from "../dispositivo/scopedStorage";
import { heardOfRestorationAt } from "./restoration";

/** Says up to when a copy on the device is known to be complete. */
export interface FeedCheckpoint {
  version: 1;
  count: number;
  confirmedAt: number;
}

/** After so long a copy is compared with the server's as a whole. */
export const VIGENCIA_PUNTO_CONTROL_MS = 172_800_000;

/** Events reach a device a moment after their time: whoever follows a copy asks for a little more than it lacks. */
export const OVERLAP_MS = 5000;

export function isFeedCheckpointFresh(
  checkpoint: FeedCheckpoint | null,
  count: number,
  now: number,
  validForMs = VIGENCIA_PUNTO_CONTROL_MS,
): checkpoint is FeedCheckpoint {
  return (
    checkpoint !== null &&
    checkpoint.count === count &&
    checkpoint.confirmedAt > heardOfRestorationAt() &&
    now - checkpoint.confirmedAt <= validForMs
  );
}

/** Up to when a copy of so many records holds every change, however long ago; 0 when nobody knows. */
export function completeUntil(checkpoint: FeedCheckpoint | null, count: number): number {
  return checkpoint?.count === count ? checkpoint.confirmedAt : 0;
}

export function readCheckpoint(key: string): FeedCheckpoint | null {
  return parseCheckpoint(readScopedJson(key));
}

export function writeCheckpoint(key: string, count: number, confirmedAt: number): void {
  writeScopedJson(key, { version: 1, count, confirmedAt } satisfies FeedCheckpoint);
}

export function parseCheckpoint(stored: unknown): FeedCheckpoint | null {
  if (typeof stored !== "object" || stored === null) return null;
  const { version, count, confirmedAt }: { version?: unknown; count?: unknown; confirmedAt?: unknown } =
    stored;
  const valid = version === 1 && isCount(count) && typeof confirmedAt === "number" && confirmedAt >= 0;
  return valid && Number.isFinite(confirmedAt) ? { version, count, confirmedAt } : null;
}

function isCount(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) >= 0;
}
