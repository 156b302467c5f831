import { deleteDB, openDB } from "idb";
import { growingDelay } from "../../base/waiting";

/** What to do when the device has no room for what should be stored on it. */

const FULL = ["QuotaExceededError", "NS_ERROR_DOM_QUOTA_REACHED"];

export function isStorageFull(error: unknown): boolean {
  return error instanceof Error && FULL.includes(error.name);
}

const LOOK_AGAIN = { first: 120_000, max: 3_600_000 };

/**
 * Calls back once when somebody has made room. `attempts`: how often there seemed to be enough and wasn't; each makes the
 * wait longer. Answers how to stop waiting.
 */
export function onRoomAgain(attempts: number, callback: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  let stopped = false;
  const wait = () => {
    timer = setTimeout(() => void look(), growingDelay(attempts, LOOK_AGAIN));
  };
  const look = async () => {
    const found = await hasRoom();
    if (stopped) return;
    if (found) callback();
    else wait();
  };
  wait();
  return () => {
    stopped = true;
    clearTimeout(timer);
  };
}

const TRIAL = "talvo_room_trial";
const TRIAL_BYTES = 5_000_000;

/** Browsers don't say how much there is, for a site could tell devices apart by it. Writing something tells. */
async function hasRoom(): Promise<boolean> {
  try {
    const db = await openDB(TRIAL, 1, { upgrade: (opened) => void opened.createObjectStore("trial") });
    try {
      await db.put("trial", new Uint8Array(TRIAL_BYTES), 0);
      return true;
    } finally {
      db.close();
    }
  } catch {
    return false;
  } finally {
    await deleteDB(TRIAL).catch(() => undefined);
  }
}
