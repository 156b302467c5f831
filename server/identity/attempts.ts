import { createHash } from "node:crypto";
import type { Fields } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { DIA_MS } from "#domain/tiempo";
import type { DocumentStore, Transaction } from "../documents/transaction";
import { Refusal } from "../refusal";
import { amongStrangers, networkOf } from "./strangers";

/**
 * How signing in has gone lately, for each e-mail on each device, in each network and by itself, and for each network:
 * {`fallos`, counted until `hasta`; `libre`: when the next password is looked at; `conocido`: somebody has signed in so;
 * `vence`}.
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
/** Whoever guesses from many addresses guesses one name. */
const NAME: Pace = { ...PERSON, free: 30 };
/** A whole company may share an address: this is for who tries one name after the other. */
const ADDRESS: Pace = { free: 100, firstPauseMs: 250, longestPauseMs: 250 };

interface Failures {
  count: number;
  /** When the next password may be looked at. */
  freeAt: number;
}

export interface Attempt {
  email: string;
  /** The sender's network address. */
  address: string;
  /** What the browser got when somebody signed in on it; empty on a new one. */
  device: string;
}

/** Digests, because people type their password into the wrong field. */
const keysOf = ({ email, address, device }: Attempt) => ({
  onDevice: digest(`dispositivo ${device} ${email}`),
  inNetwork: digest(`${networkOf(address)} ${email}`),
  ofName: digest(`nombre ${email}`),
  ofNetwork: digest(networkOf(address)),
});

/**
 * In whose line a password waits to be looked at: that of its person where he has signed in on the device before, or one
 * guesser in an office would shut out his colleagues, and else that of the network. Strangers know names, too.
 */
export async function lineOf(store: DocumentStore, attempt: Attempt): Promise<string> {
  const { onDevice, ofName, ofNetwork } = keysOf(attempt);
  const device = await amongStrangers(attempt.address, () => store.get(ATTEMPTS, onDevice));
  return device?.conocido === true ? ofName : ofNetwork;
}

export function tooManyAttempts(): Refusal {
  return new Refusal("resource-exhausted", "Demasiados intentos. Intenta de nuevo más tarde.");
}

/**
 * Counts an attempt to sign in as a failure until `clearAttempts` takes it back, and waits until its password may be
 * looked at. Guessing grows slower for who guesses. Who has signed in on this device or in this network before is counted
 * apart there: nobody can lock him out from elsewhere.
 */
export async function countAttempt(store: DocumentStore, attempt: Attempt): Promise<void> {
  const keys = keysOf(attempt);
  const pause = await store.commit(async (tx) => {
    const stored = await tx.getMany(ATTEMPTS, Object.values(keys));
    const isKnown = (key: string) => stored.get(key)?.conocido === true;
    const counted = ((): [key: string, pace: Pace][] => {
      if (isKnown(keys.onDevice)) return [[keys.onDevice, PERSON]];
      if (isKnown(keys.inNetwork)) return [[keys.inNetwork, PERSON]];
      return [
        [keys.inNetwork, PERSON],
        [keys.ofName, NAME],
        [keys.ofNetwork, ADDRESS],
      ];
    })();
    const failures = counted.map(([key]) => failuresOf(stored.get(key), tx.now));
    const begins = Math.max(tx.now, ...failures.map(({ freeAt }) => freeAt));
    if (begins - tx.now > LONGEST_WAIT_MS) throw tooManyAttempts();
    for (const [key, pace] of counted) {
      note(tx, key, oneMore(failuresOf(stored.get(key), tx.now), begins, pace), isKnown(key));
    }
    await forgetOld(tx);
    return begins - tx.now;
  });
  if (pause > 0) await new Promise((resolve) => setTimeout(resolve, pause));
}

/**
 * The password was right: the person starts afresh on his device and in his network. Of the failures that others share
 * only this attempt is taken back.
 */
export async function clearAttempts(tx: Transaction, attempt: Attempt): Promise<void> {
  const keys = keysOf(attempt);
  for (const key of [keys.onDevice, keys.inNetwork]) note(tx, key, { count: 0, freeAt: 0 }, true);
  for (const key of [keys.ofName, keys.ofNetwork]) {
    const shared = failuresOf((await tx.get(ATTEMPTS, key)) ?? undefined, tx.now);
    if (shared.count > 0) note(tx, key, { ...shared, count: shared.count - 1 }, false);
  }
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

function digest(text: string): string {
  return createHash("sha256").update(text).digest("hex");
}
