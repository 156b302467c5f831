import { createHash } from "node:crypto";
import type { Fields } from "#domain/documents";
import type { DocumentStore, Transaction } from "../documents/transaction";
import { Refusal } from "../refusal";

/** {`momentos`, `vence`} for each e-mail and each sender's address that failed lately. */
const ATTEMPTS = "intentos_ingreso";
const WINDOW_MS = 15 * 60_000;
const LIMITS = { email: 10, address: 100 };

export interface Attempt {
  emailKey: string;
  addressKey: string;
  moment: number;
}

/** Notes an attempt to sign in as a failure until `clearAttempts` takes it back; refuses one too many. */
export function countAttempt(store: DocumentStore, email: string, address: string): Promise<Attempt> {
  // Digests, because people type their password into the wrong field.
  const emailKey = digest(`email ${email}`);
  const addressKey = digest(`address ${address}`);
  return store.commit(async (tx) => {
    const known = await tx.getMany(ATTEMPTS, [emailKey, addressKey]);
    const byEmail = recent(known.get(emailKey), tx.now);
    const byAddress = recent(known.get(addressKey), tx.now);
    if (byEmail.length >= LIMITS.email || byAddress.length >= LIMITS.address) {
      throw new Refusal("resource-exhausted", "Demasiados intentos. Intenta de nuevo más tarde.");
    }
    note(tx, emailKey, [...byEmail, tx.now]);
    note(tx, addressKey, [...byAddress, tx.now]);
    await forgetOld(tx);
    return { emailKey, addressKey, moment: tx.now };
  });
}

/** The password was right: the e-mail starts afresh, the address loses this attempt only. */
export async function clearAttempts(tx: Transaction, attempt: Attempt): Promise<void> {
  tx.delete(ATTEMPTS, attempt.emailKey);
  const byAddress = recent((await tx.get(ATTEMPTS, attempt.addressKey)) ?? undefined, tx.now);
  const others = byAddress.filter((moment) => moment !== attempt.moment);
  if (others.length === 0) tx.delete(ATTEMPTS, attempt.addressKey);
  else note(tx, attempt.addressKey, others);
}

function note(tx: Transaction, key: string, momentos: number[]): void {
  tx.set(ATTEMPTS, key, { momentos, vence: tx.now + WINDOW_MS });
}

function recent(stored: Fields | undefined, now: number): number[] {
  const momentos = Array.isArray(stored?.momentos) ? stored.momentos : [];
  return momentos.filter(
    (momento): momento is number => typeof momento === "number" && momento > now - WINDOW_MS,
  );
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
