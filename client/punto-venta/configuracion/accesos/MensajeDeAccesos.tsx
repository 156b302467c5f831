/*
 * Shows one alert for a failed save or, failing that, a failed read of the directory, and nothing
 * when both messages are empty. If the outcome of the save is still open, the button resends that
 * same request; otherwise a read error offers a new read.
 */
import { BotonAccion } from "../../../ui/toolbar";
import { AvisoDeCaja } from "../../caja/Avisos";
import type { AccesosPos } from "./useAccesos";
import type { GuardadoDeAccesos } from "./useGuardadoDeAccesos";

/** What went wrong, with the one way on. */
export function MensajeDeAccesos({
  guardado,
  accesos,
}: {
  guardado: GuardadoDeAccesos;
  accesos: AccesosPos;
}) {
  // The save's message wins when both exist. It is empty while a save is under way, so a read
  // error can show then.
  const mensaje = guardado.mensaje || accesos.error;
  if (mensaje === "") return null;
  const { reintentar } = guardado;
  return (
    <AvisoDeCaja
      tono="error"
      rol="alert"
      acciones={
        <>
          {reintentar && <BotonAccion onClick={reintentar}>Reintentar la misma operación</BotonAccion>}
          {!reintentar && accesos.error !== "" && (
            <BotonAccion disabled={accesos.cargando} onClick={accesos.releer}>
              Reintentar
            </BotonAccion>
          )}
        </>
      }
    >
      {mensaje}
    </AvisoDeCaja>
  );
}
