/*
 * Compares the installed package with the published releases and hands a newer one to the pill,
 * which does the offering and installing. Page events, a first timer and
 * `window.requestTalvoUpdateCheck` all lead into `check`, which lets one comparison run at a time
 * and limits how often page events may ask. `compare` subscribes to the phone's reports, reads
 * both versions under one time limit and then shows or removes the pill. The pill's `isBusy` is
 * shared state: it keeps an update under way on screen even if a later check finds nothing newer.
 */
import { withLimits } from "../../base/waiting";
import type { AndroidRelease, AndroidReleaseManifest, InstalledInfo, NativeUpdaterPlugin } from "./plugin";
import { NativeUpdatePill } from "./updatePill";

const NATIVE_VERSION_MIN_INTERVAL_MS = 15_000;
const CHECK_MS = 12_000;
const FIRST_CHECK_MS = 1800;

type Reason = "initial" | "online" | "visibilitychange" | "focus" | "pageshow" | "release-event";

/** Inside the phone application, which is updated as a whole: looks for a newer package of it and offers that. */
export class NativeReleaseCheck {
  private readonly pill: NativeUpdatePill;
  private isChecking = false;
  private isReleaseCheckPending = false;
  /**
   * Minus infinity lets the first check through. With 0, the one after 1.8 seconds would count as
   * too early, since the page's clock starts near zero.
   */
  private lastCheckAt = Number.NEGATIVE_INFINITY;
  private isListening = false;

  constructor(private readonly siteOrigin: string) {
    this.pill = new NativeUpdatePill(siteOrigin);
  }

  follow(): void {
    // When a check is already running, the returned promise resolves at once, before the repeated
    // check has been made.
    window.requestTalvoUpdateCheck = () => this.check("release-event");
    window.addEventListener("online", () => void this.check("online"));
    window.addEventListener("focus", () => void this.check("focus"));
    window.addEventListener("pageshow", () => void this.check("pageshow"));
    document.addEventListener("visibilitychange", () => {
      if (document.visibilityState === "hidden") return;
      // Older phone applications don't tell what has become of the installer.
      if (!plugin()?.startUpdate) this.pill.isBusy = false;
      void this.check("visibilitychange");
    });
    setTimeout(() => void this.check("initial"), FIRST_CHECK_MS);
  }

  async check(reason: Reason): Promise<void> {
    const isRelease = reason === "release-event";
    if (this.isChecking) {
      // `||=` keeps a request that is already noted when a mere page event comes after it. Several
      // release events during one check lead to a single repetition.
      this.isReleaseCheckPending ||= isRelease;
      return;
    }
    // The page's own clock: the phone's may be put right in between.
    if (!isRelease && performance.now() - this.lastCheckAt < NATIVE_VERSION_MIN_INTERVAL_MS) return;
    // Set before the comparison, so a check that fails also counts towards the interval.
    this.lastCheckAt = performance.now();
    this.isChecking = true;
    try {
      await this.compare(reason);
    } catch (error) {
      console.warn("[App] No se pudo verificar version nativa:", error);
    }
    this.isChecking = false;
    if (!this.isReleaseCheckPending) return;
    this.isReleaseCheckPending = false;
    // `isChecking` must be false by now, or this call would only note itself as pending again.
    await this.check("release-event");
  }

  private async compare(reason: Reason): Promise<void> {
    const updater = plugin();
    if (!updater?.getInfo) {
      console.warn("[App] Esta instalacion aun no incluye el actualizador Android nativo.");
      return;
    }
    // Comes before the reading, so the phone's reports are heard even when the release list can't
    // be fetched.
    this.listen(updater);
    const [installed, release] = await this.readBoth(updater);
    // Compared as numbers, so "10" is above "9". A missing version becomes NaN, which is never
    // greater, and nothing is offered.
    const isNewer = Number(release.versionCode) > Number(installed.versionCode);
    if (!isNewer) {
      if (!this.pill.isBusy) this.pill.remove();
      return;
    }
    const names = [release.versionName, "actual:", installed.versionName, "motivo:", reason];
    console.info("[App] Nueva APK detectada:", ...names);
    this.pill.show(release, updater);
    // Reopened in the middle of it.
    if (Number(installed.targetVersionCode) === Number(release.versionCode)) this.pill.renderState(installed);
  }

  private listen(updater: NativeUpdaterPlugin): void {
    // Each check comes through here; without the mark every report would be rendered once per
    // check made.
    if (this.isListening || !updater.addListener) return;
    this.isListening = true;
    if (updater.startUpdate) {
      updater.addListener("nativeUpdateState", (state) => this.pill.renderState(state));
    } else updater.addListener("downloadProgress", ({ percent }) => this.pill.renderProgress(percent));
  }

  private async readBoth(updater: NativeUpdaterPlugin): Promise<[InstalledInfo, AndroidRelease]> {
    const control = new AbortController();
    const both = Promise.all([updater.getInfo(), this.readReleases(control.signal)]);
    const [installed, { releases }] = await withLimits(both, {
      timeoutMs: CHECK_MS,
      onTimeout() {
        control.abort();
        return new Error("La comprobación de versión excedió el tiempo de espera.");
      },
    });
    const { packageName } = installed;
    // Found by the package's own name; the key in `releases`, such as "entregador", plays no part.
    const release = Object.values(releases).find(({ applicationId }) => applicationId === packageName);
    if (!release) throw new Error(`No existe una actualizacion para ${packageName}.`);
    return [installed, release];
  }

  private async readReleases(signal: AbortSignal): Promise<AndroidReleaseManifest> {
    const address = `${this.siteOrigin.replace(/\/$/, "")}/downloads/android-updates.json?_=${Date.now()}`;
    const response = await fetch(address, { cache: "no-store", signal });
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    return response.json();
  }
}

function plugin(): NativeUpdaterPlugin | undefined {
  return window.TalvoNative?.NativeUpdater;
}
