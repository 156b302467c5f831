import { answer } from "./transaccion";

/** How long a stretch of writes may hold the interface thread. */
const STRETCH_MS = 8;

/**
 * Writes many records in one transaction without holding the interface: after each stretch it waits for a write,
 * which lets the page draw and answer, and keeps the transaction open.
 */
export class PacedWriter {
  private last: IDBRequest | null = null;
  private since = performance.now();

  put(store: IDBObjectStore, record: unknown): void {
    this.last = store.put(record);
  }

  async breathe(): Promise<void> {
    if (this.last?.readyState !== "pending" || performance.now() - this.since < STRETCH_MS) return;
    await answer(this.last);
    this.since = performance.now();
  }
}
