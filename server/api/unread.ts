/** What has been sent over one connection and still waits in memory to be taken. */
export type Unread = () => number;

/** Four large answers on a connection that is dead and doesn't know it yet, several times over. */
export const MOST_UNREAD_BYTES = 64 * 1024 * 1024;

const sent = new Map<string, Set<Unread>>();

/**
 * Counts what somebody leaves unread, over all his connections: only he can free that memory, and whoever opens many and
 * reads none would fill it. Answers how to stop counting.
 */
export function countUnread(person: string, unread: Unread): () => void {
  const his = sent.get(person) ?? new Set();
  sent.set(person, his);
  his.add(unread);
  return () => {
    his.delete(unread);
    if (his.size === 0 && sent.get(person) === his) sent.delete(person);
  };
}

/** Whether somebody has left more than so much. */
export function leavesUnread(person: string, mostBytes = MOST_UNREAD_BYTES): boolean {
  let bytes = 0;
  for (const unread of sent.get(person) ?? []) {
    bytes += unread();
    if (bytes > mostBytes) return true;
  }
  return false;
}
