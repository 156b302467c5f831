/**
 * Browsers take every focus in a text field for one by keyboard. The page says whether a pointer brought it
 * (`html[data-pointer]`), so that a field that lies flat in its toolbar shows a ring only to who moves by keys.
 */
export function followPointer(): void {
  const { dataset } = document.documentElement;
  const options = { capture: true, passive: true };
  document.addEventListener("pointerdown", () => (dataset.pointer ??= "true"), options);
  document.addEventListener("keydown", ({ key }) => key === "Tab" && delete dataset.pointer, options);
}
