import { isNativeWrapper } from "./platform";

let remove: (() => void) | undefined;

/**
 * Phones show letters for a number field unless it asks for digits. Every number field of the page, present or
 * added later, is made to ask. Returns what undoes it; a second call returns the same.
 */
export function installNumericInputMode(): () => void {
  if (typeof document === "undefined" || isNativeWrapper()) return () => {};
  if (remove) return remove;

  applyNumericInputMode(document);
  const observer = new MutationObserver((changes) => {
    for (const { addedNodes } of changes) {
      for (const node of addedNodes) if (node instanceof Element) applyNumericInputMode(node);
    }
  });
  observer.observe(document.body, { childList: true, subtree: true });
  const onFocus = ({ target }: FocusEvent) => {
    if (target instanceof HTMLInputElement) applyNumericInputMode(target);
  };
  document.addEventListener("focusin", onFocus, { passive: true });

  remove = () => {
    observer.disconnect();
    document.removeEventListener("focusin", onFocus);
    remove = undefined;
  };
  return remove;
}

/** A field that already says which keyboard it wants keeps it. */
function applyNumericInputMode(node: Document | Element): void {
  const fields = [...node.querySelectorAll<HTMLInputElement>('input[type="number"]:not([inputmode])')];
  if (node instanceof HTMLInputElement && node.matches('[type="number"]:not([inputmode])')) fields.push(node);
  for (const field of fields) {
    const step = field.getAttribute("step") ?? "1";
    field.setAttribute("inputmode", step === "1" ? "numeric" : "decimal");
  }
}
