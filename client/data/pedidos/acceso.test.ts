/*
 * Checks who is granted a scope for the copy of all orders, and when a watch takes it back. A map
 * of documents plays the server: `change` edits it silently and `tell` reports to a listener, so a
 * test decides separately what the server holds and when it speaks. Resolving reads the account
 * entry, then the profile, then the role, and hashes what it finds. The watch repeats those reads
 * after a report and compares the hashes, so three entries in `read` stand for one complete check.
 */
import { expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import { BackendError, type BackendFailure, type DocumentSnapshot } from "../../backend";
import { asBackend } from "../../testing/plainDocuments";
import { type OrdersAccess, resolveOrdersAccessScope, watchOrdersAccessRevocation } from "./acceso";
import type { OrdersBackend } from "./origen";

/** A company of one seller whose documents the test changes. */
function company() {
  // The three documents hang together: the entry's `userId` names the profile, and both must carry
  // the same `roleId`, which names the role.
  const documents = new Map<string, Fields>([
    ["auth_users/uid-1", { userId: "ana", roleId: "vendedor", active: true }],
    ["usuarios/ana", { roleId: "vendedor", activo: true }],
    ["roles/vendedor", { nombre: "Vendedor", permissions: ["pedidos:ver", "clientes:ver"] }],
  ]);
  const listeners = new Map<string, (snapshot: DocumentSnapshot) => void>();
  const read: string[] = [];
  const failures = new Map<string, ((failure: BackendFailure) => void) | undefined>();
  const reading = asBackend({
    query: async () => [],
    listen: () => () => undefined,
    async get(collection, id) {
      read.push(`${collection}/${id}`);
      return documents.get(`${collection}/${id}`) ?? null;
    },
    listenDocument(collection, id, onSnapshot, onError) {
      listeners.set(`${collection}/${id}`, onSnapshot);
      failures.set(`${collection}/${id}`, onError);
      // Stopping removes the listener from the map, so its size shows whether a watch has let go.
      return () => listeners.delete(`${collection}/${id}`);
    },
  });
  const backend: OrdersBackend = {
    environment: "production",
    auth: {
      ready: async () => undefined,
      currentUser: { uid: "uid-1", email: "", getToken: async () => "" },
    },
    documents: reading,
    files: { download: async () => new ArrayBuffer(0) },
  };
  return {
    backend,
    read,
    failures,
    listeners,
    // Fields are merged over what is there, and a path that doesn't exist yet becomes a new
    // document.
    change(path: string, fields: Fields) {
      documents.set(path, { ...documents.get(path), ...fields });
    },
    tell(path: string, { fromCache = false } = {}) {
      const data = documents.get(path) ?? null;
      listeners.get(path)?.({ id: path, data, fromCache, hasPendingWrites: false });
    },
  };
}

test("another name, right or order flag gives another copy; another order of the rights does not", async () => {
  const { backend, change } = company();
  const hashOf = async () => (await resolveOrdersAccessScope(" ana ", backend)).scopeHash;
  const hashes = [await hashOf()];
  // Permissions are sorted before they are hashed, so swapping them leaves the hash as it was.
  change("roles/vendedor", { permissions: ["clientes:ver", "pedidos:ver"] });
  expect(await hashOf()).toBe(hashes[0]);
  change("roles/vendedor", { permissions: ["clientes:ver"] });
  hashes.push(await hashOf());
  change("usuarios/ana", { puede_ver_todos_pedidos: true });
  hashes.push(await hashOf());
  change("roles/vendedor", { nombre: "Ventas Norte" });
  hashes.push(await hashOf());
  expect(new Set(hashes).size).toBe(4);
});

// The message tells which step refused. In the third case the entry itself passes, but its role no
// longer matches the profile's.
test.each<[string, Fields, string]>([
  ["auth_users/uid-1", { active: false }, "Identidad v2 no coincide con la sesión."],
  ["auth_users/uid-1", { userId: "eva" }, "Identidad v2 no coincide con la sesión."],
  ["auth_users/uid-1", { roleId: "supervisor" }, "Usuario o rol v2 revocado o desalineado."],
  ["usuarios/ana", { activo: false }, "Usuario o rol v2 revocado o desalineado."],
])("with %s %j there is no copy", async (path, fields, message) => {
  const { backend, change } = company();
  change(path, fields);
  await expect(resolveOrdersAccessScope("ana", backend)).rejects.toThrow(message);
});

test("a role that grants nothing gets no copy", async () => {
  const { backend, change } = company();
  // Both role ids move together, or the mismatch would be refused before the role is read. That
  // role doesn't exist yet, hence the first message.
  change("auth_users/uid-1", { roleId: "supervisor" });
  change("usuarios/ana", { roleId: "supervisor" });
  await expect(resolveOrdersAccessScope("ana", backend)).rejects.toThrow("Rol v2 no disponible.");
  // The same single right still gave the seller a scope in the test above, so the role id counts
  // too.
  change("roles/supervisor", { permissions: ["clientes:ver"] });
  await expect(resolveOrdersAccessScope("ana", backend)).rejects.toThrow(
    "El servidor no concede el snapshot",
  );
});

async function watching(): Promise<
  ReturnType<typeof company> & { revoked: ReturnType<typeof vi.fn>; stop: () => void; access: OrdersAccess }
> {
  const all = company();
  const access = await resolveOrdersAccessScope("ana", all.backend);
  const revoked = vi.fn();
  return { ...all, access, revoked, stop: watchOrdersAccessRevocation(access, revoked, all.backend) };
}

test("a right that changes revokes the access, once, when the server tells of it", async () => {
  const { change, tell, revoked, listeners, read } = await watching();
  // The reports arrive in one go. The first starts a check, and the other two only ask for another
  // round while it waits, which makes 3 + 3 + 3 = 9 reads.
  for (const path of listeners.keys()) tell(path);
  // Resolved once, then checked for the first report, and once more for those that came meanwhile.
  await expect.poll(() => read).toHaveLength(9);
  change("roles/vendedor", { permissions: [] });
  // What comes from the cache is dropped before a check starts, even though the role has really
  // changed.
  tell("roles/vendedor", { fromCache: true });
  expect(read).toHaveLength(9);
  expect(revoked).not.toHaveBeenCalled();
  tell("roles/vendedor");
  // This profile is the same as the one told before, so it is ignored. Only the role's report
  // leads to the revocation.
  tell("usuarios/ana");
  await expect.poll(() => revoked).toHaveBeenCalledTimes(1);
  expect(listeners.size).toBe(0);
});

test("a check that gets no answer takes nothing away and is made again", async () => {
  const { backend, change, tell, revoked } = await watching();
  const { get } = backend.documents;
  const unreachable = vi.fn().mockRejectedValue(new BackendError("unavailable", "no"));
  backend.documents.get = unreachable;
  change("usuarios/ana", { activo: false });
  // Only the timeouts are faked. One pending timer is then the sign that the check has failed and
  // waits for its next round.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  tell("usuarios/ana");
  await expect.poll(() => vi.getTimerCount()).toBe(1);
  expect([unreachable.mock.calls.length, revoked.mock.calls.length]).toEqual([1, 0]);
  // The server answers again before the 10 seconds are over. The loop then resolves anew without
  // another report and finds the inactive profile.
  backend.documents.get = get;
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  await expect.poll(() => revoked).toHaveBeenCalledTimes(1);
});

test("a listener that fails revokes, a stopped watch says nothing", async () => {
  const failing = await watching();
  // A failing listener revokes at once, without a check, so there is nothing to wait for.
  failing.failures.get("usuarios/ana")?.(Object.assign(new Error("no"), { code: "permission-denied" }));
  expect(failing.revoked).toHaveBeenCalledTimes(1);

  const stopped = await watching();
  stopped.change("usuarios/ana", { activo: false });
  // The check is already under way when the watch stops. It still finds the inactive profile, but
  // revoking does nothing once stopped.
  stopped.tell("usuarios/ana");
  stopped.stop();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(stopped.revoked).not.toHaveBeenCalled();
});
