import { answer } from "./transaccion";

/** How long a stretch of writes may hold the interface thread. */
const STRETCH_MS = 8;

/**
 * Writes many records in one transaction without holding the interface: after each stretch it waits for a write,
 * which lets the page draw and answer, and keeps the transaction open. It waits for one in the middle of the stretch,
 * so that the database has work meanwhile.
 */
export class PacedWriter {
  private last: IDBRequest | null = null;
  private middle: IDBRequest | null = null;
  private since = performance.now();

  put(store: IDBObjectStore, record: unknown): void {
    this.last = store.put(record);
  }

  async breathe(): Promise<void> {
    const elapsed = performance.now() - this.since;
    if (elapsed >= STRETCH_MS / 2) this.middle ??= this.last;
    if (!this.middle || elapsed < STRETCH_MS) return;
    await answer(this.middle);
    this.middle = null;
    this.since = performance.now();
  }
}
