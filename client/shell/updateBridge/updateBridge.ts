/*
 * Tells the waiting worker of the target version to activate, and leaves the page as soon as the
 * active or controlling worker reports that version. Worker events and a regular look both call
 * `verify`, so a missed event only costs a moment. After twenty seconds the looking ends and a
 * button leads back instead.
 */
import { readWorkerVersion, send } from "../workerVersion";
import { returnAddress } from "./returnAddress";

/** Stands between two versions: activates the one that waits, and goes back once it has taken over. */

const WORKER_ANSWER_MS = 900;
const LOOK_EVERY_MS = 350;
const GIVE_UP_MS = 20_000;

const parameters = new URLSearchParams(location.search);
const target = parameters.get("target") ?? "";
const { serviceWorker } = navigator;

function finish(): void {
  // `replace` keeps this page out of the history, so the back button doesn't return to it.
  location.replace(returnAddress(parameters.get("return"), location));
}

async function verify(): Promise<void> {
  if (!target) return;
  try {
    const registration = await serviceWorker.getRegistration("/");
    const workers = [registration?.active, serviceWorker.controller];
    const versions = await Promise.all(workers.map((worker) => readWorkerVersion(worker, WORKER_ANSWER_MS)));
    if (versions.includes(target)) finish();
  } catch {
    // Asked again in a moment.
  }
}

async function resumeActivation(): Promise<void> {
  try {
    const waiting = (await serviceWorker.getRegistration("/"))?.waiting;
    // A waiting worker of another version is left alone: with target "2", a waiting "3" isn't told
    // anything.
    if (!waiting || (await readWorkerVersion(waiting, WORKER_ANSWER_MS)) !== target) return;
    send(waiting, { type: "SKIP_WAITING", targetVersion: target });
  } catch {
    // The version may still become active by itself.
  }
}

const button = document.getElementById("return");
button?.addEventListener("click", finish);
if (serviceWorker) {
  // Registered before `resumeActivation` is called, so the change of worker that it causes is
  // heard.
  serviceWorker.addEventListener("controllerchange", () => void verify());
  serviceWorker.addEventListener("message", ({ data }) => {
    if (data?.type === "UPDATE_ACTIVATED") void verify();
  });
  void resumeActivation();
  void verify();
}
const looking = setInterval(() => void verify(), LOOK_EVERY_MS);
// The listeners stay, so a worker that takes over later still leads back without a press. A
// browser without service workers also ends here, since `verify` swallows its error each time.
setTimeout(() => {
  clearInterval(looking);
  if (button) button.hidden = false;
  const detail = document.getElementById("detail");
  if (detail) {
    detail.textContent = "La versión anterior sigue disponible. Puedes volver e intentarlo nuevamente.";
  }
}, GIVE_UP_MS);
