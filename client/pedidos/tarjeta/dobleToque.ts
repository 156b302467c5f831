import type { MouseEvent } from "react";

const DOBLE_TOQUE_MS = 220;

/** When each button was pressed last. Two buttons never block each other. */
const ultimos = new WeakMap<Element, number>();

/** Lets one press through and not its echo: the second half of a double tap would save, or leave, once more. */
export function sinDobleToque(accion: () => void): (suceso: MouseEvent) => void {
  return (suceso) => {
    suceso.stopPropagation();
    const { currentTarget: boton, timeStamp: ahora } = suceso;
    if (ahora - (ultimos.get(boton) ?? Number.NEGATIVE_INFINITY) < DOBLE_TOQUE_MS) return;
    ultimos.set(boton, ahora);
    accion();
  };
}

/** Keeps a press to its own button: the card around it, and whatever holds the card, listen to fingers as well. */
export function soloAqui(accion: () => void) {
  const parar = (suceso: { stopPropagation: () => void }) => suceso.stopPropagation();
  return {
    onPointerDown: parar,
    onTouchStart: parar,
    onClick(suceso: MouseEvent) {
      suceso.preventDefault();
      suceso.stopPropagation();
      accion();
    },
  };
}
