let ahead = 0;

/**
 * The present moment in epoch ms by the one clock that all copies of the server share: the database's. Devices ask for
 * changes from the time of their last answer on, so the times of answers and of changes must come from the same clock.
 */
export function serverTime(): number {
  return Date.now() + ahead;
}

/** How far the database's clock is ahead of that of this machine. */
export function setServerClock(aheadMs: number): void {
  ahead = Math.round(aheadMs);
}
