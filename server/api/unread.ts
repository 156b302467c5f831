import { PerReader } from "./perReader";
import type { Asker } from "./senders";

/** What has been sent over one connection and still waits in memory to be taken. */
export type Unread = () => number;

/** Four large answers on a connection that is dead and doesn't know it yet, several times over. */
export const MOST_UNREAD_BYTES = 64 * 1024 * 1024;

const sent = new PerReader();

/**
 * Counts what somebody leaves unread: only he can free that memory, and whoever opens many connections and reads none
 * would fill it. Answers how to stop counting.
 */
export function countUnread(reader: Asker["reader"], unread: Unread): () => void {
  return sent.count(reader, unread);
}

/** Whether somebody has left more than so much. */
export function leavesUnread(reader: Asker["reader"], mostBytes = MOST_UNREAD_BYTES): boolean {
  return sent.isMoreThan(mostBytes, reader);
}
