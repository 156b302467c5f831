/*
 * Carries out what a page asks for in single requests, one handler for each operation of the
 * protocol. Handlers that read documents first ask whether the caller may read there, then wait
 * for their turn, and finally hold what was found against the test that the first step may have
 * returned. Writing waits in turns of its own. Refusals are thrown, so a handler that returns has
 * succeeded.
 */
import type { ServerResponse } from "node:http";
import { decodeDocuments, encodeFields } from "#domain/documents";
import type { Operation, Operations } from "#domain/protocol";
import { readingOf, requireReadable, requireVisible } from "../access/reading";
import { readBounded } from "../documents/mostDocuments";
import { countingReadings } from "../documents/passOn";
import { callFunction, onlyReads } from "../functions/dispatcher";
import { serverFunctions } from "../functions/index";
import type { Caller } from "../identity/readCaller";
import { signIn, signOut } from "../identity/signIn";
import type { ProjectHost } from "../project";
import { notSignedIn } from "../refusal";
import { readInTurn, writeInTurn } from "./asking";
import { askerOf } from "./senders";
import { writeDirectly } from "./write";

export interface Request {
  host: ProjectHost;
  caller: Caller;
  token: string | null;
  /** The sender's network address. */
  address: string;
  /** Where the answer will be written. */
  answer: ServerResponse;
}

export type Handler<Name extends Operation> = (
  sent: Operations[Name]["request"],
  request: Request,
) => Promise<Operations[Name]["result"]>;

const asker = ({ host, caller, address, answer }: Request) => askerOf(host, caller, address, answer);

/**
 * The mapped type demands a handler for each operation, with the request and result that belong to
 * its name.
 */
export const OPERATIONS: { [Name in Operation]: Handler<Name> } = {
  // `address` and `loginDomain` come after the spread, so credentials can't replace them with
  // values of their own.
  signIn: (credentials, { host, address }) =>
    signIn(host.store, { ...credentials, address, loginDomain: host.settings.page.loginDomain }),

  async signOut(_nothing, request) {
    const { host, caller, token } = request;
    // Without a valid session there is nothing to end, and the answer is the same: signing out
    // twice does no harm.
    if (token && caller.account) {
      await writeInTurn(asker(request), () => signOut(host.store, token));
      // Only after the session has ended: forgotten earlier, the caller could be looked up and
      // remembered again in between.
      host.callers.forget(token);
    }
    return {};
  },

  async session(_nothing, { caller }) {
    if (!caller.account) throw notSignedIn();
    return caller.account;
  },

  async get({ collection, id }, request) {
    const { host, caller, answer } = request;
    const test = requireReadable(caller, collection, { id, filters: [] });
    const read = () => host.store.get(collection, id);
    const data = await readInTurn(asker(request), answer, read);
    if (!data) return { document: null };
    // The right may depend on what the document holds, so it can only be decided after reading,
    // and before anything is returned.
    requireVisible(caller, test, [{ id, data }]);
    return { document: { id, data: encodeFields(data) } };
  },

  async query(query, request) {
    const { host, caller } = request;
    const test = requireReadable(caller, query.collection, readingOf(query.filters));
    const read = () => readBounded(query, host.queryRaw, (documents) => documents);
    const found = await readInTurn(asker(request), request.answer, read, ({ length }) => length);
    // The documents come encoded and leave so; they are decoded only if a test has to look into
    // them.
    if (test) requireVisible(caller, test, decodeDocuments(found));
    return { documents: found.map(({ id, data }) => ({ id, data })) };
  },

  async count({ collection, filters }, request) {
    const { host, caller } = request;
    const test = requireReadable(caller, collection, readingOf(filters));
    // A number can't be looked through for what the caller may not see.
    if (test) requireVisible(caller, () => false, [{ id: "", data: {} }]);
    const count = () => host.store.count(collection, filters);
    return { count: await readInTurn(asker(request), request.answer, count) };
  },

  write: (sent, request) =>
    writeInTurn(asker(request), () => writeDirectly(request.host, request.caller, sent)),

  async call({ name, payload }, request) {
    const { host, caller, answer } = request;
    // The call must get this `store`, not the host's: only readings through it are counted in
    // `documentsRead`.
    const { store, documentsRead } = countingReadings(host.store);
    const { settings } = host;
    const call = () => callFunction({ store, settings, functions: serverFunctions }, caller, name, payload);
    const called = serverFunctions.get(name);
    // The payload has a say in whether a call only reads. An unknown name takes the writing
    // branch, and `callFunction` refuses it there.
    const value =
      called && onlyReads(called, payload)
        ? await readInTurn(asker(request), answer, call, documentsRead)
        : await writeInTurn(asker(request), call);
    return { value };
  },
};
