import { esRegistro } from "#domain/registro";
import { DIA_MS } from "#domain/tiempo";
import { isUnanswered } from "../../backend";
import { delay } from "../../base/waiting";
import { readScopedJson, removeScopedItem, writeScopedJson } from "../dispositivo/scopedStorage";
import { type OrdersAccess, resolveOrdersAccessScope } from "./acceso";
import { computeSecurityScopeHash, validateLocalFirstScope } from "./contrato";
import { type OrdersBackend, pageBackend } from "./origen";

/** The access that the server has confirmed last, kept so that a start without network finds the device's orders. */

const KEY = "app_orders_access_v1";
const KEPT_MS = 7 * DIA_MS;
const PATIENCE_MS = 2000;

/**
 * The access to open the device's orders with. The server is asked; where it doesn't answer soon, what it has confirmed
 * in the last days counts until `watchOrdersAccessRevocation` reaches it.
 */
export async function openOrdersAccess(
  userId: string,
  backend: OrdersBackend = pageBackend,
): Promise<OrdersAccess> {
  await backend.auth.ready();
  const remembered = await recall(userId, backend);
  const asked = askServer(userId, backend);
  if (!remembered) return asked;
  const answered = asked.catch((error: unknown) => {
    if (isUnanswered(error)) return remembered;
    throw error;
  });
  return Promise.race([answered, delay(PATIENCE_MS).then(() => remembered)]);
}

async function askServer(userId: string, backend: OrdersBackend): Promise<OrdersAccess> {
  try {
    const access = await resolveOrdersAccessScope(userId, backend);
    const uid = backend.auth.currentUser?.uid;
    writeScopedJson(KEY, { uid, scope: access.scope, confirmedAt: Date.now() }, { scopeUser: userId });
    return access;
  } catch (error) {
    if (!isUnanswered(error)) removeScopedItem(KEY, { scopeUser: userId });
    throw error;
  }
}

async function recall(userId: string, { auth, environment }: OrdersBackend): Promise<OrdersAccess | null> {
  const stored = readScopedJson(KEY, { scopeUser: userId });
  const { uid, scope, confirmedAt } = esRegistro(stored) ? stored : {};
  // Below 0 after a clock that was ahead has been put right: that takes no orders away.
  const age = Date.now() - Number(confirmedAt);
  if (!auth.currentUser || uid !== auth.currentUser.uid || !(age < KEPT_MS)) return null;
  try {
    validateLocalFirstScope(scope);
    if (scope.userId !== userId.trim() || scope.environment !== environment) return null;
    return { scope, scopeHash: await computeSecurityScopeHash(scope), grantedGlobalAccess: true };
  } catch {
    return null; // Written by another version: the server tells anew.
  }
}
