import "../contract";
import { UpdateCoordinator } from "./coordinator";
import { RuntimeRequests } from "./runtimeRequests";

/** The update coordinator as the page loads it, beside the application and independent of it. */

const CHECK_INTERVAL_MS = 30_000;

const requests: RuntimeRequests = new RuntimeRequests(
  () => coordinator.search.registration !== null,
  () => coordinator.check(),
  (version) => coordinator.offer(version),
);
const coordinator = new UpdateCoordinator(() => void requests.resolve());

navigator.serviceWorker.addEventListener("message", ({ data }) => coordinator.heard(data));
navigator.serviceWorker.addEventListener("controllerchange", coordinator.controllerChanged);
window.addEventListener("talvo:runtime-update-needed", ({ detail }) => requests.request(detail.message));
window.requestTalvoRuntimeUpdate = requests.request;
window.requestTalvoUpdateCheck = () => coordinator.check();
window.requestTalvoUpdate = () => void coordinator.requestUpdate();

const lookAgain = () => {
  void coordinator.check();
  void coordinator.resumeTransaction();
};
setInterval(() => void coordinator.check(), CHECK_INTERVAL_MS);
window.addEventListener("focus", lookAgain);
window.addEventListener("online", lookAgain);
document.addEventListener("visibilitychange", () => {
  if (document.visibilityState === "visible") lookAgain();
});
// Not after the registration: reopened from the home screen, some browsers hand that over late.
void coordinator.check();
coordinator.search.start();
