/*
 * Draws one paginated reading for the sections of a control: its failure, its progress, its rows
 * and the button for the next page. The caller passes a function that draws the rows, and it is
 * called only when there is at least one. Missing `filas` and an empty array are kept apart: the
 * first shows progress while loading, the second says that there are no records.
 */
import type { ReactNode } from "react";
import { BotonAccion } from "../../ui/toolbar";
import type { LecturaPaginada } from "../../ui/useLecturaPaginada";
import styles from "../fidelizacion.module.css";
import { mensajeErrorFidelizacion } from "../mensajeErrorFidelizacion";

/** The rows of a section, with all that may stand in their place. */
export function PaginaDeControl<Fila>({
  lectura,
  ocupado,
  children,
}: {
  lectura: LecturaPaginada<Fila>;
  ocupado: boolean;
  children: (filas: readonly Fila[]) => ReactNode;
}) {
  const { filas, loading, error, hayMas, cargarMas, cargandoMas, errorAlCargarMas } = lectura;
  // A failure of the reading itself goes before one of a further page. Neither hides the rows that
  // are there.
  const fallo = error ?? errorAlCargarMas;
  return (
    <>
      {fallo !== undefined && (
        <p role="status" className={styles.aviso}>
          {mensajeErrorFidelizacion(fallo)}
        </p>
      )}
      {!filas && loading && (
        <progress className={styles.progreso} aria-label="Consultando control del programa" />
      )}
      {filas && filas.length > 0 && children(filas)}
      {filas?.length === 0 && <p className={styles.vacio}>Sin registros en esta sección.</p>}
      {hayMas && (
        <div className={styles.botones}>
          <BotonAccion disabled={ocupado || loading || cargandoMas} onClick={cargarMas}>
            Mostrar más registros
          </BotonAccion>
        </div>
      )}
    </>
  );
}
