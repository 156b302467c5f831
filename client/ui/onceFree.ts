import { mildAnswer } from "./notifier";

const LOOK_EVERY_MS = 1000;

/**
 * For a question that nobody's press has led to: it waits until what is open has been answered, and until `ready`. Ends
 * with the answer.
 */
export function onceFree(ask: () => void, ready: () => boolean = () => true): () => void {
  const turn = setInterval(() => {
    if (!ready() || mildAnswer()) return;
    clearInterval(turn);
    ask();
  }, LOOK_EVERY_MS);
  return () => clearInterval(turn);
}
