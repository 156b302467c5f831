import type { LiveChange, Query } from "#domain/protocol";
import type { ChangedDocument } from "../documents/changeEvents";
import { isEventCollection } from "../documents/collectionIndexes";
import { compareValues } from "../documents/compareValues";
import {
  comparePlaces,
  matchesQuery,
  type Place,
  placeOf,
  type StoredDocument,
} from "../documents/matchQuery";
import type { StoredVersion } from "../documents/rawReader";

interface Entry extends Place {
  /** Number of the transaction that wrote the document last. */
  position: number;
}

/**
 * An ordered result that follows the transactions. It keeps where each document stands and not the documents, and of a
 * feed only its end: a thousand devices may follow long feeds for days.
 */
export class LiveResult {
  readonly query: Query;
  readonly #isFeed: boolean;
  #entries: Entry[] = [];
  #byId = new Map<string, Entry>();
  /** How many documents stand before the entries, never to change again. */
  #settled = 0;

  constructor(query: Query) {
    this.query = query;
    this.#isFeed =
      isEventCollection(query.collection) && query.limit === undefined && query.orderBy?.direction === "asc";
  }

  get ids(): Iterable<string> {
    return this.#byId.keys();
  }

  /**
   * Takes in what a transaction changed. Null when only the database knows the new result, because a document that was
   * beyond the limit takes the place of one that left; the result then stays as it was.
   */
  apply(changed: readonly ChangedDocument[], position: number): LiveChange[] | null {
    const { limit } = this.query;
    if (limit === undefined) return this.#applyAll(changed, position, undefined);
    // Behind the end of a full result lie documents that are not known here.
    const end = this.#entries.length >= limit ? this.#entries.at(-1) : undefined;
    const before = this.#entries.slice();
    const changes = this.#applyAll(changed, position, end);
    if (end && this.#entries.length < limit) {
      this.#entries = before;
      this.#byId = new Map(before.map((entry) => [entry.id, entry]));
      return null;
    }
    const beyond = this.#entries.slice(limit);
    if (beyond.length === 0) return changes;
    for (const entry of beyond) this.#take(entry, changes);
    // What has only just come and finds no room isn't told of: it may be far more than what does.
    const come = new Set(changes.flatMap((change) => (change.type === "added" ? change.document.id : [])));
    const passing = new Set(beyond.flatMap(({ id }) => (come.has(id) ? id : [])));
    return changes.filter(
      (change) => !passing.has(change.type === "removed" ? change.id : change.document.id),
    );
  }

  #applyAll(changed: readonly ChangedDocument[], position: number, end: Place | undefined): LiveChange[] {
    const changes: LiveChange[] = [];
    for (const { id, data } of changed) {
      const held = this.#byId.get(id);
      if (data && this.#belongs({ id, data }, end)) this.#put({ id, data, position }, changes);
      else if (held) this.#take(held, changes);
    }
    this.#settle();
    return changes;
  }

  /** Events stay as they are, and later ones stand behind them: only those of the last moment may get neighbours. */
  #settle(): void {
    const last = this.#entries.at(-1);
    if (!this.#isFeed || !last) return;
    const open = this.#entries.findIndex(({ value }) => compareValues(value, last.value) === 0);
    for (const { id } of this.#entries.splice(0, open)) this.#byId.delete(id);
    this.#settled += open;
  }

  #belongs(document: StoredDocument, end: Place | undefined): boolean {
    if (!matchesQuery(this.query, document)) return false;
    const place = placeOf(this.query, document);
    return !end || !place || comparePlaces(this.query, place, end) <= 0;
  }

  /** Takes over a result that was read anew, as changes of the present one. */
  replace(documents: readonly StoredVersion[]): LiveChange[] {
    const changes: LiveChange[] = [];
    const ids = new Set(documents.map(({ id }) => id));
    for (const entry of [...this.#entries]) if (!ids.has(entry.id)) this.#take(entry, changes);
    const open = this.#settled > 0 ? this.#entries[0] : undefined;
    for (const document of documents) {
      if (open && compareValues(entryOf(this.query, document).value, open.value) < 0) continue;
      if (this.#byId.get(document.id)?.position !== document.position) this.#put(document, changes);
    }
    this.#settle();
    return changes;
  }

  #put(document: StoredVersion, changes: LiveChange[]): void {
    const { id, data } = document;
    const held = this.#byId.get(id);
    if (held) this.#entries.splice(this.#indexOf(held), 1);
    const entry = entryOf(this.query, document);
    const index = this.#indexOf(entry);
    this.#entries.splice(index, 0, entry);
    this.#byId.set(id, entry);
    changes.push({ type: held ? "modified" : "added", document: { id, data }, index: this.#settled + index });
  }

  #take(entry: Entry, changes: LiveChange[]): void {
    this.#entries.splice(this.#indexOf(entry), 1);
    this.#byId.delete(entry.id);
    changes.push({ type: "removed", id: entry.id });
  }

  /** Where the entry stands, or would stand. */
  #indexOf(entry: Entry): number {
    let low = 0;
    let high = this.#entries.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      const other = this.#entries[middle];
      if (other && comparePlaces(this.query, other, entry) < 0) low = middle + 1;
      else high = middle;
    }
    return low;
  }
}

function entryOf(query: Query, document: StoredVersion): Entry {
  const place = placeOf(query, document) ?? { id: document.id, value: null };
  return { ...place, position: document.position };
}
