/*
 * Lays out a paged table from rows and a reading that the caller hands in apart from each other,
 * so rows remembered from earlier can stand there while the reading still loads. It keeps no
 * state; loading, failures and further pages all come from `lectura`.
 */
import { type Columna, Tabla } from "../../../ui/lists/Tabla";
import { BotonAccion } from "../../../ui/toolbar";
import type { LecturaPaginada } from "../../../ui/useLecturaPaginada";
import { AvisoDeCaja } from "../../caja/Avisos";
import { textoErrorPos } from "../../datos/llamar";
import styles from "../configuracion.module.css";

/** One of the office's long lists: what went wrong above it, the way to more below it. */
export function ListaAdmin<Fila extends { id: string }>({
  etiqueta,
  columnas,
  filas,
  lectura,
  vacia,
  mas,
}: {
  etiqueta: string;
  columnas: readonly Columna<Fila>[];
  filas: readonly Fila[];
  lectura: Omit<LecturaPaginada<Fila>, "filas">;
  vacia: string;
  /** What the button for the next page says. */
  mas: string;
}) {
  const { loading, error, retry, hayMas, cargarMas, cargandoMas, errorAlCargarMas } = lectura;
  // A failed reading goes before a failed further page, and the button in the notice follows suit:
  // `retry` for the first, `cargarMas` for the second.
  const fallo = error ?? errorAlCargarMas;
  // After a failure the table gets `false` for `vacia`, so that it doesn't call a list empty that
  // couldn't be read.
  return (
    <>
      {fallo !== undefined && (
        <AvisoDeCaja
          tono="error"
          rol="alert"
          acciones={<BotonAccion onClick={error ? retry : cargarMas}>Reintentar</BotonAccion>}
        >
          {textoErrorPos(fallo)}
        </AvisoDeCaja>
      )}
      <Tabla
        etiqueta={etiqueta}
        columnas={columnas}
        filas={filas}
        ocupada={loading || cargandoMas}
        vacia={loading ? "Consultando…" : fallo === undefined && vacia}
      />
      {hayMas && (
        <BotonAccion className={styles.mas} disabled={cargandoMas} onClick={cargarMas}>
          {cargandoMas ? "Cargando…" : mas}
        </BotonAccion>
      )}
    </>
  );
}
