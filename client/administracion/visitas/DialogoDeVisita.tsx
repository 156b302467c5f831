/*
 * Frames a step of a visit in a modal with one button to go back and one to send. While guardar
 * runs, both buttons are disabled and closing is ignored. If it answers true the dialog closes
 * through leaveSaved; if false it stays open with what was entered.
 */
import { type ReactNode, useState } from "react";
import type { Visita } from "../../data";
import { AdminModal } from "../../ui/frames/AdminModal";
import { BotonAccion } from "../../ui/toolbar";
import { leaveSaved, useLeaveDialog } from "../../ui/unsavedWork";
import styles from "./visitas.module.css";

/** One step of a visit. */
export function DialogoDeVisita({
  titulo,
  visita,
  texto,
  listo,
  guardar,
  alCerrar,
  children,
}: {
  titulo: string;
  visita: Visita;
  /** On the button. */
  texto: string;
  /** Nothing is missing. */
  listo: boolean;
  /** Answers whether it was done; if not, the user has been told why. */
  guardar: () => Promise<boolean>;
  alCerrar: () => void;
  children: ReactNode;
}) {
  const [guardando, setGuardando] = useState(false);
  const salir = useLeaveDialog();

  async function enviar() {
    setGuardando(true);
    // guardar has to report failure by answering false: after a rejection the next line isn't
    // reached, and the dialog would stay locked.
    const hecho = await guardar();
    setGuardando(false);
    if (hecho) leaveSaved(alCerrar);
  }
  return (
    <AdminModal
      open
      onClose={() => !guardando && alCerrar()}
      title={titulo}
      subtitle={[visita.clienteNombre, visita.motivo].filter(Boolean).join(" · ")}
      maxWidth="450px"
      mobileFullHeight={false}
      footer={
        <div className={styles.pie}>
          <BotonAccion disabled={guardando} onClick={() => salir(alCerrar)}>
            Volver
          </BotonAccion>
          <BotonAccion principal tono="azul" disabled={guardando || !listo} onClick={() => void enviar()}>
            {guardando ? "Guardando…" : texto}
          </BotonAccion>
        </div>
      }
    >
      <div className={styles.campos}>{children}</div>
    </AdminModal>
  );
}
