/*
 * Shows an alert while an earlier save is unconfirmed and offers to recover it, with both state
 * and action taken from the `guardado` that its caller also uses for saving.
 */
import { BotonAccion } from "../../../ui/toolbar";
import { AvisoDeCaja } from "../../caja/Avisos";
import type { GuardadoDeComercial } from "./useGuardadoComercial";

export function PendienteComercial({ guardado }: { guardado: GuardadoDeComercial }) {
  const { pendiente, guardando, recuperar } = guardado;
  if (!pendiente) return null;
  return (
    <AvisoDeCaja
      tono="pendiente"
      rol="alert"
      titulo="Hay una configuración pendiente de confirmar."
      acciones={
        <BotonAccion disabled={guardando} onClick={recuperar}>
          Consultar y recuperar guardado
        </BotonAccion>
      }
    >
      Recupera el guardado antes de enviar otro cambio.
    </AvisoDeCaja>
  );
}
