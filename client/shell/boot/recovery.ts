/*
 * Gives a start that is stuck a way out. A stalled boot first asks the update check whether
 * another version is published, and shows the recovery block if none is found and the application
 * hasn't loaded meanwhile. The block's button runs the repair: it updates the service worker,
 * activates a version that is waiting, makes sure the index page answers, and then reloads. Both
 * paths write to the same message element and find the button anew on each call, so a page without
 * these elements makes them do less instead of throwing.
 */
import { delay, withLimits } from "../../base/waiting";
import { reloadPage } from "../reloadPage";
import { DOWNLOAD_STALL_MS, readWorkerVersion, send } from "../workerVersion";

const UPDATE_CHECK_MS = 5000;
const CHECK_FUNCTION_WAIT_MS = 750;
const CHECK_FUNCTION_WAITS = 4;
const WORKER_UPDATE_MS = 30_000;
const ACTIVATION_MS = 30_000;

/** The block of the splash that offers a way out. */
export function revealRecovery({ message, action }: { message?: string; action?: string } = {}): void {
  const surface = document.getElementById("app-resume-surface");
  surface?.classList.add("is-stalled");
  surface?.setAttribute("aria-hidden", "false");
  if (message) say(message);
  const button = retryButton();
  if (!button) return;
  button.disabled = false;
  if (action) button.textContent = action;
}

let isChecking = false;

/** A start that is stuck: a newer version is offered by its own banner, else the way out is shown. */
export async function showAppBootRecovery(canCheckVersion: boolean): Promise<void> {
  // The flag is set before the first await, so a second call during the check returns at once
  // instead of asking again.
  if (window._appLoaded || isChecking) return;
  isChecking = true;
  const isReplaced = canCheckVersion && (await isNewerPublished());
  isChecking = false;
  // Loading is looked at again because the check can take seconds, and the application may have
  // opened by then.
  if (!isReplaced && !window._appLoaded) revealRecovery();
}

async function isNewerPublished(): Promise<boolean> {
  // The function comes from another script that may not have started: 4 waits of 750 ms give it 3
  // seconds. If it is still absent, the check below yields undefined and the answer is false.
  for (let waits = 0; !window.requestTalvoUpdateCheck && waits < CHECK_FUNCTION_WAITS; waits += 1) {
    await delay(CHECK_FUNCTION_WAIT_MS);
  }
  try {
    const check = Promise.resolve(window.requestTalvoUpdateCheck?.());
    const found = await within(UPDATE_CHECK_MS, check, "");
    // Object() turns null or undefined into an empty object, which can be taken apart without
    // throwing.
    const { updateAvailable, remote }: { updateAvailable?: unknown; remote?: unknown } = Object(found);
    // Versions aren't put in order: a remote one that merely differs from the running one counts
    // as newer.
    return updateAvailable === true || (Boolean(remote) && remote !== window.APP_VERSION);
  } catch {
    return false;
  }
}

/** The button: brings the newest version of what is installed and opens it, once the site answers. */
export async function retryAppBoot(): Promise<void> {
  const button = retryButton();
  if (!button) return;
  if (navigator.onLine === false) {
    say("Sin conexión. Revisa tu internet e intenta nuevamente.");
    return;
  }
  button.disabled = true;
  say("Comprobando y reparando la versión instalada…");
  try {
    await repairInstalledVersion();
    // Proves that the site answers before the current page is given up. The body isn't read; a
    // status outside 200 to 299 goes to the catch, which leaves the page open and the button
    // usable.
    const page = await fetch(`/index.html?recovery=${Date.now()}`, {
      cache: "no-store",
      credentials: "same-origin",
    });
    if (!page.ok) throw new Error("No fue posible descargar el inicio de la aplicación.");
    say("Versión reparada. Abriendo la aplicación…");
    reloadPage();
    button.disabled = false;
  } catch (error) {
    console.warn("[App] No fue posible recuperar el arranque:", error);
    say("No pudimos volver a conectar. Comprueba tu conexión e inténtalo de nuevo.");
    button.disabled = false;
  }
}

async function repairInstalledVersion(): Promise<void> {
  // A browser without service workers gives undefined here and a page without a registration does
  // too: there is nothing to repair, and the caller goes on to the fetch.
  const registration = await navigator.serviceWorker?.getRegistration("/");
  if (!registration) return;
  // Browsers may put it off for minutes. Opening what is installed anew often helps, too.
  await Promise.race([registration.update(), delay(WORKER_UPDATE_MS)]);
  // The update is found before it is downloaded.
  await Promise.race([installationEnds(registration.installing), delay(DOWNLOAD_STALL_MS)]);
  // Read only after both races. A worker that failed to install, or is still installing when the
  // time runs out, isn't waiting, and what is installed is opened anew.
  const { waiting } = registration;
  if (!waiting) return;
  const targetVersion = await readWorkerVersion(waiting);
  if (!targetVersion) throw new Error("No fue posible verificar la actualización descargada.");
  say("Activando la versión corregida…");
  // Listened for before the message is sent, so that a quick change of controller isn't missed.
  const controlled = new Promise<void>((resolve) => {
    navigator.serviceWorker.addEventListener("controllerchange", () => resolve(), { once: true });
  });
  send(waiting, { type: "SKIP_WAITING", targetVersion });
  await within(ACTIVATION_MS, controlled, "La activación de la actualización no respondió.");
}

async function installationEnds(worker: ServiceWorker | null | undefined): Promise<void> {
  // One change of state is enough: from "installing" a worker goes either to "installed" or to
  // "redundant".
  if (worker?.state !== "installing") return;
  await new Promise((resolve) => worker.addEventListener("statechange", resolve, { once: true }));
}

function within<Result>(timeoutMs: number, work: Promise<Result>, message: string): Promise<Result> {
  return withLimits(work, { timeoutMs, onTimeout: () => new Error(message) });
}

function say(text: string): void {
  const message = document.getElementById("app-resume-recovery-message");
  if (message) message.textContent = text;
}

function retryButton(): HTMLButtonElement | null {
  const button = document.getElementById("app-resume-retry");
  return button instanceof HTMLButtonElement ? button : null;
}
