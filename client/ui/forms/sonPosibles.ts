/** Whether what was typed into these fields can be; if not, the first field that says why. */
export function sonPosibles(campos: HTMLElement | null): boolean {
  const entradas = campos?.querySelectorAll<HTMLInputElement>("input:enabled") ?? [];
  const imposible = [...entradas].find(({ validity }) => validity.customError);
  return imposible?.reportValidity() ?? true;
}
