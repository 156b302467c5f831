import { flushSync } from "react-dom";

/**
 * How the focus and its field stand now, to be put back after a scanner has typed into them. Whoever follows the field
 * hears of it as if a person had typed the old text again.
 */
export function recordarFoco(): () => void {
  const enfocado = document.activeElement;
  if (!(enfocado instanceof HTMLElement)) return () => {};
  const elemento =
    enfocado instanceof HTMLOptionElement ? (enfocado.closest("select") ?? enfocado) : enfocado;
  const reponer = recordarCampo(elemento);
  return () => {
    if (!elemento.isConnected) return;
    if (enfocado instanceof HTMLOptionElement) cerrarLista();
    if (document.activeElement !== elemento) elemento.focus({ preventScroll: true });
    reponer?.();
  };
}

/** What is said of the scan would lie beneath it. It only makes way for another list that opens. */
function cerrarLista(): void {
  const otra = document.createElement("div");
  otra.popover = "auto";
  document.body.append(otra);
  otra.showPopover();
  otra.remove();
}

function recordarCampo(campo: HTMLElement): (() => void) | undefined {
  if (campo instanceof HTMLSelectElement) {
    const { value } = campo;
    return () => escribir(campo, HTMLSelectElement.prototype, value, "change");
  }
  if (campo instanceof HTMLTextAreaElement) return recordarTexto(campo, HTMLTextAreaElement.prototype);
  if (campo instanceof HTMLInputElement) return recordarTexto(campo, HTMLInputElement.prototype);
  return undefined;
}

function recordarTexto(campo: HTMLInputElement | HTMLTextAreaElement, clase: object): () => void {
  const { value, selectionStart, selectionEnd } = campo;
  return () => {
    escribir(campo, clase, value, "input");
    // Dates and the like have no selection.
    if (selectionStart !== null) campo.setSelectionRange(selectionStart, selectionEnd);
  };
}

/** Past React, which keeps a setter of its own on each field: else it would take the change for one that it made. */
function escribir(
  campo: HTMLElement & { value: string },
  clase: object,
  value: string,
  evento: string,
): void {
  if (campo.value === value) return;
  Object.getOwnPropertyDescriptor(clase, "value")?.set?.call(campo, value);
  flushSync(() => campo.dispatchEvent(new Event(evento, { bubbles: true })));
}

const SIN_TEXTO = ["checkbox", "radio", "button", "submit", "file"];

/** Whether letters and digits change what has the focus. */
export function seEscribeEn(elemento: Element | null): boolean {
  if (elemento instanceof HTMLInputElement) return !SIN_TEXTO.includes(elemento.type);
  return elemento instanceof HTMLTextAreaElement || elemento instanceof HTMLSelectElement;
}

/** Whether all that stands in the focused field is selected, so that what is typed takes its place. */
export function todoSeleccionado(): HTMLInputElement | null {
  const campo = document.activeElement;
  if (!(campo instanceof HTMLInputElement) || campo.value === "") return null;
  return campo.selectionStart === 0 && campo.selectionEnd === campo.value.length ? campo : null;
}
