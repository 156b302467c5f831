import { useEffect, useRef } from "react";

/** Brings a detail into sight that opens under its chart: on a phone it would begin below the screen's edge. */
export function useEnVista<Elemento extends HTMLElement>() {
  const elemento = useRef<Elemento>(null);
  useEffect(() => {
    elemento.current?.scrollIntoView({ block: "nearest" });
  }, []);
  return elemento;
}
