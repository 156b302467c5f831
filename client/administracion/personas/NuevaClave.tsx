/*
 * Asks for a new password for one person in a dialog and sends it. Both the button and a submit of
 * the form lead to cambiar, which goes through enviar; while that runs, the field and the buttons
 * are held and the dialog can't be closed. On success it closes and a message names the person,
 * while a failure stays visible inside.
 */
import { useState } from "react";
import { CLAVE_MINIMA } from "#domain/identidad/clave";
import type { UsuarioBase } from "../../app/estado/registros";
import { cambiarClaveUsuario } from "../../services/identidad";
import { Aviso } from "../../ui/forms/Aviso";
import { AdminModal } from "../../ui/frames/AdminModal";
import { showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useGuardado } from "../useGuardado";
import { CampoClave } from "./CampoClave";
import styles from "./personas.module.css";

/** A new password for somebody who has lost his. */
export function NuevaClave({
  persona: { id, displayName },
  propia,
  alCerrar,
}: {
  /**
   * Only the id and the name are taken from the person; the name serves the title and the message.
   */
  persona: UsuarioBase;
  /** One's own: this session ends, too. */
  propia: boolean;
  alCerrar: () => void;
}) {
  const [password, setPassword] = useState("");
  const { guardando, error, enviar } = useGuardado();
  // Held while a change is running or the password is too short. Spaces at the ends don't count
  // towards the minimum: two letters with spaces around them count as two.
  const detenido = guardando || password.trim().length < CLAVE_MINIMA;
  // The requestId comes from enviar and is passed on with the password, so the call must be made
  // inside this callback.
  const cambiar = () =>
    enviar(
      [id, password],
      (requestId) => cambiarClaveUsuario(id, password, requestId),
      () => {
        alCerrar();
        showSuccess("GENERIC_SUCCESS_GUARDAR", [`Contraseña de ${displayName} cambiada.`]);
      },
    );
  return (
    <AdminModal
      open
      onClose={() => !guardando && alCerrar()}
      title="Nueva contraseña"
      subtitle={displayName}
      maxWidth="450px"
      useSheetMobile
      footer={
        <div className={styles.pie}>
          <BotonAccion disabled={guardando} onClick={alCerrar}>
            Cancelar
          </BotonAccion>
          <BotonAccion principal tono="azul" disabled={detenido} onClick={cambiar}>
            {guardando ? "Cambiando…" : "Cambiar contraseña"}
          </BotonAccion>
        </div>
      }
    >
      <form
        onSubmit={(evento) => {
          // Without this the browser would send the form itself and load the page anew. The check
          // is repeated in the next line because a submit by keyboard doesn't pass through the
          // button, which is disabled at that time.
          evento.preventDefault();
          if (!detenido) cambiar();
        }}
      >
        <fieldset className={styles.clave} disabled={guardando}>
          <CampoClave value={password} onValueChange={setPassword} />
          <p>
            {propia
              ? "Es la tuya: tendrás que ingresar de nuevo en todos tus dispositivos."
              : "Se cerrará su sesión en todos sus dispositivos."}
          </p>
          {error !== "" && <Aviso>{error}</Aviso>}
        </fieldset>
      </form>
    </AdminModal>
  );
}
