// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import { DIA_MS } from "#domain/tiempo";
import { BackendError } from "../../backend";
import { asBackend } from "../../testing/plainDocuments";
import { STORED_SESSION_KEY } from "../dispositivo/scopedStorage";
import { openOrdersAccess } from "./accesoRecordado";
import type { OrdersBackend } from "./origen";

const DOCUMENTS: { [path: string]: Fields } = {
  "auth_users/uid-1": { userId: "ana", roleId: "vendedor" },
  "usuarios/ana": { roleId: "vendedor" },
  "roles/vendedor": { nombre: "Vendedor" },
};

/** Answers what the company has, nothing at all, or fails. */
let get: (path: string) => Promise<Fields | null>;

/**
 * Each call gives a new backend, so whatever a later call remembers must come from the browser's
 * storage.
 */
function backend(uid = "uid-1"): OrdersBackend {
  return {
    environment: "production",
    auth: { ready: async () => undefined, currentUser: { uid, email: "", getToken: async () => "" } },
    documents: asBackend({
      // `get` is looked up at each read, so a test can swap the answers after the backend has been
      // made.
      get: (collection, id) => get(`${collection}/${id}`),
      query: async () => [],
      listen: () => () => undefined,
      listenDocument: () => () => undefined,
    }),
    files: { download: async () => new ArrayBuffer(0) },
  };
}

const answers = async (path: string) => DOCUMENTS[path] ?? null;
const unreachable = async () => {
  throw new BackendError("unavailable", "Sin red.");
};

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  get = answers;
});

test("a start without network opens the orders that the server has granted lately, to nobody else", async () => {
  // Nothing has been remembered yet, so the network error reaches the caller.
  get = unreachable;
  await expect(openOrdersAccess("ana", backend())).rejects.toThrow("Sin red.");
  get = answers;
  const granted = await openOrdersAccess("ana", backend());
  get = unreachable;
  expect(await openOrdersAccess("ana", backend())).toEqual(granted);
  // The remembered access is bound to the account and to the person. Another uid or another user
  // finds none, and the error comes through.
  await expect(openOrdersAccess("ana", backend("uid-2"))).rejects.toThrow("Sin red.");
  await expect(openOrdersAccess("eva", backend())).rejects.toThrow("Sin red.");
  // The phone's clock was ahead, and is put right.
  vi.useFakeTimers({ now: Date.now() - 3 * 3_600_000, toFake: ["Date"] });
  // The confirmation now lies three hours in the future. Its age is negative, which is still below
  // seven days, so it counts.
  expect(await openOrdersAccess("ana", backend())).toEqual(granted);
  // Eight days on from the corrected clock the age is 8 days less 3 hours, more than the seven
  // days that an access is kept.
  vi.setSystemTime(Date.now() + 8 * DIA_MS);
  await expect(openOrdersAccess("ana", backend())).rejects.toThrow("Sin red.");
});

test("a server that takes its time doesn't keep the orders from the screen", async () => {
  const granted = await openOrdersAccess("ana", backend());
  // These reads never settle, so only the patience of 2000 ms can end the race, and it ends with
  // the remembered access.
  get = () => new Promise(() => undefined);
  expect(await openOrdersAccess("ana", backend())).toEqual(granted);
});

test("a refusal is remembered too", async () => {
  await openOrdersAccess("ana", backend());
  // A missing document is an answer and not a failure of the network, so the remembered access is
  // removed and the next start without network finds none.
  get = async () => null;
  await expect(openOrdersAccess("ana", backend())).rejects.toThrow("Identidad v2 no coincide con la sesión.");
  get = unreachable;
  await expect(openOrdersAccess("ana", backend())).rejects.toThrow("Sin red.");
});

test("a refusal that comes after its person has left takes the orders from nobody else", async () => {
  const enter = (user: string) => sessionStorage.setItem(STORED_SESSION_KEY, JSON.stringify({ user }));
  enter("ana");
  const granted = await openOrdersAccess("ana", backend());
  enter("eva");
  // The session changes to ana while eva's check is still running. The refusal must therefore
  // clear what is kept for the user asked about, not for whoever is signed in when it arrives.
  get = async () => {
    enter("ana");
    return null;
  };
  await expect(openOrdersAccess("eva", backend("uid-2"))).rejects.toThrow("no coincide");
  get = unreachable;
  expect(await openOrdersAccess("ana", backend())).toEqual(granted);
});
