import styles from "./escaner.module.css";

/** Lets the page draw the lists of its fields while they are open, so that it hears of a scan. The answer ends it. */
export function dibujarListasEnLaPagina(): () => void {
  const { enLaPagina = "" } = styles;
  const alPresionar = ({ target }: Event) => {
    if (target instanceof HTMLSelectElement) target.classList.add(enLaPagina);
  };
  const alPulsar = (event: KeyboardEvent) => {
    const { target, key, altKey } = event;
    // It closes the open list, as it does where the browser draws that, not the dialog in which it is.
    if (target instanceof HTMLOptionElement && key === "Escape") event.stopPropagation();
    if (!(target instanceof HTMLSelectElement)) return;
    target.classList.toggle(enLaPagina, key === " " || (altKey && key === "ArrowDown"));
    // At once, for the key that is being pressed.
    getComputedStyle(target).getPropertyValue("appearance");
  };
  const escucha = new AbortController();
  const antes = { capture: true, signal: escucha.signal };
  window.addEventListener("pointerdown", alPresionar, antes);
  window.addEventListener("keydown", alPulsar, antes);
  return () => escucha.abort();
}
