import { type Project, type SessionGrant, SIGN_IN_FAILURES } from "#domain/protocol";
import { InFlight } from "../base/inFlight";
import { notify } from "../base/notify";
import { withLimits } from "../base/waiting";
import { BackendError, recoded } from "./failure";
import { keepDevice, readDevice, type SessionStore, sessionStores } from "./sessionStore";
import type { BackendAuth, BackendUser, SessionPersistence, Unsubscribe } from "./types";
import type { SendRequest, Wire } from "./wire";

const PLACES: readonly SessionPersistence[] = ["session", "database", "local"];
const SIGN_OUT_PERSIST_MS = 60_000;
/** Some phones never answer the first opening of a database; everything waits for the session. */
const RESTORE_MS = 5000;

/**
 * Who is signed in on this page, kept on the device as he wished. A tab stays with him, also when somebody else signs
 * in beside it; what ends his session in one tab ends it in all.
 */
export class Session implements BackendAuth {
  private grant: SessionGrant | null = null;
  private user: BackendUser | null = null;
  private persistence: SessionPersistence = "local";
  private readonly restored: Promise<void>;
  private readonly listeners = new Set<(user: BackendUser | null) => void>();
  private readonly verifying = new InFlight<void>();
  private readonly otherTabs: BroadcastChannel | null;

  constructor(
    private readonly wire: Wire,
    private readonly project: Project,
  ) {
    this.otherTabs = openChannel(`talvo-backend-session:${project}`);
    this.otherTabs?.addEventListener("message", ({ data: ended }) => {
      if (this.grant?.token === ended) void this.end();
    });
    this.restored = this.restore();
  }

  get currentUser(): BackendUser | null {
    return this.user;
  }

  ready(): Promise<void> {
    return this.restored;
  }

  onChange(listener: (user: BackendUser | null) => void): Unsubscribe {
    let listening = true;
    void this.restored.then(() => {
      if (!listening) return;
      this.listeners.add(listener);
      listener(this.user);
    });
    return () => {
      listening = false;
      this.listeners.delete(listener);
    };
  }

  async setPersistence(persistence: SessionPersistence): Promise<void> {
    await this.restored;
    // A tab that can keep nothing forgets him with the page: nobody has asked for more.
    if (persistence !== "session") await sessionStores[persistence].probe();
    this.persistence = persistence;
    if (this.grant) await this.keep(this.grant);
  }

  async signIn(email: string, password: string): Promise<BackendUser> {
    await this.restored;
    try {
      const known = readDevice(this.project);
      const credentials = { email, password, ...(known && { device: known }) };
      const { device, ...grant } = await this.wire.request("signIn", credentials, null);
      keepDevice(this.project, device);
      await this.keep(grant);
      return this.become(grant);
    } catch (error) {
      throw recoded(error, signInCode);
    }
  }

  /** The device forgets at once; the server is told as soon as it can be reached. */
  async signOut(): Promise<void> {
    await this.restored;
    const { grant } = this;
    if (!grant) return;
    const forgotten = this.end();
    this.otherTabs?.postMessage(grant.token);
    this.wire
      .request("signOut", {}, grant.token, { persistMs: SIGN_OUT_PERSIST_MS })
      .catch((error: unknown) =>
        console.warn("[Auth] El servidor no confirmó el cierre de la sesión:", error),
      );
    await forgotten;
  }

  async token(): Promise<string | null> {
    await this.restored;
    return this.grant?.token ?? null;
  }

  /** Requests in the name of whoever is signed in. */
  readonly request: SendRequest = async (operation, body, options) => {
    const token = await this.token();
    try {
      return await this.wire.request(operation, body, token, options);
    } catch (error) {
      // Some refusals say only that the profile is not active: whether the session itself ended must be asked.
      if (error instanceof BackendError && error.code === "unauthenticated") this.verifyLater();
      throw error;
    }
  };

  private verifyLater(): void {
    this.verify().catch(() => undefined);
  }

  /** Asks the server whether the session stands; it ends here too when it does not. */
  private async verify(): Promise<void> {
    const { grant } = this;
    if (!grant) return;
    await this.verifying.share(grant.token, async () => {
      try {
        await this.wire.request("session", {}, grant.token);
      } catch (error) {
        if (error instanceof BackendError && error.code === "unauthenticated" && this.grant === grant) {
          await this.end();
        }
        throw recoded(error, tokenCode);
      }
    });
  }

  private async restore(): Promise<void> {
    for (const place of PLACES) {
      const grant = await readQuietly(sessionStores[place], this.project);
      if (!grant) continue;
      this.persistence = place;
      await this.keepForTab(grant);
      this.become(grant);
      return;
    }
  }

  /** The device keeps one person at most: whoever signs in last. */
  private async keep(grant: SessionGrant): Promise<void> {
    await sessionStores[this.persistence].write(this.project, grant).catch((error: unknown) => {
      console.warn("[Auth] La sesión no se pudo conservar; durará hasta cerrar la página:", error);
    });
    for (const place of PLACES) if (place !== this.persistence) await this.clear(place);
    await this.keepForTab(grant);
  }

  private async keepForTab(grant: SessionGrant): Promise<void> {
    // Without such a place the tab shares what the device keeps.
    await sessionStores.session.write(this.project, grant).catch(() => undefined);
  }

  /** Leaves alone what the device has kept of somebody else since. */
  private async forget({ token }: SessionGrant): Promise<void> {
    for (const place of PLACES) {
      const kept = await readQuietly(sessionStores[place], this.project);
      if (kept?.token === token) await this.clear(place);
    }
  }

  private async clear(place: SessionPersistence): Promise<void> {
    // A place that the device lacks holds nothing to forget.
    await sessionStores[place].clear(this.project).catch(() => undefined);
  }

  private become(grant: SessionGrant): BackendUser {
    const user: BackendUser = {
      uid: grant.uid,
      email: grant.email,
      getToken: async (refresh = false) => {
        if (refresh) await this.verify();
        return grant.token;
      },
    };
    this.grant = grant;
    this.user = user;
    this.announce();
    return user;
  }

  private async end(): Promise<void> {
    const { grant } = this;
    this.grant = null;
    this.user = null;
    this.announce();
    if (grant) await this.forget(grant);
  }

  private announce(): void {
    for (const listener of [...this.listeners]) notify(() => listener(this.user));
  }
}

async function readQuietly(store: SessionStore, project: Project): Promise<SessionGrant | null> {
  const onTimeout = () => new Error("El dispositivo no entregó la sesión a tiempo.");
  try {
    return await withLimits(store.read(project), { timeoutMs: RESTORE_MS, onTimeout });
  } catch {
    return null; // Refused, damaged or stuck storage: the user signs in again.
  }
}

function openChannel(name: string): BroadcastChannel | null {
  return typeof window !== "undefined" && typeof BroadcastChannel !== "undefined"
    ? new BroadcastChannel(name)
    : null;
}

function signInCode(code: string): string {
  return new Map(Object.entries(SIGN_IN_FAILURES)).get(code) ?? tokenCode(code);
}

function tokenCode(code: string): string {
  switch (code) {
    case "unavailable":
    case "deadline-exceeded":
      return "auth/network-request-failed";
    case "unauthenticated":
      return "auth/user-token-expired";
    default:
      return `auth/${code}`;
  }
}
