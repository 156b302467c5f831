/*
 * Draws the stored versions of a programme as an ordered list, in the order in which the reading
 * returns them. Each entry tells its number, its moment and who made it, and can unfold the
 * configuration saved with it, which `describirPrograma` puts into words. The section only reads:
 * it takes nothing from the panel's `escribir`.
 */
import { Check } from "lucide-react";
import type { FilaVersion } from "#domain/fidelizacion/consultas";
import { momentoEscrito } from "#domain/tiempo";
import { Datos } from "../../ui/lists/Datos";
import styles from "../fidelizacion.module.css";
import { type Control, useSeccionDeControl } from "./control";
import { describirPrograma } from "./describirPrograma";
import { PaginaDeControl } from "./PaginaDeControl";

export function VersionesDelPrograma({ control }: { control: Control }) {
  const lectura = useSeccionDeControl(control, "AUDITORIA");
  return (
    <PaginaDeControl lectura={lectura} ocupado={control.ocupado}>
      {(filas) => (
        <ol className={styles.linea}>
          {filas.map((fila) => (
            <Version key={fila.id} fila={fila} />
          ))}
        </ol>
      )}
    </PaginaDeControl>
  );
}

/**
 * The snapshot may be missing. A sentence then takes the place of the details, because
 * `describirPrograma` needs a whole programme to work from.
 */
function Version({ fila }: { fila: FilaVersion }) {
  const { version, createdAt, createdByName, programaSnapshot } = fila;
  return (
    <li className={styles.movimiento}>
      <Check size={24} aria-hidden />
      <div className={styles.titular}>
        <strong className={styles.fuerte}>Versión {version}</strong>
        <span className={styles.menor}>
          <time dateTime={createdAt}>{momentoEscrito(createdAt)}</time> · {createdByName}
        </span>
      </div>
      {programaSnapshot ? (
        <details className={styles.configuracion}>
          <summary>Configuración guardada</summary>
          <Datos datos={describirPrograma(programaSnapshot)} />
        </details>
      ) : (
        <p className={styles.menor}>Esta versión anterior no conserva el detalle de configuración.</p>
      )}
    </li>
  );
}
