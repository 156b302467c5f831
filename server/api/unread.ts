import type { Asker } from "./senders";

/** What has been sent over one connection and still waits in memory to be taken. */
export type Unread = () => number;

/** Four large answers on a connection that is dead and doesn't know it yet, several times over. */
export const MOST_UNREAD_BYTES = 64 * 1024 * 1024;

const sent = new Map<Asker["reader"], Set<Unread>>();

/**
 * Counts what somebody leaves unread, over all his connections: only he can free that memory, and whoever opens many and
 * reads none would fill it. Answers how to stop counting.
 */
export function countUnread(reader: Asker["reader"], unread: Unread): () => void {
  const his = sent.get(reader) ?? new Set();
  sent.set(reader, his);
  his.add(unread);
  return () => {
    his.delete(unread);
    if (his.size === 0 && sent.get(reader) === his) sent.delete(reader);
  };
}

/** Whether somebody has left more than so much. */
export function leavesUnread(reader: Asker["reader"], mostBytes = MOST_UNREAD_BYTES): boolean {
  let bytes = 0;
  for (const unread of sent.get(reader) ?? []) {
    bytes += unread();
    if (bytes > mostBytes) return true;
  }
  return false;
}
