import { mensajeDeError } from "../mensajeDeError";
import { BotonAccion } from "../toolbar";
import type { LecturaPaginada } from "../useLecturaPaginada";
import styles from "./lists.module.css";

type Lista = Pick<
  LecturaPaginada<unknown>,
  "hayMas" | "cargandoMas" | "loading" | "cargarMas" | "errorAlCargarMas"
>;

/** The way to the next rows of a list, and why they didn't come: it would look as if a press had done nothing. */
export function VerMas({
  texto,
  lista,
  bloqueado = false,
}: {
  texto: string;
  lista: Lista;
  bloqueado?: boolean;
}) {
  const { hayMas, cargandoMas, loading, cargarMas, errorAlCargarMas } = lista;
  if (!hayMas) return null;
  return (
    <div className={styles.verMas}>
      {errorAlCargarMas !== undefined && <p role="alert">{mensajeDeError(errorAlCargarMas)}</p>}
      <BotonAccion disabled={bloqueado || cargandoMas || loading} onClick={cargarMas}>
        {cargandoMas ? "Consultando…" : texto}
      </BotonAccion>
    </div>
  );
}
