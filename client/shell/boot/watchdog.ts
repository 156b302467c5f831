/*
 * Measures how long a start goes without a new phase while the page is visible, and calls `stuck`
 * after three slices of 20 seconds. Startup events, visibility and page events all lead to the
 * same pair: pausing saves what is left of the slice, resuming runs the rest. Once the application
 * has loaded, no further slice begins.
 */
import { Alarm } from "../alarm";
import type { StartupPhase } from "../contract";

const APP_BOOT_STALL_MS = 20_000;
const APP_BOOT_MAX_STALL_CHECKS = 3;
const PHASES: readonly StartupPhase[] = ["auth", "identity", "permissions", "interface", "login"];

/**
 * Notices a start that doesn't go on. Only the time that somebody looks at the page counts, and each phase of the start
 * begins anew: a slow phone with a slow network is no failure.
 */
export class BootWatchdog {
  private phase: StartupPhase | "modules" = "modules";
  private stalls = 0;
  private remainingMs = APP_BOOT_STALL_MS;
  private sliceStartedAt = 0;
  private readonly slice = new Alarm();
  private readonly listening = new AbortController();

  constructor(private readonly stuck: () => void) {}

  start(): void {
    const { signal } = this.listening;
    const options = { signal, passive: true };
    document.addEventListener(
      "visibilitychange",
      () => (document.visibilityState === "hidden" ? this.pause() : this.resume()),
      options,
    );
    window.addEventListener("pagehide", () => this.pause(), options);
    window.addEventListener("pageshow", () => this.resume(), options);
    window.addEventListener("talvo:startup-phase", ({ detail }) => this.enter(detail.phase), options);
    this.resume();
  }

  /** For good: the application shows. */
  stop(): void {
    this.pause();
    this.listening.abort();
  }

  private enter(phase: StartupPhase): void {
    // A phase announced twice in a row doesn't begin anew, or repeated events could put off the
    // stall for ever.
    if (window._appLoaded || !PHASES.includes(phase) || phase === this.phase) return;
    // Paused before the reset: pausing writes the remaining time, and resuming does nothing while
    // a slice runs.
    this.pause();
    this.phase = phase;
    this.stalls = 0;
    this.remainingMs = APP_BOOT_STALL_MS;
    this.resume();
  }

  private resume(): void {
    if (isOver() || this.slice.isSet) return;
    this.sliceStartedAt = performance.now();
    this.slice.set(this.remainingMs, () => {
      this.remainingMs = 0;
      this.inspect();
    });
  }

  private pause(): void {
    if (!this.slice.isSet) return;
    this.slice.clear();
    // Hidden after 12 of its 20 seconds, a slice has 8 left when the page is seen again.
    this.remainingMs = Math.max(0, this.remainingMs - (performance.now() - this.sliceStartedAt));
  }

  private inspect(): void {
    if (isOver()) return;
    this.stalls += 1;
    console.warn("[Inicio] Sin avance confirmado en la etapa de arranque.", {
      phase: this.phase,
      checks: this.stalls,
    });
    // The first two stalls only warn and start another full slice; the third, after 60 visible
    // seconds in one phase, reports.
    if (this.stalls >= APP_BOOT_MAX_STALL_CHECKS) {
      this.stuck();
      return;
    }
    this.remainingMs = APP_BOOT_STALL_MS;
    this.resume();
  }
}

function isOver(): boolean {
  return Boolean(window._appLoaded) || document.visibilityState === "hidden";
}
