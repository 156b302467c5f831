/*
 * Exercises sign-in, the limits on guessing, sessions and account linking end to end, against two
 * running servers that share one database, so that what happens on one can be looked for on the
 * other. Requests go in through `ask`, or through `signInFrom` where a test has to choose the
 * caller's address; setup and sudden changes of a role or profile are committed straight to the
 * store. Accounts and counted attempts stay in that database from test to test. A new test
 * therefore needs usernames and addresses of its own, and several later tests lean on the account
 * "ana" that the first one adds.
 */
import { describe, expect, test } from "vitest";
import { forThisFile } from "../testing/forThisFile";
import { openTestPage } from "../testing/testPage";
import { startTestServer, type TestServer } from "../testing/testServer";
import { createUser } from "./accounts";
import { clearAttempts, lineOf } from "./attempts";
import { COSTS, hashPassword, setPasswordCosts } from "./passwords";

const DOMAIN = "usuarios.talvo.local";

// Must run before `hashPassword` below, which writes the present costs into the hash.
// `verifyPassword` takes its costs from the hash and `pretendToVerify` from this setting, so they
// have to agree for an existing and an unknown name to take equally long.
setPasswordCosts(COSTS);
const environment = { PROXIES: "1" };
/** Two copies of the server on one database. */
const server = await forThisFile(() => startTestServer({ environment }));
/**
 * Can only start after `server`, whose database address it takes over.
 */
const copy = await forThisFile(() => startTestServer({ databaseUrl: server.databaseUrl, environment }));
/**
 * Made once and given to every account that `addUser` creates, because each hash is slow on
 * purpose. "clave segura" is therefore the right password for all of them.
 */
const passwordHash = await hashPassword("clave segura");
// Without this role `readCaller` would find no `actor` for these users, and the queries that show
// whether a session is open would be refused.
await server.host().store.commit(async (tx) => tx.set("roles", "vendedor", { permissions: ["ventas:ver"] }));

/**
 * The username doubles as the profile's id, which is why tests can address `usuarios` by name. The
 * account's `uid` is a separate value and comes back from `createUser`.
 */
const addUser = (username: string) =>
  server
    .host()
    .store.commit((tx) =>
      createUser(tx, DOMAIN, { username, userId: username, roleId: "vendedor", passwordHash }),
    );

const signIn = (name: string, password: string, at: TestServer = server) =>
  at.ask("signIn", { email: `${name}@${DOMAIN}`, password });

/** Answers "open", or the code of the refusal. */
async function signInFrom(
  address: string,
  name: string,
  password: string,
  at: TestServer = server,
  device?: string,
) {
  // Plain `fetch` lets the test set the forwarded address, by which the callers are told apart.
  // `JSON.stringify` drops an undefined `device`, so the server then makes a new key and sees an
  // unknown device.
  const response = await fetch(`${at.base()}/signIn`, {
    method: "POST",
    headers: { "Content-Type": "application/json", "X-Forwarded-For": address },
    body: JSON.stringify({ email: `${name}@${DOMAIN}`, password, device }),
  });
  return response.ok ? "open" : JSON.parse(await response.text()).error.code;
}

