/** Every container in which a view scrolls. */
export const SCROLL_CONTAINER_SELECTORS = [
  "#root > .container",
  ".app-container",
  ".main-container",
  ".admin-view-container",
  ".view-container",
  ".global-view-container",
  ".authenticated-mobile-landing",
  ".vendedor-screen-scroll",
  ".vendedor-dashboard-container",
  ".vendedor-ruta-container",
  ".vendedor-pedidos-scroll",
  ".mis-facturas-wrap",
  ".pedidos-view-root",
].join(",");

/** Starts a view from its top: the phone's keyboard goes away and leaves nothing scrolled behind. */
export function resetViewScroll(): void {
  if (typeof document === "undefined") return;
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  const start: ScrollToOptions = { top: 0, left: 0, behavior: "instant" };
  window.scrollTo(start);
  document.scrollingElement?.scrollTo(start);
  const containers = document.querySelectorAll(SCROLL_CONTAINER_SELECTORS);
  for (const element of [document.documentElement, document.body, ...containers]) {
    element.scrollTop = 0;
    element.scrollLeft = 0;
  }
}
