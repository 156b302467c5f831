import { blockListAt, type StoredList } from "../dispositivo/blockList";
import { type FeedCheckpoint, readCheckpoint, writeCheckpoint } from "./checkpoint";
import type { WriteSchedule } from "./writeSchedule";

/**
 * A list on the device and the moment up to which it is complete. That moment lies with the list and changes only
 * with it: a checkpoint that ran ahead, because the page closed in between or another tab wrote an older list, would
 * hide changes for good.
 */
export interface DeviceCopy<Item> {
  /** Null when the device has none. */
  read(): Promise<{ items: Item[]; checkpoint: FeedCheckpoint | null } | null>;
  /** Soon. */
  write(items: Item[], confirmedAt: number): void;
  /** The list that was read or written last is complete up to a later moment. */
  confirm(confirmedAt: number): Promise<void>;
  /** Nobody needs what has not been written yet. */
  close(): void;
}

export interface KnownList extends StoredList {
  /** Found on the device, or made by this page and then stored. */
  state: "found" | "unstored" | "stored";
}

export interface CopyPlace<Item> {
  /** In the array cache. */
  key: string;
  /** In local storage, scoped to the user. Null: the list is certified at every start. */
  checkpointKey: string | null;
  /** The device may have changed hands since the copy was opened. */
  isCurrent: () => boolean;
  schedule: WriteSchedule;
  fromStored: (stored: unknown[]) => Item[];
  /** The newest lists of this page, by key: they are ahead of the database. */
  newest?: Map<string, Promise<KnownList | null>>;
  /** Where earlier versions kept the list. */
  readElsewhere?: () => Promise<unknown[] | undefined>;
}

export function deviceCopy<Item>(place: CopyPlace<Item>): DeviceCopy<Item> {
  const { key, checkpointKey, newest } = place;
  const blocks = blockListAt(key);
  let current: KnownList | null = null;
  let cancel: () => void = () => undefined;

  const store = async (written: KnownList) => {
    if (!place.isCurrent()) return;
    try {
      await blocks.write(written.list, written.moment ?? 0);
      written.state = "stored";
    } catch (error) {
      console.warn(`[IndexedDBCache] No se pudo escribir ${key}:`, error);
    }
  };

  const checkpointOf = ({ list, moment, state }: KnownList): FeedCheckpoint | null => {
    // What this page has made itself needs no second witness.
    if (state !== "found" && moment) return { version: 1, count: list.length, confirmedAt: moment };
    const noted = checkpointKey ? readCheckpoint(checkpointKey) : null;
    return noted && { ...noted, confirmedAt: Math.min(moment ?? noted.confirmedAt, noted.confirmedAt) };
  };

  /** At once: others take the list that they have just been handed as confirmed by it. */
  const noteCheckpoint = ({ list, moment }: KnownList) => {
    if (checkpointKey && moment && place.isCurrent()) writeCheckpoint(checkpointKey, list.length, moment);
  };

  const readStored = async (): Promise<KnownList | null> => {
    const stored = await blocks.read();
    if (stored) return { ...stored, state: "found" };
    const list = await place.readElsewhere?.();
    return list ? { list, moment: undefined, state: "found" } : null;
  };

  const write = (list: unknown[], moment: number) => {
    const next: KnownList = { list, moment, state: "unstored" };
    current = next;
    newest?.set(key, Promise.resolve(next));
    noteCheckpoint(next);
    cancel();
    cancel = place.schedule(() => void store(next));
  };

  return {
    async read() {
      const reading = newest?.get(key) ?? readStored();
      newest?.set(key, reading);
      current = await reading;
      if (!current) return null;
      const items = place.fromStored(current.list);
      // What another view hadn't come to store doesn't lie on the device yet.
      if (current.state !== "unstored" && items.length === current.list.length) blocks.adopt(items);
      return { items, checkpoint: checkpointOf(current) };
    },
    write,
    async confirm(confirmedAt) {
      if (!current || !place.isCurrent()) return;
      if (current.state === "unstored") return write(current.list, confirmedAt);
      current = { ...current, moment: confirmedAt };
      noteCheckpoint(current);
      await blocks.confirm(confirmedAt);
    },
    close: () => cancel(),
  };
}
