import { formatCop } from "#domain/dinero";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { esquemaDeTarifas, pagoConTarifasDeHoy, type TarifasVigentes } from "#domain/entregas/tarifa";
import { aNumero } from "#domain/numero";
import { leerConfiguracion, pagarConTarifasDeHoy } from "../../services";
import { useOperacion } from "../../services/useOperacion";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showConfirm, showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useLectura } from "../../ui/useLectura";
import { useIdDeEnvio } from "../useGuardado";
import styles from "./manifiesto.module.css";
import type { RutaDeEntrega } from "./useRutasDeEntrega";

/** The rates by which such a route is paid today: null when none are set, undefined until they have been read. */
export function useTarifas(
  ruta: Pick<ManifiestoEntrega, "tipoDespacho">,
): TarifasVigentes | null | undefined {
  const esquema = esquemaDeTarifas(ruta);
  return useLectura({ key: esquema, ask: () => leerConfiguracion(esquema) }).data;
}

/** A route keeps the rates of the day on which it was created. Where those were wrong, it can be paid by today's. */
export function TarifasDeHoy({ ruta }: { ruta: RutaDeEntrega }) {
  const tarifas = useTarifas(ruta);
  const { ocupado, ejecutar } = useOperacion(mensajeDeError);
  const identificar = useIdDeEnvio();
  if (tarifas === undefined) return null;
  const { id, numeroManifiesto = "" } = ruta;
  const antes = aNumero(ruta.tarifaBase);
  const hoy = pagoConTarifasDeHoy(ruta, tarifas)?.tarifaBase ?? antes;
  if (hoy === antes) return null;

  function pagar() {
    const pregunta = `¿Pagar la ruta ${numeroManifiesto} con ${formatCop(hoy)}, y no con ${formatCop(antes)}?`;
    showConfirm(pregunta, () =>
      ejecutar({
        hacer: () => pagarConTarifasDeHoy(id, identificar([id, antes, hoy]).requestId),
        alLograr: () => showSuccess(`La ruta ${numeroManifiesto} se paga con las tarifas de hoy.`),
      }),
    );
  }
  return (
    <p className={styles.correccion}>
      {`Con las tarifas de hoy, esta ruta pagaría ${formatCop(hoy)}.`}
      <BotonAccion disabled={ocupado} onClick={pagar}>
        Pagar con las tarifas de hoy
      </BotonAccion>
    </p>
  );
}
