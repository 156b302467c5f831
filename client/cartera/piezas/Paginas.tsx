import { BotonAccion } from "../../ui/toolbar";
import styles from "./piezas.module.css";

interface Props {
  etiqueta: string;
  mostrados: number;
  total: number;
  porPagina: number;
  /** What is counted, one and many. */
  nombres: readonly [uno: string, varios: string];
  /** Absent on the first page. */
  anterior: (() => void) | undefined;
  /** Absent on the last one. */
  siguiente: (() => void) | undefined;
  bloqueadas: boolean;
}

/** How many rows there are, and the way through them. */
export function Paginas(props: Props) {
  const { etiqueta, mostrados, total, porPagina, nombres, anterior, siguiente, bloqueadas } = props;
  return (
    <nav className={styles.paginas} aria-label={etiqueta}>
      <span>
        {total <= porPagina ? `${total} ${nombres[total === 1 ? 0 : 1]}` : `${mostrados} de ${total}`}
      </span>
      {(anterior || siguiente) && (
        <>
          <BotonAccion disabled={bloqueadas || !anterior} onClick={anterior}>
            Anterior
          </BotonAccion>
          <BotonAccion disabled={bloqueadas || !siguiente} onClick={siguiente}>
            Siguiente
          </BotonAccion>
        </>
      )}
    </nav>
  );
}
