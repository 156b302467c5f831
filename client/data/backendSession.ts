import { type BackendUser, createBackend } from "../backend";
import { followClock } from "../base/clockSet";
import { isIosDevice } from "../base/iosDevice";
import { pageSettings } from "../base/pageSettings";
import { getRuntimeMode } from "./runtimeMode";

/** The one backend of this page, chosen when it is loaded, and who is signed in to it. */

const mode = getRuntimeMode();
const backend = createBackend({ project: mode });

export const {
  auth: backendAuth,
  documents: backendDb,
  files: cloudStorage,
  functions: backendFunctions,
} = backend;

/** Keeps the copies of the projects apart on the device. */
export const backendProjectId: string =
  (mode === "demo" ? pageSettings.projectIds.demo : undefined) ?? pageSettings.projectIds.production;

/**
 * The present moment by the server's clock. What says "complete until now" must use it: with a device that runs
 * ahead, the changes of the next minutes would never be asked for.
 */
export const serverNow: () => number = backend.now;
followClock(serverNow);

/** The same, once the server has answered for the first time: until then only the device's clock is known. */
export const confirmedNow: () => Promise<number> = backend.confirmedNow;

const USER_TIMEOUT_MS = 15_000;

/** Every reader of backend data waits for this first: a stored session has been restored, or none was found. */
export function waitForAuthReady(): Promise<void> {
  return backendAuth.ready();
}

/** The signed-in user, waiting for one for so long. */
export async function requireAuthenticatedUser(timeoutMs = USER_TIMEOUT_MS): Promise<BackendUser> {
  await waitForAuthReady();
  const user = backendAuth.currentUser ?? (await nextUser(Math.max(1000, timeoutMs)));
  await user.getToken();
  return user;
}

function nextUser(timeoutMs: number): Promise<BackendUser> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      stop();
      reject(new Error("La sesión segura del servidor no terminó de restaurarse."));
    }, timeoutMs);
    const stop = backendAuth.onChange((user) => {
      if (!user) return;
      clearTimeout(timer);
      stop();
      resolve(user);
    });
  });
}

/** Chooses how long the next sign-in is remembered. */
export async function configureAuthPersistence(remember: boolean): Promise<void> {
  if (!remember && !isIosStandalonePwa()) {
    await backendAuth.setPersistence("session");
    return;
  }
  try {
    await backendAuth.setPersistence("database");
  } catch (error) {
    console.warn(
      "[Auth] IndexedDB no disponible para conservar la sesión; usando almacenamiento local:",
      error,
    );
    // Without any storage the session lasts as long as the page.
    await backendAuth.setPersistence("local").catch(() => undefined);
  }
}

export function signOutBackend(): Promise<void> {
  return backendAuth.signOut();
}

/**
 * An application on the home screen of an iPhone or iPad. Its storage for a tab ends whenever it is put away, so a
 * session has to outlive that.
 */
function isIosStandalonePwa(): boolean {
  if (typeof window === "undefined" || !isIosDevice()) return false;
  const onHomeScreen = "standalone" in navigator && navigator.standalone === true;
  return onHomeScreen || window.matchMedia("(display-mode: standalone)").matches;
}
