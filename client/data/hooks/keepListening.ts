import { askAgain } from "../../base/refusal";
import { waitForAuthReady } from "../backendSession";

/** A listener that the server has ended for a reason of its own is opened again after so long. */
const LISTEN_AGAIN_MS = 30_000;

type Fail = (error: unknown) => void;

/**
 * Listens as soon as the session stands, and again after whatever has ended it. `listen` answers how to stop, or nothing
 * where it only reads. `onFailure` hears whether listening had begun. Answers how to stop for good.
 */
export function keepListening(
  listen: (fail: Fail) => (() => void) | Promise<void>,
  onFailure: (error: unknown, hadBegun: boolean) => void,
): () => void {
  let isWanted = true;
  let stop: () => void = () => undefined;
  const failed =
    (hadBegun: boolean): Fail =>
    (error) => {
      if (!isWanted) return;
      onFailure(error, hadBegun);
      stop();
      stop = askAgain(error, LISTEN_AGAIN_MS, start);
    };
  const begin = async () => {
    await waitForAuthReady();
    if (!isWanted) return;
    const begun = listen(failed(true));
    if (typeof begun === "function") stop = begun;
    else await begun;
  };
  function start(): void {
    begin().catch(failed(false));
  }
  start();
  return () => {
    isWanted = false;
    stop();
  };
}
