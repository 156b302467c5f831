import type { ComponentProps } from "react";
import { BotonAccion } from "../toolbar";
import styles from "./lists.module.css";

interface Props extends Omit<ComponentProps<typeof BotonAccion>, "children"> {
  texto: string;
  /** What it does to which row, for whoever can't see where it stands. */
  nombre: string;
}

/** Says what it does; on a card, where there is no room, its icon has to do. */
export function BotonDeFila({ texto, nombre, ...boton }: Props) {
  return (
    <BotonAccion {...boton} aria-label={nombre} title={texto}>
      <span className={styles.textoDeBoton}>{texto}</span>
    </BotonAccion>
  );
}