describe("signing in", () => {
  test("opens a session that every copy of the server knows", async () => {
    const { uid } = await addUser("ana");
    // The spaces around the password are deliberate: `verifyPassword` trims what was typed.
    const grant = await signIn("ana", " clave segura ");
    expect(grant).toMatchObject({ uid, email: `ana@${DOMAIN}` });
    expect(await copy.ask("session", {}, grant.token)).toEqual({ uid, email: `ana@${DOMAIN}` });
    // Only the SHA-256 digest of a token is stored, as the id of the session.
    const stored = JSON.stringify(await server.host().store.query({ collection: "sesiones_ingreso" }));
    expect(stored).not.toContain(grant.token);
  });

  test("says the same of a wrong name and a wrong password", async () => {
    const refused = { code: "unauthenticated", message: "Usuario o contraseña incorrectos." };
    await expect(signIn("ana", "otra clave")).rejects.toEqual(refused);
    await expect(signIn("nadie", "otra clave")).rejects.toEqual(refused);
  });

  test("grows slower for who guesses, on all copies, and for nobody else", async () => {
    await addUser("luis");
    await addUser("nora");
    // Odd attempts go to `server` and even ones to `copy`, so a limit counted by each server alone
    // would let about twice as many through. With a count of 1 the index is 0 and the guess goes
    // to `copy`.
    const guess = (name: string, count: number) =>
      Promise.all(
        Array.from({ length: count }, (_, i) =>
          signInFrom("203.0.113.7", name, `intento ${i}`, i % 2 ? server : copy),
        ),
      );
    const began = performance.now();
    const answers = await guess("luis", 30);
    // All 30 start together, so this is the time of the slowest answer.
    expect(performance.now() - began).toBeGreaterThan(2500);
    // Ten at once, two after a pause, and the others are told to come again: one or two more if they come late.
    const looked = answers.filter((code) => code === "unauthenticated").length;
    expect(looked).toBeGreaterThanOrEqual(12);
    expect(looked).toBeLessThanOrEqual(14);
    // With 12 looked at, exactly 18 must be refused as too many; any other code or an "open"
    // breaks the sum.
    expect(answers.filter((code) => code === "resource-exhausted")).toHaveLength(30 - looked);
    // Same name, other address: the guesses above must not hold this one up.
    expect(await signInFrom("198.51.100.4", "luis", "clave segura")).toBe("open");

    // From one address, one name after the other: those who work there come in all the same.
    expect(await signInFrom("203.0.113.7", "nora", "clave segura")).toBe("open");
    await Promise.all(Array.from({ length: 120 }, (_, i) => guess(`nadie ${i}`, 1)));
    expect(await signInFrom("203.0.113.7", "nora", "clave segura")).toBe("open");
    // Who has guessed himself only has to wait.
    await expect
      .poll(() => signInFrom("203.0.113.7", "luis", "clave segura"), { timeout: 30_000, interval: 500 })
      .toBe("open");
  });
});

test("a company that begins signs in at one moment, from one address", async () => {
  const people = Array.from({ length: 60 }, (_, number) => `nueva-${number}`);
  for (const name of people) await addUser(name);
  // All 60 are unknown devices on one network. They fit into one line, which has room for 100,
  // though only two passwords of a line are worked out at a time.
  const answers = await Promise.all(people.map((name) => signInFrom("203.0.113.30", name, "clave segura")));
  expect(answers.filter((answer) => answer !== "open")).toEqual([]);
});

test("a guesser in the office fills his line, and a colleague comes in on his own device", async () => {
  const office = "203.0.113.20";
  await addUser("mario");
  const { device } = await signIn("mario", "clave segura");
  let answered = 0;
  // Started but not awaited, so that the line is still full when the colleague comes. `answered`
  // counts only guesses whose password was looked at, not those refused for want of room.
  const guesses = Array.from({ length: 130 }, async (_, i) => {
    const answer = await signInFrom(office, `alguien ${i}`, "intento");
    if (answer === "unauthenticated") answered += 1;
    return answer;
  });
  // Those for whom there is no room hear it at once.
  await expect.poll(() => answered).toBeGreaterThan(0);
  expect(await signInFrom(office, "mario", "clave segura", server, device)).toBe("open");
  // Read right after the colleague got in: fewer than 20 guesses had been answered by then, so he
  // didn't wait behind the whole line.
  expect(answered).toBeLessThan(20);
  // If all 130 arrived before a place came free, 30 would find the 100 places taken. Places do
  // come free meanwhile, so the test asks for no more than 16 refusals.
  const answers = await Promise.all(guesses);
  expect(answers.filter((answer) => answer === "resource-exhausted").length).toBeGreaterThan(15);
});

test("all devices of a person wait in his one line, which no stranger gets into by his name", async () => {
  const { store } = server.host();
  // Name and address are the same for all three, so only the device can make their lines differ.
  // No account is needed: `clearAttempts`, which a successful sign-in also calls, is enough to
  // make a device known.
  const on = (device: string) => ({ email: "rosa@usuarios.talvo.local", address: "203.0.113.21", device });
  for (const device of ["phone", "tablet"]) await store.commit((tx) => clearAttempts(tx, on(device)));
  const [phone, tablet, unknown] = await Promise.all(
    ["phone", "tablet", "unknown"].map((device) => lineOf(store, on(device))),
  );
  expect(tablet).toBe(phone);
  expect(unknown).not.toBe(phone);
});

