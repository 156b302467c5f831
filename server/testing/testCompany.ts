import { randomUUID } from "node:crypto";
import type { Json, WriteFields } from "#domain/documents";
import type { Project } from "#domain/protocol";
import { aTexto } from "#domain/texto";
import type { DirectWrite } from "../access/change";
import { applyDirectWrites } from "../access/directWrites";
import type { DocumentStore } from "../documents/transaction";
import { callFunction } from "../functions/dispatcher";
import { serverFunctions } from "../functions/index";
import { createUser, SESSIONS } from "../identity/accounts";
import { keepingPeopleInStep } from "../identity/alignedStore";
import { readCaller } from "../identity/readCaller";
import { tokenDigest } from "../identity/signIn";
import { readSettings, type Settings } from "../settings";
import { ensureFirstRecords } from "../start/firstRecords";
import { openTestStore, type TestStore } from "./testDatabase";

/** Somebody of the company with an open session. */
export interface Person {
  uid: string;
  userId: string;
  roleId: string;
  token: string;
}

export interface NewPerson {
  userId?: string;
  roleId?: string;
  /** What the role grants; absent: the role exists already. */
  permissions?: readonly string[];
  rol?: WriteFields;
  profile?: WriteFields;
}

/** A company to call server functions in, without a network: `const company = await forThisFile(openTestCompany)`. */
export interface TestCompany {
  store: DocumentStore;
  settings: Settings;
  addPerson(person?: NewPerson): Promise<Person>;
  /** Calls a named function as that person; null: without a session. Throws what the page would be refused with. */
  call(person: Person | null, name: string, payload: unknown): Promise<{ [field: string]: Json }>;
  /** Writes documents as that person's page would, as far as he may. */
  writeAs(person: Person, ...batch: DirectWrite[]): Promise<void>;
  stop(): Promise<void>;
}

export async function openTestCompany(
  options: { project?: Project; environment?: Record<string, string> } = {},
): Promise<TestCompany & Pick<TestStore, "database">> {
  const { store: documents, database, stop } = await openTestStore(options.project);
  const settings = readSettings(options.environment ?? {});
  const { loginDomain } = settings.page;
  const store = keepingPeopleInStep(documents, loginDomain);
  await ensureFirstRecords(store);
  return {
    store,
    database,
    settings,
    stop,
    addPerson: (person) => addPerson(store, loginDomain, person),
    async writeAs({ uid }, ...batch) {
      const caller = await readCaller(store, { uid }, loginDomain);
      await store.commit((tx) => applyDirectWrites({ caller, tx, loginDomain, batch }));
    },
    async call(person, name, payload) {
      const caller = await readCaller(store, { uid: person?.uid ?? "" }, loginDomain);
      const sent: Json = JSON.parse(JSON.stringify(payload));
      const answer = await callFunction({ store, settings, functions: serverFunctions }, caller, name, sent);
      if (typeof answer !== "object" || answer === null || Array.isArray(answer))
        throw new Error("No record.");
      return answer;
    },
  };
}

/** Passwords are slow on purpose: the session is written as a sign-in would leave it. */
export async function addPerson(
  store: DocumentStore,
  loginDomain: string,
  person: NewPerson = {},
): Promise<Person> {
  const userId = person.userId ?? `u-${randomUUID().slice(0, 8)}`;
  // Where somebody works stands in the id of his role: one that is called "Vendedor" is a seller's.
  const roleId = person.roleId ?? `${aTexto(person.rol?.nombre) || "rol"}-${userId}`;
  const token = randomUUID();
  return store.commit(async (tx) => {
    const { permissions } = person;
    if (permissions)
      tx.set("roles", roleId, { nombre: roleId, ...person.rol, permissions: [...permissions] });
    const account = { userId, username: userId, roleId, passwordHash: "" };
    const profile = { displayName: userId, ...person.profile };
    const { uid } = await createUser(tx, loginDomain, { ...account, profile });
    tx.create(SESSIONS, tokenDigest(token), { uid, usada: tx.now });
    return { uid, userId, roleId, token };
  });
}

/** Being switched off has ended his sessions. */
export async function signInAgain(store: DocumentStore, { uid, token }: Person): Promise<void> {
  await store.commit(async (tx) => tx.set(SESSIONS, tokenDigest(token), { uid, usada: tx.now }));
}
