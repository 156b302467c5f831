/** Tells the root that the office's first view shows its content: before that nothing counts as usable. */
export function anunciarInicioListo(): void {
  window.dispatchEvent(new Event("talvo:admin-home-ready"));
}
