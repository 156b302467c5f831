/** Work through long lists without holding the interface: a pause after each block lets the page paint and answer. */

interface PageScheduler {
  yield?: () => Promise<void>;
}

/** Lets waiting input and painting go first. */
export function cederAlPlanificador(): Promise<void> {
  const scheduler: PageScheduler | undefined = Reflect.get(globalThis, "scheduler");
  if (typeof scheduler?.yield === "function") return scheduler.yield();
  // Browsers stretch a repeated zero timer to 4 ms, which adds up to seconds over a long list; a message is immediate.
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}

export async function forEachBlock<Item>(
  items: readonly Item[],
  size: number,
  work: (block: readonly Item[], start: number) => void,
): Promise<void> {
  for (let start = 0; start < items.length; start += size) {
    if (start > 0) await cederAlPlanificador();
    work(items.slice(start, start + size), start);
  }
}

export async function mapearPorBloques<Item, Result>(
  items: readonly Item[],
  convert: (item: Item, index: number) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  await forEachBlock(items, 200, (block, start) => {
    block.forEach((item, offset) => {
      results.push(convert(item, start + offset));
    });
  });
  return results;
}

/**
 * Sorts a copy, equal items keeping their order: each block on its own, then neighbouring runs merged, with a pause
 * whenever a block's worth of items has moved.
 */
export async function ordenarPorBloques<Item>(
  items: readonly Item[],
  compare: (a: Item, b: Item) => number,
  size = 256,
): Promise<Item[]> {
  let source: Item[] = [];
  await forEachBlock(items, size, (block) => {
    source.push(...[...block].sort(compare));
  });
  for (let width = size; width < source.length; width *= 2) {
    source = await mergeRuns(source, width, size, compare);
  }
  return source;
}

async function mergeRuns<Item>(
  source: readonly Item[],
  width: number,
  size: number,
  compare: (a: Item, b: Item) => number,
): Promise<Item[]> {
  const merged: Item[] = [];
  for (let start = 0; start < source.length; start += 2 * width) {
    const middle = Math.min(start + width, source.length);
    const end = Math.min(start + 2 * width, source.length);
    let left = start;
    let right = middle;
    while (left < middle || right < end) {
      const takeLeft = right >= end || (left < middle && compare(at(source, left), at(source, right)) <= 0);
      merged.push(at(source, takeLeft ? left++ : right++));
      if (merged.length % size === 0) await cederAlPlanificador();
    }
  }
  return merged;
}

function at<Item>(items: readonly Item[], index: number): Item {
  const item = items[index];
  if (item === undefined) throw new RangeError(`No item at ${index}`);
  return item;
}
