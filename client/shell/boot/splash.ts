const SPLASH_COLOR = "#f8fafc";

/**
 * The surface that covers the application while it starts and while the page is suspended, when phones would
 * show a torn or empty page. The application stays mounted underneath with its forms and scroll positions.
 */
export function installSplash(): void {
  const surface = document.getElementById("app-resume-surface");
  let pendingHide = 0;

  function show(): void {
    cancelAnimationFrame(pendingHide);
    surface?.classList.remove("is-hidden");
    surface?.setAttribute("aria-hidden", "false");
    document.documentElement.style.background = SPLASH_COLOR;
    document.body.style.background = SPLASH_COLOR;
  }

  function hide(): void {
    cancelAnimationFrame(pendingHide);
    surface?.classList.remove("is-stalled");
    surface?.classList.add("is-hidden");
    surface?.setAttribute("aria-hidden", "true");
  }

  const mayHide = () => Boolean(window._appLoaded) && document.visibilityState === "visible";

  /**
   * Two frames, so that the application's first painted frame is on the screen before the splash goes. Also when the page
   * is seen again, or for the first time.
   */
  function hideAfterPaint(): void {
    if (!mayHide()) return;
    cancelAnimationFrame(pendingHide);
    pendingHide = requestAnimationFrame(() => {
      pendingHide = requestAnimationFrame(() => {
        if (mayHide()) hide();
      });
    });
  }

  function prepareForSuspension(): void {
    show();
    // Reading the height makes the browser lay the surface out before it freezes the page.
    void surface?.offsetHeight;
  }

  window.hideSplash = () => {
    if (window.__TALVO_RECOVERY_PREVIEW__) return;
    window._appLoaded = true;
    window.stopAppBootWatchdog?.();
    hideAfterPaint();
  };
  window.showSplash = () => {
    window._appLoaded = false;
    show();
  };

  const passive = { passive: true };
  document.addEventListener(
    "visibilitychange",
    () => (document.visibilityState === "hidden" ? prepareForSuspension() : hideAfterPaint()),
    passive,
  );
  window.addEventListener("pagehide", prepareForSuspension, passive);
  window.addEventListener("pageshow", hideAfterPaint, passive);
  document.addEventListener("freeze", prepareForSuspension, passive);
  document.addEventListener("resume", hideAfterPaint, passive);
}
