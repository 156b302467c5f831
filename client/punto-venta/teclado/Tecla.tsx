import { joinClasses } from "../../ui/joinClasses";
import styles from "./teclado.module.css";

/** The function key of a control, for the eyes of who has a keyboard; `aria-keyshortcuts` tells it to others. */
export function Tecla({ nombre, className }: { nombre: string; className?: string | undefined }) {
  // Drawn by the style sheet: as text it would be part of the control's name.
  return <kbd aria-hidden data-tecla={nombre} className={joinClasses(styles.tecla, className)} />;
}
