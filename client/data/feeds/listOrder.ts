import { mapearPorBloques, ordenarPorBloques } from "../../base/blocks";

/** How a long list keeps its order without being sorted again at every change. */
export interface ListOrder<Item> {
  arrange(items: readonly Item[]): Promise<Item[]>;
  /** The list after some items were replaced, added or removed (`item` null). */
  apply(
    list: readonly Item[],
    changes: ReadonlyMap<string, Item | null>,
    idOf: (item: Item) => string,
  ): Item[];
}

/** Equal keys keep the order in which their items came. */
export function sortedBy<Item, Key>(
  keyOf: (item: Item) => Key,
  compare: (a: Key, b: Key) => number,
): ListOrder<Item> {
  return {
    async arrange(items) {
      const keyed = await mapearPorBloques(items, (item) => ({ item, key: keyOf(item) }));
      const sorted = await ordenarPorBloques(keyed, (a, b) => compare(a.key, b.key));
      return sorted.map(({ item }) => item);
    },
    apply(list, changes, idOf) {
      const next = list.filter((item) => !changes.has(idOf(item)));
      for (const item of changes.values()) {
        if (item !== null) next.splice(positionAfter(next, keyOf(item)), 0, item);
      }
      return next;
    },
  };

  function positionAfter(list: readonly Item[], key: Key): number {
    let from = 0;
    let to = list.length;
    while (from < to) {
      const middle = (from + to) >>> 1;
      const item = list[middle];
      if (item !== undefined && compare(keyOf(item), key) <= 0) from = middle + 1;
      else to = middle;
    }
    return from;
  }
}

/** A changed item stays in its place, a new one comes last. */
export function asArrived<Item>(): ListOrder<Item> {
  return {
    arrange: async (items) => [...items],
    apply(list, changes, idOf) {
      const added = new Map(changes);
      const kept = list.flatMap((item) => {
        const id = idOf(item);
        const change = added.get(id);
        if (change === undefined) return [item];
        added.delete(id);
        return change === null ? [] : [change];
      });
      return [...kept, ...[...added.values()].filter((item) => item !== null)];
    },
  };
}

/** What changes comes first, until the list is arranged again. */
export function changedFirst<Item>({ arrange }: Pick<ListOrder<Item>, "arrange">): ListOrder<Item> {
  return {
    arrange,
    apply: (list, changes, idOf) => [
      ...[...changes.values()].filter((item) => item !== null),
      ...list.filter((item) => !changes.has(idOf(item))),
    ],
  };
}
