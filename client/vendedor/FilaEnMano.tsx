import { Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import styles from "./inicio.module.css";

interface Props {
  lugar: ReactNode;
  nombre: string;
  /** How it stands. */
  children: ReactNode;
  alAbrir?: () => void;
  /** Takes it back; absent for what may have arrived. */
  quitar?: { nombre: string; onClick: () => void } | undefined;
}

/** Something that a seller has begun or that waits on his phone. */
export function FilaEnMano({ lugar, nombre, children, alAbrir, quitar }: Props) {
  const contenido = (
    <>
      <span className={styles.lugar}>{lugar}</span>
      <span className={styles.nombre}>{nombre}</span>
      <span className={styles.detalle}>{children}</span>
    </>
  );
  return (
    <li className={styles.conSalida}>
      {alAbrir ? (
        <button type="button" data-control-size="custom" className={styles.visita} onClick={alAbrir}>
          {contenido}
        </button>
      ) : (
        <div className={styles.visita}>{contenido}</div>
      )}
      {quitar && (
        <button
          type="button"
          data-control-size="custom"
          className={styles.quitar}
          aria-label={quitar.nombre}
          onClick={quitar.onClick}
        >
          <Trash2 size={18} aria-hidden />
        </button>
      )}
    </li>
  );
}
