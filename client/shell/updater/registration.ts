import { Alarm } from "../alarm";

const START_TIMEOUT_MS = 8000;
const RETRY_MS = 5000;

/** Gets hold of the service worker's registration, which some browsers hand over late or at the second try only. */
export class RegistrationSearch {
  registration: ServiceWorkerRegistration | null = null;
  /** Somebody waits for it, so that it isn't put off until the application has started. */
  isUrgent = false;
  private readonly startAlarm = new Alarm();
  private readonly retryAlarm = new Alarm();
  private waitsForApplication = false;

  constructor(private readonly found: (registration: ServiceWorkerRegistration) => void) {}

  start = (): void => {
    if (this.registration || this.startAlarm.isSet) return;
    this.retryAlarm.clear();
    this.startAlarm.set(START_TIMEOUT_MS, () => {
      console.warn("[Updater] Safari tardó en entregar el Service Worker; reintentando.");
      this.start();
    });
    this.seek().catch((error: unknown) => {
      if (this.registration) return;
      this.startAlarm.clear();
      console.warn("[Updater] No fue posible iniciar el coordinador:", error);
      this.retryAlarm.set(RETRY_MS, this.start);
    });
  };

  private async seek(): Promise<void> {
    const { serviceWorker } = navigator;
    const known = await serviceWorker.getRegistration("/");
    if (!known && !this.isUrgent && !window.__TALVO_APP_USABLE__) {
      // The first installation loads the whole build, on the line that the application needs to start.
      this.startAlarm.clear();
      this.waitForApplication();
      return;
    }
    const registration =
      known ?? (await serviceWorker.register("/service-worker.js", { scope: "/", updateViaCache: "none" }));
    if (this.registration) return;
    this.startAlarm.clear();
    this.retryAlarm.clear();
    this.registration = registration;
    this.found(registration);
  }

  private waitForApplication(): void {
    if (this.waitsForApplication) return;
    this.waitsForApplication = true;
    window.addEventListener("talvo:app-usable", this.start, { once: true });
  }
}
