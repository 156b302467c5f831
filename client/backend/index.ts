import { API_PREFIX, type Project } from "#domain/protocol";
import { deviceClockMemory, ServerClock } from "./clock";
import { CONNECTION_TIMES, type ConnectionTimes, LiveConnection } from "./connection";
import { createDocuments, PATIENCE, type Patience } from "./documents";
import { createFiles } from "./files";
import { createFunctions } from "./functions";
import { PendingWrites } from "./pendingWrites";
import { Session } from "./session";
import type { Backend, BackendUser } from "./types";
import { Wire } from "./wire";

export interface BackendOptions {
  project: Project;
  /** Where the server stands, without a path. By default where the page comes from. */
  origin?: string;
  patience?: Patience;
  connectionTimes?: ConnectionTimes;
}

/** The backend of one project. A page has one; it is made in `client/data`. */
export function createBackend({
  project,
  origin = globalThis.location?.origin ?? "http://localhost:8080",
  patience = PATIENCE,
  connectionTimes = CONNECTION_TIMES,
}: BackendOptions): Backend {
  const address = `${origin}${API_PREFIX}/${project}`;
  const clock = new ServerClock(Date.now, deviceClockMemory());
  const wire = new Wire(address, clock);
  const session = new Session(wire, project);
  const liveAddress = `${address.replace(/^http/, "ws")}/live`;
  const connection = new LiveConnection(liveAddress, clock, () => session.token(), connectionTimes);
  // The first report only restores the stored session, and the connection waits for that by itself.
  let listeningAs: BackendUser | null | undefined;
  session.onChange((user) => {
    if (listeningAs !== undefined && user !== listeningAs) connection.restart();
    listeningAs = user;
  });
  return {
    documents: createDocuments(session.request, connection, new PendingWrites(), patience),
    auth: session,
    files: createFiles(wire, session),
    functions: createFunctions(session.request),
    now: () => clock.now(),
    async confirmedNow() {
      // A refusal tells the time as well.
      const asked = clock.isSet ? null : session.request("session", {});
      await asked?.catch((error: unknown) => {
        if (!clock.isSet) throw error;
      });
      return clock.now();
    },
  };
}

export { BackendError, isUnanswered } from "./failure";
export { pictureHere } from "./files";
export type * from "./types";
