/*
 * Runs the browser's client inside Node against a real test server, with the two things it expects
 * from a browser, WebSocket and localStorage, put in place by hand. Most tests get their client
 * from paginaDe, which makes a new person with the given permissions and starts with that person's
 * session; the last one signs in with a password instead. The server and its store are shared by
 * all tests, so documents left by one are there for the next. Listeners registered in stops are
 * ended after each test, and the localStorage stub is removed.
 */
import { afterEach, expect, test, vi } from "vitest";
import WebSocket from "ws";
import type { Failure } from "#domain/protocol";
import { type Backend, createBackend, type DocumentSnapshot } from "../client/backend";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";

/** A collection that pages may write without more; what stands in it here is a number. */
const CONTADOR: string = "rutas_optimizadas";

/** The application's client and the server mean the same by what they say to each other. */

const stops: (() => void)[] = [];

class PageSocket extends WebSocket {
  /**
   * Node throws an "error" event that nobody listens to, which would fail the run. The empty
   * listener prevents that, and the client learns of the failure from the close event that
   * follows.
   */
  constructor(address: string) {
    super(address);
    this.on("error", () => undefined); // A browser reports a failed connection by closing it.
  }
}

// Assigned directly and not through vi.stubGlobal, because the afterEach below undoes such stubs
// and later tests would be left without this socket.
Object.assign(globalThis, { WebSocket: PageSocket });
const server = await forThisFile(startTestServer);
afterEach(() => {
  // splice(0) hands over the functions and empties the list in one step, so no listener is stopped
  // a second time after the next test.
  for (const stop of stops.splice(0)) stop();
  vi.unstubAllGlobals();
});

async function paginaDe(permissions: string[]): Promise<Backend> {
  const { uid, token } = await server.addPerson({ permissions });
  const stored = JSON.stringify({ token, uid, email: "x" });
  // Answers with the session whatever key is asked for. Nothing is awaited between this stub and
  // createBackend, so when two pages are made at the same time each backend is still created under
  // its own stub.
  vi.stubGlobal("localStorage", {
    getItem: () => stored,
    setItem: () => undefined,
    removeItem: () => undefined,
  });
  const backend = createBackend({ project: "production", origin: server.url });
  await backend.auth.ready();
  return backend;
}

test("two pages that count up in transactions lose no step", async () => {
  // The counter has to exist first: without it the step below would compute Number(undefined) + 1,
  // which is NaN.
  await server.host().store.commit(async (tx) => tx.set(CONTADOR, "contador", { siguiente: 0 }));
  const pages = await Promise.all([paginaDe(["admin:full_access"]), paginaDe(["admin:full_access"])]);
  const step = (page: Backend) =>
    page.documents.transaction(async (transaction) => {
      // Both pages may read the same number at the same time. If both then stored 4 after reading
      // 3, a step would be lost and the sum at the end would fall short.
      const data = await transaction.get(CONTADOR, "contador");
      transaction.merge(CONTADOR, "contador", { siguiente: Number(data?.siguiente) + 1 });
    });
  // Five rounds of two pages each, starting from 0, must give exactly 10.
  for (let round = 0; round < 5; round += 1) await Promise.all(pages.map(step));
  expect(await server.host().store.get(CONTADOR, "contador")).toMatchObject({ siguiente: 10 });
});

test("a document is followed through its whole life, with its pending writes", async () => {
  const { documents } = await paginaDe(["admin:full_access"]);
  const seen: DocumentSnapshot[] = [];
  // The id is made before the document exists, so the listener first has to report that there is
  // nothing, and as the server's answer rather than the cache's.
  const id = documents.newId();
  stops.push(documents.listenDocument("rutas", id, (snapshot) => seen.push(snapshot)));
  await expect.poll(() => seen.at(-1)).toMatchObject({ id, data: null, fromCache: false });
  const moment = await documents.write((batch) =>
    batch.set("rutas", id, { nombre_ruta: "Norte", clientes: [] }),
  );
  await expect.poll(() => seen.at(-1)?.data).toMatchObject({ nombre_ruta: "Norte" });
  // The document was written without updatedAt, so the field has to be added on the way. The write
  // returns milliseconds while the field holds whole seconds: 1700000123456 must appear as
  // 1700000123.
  expect(seen.at(-1)?.data?.updatedAt).toMatchObject({ seconds: Math.floor(moment / 1000) });
  await documents.write((batch) => batch.delete("rutas", id));
  await expect.poll(() => seen.at(-1)?.data).toBeNull();
});

