/** Whether what was typed into these fields can be; if not, the first field that says why. */
export function sonPosibles(campos: HTMLElement | null): boolean {
  const entradas = campos?.querySelectorAll<HTMLInputElement>("input:enabled") ?? [];
  const imposible = [...entradas].find(({ validity }) => validity.customError);
  // In a section that is folded up nobody would read why.
  imposible?.closest("details")?.setAttribute("open", "");
  return imposible?.reportValidity() ?? true;
}
