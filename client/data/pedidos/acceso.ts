import { type Fields, sameValue } from "#domain/documents";
import { mayHoldOrderCopy } from "#domain/permisos/copiaPedidos";
import { permissionsOfRole } from "#domain/permisos/permisos";
import { aTexto } from "#domain/texto";
import { type BackendUser, isUnanswered } from "../../backend";
import { delayUntilReturn } from "../../base/network";
import { computeSecurityScopeHash, type LocalFirstScope, SCHEMA_VERSION } from "./contrato";
import { sha256HexOfJson } from "./huella";
import { type OrdersBackend, pageBackend } from "./origen";

/** Who may hold all orders on the device, asked of the server: what the device remembers may have been revoked. */

export interface OrdersAccess {
  scope: LocalFirstScope;
  scopeHash: string;
  grantedGlobalAccess: boolean;
}

export async function resolveOrdersAccessScope(
  userId: string,
  backend: OrdersBackend = pageBackend,
): Promise<OrdersAccess> {
  const { auth, documents, environment } = backend;
  await auth.ready();
  const account = auth.currentUser;
  if (!account) throw new Error("Identidad v2 no disponible.");

  const entry = await documents.get("auth_users", account.uid);
  const profileId = aTexto(entry?.userId).trim();
  if (!entry || entry.active === false || profileId === "" || profileId !== userId.trim()) {
    throw new Error("Identidad v2 no coincide con la sesión.");
  }
  const profile = await documents.get("usuarios", profileId);
  const roleId = aTexto(profile?.roleId).trim();
  if (!profile || profile.activo === false || roleId === "" || roleId !== aTexto(entry.roleId).trim()) {
    throw new Error("Usuario o rol v2 revocado o desalineado.");
  }
  const role = await documents.get("roles", roleId);
  if (!role) throw new Error("Rol v2 no disponible.");
  if (!mayHoldOrderCopy(profile, roleId, role)) {
    throw new Error("El servidor no concede el snapshot global de Pedidos v2.");
  }

  const permissionRevision = await sha256HexOfJson([
    account.uid,
    profileId,
    roleId,
    true, // The entry and the profile are active: an inactive one has been refused above.
    true,
    profile.puede_ver_todos_pedidos === true,
    aTexto(role.nombre).trim(),
    permissionsOfRole(role).toSorted(),
  ]);
  const scope: LocalFirstScope = {
    environment,
    tenantId: "default",
    userId: profileId,
    roleId,
    permissionRevision,
    schemaVersion: SCHEMA_VERSION,
  };
  return { scope, scopeHash: await computeSecurityScopeHash(scope), grantedGlobalAccess: true };
}

/** How long a check waits for the server to answer again. */
const CHECK_AGAIN_MS = 10_000;

/**
 * Calls back once when the access no longer holds as it was resolved: another role, other permissions, an inactive
 * profile. It is checked as soon as the server tells of one of the three documents, also at the start. A lost connection
 * takes nobody's orders away.
 */
export function watchOrdersAccessRevocation(
  access: OrdersAccess,
  onRevoked: () => void,
  backend: OrdersBackend = pageBackend,
): () => void {
  const account = backend.auth.currentUser;
  if (!account) {
    onRevoked();
    return () => undefined;
  }
  const watch = new AccessWatch(access, account, backend, onRevoked);
  return () => watch.stop();
}

class AccessWatch {
  private stopped = false;
  private isChecking = false;
  private mustCheckAgain = false;
  private readonly listeners: (() => void)[] = [];

  constructor(
    private readonly access: OrdersAccess,
    account: BackendUser,
    private readonly backend: OrdersBackend,
    private readonly onRevoked: () => void,
  ) {
    const { userId, roleId } = access.scope;
    const watched = [
      ["auth_users", account.uid],
      ["usuarios", userId],
      ["roles", roleId],
    ] as const;
    for (const [collection, id] of watched) {
      let known: Fields | null | undefined;
      const stop = backend.documents.listenDocument(
        collection,
        id,
        ({ fromCache, data }) => {
          // After a lost connection the server tells of what it has told before.
          if (fromCache || (known !== undefined && sameValue(known, data))) return;
          known = data;
          void this.check();
        },
        () => this.revoke(),
      );
      this.listeners.push(stop);
    }
  }

  stop(): void {
    this.stopped = true;
    for (const stop of this.listeners) stop();
  }

  private async check(): Promise<void> {
    this.mustCheckAgain = true;
    if (this.isChecking) return;
    this.isChecking = true;
    while (this.mustCheckAgain && !this.stopped) {
      this.mustCheckAgain = false;
      try {
        const { scope, scopeHash } = this.access;
        const current = await resolveOrdersAccessScope(scope.userId, this.backend);
        if (current.scopeHash !== scopeHash) this.revoke();
      } catch (error) {
        if (!isUnanswered(error)) this.revoke();
        else await delayUntilReturn(CHECK_AGAIN_MS);
        this.mustCheckAgain = true;
      }
    }
    this.isChecking = false;
  }

  private revoke(): void {
    if (this.stopped) return;
    this.stop();
    this.onRevoked();
  }
}