describe("one name, guessed from 300 addresses", () => {
  // Every provider gives whole networks of the newer kind away: one /48 is no more than one address.
  test.each([
    ["pablo", (i: number) => `192.0.${i % 3}.${i % 100}`],
    ["nadie", (i: number) => `198.18.${i % 3}.${i % 100}`],
    ["paula", (i: number) => `2001:db8:${(i + 16).toString(16)}:1::7`],
  ])("%s: few are looked at, and his own phone isn't held up", async (name, address) => {
    const exists = name !== "nadie";
    if (exists) await addUser(name);
    const phone = exists ? (await signIn(name, "clave segura")).device : undefined;
    // The 300 addresses are all different. In the first two rows `i % 3` and `i % 100` repeat as a
    // pair only after 300 steps: 0 gives 0 and 0, 100 gives 1 and 0. In the third, `i + 16` runs
    // from 10 to 13b in hexadecimal and stands within the first 48 bits, so each is a network of
    // its own.
    const answers = await Promise.all(
      Array.from({ length: 300 }, (_, i) =>
        signInFrom(address(i), name, `intento ${i}`, i % 2 ? server : copy),
      ),
    );
    const looked = answers.filter((code) => code === "unauthenticated").length;
    expect(looked).toBeGreaterThanOrEqual(30);
    // No address guesses twice, so what stops the rest is counted by name, and over both servers.
    // A name without an account has to show the same figures, or the limit would tell which names
    // exist.
    expect(looked).toBeLessThanOrEqual(40);
    if (!exists) return;
    // Whoever comes now on a new device would have to wait too long.
    await expect
      .poll(() => signInFrom("203.0.113.98", name, "otro intento"), { timeout: 30_000 })
      .toBe("resource-exhausted");
    // Comes from an address not used before, so only the device key can let it in. Its success
    // calls `clearAttempts`, on which the next sign-in, without a key, depends.
    expect(await signInFrom("203.0.113.99", name, "clave segura", server, phone)).toBe("open");
    // From now on that network is his.
    expect(await signInFrom("203.0.113.99", name, "clave segura")).toBe("open");
  });

  test("an address of the newer kind counts with all beside it", async () => {
    // The 20 addresses differ only after the first 48 bits. Counted singly, all 20 could be looked
    // at, since one name alone is allowed at least 30; counted as one address, at most 14 are.
    const answers = await Promise.all(
      Array.from({ length: 20 }, (_, i) => signInFrom(`2001:db8:5:${i}::1`, "otra", `intento ${i}`)),
    );
    expect(answers.filter((code) => code === "unauthenticated").length).toBeLessThanOrEqual(14);
  });

  test("a key that a browser has spoiled keeps nobody out", async () => {
    await addUser("irma");
    expect(await signInFrom("203.0.113.50", "irma", "clave segura", server, "undefined")).toBe("open");
  });
});

describe("a session ends at once and everywhere", () => {
  // Any failure counts as closed, whatever its cause. That is why the tests first see the session
  // open before they end it.
  const isOpen = (token: string, at: TestServer) =>
    at.ask("query", { collection: "clientes" }, token).then(
      () => true,
      () => false,
    );

  test("when its owner signs out", async () => {
    await addUser("eva");
    const { token } = await signIn("eva", "clave segura");
    expect([await isOpen(token, server), await isOpen(token, copy)]).toEqual([true, true]);
    await server.ask("signOut", {}, token);
    expect(await isOpen(token, server)).toBe(false);
    // Polled, because the other server may learn of the sign-out a moment later; the one that
    // handled it must refuse at once.
    await expect.poll(() => isOpen(token, copy)).toBe(false);
  });

  test("when the person is switched off; he may still read why", async () => {
    await addUser("rosa");
    const { token, uid } = await signIn("rosa", "clave segura");
    expect(await isOpen(token, copy)).toBe(true);
    // Changes only the profile. The `active: false` expected in `auth_users` below comes from
    // `alignSignInEntries`, which carries `activo` over.
    await server.host().store.commit(async (tx) => tx.update("usuarios", "rosa", { activo: false }));
    await expect.poll(() => isOpen(token, copy)).toBe(false);
    // `readCaller` still gives the account, its `userId` and its `roleId` here, but no `actor`.
    // That leaves a person his own entry and profile, and nobody else's.
    const { document } = await copy.ask("get", { collection: "auth_users", id: uid }, token);
    expect(document?.data).toMatchObject({ active: false });
    expect(await copy.ask("get", { collection: "usuarios", id: "rosa" }, token)).toMatchObject({
      document: { data: { activo: false } },
    });
    await expect(copy.ask("get", { collection: "usuarios", id: "ana" }, token)).rejects.toMatchObject({
      code: "permission-denied",
    });
  });

  test("and its live queries with it, when a right is lost", async () => {
    await server
      .host()
      .store.commit(async (tx) => tx.set("roles", "temporal", { permissions: ["ofertas:ver"] }));
    const person = await server.addPerson({ roleId: "temporal" });
    const page = await openTestPage(copy, person.token);
    expect(await page.listen({ collection: "ofertas" })).toMatchObject({ type: "snapshot", reset: true });
    expect(await page.listen({ collection: "clientes" })).toMatchObject({ type: "snapshot" });
    // Set up before the commit, so that the message can't arrive unheard. Listeners are numbered
    // in the order of the `listen` calls: 1 is `ofertas`, 2 is `clientes`.
    const ended = page.next((message) => message.type === "failure");
    await server.host().store.commit(async (tx) => tx.set("roles", "temporal", { permissions: [] }));
    expect(await ended).toMatchObject({ listener: 1, error: { code: "permission-denied" } });
    // What he may still read goes on.
    const change = page.next((message) => message.type === "snapshot" && message.listener === 2);
    await server.host().store.commit(async (tx) => tx.set("clientes", "C1", { nombre: "Tienda" }));
    expect(await change).toMatchObject({ reset: false, changes: [{ type: "added" }] });
    page.close();
  });
});

