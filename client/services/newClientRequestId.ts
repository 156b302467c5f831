import { backendDb } from "../data";

/**
 * The id of one operation that somebody asks for, the same on every retry of it: the server does it once. Browsers
 * have no random UUIDs on pages without a certificate, which is how a shop may reach a server of its own.
 */
export function newClientRequestId(): string {
  return globalThis.crypto.randomUUID?.() ?? backendDb.newId();
}
