/**
 * For what opens below a long list or its chart: on a phone it would begin under the screen's edge, and nobody see it.
 *
 *     <section ref={bringIntoSight}>
 */
export function bringIntoSight(opened: HTMLElement | null): void {
  opened?.scrollIntoView({ block: "nearest" });
}

/** For a form whose button may stand far from it: it comes into sight, ready to be typed in. */
export function bringFormIntoSight(opened: HTMLElement | null): void {
  opened?.scrollIntoView({ block: "center" });
  opened?.querySelector<HTMLElement>("input:enabled")?.focus({ preventScroll: true });
}
