import type { ReactNode } from "react";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./piezas.module.css";

interface Props {
  etiqueta: string;
  /** While true nothing can be typed or sent. */
  ocupado: boolean;
  /** The fields rest while a request that was sent waits for its answer; the button then verifies it. */
  bloqueado?: boolean;
  boton: string;
  botonBloqueado?: boolean;
  /** Absent: it can't be left. */
  alCancelar?: (() => void) | undefined;
  alEnviar: () => void;
  /** Above the fields: what it is about. */
  cabecera?: ReactNode;
  /** Between fields and buttons. */
  pie?: ReactNode;
  children: ReactNode;
}

/** A form of the receivables: its fields side by side where there is room, and its buttons at the end. */
export function Formulario(props: Props) {
  const { etiqueta, ocupado, bloqueado = false, boton, botonBloqueado = false } = props;
  const { alCancelar, alEnviar, cabecera, pie, children } = props;
  return (
    <form
      className={styles.formulario}
      aria-label={etiqueta}
      onSubmit={(event) => {
        event.preventDefault();
        alEnviar();
      }}
    >
      {cabecera}
      <fieldset className={styles.campos} disabled={ocupado || bloqueado}>
        {children}
      </fieldset>
      {pie}
      <div className={styles.botones}>
        {alCancelar && (
          <BotonAccion disabled={ocupado} onClick={alCancelar}>
            Cancelar
          </BotonAccion>
        )}
        <button
          type="submit"
          data-control-size="standard"
          className={styles.enviar}
          disabled={ocupado || botonBloqueado}
        >
          {boton}
        </button>
      </div>
    </form>
  );
}