test("pages of a query follow one another without gap or repetition", async () => {
  const { documents } = await paginaDe(["admin:full_access"]);
  await server.host().store.commit(async (tx) => {
    // Only three dates for 25 routes, in groups of 9, 8 and 8. Pages of ten therefore end in the
    // middle of a date, where a cursor that knew the date alone would skip or repeat routes.
    for (let n = 0; n < 25; n += 1)
      tx.set("rutas", `p${n}`, { nombre_ruta: "P", fecha: `2026-01-0${1 + (n % 3)}` });
  });
  const ids: string[] = [];
  for (
    let page = await documents.query({ collection: "rutas", orderBy: { field: "fecha" }, limit: 10 });
    page.length > 0;
  ) {
    ids.push(...page.map(({ id }) => id));
    // The whole last document is passed as the cursor, not just its date. The loop ends with the
    // first empty page, so 25 routes take pages of 10, 10, 5 and 0.
    page = await documents.query({
      collection: "rutas",
      orderBy: { field: "fecha" },
      limit: 10,
      startAfter: page.at(-1),
    });
  }
  // Equal sizes mean that no id came twice; the count on the next line means that none was left
  // out.
  expect(new Set(ids).size).toBe(ids.length);
  expect(ids).toHaveLength(await documents.count("rutas"));
});

test("a refused listener ends with its reason, and so does one whose right is taken away", async () => {
  const { documents, functions } = await paginaDe(["gastos:ver"]);
  const failures: string[] = [];
  const listen = (collection: string) => {
    const shown = vi.fn();
    stops.push(documents.listen({ collection }, shown, ({ code }) => failures.push(`${collection} ${code}`)));
    return shown;
  };
  listen("cartera_facturas");
  const gastos = listen("gastos_generales");
  await expect.poll(() => gastos).toHaveBeenCalledOnce();
  // Checked without polling: by the time the permitted collection has been shown, the refusal of
  // the other must have arrived, and the permitted one must not have failed.
  expect(failures).toEqual(["cartera_facturas permission-denied"]);
  const roles = await server.host().store.query({ collection: "roles" });
  // addPerson was given no role id, so the role is recognised by its exact list of permissions.
  const rol = roles.find(({ data }) => JSON.stringify(data.permissions) === '["gastos:ver"]');
  await server.host().store.commit(async (tx) => tx.merge("roles", rol?.id ?? "", { permissions: [] }));
  await expect.poll(() => failures).toContain("gastos_generales permission-denied");
  // The same client still gets answers after both refusals, and a failed call carries its code
  // with the prefix "functions/".
  await expect(functions.call("guardarClienteSeguro", {})).rejects.toMatchObject({
    code: "functions/invalid-argument",
  });
});

test("an uploaded picture is shown by its address alone; a missing file says so", async () => {
  const { files } = await paginaDe(["admin:full_access"]);
  const png = Uint8Array.from(
    atob("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=="),
    (letter) => letter.charCodeAt(0),
  );
  // The folder and the file name both contain a space, so the address that comes back has to
  // survive encoding.
  const address = await files.upload(
    `visitas_images/C 1/${Date.now()}_a b.png`,
    new Blob([png], { type: "image/png" }),
  );
  // A plain fetch without a token, as an image element would do it. new URL completes the address
  // with the server's origin if it is relative.
  const shown = await fetch(new URL(address, server.url));
  expect(new Uint8Array(await shown.arrayBuffer())).toEqual(png);
  await expect(files.download("historical_snapshots/default/nada/latest.json")).rejects.toMatchObject({
    code: "storage/object-not-found",
  });
});

test("a password opens a session, a wrong one is refused, and signing out ends it on the server", async () => {
  const { createUser } = await import("../server/identity/accounts");
  const { hashPassword } = await import("../server/identity/passwords");
  const passwordHash = await hashPassword("clave-de-ana");
  const host = server.host();
  await host.store.commit(async (tx) => {
    tx.set("roles", "caja", { nombre: "Caja", permissions: ["pos:ver"] });
    await createUser(tx, host.settings.page.loginDomain, {
      userId: "ana",
      username: "ana",
      roleId: "caja",
      passwordHash,
      profile: { displayName: "Ana" },
    });
  });
  // This page starts without a stored session, so the only way in is signIn.
  vi.stubGlobal("localStorage", {
    getItem: () => null,
    setItem: () => undefined,
    removeItem: () => undefined,
  });
  const { auth, documents } = createBackend({ project: "production", origin: server.url });
  const email = `ana@${host.settings.page.loginDomain}`;
  await expect(auth.signIn(email, "otra")).rejects.toMatchObject({ code: "auth/invalid-credential" });
  const user = await auth.signIn(email, "clave-de-ana");
  // The token is kept before signing out, so that the server can be asked about that very session
  // afterwards.
  const token = await user.getToken(true);
  expect(await documents.get("auth_users", user.uid)).toMatchObject({ userId: "ana" });
  await auth.signOut();
  // Turns both outcomes into a word, "open" or the failure's code, so that poll can repeat the
  // question until the session has ended.
  const sesion = () =>
    server.ask("session", {}, token).then(
      () => "open",
      ({ code }: Failure) => code,
    );
  await expect.poll(sesion).toBe("unauthenticated");
});
