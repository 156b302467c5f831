import { setServerClock } from "../serverClock";

let holding: NodeJS.Timeout | undefined;

/** Until it is moved back to 0: once a minute the server sets its clock by the database's, which stays where it is. */
export function moveServerClock(aheadMs: number): void {
  clearInterval(holding);
  setServerClock(aheadMs);
  holding = aheadMs === 0 ? undefined : setInterval(() => setServerClock(aheadMs), 10);
}
