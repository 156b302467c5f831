import { type KeyboardEvent, useState } from "react";

/** The keys of a search field whose matches hang below it: the arrows go through them, Enter takes one. */
export function useOpcionActiva<Opcion>(opciones: readonly Opcion[], elegir: (opcion: Opcion) => void) {
  const [activa, setActiva] = useState(-1);

  function alPulsarTecla(event: KeyboardEvent) {
    const pasos = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    const elegida = opciones[activa];
    if (pasos && opciones.length > 0) {
      event.preventDefault();
      setActiva(Math.min(Math.max(activa + pasos, 0), opciones.length - 1));
    } else if (event.key === "Enter" && elegida && !event.nativeEvent.isComposing) {
      event.preventDefault();
      elegir(elegida);
    }
  }

  return { activa, alPulsarTecla, reiniciar: () => setActiva(-1) };
}
