import { type KeyboardEvent, type ReactNode, useState } from "react";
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

/** Longer than a key is pressed twice. */
const RECIEN_ABIERTO_MS = 600;

/** A form of the receivables: its fields side by side where there is room, and its buttons at the end. */
export function Formulario(props: Props) {
  const { etiqueta, ocupado, bloqueado = false, boton, botonBloqueado = false } = props;
  const { alCancelar, alEnviar, cabecera, pie, children } = props;
  /** Until when it is too early to send the form as it was opened. */
  const [espera] = useState(() => ({ hasta: Date.now() + RECIEN_ABIERTO_MS }));

  /** The Enter that opened the form, held or pressed twice, would book the whole debt that stands in it as paid. */
  function soltarTecla(tecla: KeyboardEvent) {
    const sigue = tecla.repeat || Date.now() < espera.hasta;
    if (tecla.key === "Enter" && sigue) tecla.preventDefault();
  }

  return (
    <form
      className={styles.formulario}
      aria-label={etiqueta}
      onKeyDown={soltarTecla}
      onInput={() => {
        espera.hasta = 0;
      }}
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
