import { type DBSchema, openDB } from "idb";
import type { SessionGrant } from "#domain/protocol";
import { heldDatabase } from "../base/database";
import type { SessionPersistence } from "./types";

/** Where a session outlives the page. Each place holds at most one session a project. */
export interface SessionStore {
  read(project: string): Promise<SessionGrant | null>;
  /** Fails when the device has no such place. */
  write(project: string, grant: SessionGrant): Promise<void>;
  clear(project: string): Promise<void>;
  /** Fails when the device has no such place. */
  probe(): Promise<void>;
}

export const sessionStores: Record<SessionPersistence, SessionStore> = {
  session: textStore(() => globalThis.sessionStorage),
  database: databaseStore(),
  local: textStore(() => globalThis.localStorage),
};

/** By this the server knows the browser of somebody who has signed in on it, whoever guesses at his password elsewhere. */
const deviceKey = (project: string) => `talvo_backend_device:${project}`;

export function readDevice(project: string): string | undefined {
  try {
    return globalThis.localStorage.getItem(deviceKey(project)) ?? undefined;
  } catch {
    return undefined;
  }
}

export function keepDevice(project: string, device: string): void {
  try {
    globalThis.localStorage.setItem(deviceKey(project), device);
  } catch {
    // Without storage each sign-in is one on a new device.
  }
}

function textStore(storage: () => Storage | undefined): SessionStore {
  const key = (project: string) => `talvo_backend_session:${project}`;
  const required = () => {
    const found = storage();
    if (!found) throw new Error("El dispositivo no tiene almacenamiento.");
    return found;
  };
  return {
    read: async (project) => readGrant(JSON.parse(required().getItem(key(project)) ?? "null")),
    write: async (project, grant) => required().setItem(key(project), JSON.stringify(grant)),
    clear: async (project) => required().removeItem(key(project)),
    probe: async () => {
      required();
    },
  };
}

interface SessionDatabase extends DBSchema {
  sessions: { key: string; value: SessionGrant };
}

function databaseStore(): SessionStore {
  const open = heldDatabase((forget) =>
    openDB<SessionDatabase>("talvo-backend-session", 1, {
      upgrade: (database) => {
        database.createObjectStore("sessions");
      },
      terminated: forget,
    }),
  );
  return {
    read: async (project) => readGrant(await (await open()).get("sessions", project)),
    write: async (project, grant) => {
      await (await open()).put("sessions", grant, project);
    },
    clear: async (project) => (await open()).delete("sessions", project),
    probe: async () => {
      await open();
    },
  };
}

function readGrant(stored: unknown): SessionGrant | null {
  if (typeof stored !== "object" || stored === null) return null;
  const { token, uid, email }: { token?: unknown; uid?: unknown; email?: unknown } = stored;
  if (typeof token !== "string" || typeof uid !== "string" || typeof email !== "string") return null;
  return { token, uid, email };
}
