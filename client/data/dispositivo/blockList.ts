import { readInCache, writeInCache } from "./arrayCache";

/**
 * A long list on the device, in blocks: copying twenty thousand records at once would stop the page for half a second,
 * and most changes concern one record. Only the blocks that have changed are written, one after another.
 */
export interface StoredList {
  list: unknown[];
  /** Up to when the list is complete. Lists of earlier versions, which are one value, don't say. */
  moment: number | undefined;
}

interface Header {
  /** New with every write: whoever knows it knows what lies in the blocks. */
  stamp: string;
  moment: number;
  blocks: number;
}

type Block = readonly unknown[];

const BLOCK = 200;

const lists = new Map<string, BlockList>();

/** One a key for the whole page: what one screen has stored the others need not store again. */
export function blockListAt(key: string): BlockList {
  const list = lists.get(key) ?? new BlockList(key);
  lists.set(key, list);
  return list;
}

export class BlockList {
  private stamp = "";
  /** What lies on the device, by this page's own objects. */
  private blocks: readonly Block[] = [];

  constructor(private readonly key: string) {}

  /** Null when there is none, or the device refuses it. */
  async read(): Promise<StoredList | null> {
    const found = await readInCache(async (store) => {
      const stored: unknown = await store.get(this.key);
      if (!isHeader(stored)) return Array.isArray(stored) ? { list: stored, moment: undefined } : null;
      const keys = Array.from({ length: stored.blocks }, (_, number) => this.blockKey(number));
      const blocks = (await Promise.all(keys.map((key) => store.get(key)))).map(asBlock);
      this.stamp = stored.stamp;
      return { list: blocks.reverse().flat(), moment: stored.moment };
    });
    return found ?? null;
  }

  /** The records as this page goes on with them: what it has not changed needs no writing. */
  adopt(list: Block): void {
    this.blocks = cut(list);
  }

  /** Fails when the device can't keep the list; the one before stays then. */
  async write(list: Block, moment: number): Promise<void> {
    const blocks = cut(list);
    const stamp = crypto.randomUUID?.() ?? String(Math.random());
    await writeInCache(async (store) => {
      const stored: unknown = await store.get(this.key);
      const header = isHeader(stored) ? stored : null;
      const known = header?.stamp === this.stamp ? this.blocks : [];
      for (const [number, block] of blocks.entries()) {
        if (!isSame(block, known[number])) await store.put(block, this.blockKey(number));
      }
      for (let number = blocks.length; number < (header?.blocks ?? 0); number += 1) {
        await store.delete(this.blockKey(number));
      }
      await store.put({ stamp, moment, blocks: blocks.length } satisfies Header, this.key);
    });
    this.stamp = stamp;
    this.blocks = blocks;
  }

  /** The list that this page has read or written last is complete up to a later moment. */
  async confirm(moment: number): Promise<void> {
    await writeInCache(async (store) => {
      const stored: unknown = await store.get(this.key);
      // Another tab may have stored its own list meanwhile: of that one this page knows nothing.
      if (isHeader(stored) && stored.stamp === this.stamp) await store.put({ ...stored, moment }, this.key);
    });
  }

  private blockKey(number: number): string {
    return `${this.key}:block:${number}`;
  }
}

/** From the end, so that a record that comes first moves only the first block. */
function cut(list: Block): Block[] {
  const blocks: Block[] = [];
  for (let end = list.length; end > 0; end -= BLOCK) blocks.push(list.slice(Math.max(0, end - BLOCK), end));
  return blocks;
}

function isSame(block: Block, known: Block | undefined): boolean {
  return block.length === known?.length && block.every((record, index) => record === known[index]);
}

function asBlock(stored: unknown): Block {
  if (!Array.isArray(stored)) throw new Error("A block of the list is missing.");
  return stored;
}

function isHeader(stored: unknown): stored is Header {
  return typeof stored === "object" && stored !== null && "stamp" in stored && "blocks" in stored;
}
