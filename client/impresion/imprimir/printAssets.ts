import { delay } from "../../base/waiting";

/** Somebody stands at the counter: a logo that doesn't come is left out. */
const LONGEST_WAIT_MS = 3000;

/** Waits for the pictures and fonts of a document, so that nothing is missing on the paper. */
export async function waitForPrintAssets({ document }: Window): Promise<void> {
  const assets = [...Array.from(document.images, pictureSettled), document.fonts?.ready];
  await Promise.race([Promise.allSettled(assets), delay(LONGEST_WAIT_MS)]);
}

function pictureSettled(picture: HTMLImageElement): Promise<void> | undefined {
  if (picture.complete) return undefined;
  return new Promise((resolve) => {
    picture.addEventListener("load", () => resolve(), { once: true });
    picture.addEventListener("error", () => resolve(), { once: true });
  });
}
