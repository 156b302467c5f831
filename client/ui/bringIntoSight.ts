/**
 * For what opens below a long list or its chart: on a phone it would begin under the screen's edge, and nobody see it.
 *
 *     <section ref={bringIntoSight}>
 */
export function bringIntoSight(opened: HTMLElement | null): void {
  opened?.scrollIntoView({ block: "nearest" });
}

/**
 * For a form whose button may stand far from it: it comes into sight, ready to be typed in. What is proposed there gives
 * way to the first key.
 */
export function bringFormIntoSight(opened: HTMLElement | null): void {
  opened?.scrollIntoView({ block: "center" });
  const first = opened?.querySelector<HTMLInputElement>("input:enabled");
  first?.focus({ preventScroll: true });
  first?.select();
}
