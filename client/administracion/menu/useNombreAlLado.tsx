import { type FocusEvent, type PointerEvent, type ReactNode, useState } from "react";
import { createPortal } from "react-dom";
import styles from "./menu.module.css";

interface Nombre {
  texto: string;
  /** Where its button ends, and the middle of its height. */
  left: number;
  top: number;
}

/**
 * The name of the button under the pointer or with the keyboard's focus, at once and beside it. It stands in the page's body:
 * what scrolls around the buttons would cut it off.
 */
export function useNombreAlLado(): { nombre: ReactNode; gestos: object } {
  const [nombre, setNombre] = useState<Nombre | null>(null);
  const decir = (elemento: EventTarget) => {
    const boton = elemento instanceof Element ? elemento.closest("button") : null;
    const texto = boton?.getAttribute("aria-label");
    if (!boton || !texto) return setNombre(null);
    const { right, top, height } = boton.getBoundingClientRect();
    setNombre({ texto, left: right, top: top + height / 2 });
  };
  const callar = () => setNombre(null);
  return {
    nombre:
      nombre &&
      createPortal(
        <span className={styles.nombre} style={{ left: nombre.left, top: nombre.top }} aria-hidden>
          {nombre.texto}
        </span>,
        document.body,
      ),
    gestos: {
      onPointerOver: ({ target, pointerType }: PointerEvent) => pointerType === "mouse" && decir(target),
      onPointerLeave: callar,
      onFocus: ({ target }: FocusEvent) => target.matches(":focus-visible") && decir(target),
      onBlur: callar,
      onClick: callar,
      onScroll: callar,
    },
  };
}
