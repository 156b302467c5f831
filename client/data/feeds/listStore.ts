/*
 * Keeps a collection as one ordered array in memory and hands each new array to `onItems`. `open`
 * lays the device's own writes over the stored list, `replace` swaps in a whole set of records,
 * and `apply` folds changes into the current list. The last two show their result before they call
 * `copy.write`, so the screen doesn't wait for storage.
 */
import type { DocumentRecord } from "#domain/documents";
import type { ChangeRecord } from "./changes";
import { completeUntil } from "./checkpoint";
import type { DeviceCopy } from "./deviceCopy";
import type { ListOrder } from "./listOrder";
import type { LocalStore } from "./localCollection";

export interface ListDefinition<Item> {
  toItem: (record: DocumentRecord) => Item;
  toRecord: (item: Item) => DocumentRecord;
  order: ListOrder<Item>;
  copy: DeviceCopy<Item>;
}

/** A collection as one ordered list in memory, of which the device keeps a copy. */
export function listStore<Item>(
  { toItem, toRecord, order, copy }: ListDefinition<Item>,
  onItems: (items: Item[]) => void,
): LocalStore {
  const idOf = (item: Item) => toRecord(item).id;
  let items: Item[] = [];
  const publish = (next: Item[]) => {
    items = next;
    onItems(next);
  };

  const withChanges = (list: Item[], changes: readonly ChangeRecord[]): Item[] => {
    if (changes.length === 0) return list;
    const partial = new Set(changes.filter(({ merge }) => merge).map(({ id }) => id));
    const present = new Map<string, DocumentRecord>();
    if (partial.size > 0) {
      for (const item of list) if (partial.has(idOf(item))) present.set(idOf(item), toRecord(item));
    }
    // A merge lays its fields over those of the present record: { n: 1, x: 2 } with { n: 3 } gives
    // { n: 3, x: 2 }. Null marks an item to be taken out.
    const next = new Map(
      changes.map(({ id, type, data, merge }): [string, Item | null] => [
        id,
        type === "removed"
          ? null
          : toItem({ id, data: merge ? { ...present.get(id)?.data, ...data } : data }),
      ]),
    );
    return order.apply(list, next, idOf);
  };

  return {
    async open(writtenSince) {
      const stored = await copy.read();
      if (!stored) return null;
      const { checkpoint } = stored;
      // Counted before the writes are laid over, since the checkpoint's count is compared with the
      // stored list.
      const count = stored.items.length;
      publish(withChanges(stored.items, writtenSince(completeUntil(checkpoint, count))));
      return { count, checkpoint };
    },
    async replace(records, confirmedAt) {
      publish(await order.arrange(records.map(toItem)));
      copy.write(items, confirmedAt);
    },
    async apply(changes, confirmedAt) {
      publish(withChanges(items, changes));
      copy.write(items, confirmedAt);
    },
    confirm: (confirmedAt) => copy.confirm(confirmedAt),
    close: () => copy.close(),
  };
}
