/*
 * Decides for a whole dashboard whether visits are loaded as records or taken from counts kept on
 * the device, and gives each card the counts that apply to it. The same conditions serve twice:
 * put to the cards on the screen through `con` they decide what is loaded, and put to one card in
 * `fuentesDe` they decide what it receives. Change them in one place only, or a card may be handed
 * a source that nobody asked for.
 */
import type { VisitaKpi } from "#domain/kpi/contexto";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { canonicalMetricKey } from "#domain/kpi/indicadores";
import { cuentaVisitas, LOCAL_OPERATIONAL_KEYS, tieneClave } from "#domain/kpi/tablero/necesidades";
import type { Disponibilidad } from "#domain/kpi/tablero/preparacion";
import { aTexto } from "#domain/texto";
import { useDailySalesTotals } from "../local/useDailySalesTotals";
import { useOperationalKpiTotals } from "../local/useOperationalKpiTotals";
import type { KpiDashboardViewProps } from "./propiedades";
import { type Lista, useVisitas } from "./useFuentes";
import type { FuentesPropias } from "./useRegistrosDeTarjeta";

export interface ActividadDeTablero {
  visitas: Lista<VisitaKpi>;
  contadores: Disponibilidad;
  fuentesDe: (definicion: DefinicionKpi) => FuentesPropias;
}

const SIN_INCENTIVOS: readonly never[] = [];

/** Visits, and the counts that the device keeps up to date so that nobody has to go through all records again. */
export function useActividadDeTablero(
  props: KpiDashboardViewProps,
  {
    personal,
    persona,
    con,
    faltanPublicadas,
  }: {
    personal: boolean;
    persona: UsuarioKpi | null;
    /** Whether a card on the screen is of this kind. */
    con: (condicion: (definicion: DefinicionKpi) => boolean) => boolean;
    /** A card asks for more of the visits than the published summaries answer. */
    faltanPublicadas: boolean;
  },
): ActividadDeTablero {
  const { localFirstOrders, achievements = SIN_INCENTIVOS, isActive: activo = true } = props;
  const { forcedContextId = "", forcedContextName = "" } = props;
  const enLocal = localFirstOrders !== undefined;
  const delVendedor = personal && enLocal;
  // The key is made canonical first, so other spellings of the visits key count too. Without
  // orders on the device this is false for every card.
  const conContadores = (definicion: DefinicionKpi) =>
    delVendedor && canonicalMetricKey(definicion.fieldKey) === "op_visitas_total";
  const pagaVisitas = achievements.some(({ metricType }) => metricType === "VISITS_COUNT");
  const deBonos = (definicion: DefinicionKpi) =>
    pagaVisitas && tieneClave(definicion, (clave) => clave === "inc_bonos_ganados");
  // An empty id or name of the person falls back to the forced context.
  const contadores = useOperationalKpiTotals(
    delVendedor ? localFirstOrders : null,
    aTexto(persona?.id) || forcedContextId,
    aTexto(persona?.username) || forcedContextName,
    con((definicion) => conContadores(definicion) || (delVendedor && deBonos(definicion))),
  );
  // With orders on the device, records are read only for what the counts can't answer; a seller's
  // bonuses go by the counts. Otherwise `faltanPublicadas` alone decides.
  const visitas = useVisitas(
    enLocal
      ? con(
          (definicion) =>
            pideVisitas(definicion, conContadores(definicion)) || (!delVendedor && deBonos(definicion)),
        )
      : faltanPublicadas,
  );
  const deLaCompania = enLocal && !personal;
  const ventasPorDia = useDailySalesTotals(
    deLaCompania && con(esHistoriaDeVentas) ? localFirstOrders : null,
    activo,
  );
  // Readiness is asked before the error, so counts that are ready stay in use even with an error
  // beside them.
  return {
    visitas,
    contadores: contadores.ready ? "lista" : contadores.error != null ? "fallo" : "espera",
    fuentesDe: (definicion) => ({
      contadores: conContadores(definicion) ? contadores : null,
      visitasDeBonos: delVendedor && deBonos(definicion) ? contadores : null,
      ventasPorDia: deLaCompania && esHistoriaDeVentas(definicion) ? ventasPorDia : null,
    }),
  };
}

function esHistoriaDeVentas({ fieldKey }: DefinicionKpi): boolean {
  return canonicalMetricKey(fieldKey) === "chart_historico_ventas";
}

/**
 * On a card with counts, the keys in `LOCAL_OPERATIONAL_KEYS` no longer ask for records, but a
 * visits key outside that set still does.
 */
function pideVisitas(definicion: DefinicionKpi, conContadores: boolean): boolean {
  return tieneClave(
    definicion,
    (clave) => cuentaVisitas(clave) && !(conContadores && LOCAL_OPERATIONAL_KEYS.has(clave)),
  );
}
