/**
 * For what opens below a long list or its chart: on a phone it would begin under the screen's edge, and nobody see it.
 *
 *     <section ref={bringIntoSight}>
 */
export function bringIntoSight(opened: HTMLElement | null): void {
  opened?.scrollIntoView({ block: "nearest" });
}