describe("an account that nothing links yet", () => {
  // As records from an older system come: profile and account, nothing between them, or a profile that is gone.
  test.each([null, { userId: "ido", roleId: "vendedor", username: "viejo" }])(
    "is linked when its owner signs in (before: %o)",
    async (entry) => {
      const { store } = server.host();
      // Both rows run on the same database, so each needs a name of its own.
      const name = entry ? "viejo" : "antiguo";
      const { uid } = await addUser(name);
      await store.commit(async (tx) => {
        tx.delete("usuarios_secretos", name);
        tx.delete("auth_users", uid);
      });
      if (entry) await store.commit(async (tx) => tx.set("auth_users", uid, entry));
      const { token } = await signIn(name, "clave segura");
      // The sign-in itself writes only `usuarios_secretos`: `linkProfile` finds the profile by its
      // username, as the secret is gone, and stores the `uid` there. `align` then builds this
      // entry from the profile, replacing a `userId` that led nowhere.
      expect(await store.get("auth_users", uid)).toMatchObject({
        userId: name,
        roleId: "vendedor",
        username: name,
        authEmail: `${name}@${DOMAIN}`,
        active: true,
      });
      expect(await server.ask("query", { collection: "clientes" }, token)).toHaveProperty("documents");
    },
  );

  test("finds its own profile, and links itself to no other", async () => {
    const { store } = server.host();
    const { uid } = await addUser("nuevo");
    const { token } = await signIn("nuevo", "clave segura");
    // Done after the sign-in, which would otherwise link the account again. The session stays, but
    // its caller now has a `userId` found by `findOwnProfile` and no `actor`.
    await store.commit(async (tx) => {
      tx.delete("auth_users", uid);
      tx.delete("usuarios_secretos", "nuevo");
    });
    const byName = (username: string) =>
      server.ask(
        "query",
        {
          collection: "usuarios",
          filters: [{ field: "username", operator: "==", value: username }],
          limit: 1,
        },
        token,
      );
    expect(await byName("nuevo")).toMatchObject({ documents: [{ id: "nuevo" }] });
    await expect(byName("ana")).rejects.toMatchObject({ code: "permission-denied" });

    const link = (userId: string, requestId: string) =>
      server.ask(
        "write",
        {
          requestId,
          writes: [
            {
              type: "merge",
              collection: "auth_users",
              id: uid,
              data: {
                userId,
                roleId: "vendedor",
                username: userId,
                authEmail: `nuevo@${DOMAIN}`,
                active: true,
              },
            },
          ],
        },
        token,
      );
    await expect(link("ana", "l1")).rejects.toMatchObject({ code: "permission-denied" });
    await link("nuevo", "l2");
    // Another person's profile, refused above, becomes readable once the entry is linked and the
    // caller has an `actor`. Polling allows for a session that takes a moment to notice.
    await expect.poll(async () => (await byName("ana")).documents).toHaveLength(1);
  });
});
