import { bringUpToDate } from "../../base/olderBrowsers";
import { pageClock, recordStartupMetric } from "../../data/metrics/startupMetrics";
import { isNativeWrapper } from "../../ui/platform";
import "../contract";
import { NativeReleaseCheck } from "../native/releaseCheck";
import { reloadPage } from "../reloadPage";
import { createInterruptionTest, isEditable } from "./interruption";
import { isLocalDevelopment, removeServiceWorkers } from "./localDevelopment";
import { cleanLegacyReloadParameters, confirmOpenedVersion } from "./openedVersion";
import { retryAppBoot, showAppBootRecovery } from "./recovery";
import { beginFatalRuntimeRecovery, followRuntimeFailures } from "./runtimeFailures";
import { installSplash } from "./splash";
import { BootWatchdog } from "./watchdog";

/** The second script of the index page. It runs while the page is read, before the application's module. */

declare const __APP_VERSION__: string;

const RELOAD_RETRY_MS = 15_000;
/** The site itself. The phone application runs on an origin of its own and looks there for its newer packages. */
const CANONICAL_APP_ORIGIN: string = import.meta.env.VITE_APP_ORIGIN || location.origin;

bringUpToDate();
window.APP_VERSION = __APP_VERSION__;
cleanLegacyReloadParameters();
confirmOpenedVersion(__APP_VERSION__);
installSplash();

// The page's own clock: set back, the device's would keep the session busy for as long.
const now = () => performance.now();
const interruption = createInterruptionTest(now());
for (const event of ["pointerdown", "keydown", "touchstart", "input", "submit"]) {
  window.addEventListener(event, () => interruption.noteActivity(now()), {
    capture: true,
    passive: true,
  });
}
window.__TALVO_MARK_SESSION_BUSY__ = (durationMs) => interruption.markBusy(now(), durationMs);
window.__TALVO_CAN_INTERRUPT_SESSION__ = (ignoreRecentActivity) =>
  interruption.canInterrupt(
    now(),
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
  reloadPage();
};

const isLocal = isLocalDevelopment(location);
const isNative = isNativeWrapper();
if (isNative) new NativeReleaseCheck(CANONICAL_APP_ORIGIN).follow();
if (isLocal) void removeServiceWorkers();
else if (!isNative && "serviceWorker" in navigator) loadUpdater();

followRuntimeFailures();
if (isLocal && new URLSearchParams(location.search).get("preview") === "recovery") {
  window.__TALVO_RECOVERY_PREVIEW__ = true;
  beginFatalRuntimeRecovery("Vista previa local");
}
const watchdog = new BootWatchdog(() => void showAppBootRecovery(!isLocal && !isNative));
window.stopAppBootWatchdog = () => watchdog.stop();
document.getElementById("app-resume-retry")?.addEventListener("click", () => void retryAppBoot());
watchdog.start();

/** A script of its own, which neither the page nor the application waits for. */
function loadUpdater(): void {
  recordStartupMetric("service-worker:start", pageClock());
  const script = document.createElement("script");
  script.async = true;
  script.src = `/app-updater.js?v=${encodeURIComponent(__APP_VERSION__)}`;
  document.head.append(script);
}
