/*
 * Gives the cards of a grid their drag handlers and reports one move on drop: the index where it
 * began and the last one entered. Between events the state lives in a ref and in attributes on the
 * elements, so dragging doesn't make React draw again. The handlers belong on the cards
 * themselves, side by side under one parent, because the marks are looked for there.
 */
import { type DragEvent, useMemo, useRef } from "react";

const SOBRE = "data-drop-target";
const CONTROLES = 'button, input, select, textarea, a, [data-no-drag="true"]';

/** Moving cards by dragging them, with a picture of the card under the pointer. */
export function useArrastre(mover: (desde: number, hasta: number) => void, guardando: boolean) {
  const estado = useRef<{ desde: number; hasta: number; imagen: HTMLElement | null } | null>(null);
  // A ref lets the memoized handlers see the present value, as `guardando` isn't among their
  // dependencies.
  const bloqueado = useRef(guardando);
  bloqueado.current = guardando;

  return useMemo(() => {
    // Runs on drop and again when the drag ends; the second time it finds nothing left to remove.
    const limpiar = (evento: DragEvent) => {
      estado.current?.imagen?.remove();
      estado.current = null;
      const rejilla = evento.currentTarget.parentElement;
      for (const marcada of rejilla?.querySelectorAll(`[${SOBRE}], [data-dragging]`) ?? []) {
        marcada.removeAttribute(SOBRE);
        marcada.removeAttribute("data-dragging");
      }
    };
    return {
      empezar: (evento: DragEvent, indice: number) => {
        const { target, currentTarget } = evento;
        // A drag from a control inside the card is refused, but a card that is itself a link can
        // be moved.
        const enControl = target instanceof Element && target !== currentTarget && target.closest(CONTROLES);
        if (bloqueado.current || enControl || !(currentTarget instanceof HTMLElement)) {
          evento.preventDefault();
          return;
        }
        const imagen = copiaDe(currentTarget);
        const { left, top, width, height } = currentTarget.getBoundingClientRect();
        // With the card's left edge at 100 and its width 240, a pointer at 130 gives 30, and one
        // at 90 gives 0 instead of -10.
        const dentro = (valor: number, maximo: number) => Math.min(maximo, Math.max(0, valor));
        evento.dataTransfer.effectAllowed = "move";
        evento.dataTransfer.setDragImage(
          imagen,
          dentro(evento.clientX - left, width),
          dentro(evento.clientY - top, height),
        );
        currentTarget.setAttribute("data-dragging", "true");
        estado.current = { desde: indice, hasta: indice, imagen };
      },
      entrar: ({ currentTarget }: DragEvent, indice: number) => {
        if (!estado.current) return;
        estado.current.hasta = indice;
        for (const otra of currentTarget.parentElement?.querySelectorAll(`[${SOBRE}]`) ?? []) {
          otra.removeAttribute(SOBRE);
        }
        currentTarget.setAttribute(SOBRE, "true");
      },
      salir: ({ currentTarget, relatedTarget }: DragEvent) => {
        // Moving onto a child of the card also fires this event; the mark then stays.
        if (relatedTarget instanceof Node && currentTarget.contains(relatedTarget)) return;
        currentTarget.removeAttribute(SOBRE);
      },
      sobre: (evento: DragEvent) => {
        if (!estado.current) return;
        // Without this the browser refuses the drop and `soltar` isn't called.
        evento.preventDefault();
        evento.dataTransfer.dropEffect = "move";
      },
      soltar: (evento: DragEvent) => {
        evento.preventDefault();
        // Read before `limpiar` empties the ref. Without a drag under way both are 0, and nothing
        // is moved.
        const { desde, hasta } = estado.current ?? { desde: 0, hasta: 0 };
        limpiar(evento);
        if (!bloqueado.current && desde !== hasta) mover(desde, hasta);
      },
      terminar: limpiar,
    };
  }, [mover]);
}

/** Drawn once outside the page; ids must stay unique and nobody shall hear of it. */
function copiaDe(tarjeta: HTMLElement): HTMLElement {
  const { width, height } = tarjeta.getBoundingClientRect();
  const copia = tarjeta.cloneNode(true);
  if (!(copia instanceof HTMLElement)) return tarjeta;
  for (const elemento of [copia, ...copia.querySelectorAll("[id]")]) elemento.removeAttribute("id");
  copia.setAttribute("aria-hidden", "true");
  Object.assign(copia.style, {
    position: "fixed",
    top: "-10000px",
    left: "0",
    width: `${Math.round(width)}px`,
    height: `${Math.round(height)}px`,
    pointerEvents: "none",
  });
  // The picture has to be in the document to be drawn; `limpiar` takes it out again.
  document.body.append(copia);
  return copia;
}
