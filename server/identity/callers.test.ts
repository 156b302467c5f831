/*
 * Checks two things that go wrong only with time: a remembered session must still be noted as
 * used, and a password replaced in the middle of a sign-in must not count. Both tests share one
 * store, and each adds a person of its own.
 */
import { afterEach, expect, test, vi } from "vitest";
import { DIA_MS } from "#domain/tiempo";
import type { DocumentStore } from "../documents/transaction";
import { forThisFile } from "../testing/forThisFile";
import { addPerson } from "../testing/testCompany";
import { openTestStore } from "../testing/testDatabase";
import { changePassword, SESSIONS } from "./accounts";
import { keepingPeopleInStep } from "./alignedStore";
import { createCallers } from "./callers";
import { hashPassword } from "./passwords";
import { signIn, tokenDigest } from "./signIn";

const DOMAIN = "usuarios.talvo.local";

const testStore = await forThisFile(openTestStore);
afterEach(() => vi.useRealTimers());

test("a session in daily use is noted as used, however long the server remembers it", async () => {
  const store = keepingPeopleInStep(testStore.store, DOMAIN);
  const { token } = await addPerson(store, DOMAIN, { permissions: [] });
  const callers = createCallers(store, testStore.store.journal, DOMAIN);
  const used = async () => Number((await store.get(SESSIONS, tokenDigest(token)))?.usada);
  expect((await callers.of(token, "127.0.0.1")).account).not.toBeNull();
  const before = await used();
  // Two days outlast the one day for which `createCallers` remembers an answer, so the next call
  // reads the session again and notes its use. Only `Date` is faked; real timers keep running for
  // the database.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 2 * DIA_MS });
  expect((await callers.of(token, "127.0.0.1")).account).not.toBeNull();
  expect(await used()).toBeGreaterThan(before + DIA_MS);
  callers.close();
});

test("a password that is changed while somebody signs in with the old one lets nobody in", async () => {
  const { store } = testStore;
  const { uid, userId } = await addPerson(store, DOMAIN, { permissions: [] });
  const [old, next] = await Promise.all([hashPassword("la de antes"), hashPassword("la de ahora")]);
  await store.commit((tx) => changePassword(tx, uid, old));
  const credentials = {
    email: `${userId}@${DOMAIN}`,
    password: "la de antes",
    address: "1",
    loginDomain: DOMAIN,
  };
  // Passes everything on but `query`; the methods are bound because they are handed over apart
  // from their store.
  const changing: DocumentStore = {
    project: store.project,
    get: store.get.bind(store),
    getMany: store.getMany.bind(store),
    count: store.count.bind(store),
    figures: store.figures.bind(store),
    commit: store.commit.bind(store),
    // The account is found with the old hash, and the password changes before `signIn` gets to see
    // it.
    async query(query) {
      const found = await store.query(query);
      await store.commit((tx) => changePassword(tx, uid, next));
      return found;
    },
  };
  await expect(signIn(changing, credentials)).rejects.toMatchObject({ code: "unauthenticated" });
  // The new password works, so the refusal above was due to the old one.
  expect(await signIn(store, { ...credentials, password: "la de ahora" })).toMatchObject({ uid });
});
