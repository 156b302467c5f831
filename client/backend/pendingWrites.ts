import { type DocumentRecord, versionOf } from "#domain/documents";
import type { Write } from "#domain/protocol";

/** How long a confirmed write waits for the live queries to show it; normally that takes milliseconds. */
const SHOWN_WITHIN_MS = 10_000;

interface PendingWrite {
  documents: ReadonlySet<string>;
  /** Null until the server has confirmed. */
  moment: number | null;
}

/** The direct writes of this page that live queries don't show yet. */
export class PendingWrites {
  private readonly writes = new Set<PendingWrite>();
  private readonly listeners = new Set<() => void>();

  /** Counts the documents as pending until `send` fails, or its moment has had time to be seen everywhere. */
  async during(writes: readonly Write[], send: () => Promise<number>): Promise<number> {
    const pending: PendingWrite = {
      documents: new Set(writes.map(({ collection, id }) => keyOf(collection, id))),
      moment: null,
    };
    this.writes.add(pending);
    this.announce();
    const forget = () => {
      this.writes.delete(pending);
      this.announce();
    };
    try {
      pending.moment = await send();
    } catch (error) {
      forget();
      throw error;
    }
    setTimeout(forget, SHOWN_WITHIN_MS);
    this.announce();
    return pending.moment;
  }

  /** Whether one of these documents has a write that it doesn't carry yet. */
  touch(collection: string, documents: readonly DocumentRecord[]): boolean {
    if (this.writes.size === 0) return false;
    return documents.some(({ id, data }) => {
      const key = keyOf(collection, id);
      for (const { documents: written, moment } of this.writes) {
        if (written.has(key) && (moment === null || versionOf(data) < moment)) return true;
      }
      return false;
    });
  }

  onChange(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  private announce(): void {
    for (const listener of [...this.listeners]) listener();
  }
}

function keyOf(collection: string, id: string): string {
  return `${collection}/${id}`;
}
