import type { NativeUpdaterPlugin } from "../shell/native/plugin";

declare global {
  interface Window {
    /** The bridge that the Android application puts on its page. */
    TalvoNative?: {
      isNativePlatform(): boolean;
      geolocation?: NativeGeolocation;
      NativeUpdater?: NativeUpdaterPlugin;
      /** Fails when the phone's print service can't be opened. */
      NativePrint?: { print(job: { html: string; jobName: string }): Promise<unknown> };
    };
  }
}

/** The phone's own positioning. Its failures carry a `code`. */
export interface NativeGeolocation {
  checkPermissions(): Promise<{ location: string }>;
  requestPermissions(request: { permissions: ["location"] }): Promise<{ location: string }>;
  watchPosition(
    options: object,
    onFix: (fix: NativeFix | null | undefined, failure?: unknown) => void,
  ): Promise<string>;
  clearWatch(watch: { id: string }): Promise<void>;
}

export interface NativeFix {
  /** Epoch ms. */
  timestamp: number;
  coords: {
    latitude: number;
    longitude: number;
    accuracy: number;
    heading: number | null;
    speed: number | null;
  };
}

/** Inside the Android application the page lives in a web view: no service worker, a keyboard of its own. */
export function isNativeWrapper(): boolean {
  if (typeof window === "undefined") return false;
  return window.TalvoNative?.isNativePlatform() ?? /talvonative/i.test(window.navigator.userAgent);
}
