import { createHash, randomBytes } from "node:crypto";
import type { SessionGrant } from "#domain/protocol";
import { aTexto } from "#domain/texto";
import { DIA_MS } from "#domain/tiempo";
import type { DocumentStore, Transaction } from "../documents/transaction";
import { Refusal } from "../refusal";
import { Turns } from "../turns";
import { ACCOUNTS, findAccount, SESSIONS } from "./accounts";
import { type Attempt, clearAttempts, countAttempt, lineOf, tooManyAttempts } from "./attempts";
import { pretendToVerify, verifyPassword } from "./passwords";
import { findOwnProfile } from "./readCaller";

/** A session that nobody has used for so long has ended: the device is lost or its storage was cleared. */
export const SESSION_LIFE_MS = 90 * DIA_MS;

/** Opens a session. A wrong name and a wrong password look alike, in words and in time. */
export async function signIn(
  store: DocumentStore,
  request: { email: string; password: string; device?: string; address: string; loginDomain: string },
): Promise<SessionGrant & { device: string }> {
  const email = request.email.trim().toLowerCase();
  const { address, device = randomKey() } = request;
  const attempt = { email, address, device };
  const account = await findByPassword(store, attempt, request.password);
  if (!account) throw wrongCredentials();

  const token = randomKey();
  await store.commit(async (tx) => {
    // A password that was changed meanwhile has ended all sessions: no new one may come after them.
    const present = await tx.get(ACCOUNTS, account.uid);
    if (present?.passwordHash !== account.passwordHash) throw wrongCredentials();
    await clearAttempts(tx, attempt);
    await forgetOldSessions(tx);
    await linkProfile(tx, { uid: account.uid, email, loginDomain: request.loginDomain });
    tx.create(SESSIONS, tokenDigest(token), { uid: account.uid, usada: tx.now });
  });
  return { token, uid: account.uid, email, device };
}

/**
 * So many may wait in one line to sign in: in a longer one the last would have hung up before his turn. On its first morning a
 * whole company waits in the line of its network.
 */
const inLine = new Turns(100);
const lookedAt = new Turns(2);

async function findByPassword(store: DocumentStore, attempt: Attempt, password: string) {
  const line = await lineOf(store, attempt);
  const place = inLine.ask(line);
  try {
    if (!place.hasBegun()) throw tooManyAttempts();
    // Counted before the password is looked at: guesses sent at once must not slip through together.
    await countAttempt(store, attempt);
    const account = await findAccount(store, attempt.email);
    const right = await lookedAt.take(line, () =>
      account ? verifyPassword(password, account.passwordHash) : pretendToVerify(password),
    );
    return right ? account : null;
  } finally {
    place.end();
  }
}

const randomKey = () => randomBytes(32).toString("base64url");

/**
 * An account from an older system may have no sign-in entry, or one that names a profile which is gone: without it every
 * read of the new session would be refused. Its own profile is linked now, and the entry follows by itself.
 */
async function linkProfile(
  tx: Transaction,
  { uid, email, loginDomain }: { uid: string; email: string; loginDomain: string },
): Promise<void> {
  const entry = await tx.get("auth_users", uid);
  const linked = aTexto(entry?.userId);
  if (entry?.active === false || (linked && (await tx.get("usuarios", linked)))) return;
  const userId = await findOwnProfile(tx, email, loginDomain);
  if (!userId) return;
  const owner = aTexto((await tx.get("usuarios_secretos", userId))?.authUid);
  if (owner && owner !== uid && (await tx.get(ACCOUNTS, owner))) return;
  tx.merge("usuarios_secretos", userId, { authUid: uid, authEmail: email });
}

function wrongCredentials(): Refusal {
  return new Refusal("unauthenticated", "Usuario o contraseña incorrectos.");
}

export async function signOut(store: DocumentStore, token: string): Promise<void> {
  await store.commit(async (tx) => tx.delete(SESSIONS, tokenDigest(token)));
}

/** Sessions are stored under this, so that a copy of the database opens none of them. */
export function tokenDigest(token: string): string {
  return createHash("sha256").update(token).digest("hex");
}

async function forgetOldSessions(tx: Transaction): Promise<void> {
  const old = await tx.query({
    collection: SESSIONS,
    filters: [{ field: "usada", operator: "<", value: tx.now - SESSION_LIFE_MS }],
    limit: 50,
  });
  for (const { id } of old) tx.delete(SESSIONS, id);
}
