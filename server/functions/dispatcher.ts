import { createHash } from "node:crypto";
import { encodeValue, type Fields, type Json, Timestamp } from "#domain/documents";
import { tiempoDeVersion } from "#domain/tiempo";
import { passOn, readingsOf } from "../documents/passOn";
import { findRequest, needOfRequest, rememberRequest } from "../documents/rememberedRequests";
import type { DocumentStore, Figures, Need, Transaction } from "../documents/transaction";
import type { Actor } from "../identity/actor";
import type { Caller } from "../identity/readCaller";
import { notSignedIn, Refusal } from "../refusal";
import { serverTime } from "../serverClock";
import type { Settings } from "../settings";
import {
  type Call,
  INVALID_REQUEST,
  type NamedFunction,
  type ReadRequest,
  type StoredRequest,
} from "./function";

export interface FunctionHost {
  store: DocumentStore;
  settings: Settings;
  functions: ReadonlyMap<string, NamedFunction>;
}

/** Runs a named function for a caller: once for each request id, however often it is sent. */
export async function callFunction(
  host: FunctionHost,
  caller: Caller,
  name: string,
  received: Json,
): Promise<Json> {
  const actor = requireSession(caller);
  const called = host.functions.get(name);
  if (!called) throw new Refusal("not-found", "Esta operación no está disponible.");
  const requestId = readRequestId(received);
  const payload = called.prepare ? await called.prepare(received, actor, host.store) : received;

  if (called.inPortions || onlyReads(called, payload)) {
    requirePermission(called, actor);
    const { store, settings } = host;
    const inTransaction: Call["inTransaction"] = called.inPortions
      ? (work, needs) => store.commit((tx) => work(writingCall(tx, actor, settings)), needs)
      : noTransaction;
    const call: Call = { ...readingOnly(store), inTransaction, actor, settings };
    return answerJson(await called.read(payload).run(call));
  }
  const key = requestId ? { funcion: name, requestId, actorId: actor.userId } : null;
  // Before its turn: nobody else runs during that.
  const request = readEarly(called, payload);
  const needs = [...(key ? [needOfRequest(key)] : []), ...needsOf(request, actor)];
  return host.store.commit(async (tx) => {
    const call = writingCall(tx, actor, host.settings);
    const stored = key && (await findRequest(tx, key));
    // Before everything else: what is done must not be refused because a right or a record has changed since.
    if (stored) return answerAgain(call, called, request, stored);
    requirePermission(called, actor);
    const { run, remembered, content } = request();
    const answer = await run(call);
    const sent = answerJson(answer);
    const kept = remembered(answer);
    if (key) {
      const respuesta = kept === answer ? sent : answerJson(kept);
      rememberRequest(tx, key, { respuesta, huella: digest(content) });
    }
    return sent;
  }, needs);
}

/** Answers or refuses only when it is asked. */
function readEarly(called: NamedFunction, payload: Json): () => ReadRequest {
  try {
    const request = called.read(payload);
    return () => request;
  } catch (error) {
    return () => {
      throw error;
    };
  }
}

/** Only advice: what can't be told now is read when it is needed, or refused in its turn. */
function needsOf(request: () => ReadRequest, actor: Actor): readonly Need[] {
  try {
    return request().needs(actor);
  } catch {
    return [];
  }
}

/** What a function is called with inside a transaction. */
export function writingCall(tx: Transaction, actor: Actor, settings: Settings): Call {
  return { ...passOn(tx), figures: noFigures, inTransaction: noTransaction, actor, settings };
}

async function noFigures(): Promise<never> {
  throw new Error("A transaction was about to decide by figures that may be out of date.");
}

async function noTransaction(): Promise<never> {
  throw new Error("Only a function that works in portions begins transactions of its own.");
}

/** Never `permission-denied`: devices drop a kept money request on that code, and this says nothing about it. */
function requireSession(caller: Caller): Actor {
  if (!caller.account) throw notSignedIn();
  if (!caller.actor) {
    throw new Refusal("unauthenticated", "Tu sesión ya no es válida. Ingresa nuevamente.");
  }
  return caller.actor;
}

export function onlyReads({ readOnly = false }: NamedFunction, payload: Json): boolean {
  return typeof readOnly === "function" ? readOnly(payload) : readOnly;
}

function requirePermission({ permission, permissionMessage }: NamedFunction, actor: Actor): void {
  if (permission) actor.require(permission, permissionMessage);
}

/** The id stands in the payload or in its `opciones`; empty when the function has none. */
function readRequestId(payload: Json): string {
  const sent = member(payload, "requestId") ?? member(member(payload, "opciones"), "requestId");
  if (sent === undefined || sent === null) return "";
  const requestId = typeof sent === "string" ? sent.trim() : "";
  if (!/^[\w-]{1,200}$/.test(requestId)) throw new Refusal("invalid-argument", INVALID_REQUEST);
  return requestId;
}

function member(value: Json | undefined, name: string): Json | undefined {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return undefined;
  return Object.hasOwn(value, name) ? value[name] : undefined;
}

async function answerAgain(
  call: Call,
  called: NamedFunction,
  request: () => ReadRequest,
  stored: Fields,
): Promise<Json> {
  const respuesta = storedAnswer(stored);
  const again = called.repeatable ? request() : null;
  if (!again?.repeated) return { ...respuesta, repetido: true };
  const earlier: StoredRequest = {
    requestId: String(stored.requestId),
    respuesta,
    sameContent: stored.huella === digest(again.content),
  };
  return answerJson(await again.repeated(call, earlier));
}

function storedAnswer({ respuesta }: Fields): { [field: string]: Json } {
  return typeof respuesta === "object" && respuesta !== null ? answerJson(respuesta) : {};
}

/** The same for equal contents, in whatever order their fields were sent. */
function digest(content: unknown): string {
  const sorted = JSON.stringify(content ?? null, (_name, value: unknown) =>
    typeof value === "object" && value !== null && !Array.isArray(value)
      ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1)))
      : value,
  );
  return createHash("sha256").update(sorted).digest("hex");
}

/** An answer in the form in which values travel: records with their times as they are stored. */
function answerJson(answer: object): { [field: string]: Json } {
  return Object.fromEntries(
    Object.entries(answer)
      .filter(([, value]) => value !== undefined)
      .map(([field, value]) => [field, toJson(value)]),
  );
}

function toJson(value: unknown): Json {
  if (value === null || value === undefined) return null;
  if (typeof value === "string" || typeof value === "boolean") return value;
  if (typeof value === "number" && Number.isFinite(value)) return value;
  if (Array.isArray(value)) return value.map(toJson);
  if (value instanceof Timestamp) return encodeValue(value);
  if (typeof value === "object") return answerJson(value);
  throw new Error(`An answer can't hold a ${typeof value}: ${String(value)}.`);
}

/** The store with the face of a transaction, for functions that change nothing. */
function readingOnly(store: DocumentStore): Transaction & Figures {
  const refuse = () => {
    throw new Error("A function that only reads was about to write.");
  };
  const writes = { create: refuse, set: refuse, merge: refuse, update: refuse, delete: refuse };
  const { project } = store;
  const now = serverTime();
  return {
    ...readingsOf(store),
    ...writes,
    readAhead: async () => undefined,
    figures: (statement) => store.figures(statement),
    project,
    moment: tiempoDeVersion(now),
    now,
  };
}
