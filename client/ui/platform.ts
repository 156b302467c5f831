declare global {
  interface Window {
    /** The bridge that the Android application puts on its page. */
    TalvoNative?: { isNativePlatform(): boolean };
  }
}

/** Inside the Android application the page lives in a web view: no service worker, a keyboard of its own. */
export function isNativeWrapper(): boolean {
  if (typeof window === "undefined") return false;
  return window.TalvoNative?.isNativePlatform() ?? /talvonative/i.test(window.navigator.userAgent);
}
