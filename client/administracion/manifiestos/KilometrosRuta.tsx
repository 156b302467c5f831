import { useState } from "react";
import { formatCop } from "#domain/dinero";
import { MAX_KM_RUTA } from "#domain/entregas/limites";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { pagoPorOtraDistancia } from "#domain/entregas/tarifa";
import { enCifras } from "#domain/numero";
import { corregirKilometros } from "../../services";
import { useOperacion } from "../../services/useOperacion";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useIdDeEnvio } from "../useGuardado";
import styles from "./manifiesto.module.css";
import type { RutaDeEntrega } from "./useRutasDeEntrega";

/** What so many kilometres come to by the rate of a route. */
export function pagoEscrito(ruta: Pick<ManifiestoEntrega, "valorKm">, km: number): string {
  return `${enCifras(km)} km se pagan con ${formatCop(pagoPorOtraDistancia(ruta, km).tarifaKm)}.`;
}

/** The distance by which a travelling route is paid, to be corrected until its pay is booked. */
export function KilometrosRuta({ ruta }: { ruta: RutaDeEntrega }) {
  const { id, kmRuta = 0 } = ruta;
  // Until somebody types, those of the route, also when somebody else corrects them.
  const [escritos, setEscritos] = useState<number | null>(null);
  const km = escritos ?? kmRuta;
  const { ocupado, ejecutar } = useOperacion(mensajeDeError);
  const identificar = useIdDeEnvio();
  const cambia = km !== kmRuta;
  useUnsavedWork(cambia && String(km));

  function corregir() {
    if (!cambia) return;
    void ejecutar({
      hacer: () => corregirKilometros(id, km, identificar([id, kmRuta, km]).requestId),
      alLograr: () => {
        setEscritos(null);
        showSuccess("Kilómetros corregidos.");
      },
    });
  }

  return (
    <form
      className={styles.correccion}
      onSubmit={(event) => {
        event.preventDefault();
        corregir();
      }}
    >
      <CampoCantidad
        etiqueta="Kilómetros de la ruta"
        nota={pagoEscrito(ruta, km)}
        decimales={1}
        max={MAX_KM_RUTA}
        value={km}
        onValueChange={setEscritos}
      />
      {cambia && (
        <BotonAccion
          principal
          disabled={ocupado}
          // The form checks its field before it is sent.
          onClick={({ currentTarget }) => currentTarget.form?.requestSubmit()}
        >
          Corregir
        </BotonAccion>
      )}
    </form>
  );
}
