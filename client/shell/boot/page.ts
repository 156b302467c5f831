import { pageClock, recordStartupMetric } from "../../data/metrics/startupMetrics";
import { isNativeWrapper } from "../../ui/platform";
import "../contract";
import { createInterruptionTest, isEditable } from "./interruption";
import { isLocalDevelopment, removeServiceWorkers } from "./localDevelopment";
import { cleanLegacyReloadParameters, confirmOpenedVersion } from "./openedVersion";
import { installSplash } from "./splash";

/** The second script of the index page. It runs while the page is read, before the application's module. */

declare const __APP_VERSION__: string;

const RELOAD_RETRY_MS = 15_000;

window.APP_VERSION = __APP_VERSION__;
cleanLegacyReloadParameters();
confirmOpenedVersion(__APP_VERSION__);
installSplash();

const interruption = createInterruptionTest(Date.now());
for (const event of ["pointerdown", "keydown", "touchstart", "input", "submit"]) {
  window.addEventListener(event, () => interruption.noteActivity(Date.now()), {
    capture: true,
    passive: true,
  });
}
window.__TALVO_MARK_SESSION_BUSY__ = (durationMs) => interruption.markBusy(Date.now(), durationMs);
window.__TALVO_CAN_INTERRUPT_SESSION__ = (ignoreRecentActivity) =>
  interruption.canInterrupt(
    Date.now(),
    { editing: isEditable(document.activeElement), hidden: document.visibilityState === "hidden" },
    ignoreRecentActivity === true,
  );

window.hardReloadApp = function hardReloadApp(reason) {
  // The coordinator has asked already, and the user has agreed.
  if (reason !== "service-worker-update" && window.__TALVO_CAN_INTERRUPT_SESSION__?.() === false) {
    console.info("[App] Recarga aplazada por sesión activa:", reason ?? "manual");
    setTimeout(() => hardReloadApp(reason), RELOAD_RETRY_MS);
    return;
  }
  console.info("[App] Recargando app:", reason ?? "manual");
  window.showSplash?.();
  location.reload();
};

if (isLocalDevelopment(location)) void removeServiceWorkers();
else if (!isNativeWrapper() && "serviceWorker" in navigator) loadUpdater();

/** A script of its own, which neither the page nor the application waits for. */
function loadUpdater(): void {
  recordStartupMetric("service-worker:start", pageClock());
  const script = document.createElement("script");
  script.async = true;
  script.src = `/app-updater.js?v=${encodeURIComponent(__APP_VERSION__)}`;
  document.head.append(script);
}
