import { createHash } from "node:crypto";
import type { Fields } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { DIA_MS } from "#domain/tiempo";
import type { DocumentStore, Transaction } from "../documents/transaction";
import { Refusal } from "../refusal";

/**
 * How signing in has gone lately, for each e-mail at each address and for each address alone: {`fallos`, counted until
 * `hasta`; `libre`: when the next password is looked at; `conocido`: somebody has signed in so; `vence`}.
 */
const ATTEMPTS = "intentos_ingreso";
const COUNTED_MS = 15 * 60_000;
const KNOWN_MS = 90 * DIA_MS;
/** So long does an answer wait for its turn; who would wait longer is told to come again. */
const LONGEST_WAIT_MS = 5000;

/** Passwords are looked at without a pause up to so many failures, and then more and more slowly. */
interface Pace {
  free: number;
  firstPauseMs: number;
  longestPauseMs: number;
}
const PERSON: Pace = { free: 10, firstPauseMs: 1000, longestPauseMs: 60_000 };
/** A whole company may share an address: this is for who tries one name after the other. */
const ADDRESS: Pace = { free: 100, firstPauseMs: 250, longestPauseMs: 250 };

interface Failures {
  count: number;
  /** When the next password may be looked at. */
  freeAt: number;
}

export interface Attempt {
  personKey: string;
  addressKey: string;
}

/**
 * Counts an attempt to sign in as a failure until `clearAttempts` takes it back, and waits until its password may be
 * looked at. Guessing grows slower for who guesses; the same person elsewhere, and others beside him, don't notice.
 */
export async function countAttempt(store: DocumentStore, email: string, address: string): Promise<Attempt> {
  const network = networkOf(address);
  // Digests, because people type their password into the wrong field.
  const personKey = digest(`${network} ${email}`);
  const addressKey = digest(network);
  const pause = await store.commit(async (tx) => {
    const stored = await tx.getMany(ATTEMPTS, [personKey, addressKey]);
    const person = failuresOf(stored.get(personKey), tx.now);
    const all = failuresOf(stored.get(addressKey), tx.now);
    const isKnown = stored.get(personKey)?.conocido === true;
    const begins = Math.max(tx.now, person.freeAt, isKnown ? 0 : all.freeAt);
    if (begins - tx.now > LONGEST_WAIT_MS) {
      throw new Refusal("resource-exhausted", "Demasiados intentos. Intenta de nuevo más tarde.");
    }
    note(tx, personKey, oneMore(person, begins, PERSON), isKnown);
    note(tx, addressKey, oneMore(all, begins, ADDRESS), false);
    await forgetOld(tx);
    return begins - tx.now;
  });
  if (pause > 0) await new Promise((resolve) => setTimeout(resolve, pause));
  return { personKey, addressKey };
}

/** The password was right: the person starts afresh, the address loses this attempt only. */
export async function clearAttempts(tx: Transaction, { personKey, addressKey }: Attempt): Promise<void> {
  note(tx, personKey, { count: 0, freeAt: 0 }, true);
  const all = failuresOf((await tx.get(ATTEMPTS, addressKey)) ?? undefined, tx.now);
  note(tx, addressKey, { ...all, count: Math.max(0, all.count - 1) }, false);
}

function oneMore({ count, freeAt }: Failures, begins: number, pace: Pace): Failures {
  const beyond = count + 1 - pace.free;
  const pause = beyond < 0 ? 0 : Math.min(pace.longestPauseMs, pace.firstPauseMs * 2 ** beyond);
  return { count: count + 1, freeAt: Math.max(freeAt, begins + pause) };
}

function failuresOf(stored: Fields | undefined, now: number): Failures {
  const until = aNumero(stored?.hasta);
  // What lies further ahead was noted by a clock that was wrong.
  const counts = until > now && until <= now + COUNTED_MS;
  return counts
    ? { count: aNumero(stored?.fallos), freeAt: aNumero(stored?.libre) }
    : { count: 0, freeAt: 0 };
}

function note(tx: Transaction, key: string, { count, freeAt }: Failures, isKnown: boolean): void {
  const hasta = tx.now + COUNTED_MS;
  const vence = isKnown ? tx.now + KNOWN_MS : hasta;
  tx.set(ATTEMPTS, key, { fallos: count, libre: freeAt, hasta, vence, ...(isKnown && { conocido: true }) });
}

async function forgetOld(tx: Transaction): Promise<void> {
  const old = await tx.query({
    collection: ATTEMPTS,
    filters: [{ field: "vence", operator: "<", value: tx.now }],
    limit: 20,
  });
  for (const { id } of old) tx.delete(ATTEMPTS, id);
}

/** Whoever has one address of the newer kind has billions beside it: they count as one. */
function networkOf(address: string): string {
  if (!address.includes(":") || address.includes(".")) return address;
  const [beginning = ""] = address.split("::");
  return [...beginning.split(":"), "", "", "", ""].slice(0, 4).join(":");
}

function digest(text: string): string {
  return createHash("sha256").update(text).digest("hex");
}
