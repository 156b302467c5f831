import { useEffect } from "react";
import { holdSession } from "./busySession";

/** As long as it is true, what is on the screen would be lost with the page. */
export function useHoldSession(isBusy: boolean): void {
  useEffect(() => (isBusy ? holdSession() : undefined), [isBusy]);
}
