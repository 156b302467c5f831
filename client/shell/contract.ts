/**
 * What the index page's scripts, the update coordinator, the view error boundary and the application root
 * agree on. They are bundled apart and meet only on the window, so a name here is a promise to all of them.
 */

export type StartupPhase = "auth" | "identity" | "permissions" | "interface" | "login";

/** A part of the application could not be loaded: does a newer published version explain it? */
export interface RuntimeUpdateRequest {
  message: string;
  /** Epoch milliseconds. */
  detectedAt: number;
}

export interface VersionChange {
  sourceVersion: string;
  targetVersion: string;
}

export interface ShellWindowContract {
  /** The running build: release number, hyphen, build time in UTC as YYYYMMDDhhmmss. */
  APP_VERSION: string;
  /** Called on the first visible frame; the splash goes two frames later. */
  hideSplash(): void;
  /** Called right before a reload, so that the reload starts from the splash. */
  showSplash(): void;
  stopAppBootWatchdog(): void;
  __TALVO_CAN_INTERRUPT_SESSION__(ignoreRecentActivity?: boolean): boolean;
  /** Around work that no reload may cut off; a minute unless told otherwise. */
  __TALVO_MARK_SESSION_BUSY__(durationMs?: number): void;
  hardReloadApp(reason?: string): void;
  requestTalvoUpdateCheck(): Promise<unknown> | undefined;
  requestTalvoUpdate(): void;
  requestTalvoRuntimeUpdate(message: string): void;
  __TALVO_RUNTIME_UPDATE_REQUEST__: RuntimeUpdateRequest | null;
  __TALVO_APP_USABLE__: boolean;
  __TALVO_RECOVERY_PREVIEW__: boolean;
  _appLoaded: boolean;
}

declare global {
  /** Every member may be missing: each belongs to a script that may not have started, or failed to. */
  interface Window extends Partial<ShellWindowContract> {}

  interface WindowEventMap {
    "talvo:startup-phase": CustomEvent<{ phase: StartupPhase }>;
    "talvo:app-usable": Event;
    "talvo:runtime-update-needed": CustomEvent<RuntimeUpdateRequest>;
    "talvo:runtime-update-available": CustomEvent<VersionChange>;
    "talvo:runtime-update-unavailable": CustomEvent<VersionChange>;
  }
}
