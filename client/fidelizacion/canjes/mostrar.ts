/** For a panel that opens below a long list, where nobody would see it. */
export function mostrar(panel: HTMLElement | null): void {
  panel?.scrollIntoView({ block: "nearest" });
}
