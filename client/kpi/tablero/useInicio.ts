import { useMemo, useState } from "react";
import type { Dia } from "#domain/tiempo";
import { showError, showSuccess } from "../../ui/notifier";
import { type InicioSummaryAppearance, normalizeInicioSummaryAppearance } from "../inicio/apariencia";
import { type FigurasCalculadas, metaDeInicio, useFigurasDeInicio } from "../inicio/useFigurasDeInicio";
import type { KpiDashboardViewProps } from "./propiedades";

export interface Inicio {
  figuras: FigurasCalculadas;
  aspecto: InicioSummaryAppearance;
  /** False: it couldn't be stored, and everything looks as before. */
  guardarAspecto: (nuevo: InicioSummaryAppearance) => Promise<boolean>;
}

const SIN_REGISTROS: readonly never[] = [];

/** The four cards with which the home view opens: their figures, and how the company wants them to look. */
export function useInicio(
  props: KpiDashboardViewProps,
  { enInicio, hoy, edicion }: { enInicio: boolean; hoy: Dia; edicion: string },
): Inicio {
  const { kpis, allKpisForConfig, adminUsers, remuneracionRules = SIN_REGISTROS } = props;
  const deConfiguracion = allKpisForConfig?.length ? allKpisForConfig : kpis;
  const metaMensual = useMemo(
    () => (enInicio ? metaDeInicio(deConfiguracion, hoy, { adminUsers, remuneracionRules }) : 0),
    [enInicio, deConfiguracion, hoy, adminUsers, remuneracionRules],
  );
  const figuras = useFigurasDeInicio({
    activas: enInicio,
    hoy,
    metaMensual,
    edicion,
  });
  const [aspecto, guardarAspecto] = useAspecto(props);
  return { figuras, aspecto, guardarAspecto };
}

/** Changed at once, and changed back when it can't be stored. */
function useAspecto({
  inicioSummaryAppearance,
  onSaveInicioSummaryAppearance,
}: KpiDashboardViewProps): [Inicio["aspecto"], Inicio["guardarAspecto"]] {
  const [propio, setPropio] = useState<InicioSummaryAppearance | null>(null);
  const guardado = useMemo(
    () => normalizeInicioSummaryAppearance(inicioSummaryAppearance),
    [inicioSummaryAppearance],
  );
  const guardar = async (nuevo: InicioSummaryAppearance) => {
    setPropio(nuevo);
    try {
      await onSaveInicioSummaryAppearance?.(nuevo);
      showSuccess("Cambio aplicado correctamente");
      return true;
    } catch (error) {
      console.error("Error guardando apariencia de Inicio:", error);
      showError("No fue posible guardar la apariencia de la tarjeta");
      return false;
    } finally {
      // From here on the stored one counts, whoever changes it next.
      setPropio(null);
    }
  };
  return [propio ?? guardado, guardar];
}
