import "./contract";

const STAYED_MS = 3000;

/** Reloads behind the splash. Whoever has typed something is asked by the browser, and may stay: then he sees it again. */
export function reloadPage(): void {
  window.showSplash?.();
  location.reload();
  setTimeout(() => {
    if (document.getElementById("root")?.hasChildNodes()) window.hideSplash?.();
  }, STAYED_MS);
}
