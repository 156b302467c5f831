import { ensureBuilt } from "../scripts/prepare.mjs";

/** Builds the application once for all browser tests, and only when a source has changed since the last build. */
export default function setup() {
  ensureBuilt();
}
