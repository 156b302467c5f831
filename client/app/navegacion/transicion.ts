/** On a phone a view that is left moves a little aside, and the one before comes in from there. */

const SALIDA_MS = 125;
const LIMITE_MS = 1100;
const ENTRADA_MS = 250;

const SALIDA = "transform 135ms cubic-bezier(0.4, 0, 1, 1), opacity 120ms ease";
const ENTRADA = "transform 230ms cubic-bezier(0.22, 1, 0.36, 1), opacity 190ms ease";

let enCurso: ReturnType<typeof setTimeout> | null = null;

/** The element that the root draws everything in. */
export function contenedorRaiz(): HTMLElement | null {
  return document.querySelector<HTMLElement>("#root > .container");
}

export function colocar(contenedor: HTMLElement, x: number, opacity: number, transition = "none"): void {
  Object.assign(contenedor.style, {
    transition,
    transform: `translate3d(${x}px, 0, 0)`,
    opacity: String(opacity),
  });
}

export function soltar(contenedor: HTMLElement): void {
  for (const campo of ["transition", "transform", "opacity", "will-change"]) {
    contenedor.style.removeProperty(campo);
  }
}

/** A second wish to go back while the first one still moves counts as the same. */
export function animarRetroceso(accion: () => void): void {
  const contenedor = contenedorRaiz();
  const quieto =
    matchMedia("(prefers-reduced-motion: reduce)").matches || !matchMedia("(max-width: 767px)").matches;
  if (!contenedor || quieto) {
    accion();
    return;
  }
  if (enCurso) return;
  enCurso = setTimeout(() => {
    enCurso = null;
    soltar(contenedor);
  }, LIMITE_MS);
  colocar(contenedor, 0, 1, SALIDA);
  requestAnimationFrame(() => colocar(contenedor, 26, 0.94, SALIDA));
  setTimeout(accion, SALIDA_MS);
}

/** To be called when the view has changed. */
export function terminarTransicionRetroceso(): void {
  const contenedor = contenedorRaiz();
  if (!enCurso || !contenedor) return;
  clearTimeout(enCurso);
  enCurso = null;
  requestAnimationFrame(() => {
    colocar(contenedor, -18, 0.965);
    requestAnimationFrame(() => {
      colocar(contenedor, 0, 1, ENTRADA);
      setTimeout(() => soltar(contenedor), ENTRADA_MS);
    });
  });
}
