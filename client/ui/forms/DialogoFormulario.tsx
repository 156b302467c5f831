import { type ReactNode, useState } from "react";
import { AdminModal } from "../frames/AdminModal";
import { BotonAccion } from "../toolbar";
import { useLeaveDialog, useLeaveSaved } from "../unsavedWork";
import styles from "./forms.module.css";

/** A few fields over the list that they belong to: one step of a visit, what came of a call. */
export function DialogoFormulario({
  titulo,
  subtitulo,
  texto,
  listo,
  guardar,
  alternativa = false,
  alCerrar,
  children,
}: {
  titulo: string;
  subtitulo: string;
  /** On the button. */
  texto: string;
  /** Nothing is missing. */
  listo: boolean;
  /** Answers whether it was done; if not, the user has been told why. */
  guardar: () => Promise<boolean>;
  /** Another way to the same end, beside the first. */
  alternativa?: { texto: string; guardar: () => Promise<boolean> } | false;
  alCerrar: () => void;
  children: ReactNode;
}) {
  const [guardando, setGuardando] = useState(false);
  const salir = useLeaveDialog();
  const leaveSaved = useLeaveSaved();

  async function enviar(hacer: () => Promise<boolean>) {
    setGuardando(true);
    const hecho = await hacer();
    setGuardando(false);
    if (hecho) leaveSaved(alCerrar);
  }
  return (
    <AdminModal
      open
      onClose={() => !guardando && alCerrar()}
      title={titulo}
      subtitle={subtitulo}
      maxWidth="450px"
      useSheetMobile
      footer={
        <div className={styles.pieDeDialogo}>
          <BotonAccion disabled={guardando} onClick={() => salir(alCerrar)}>
            Volver
          </BotonAccion>
          {alternativa && (
            <BotonAccion disabled={guardando || !listo} onClick={() => void enviar(alternativa.guardar)}>
              {alternativa.texto}
            </BotonAccion>
          )}
          <BotonAccion
            principal
            tono="azul"
            disabled={guardando || !listo}
            onClick={() => void enviar(guardar)}
          >
            {guardando ? "Guardando…" : texto}
          </BotonAccion>
        </div>
      }
    >
      <fieldset className={styles.camposDeDialogo} disabled={guardando}>
        {children}
      </fieldset>
    </AdminModal>
  );
}
