import { useMemo } from "react";
import type { KpiMetricContext } from "#domain/kpi/contexto";
import { cardFieldKeys } from "#domain/kpi/definiciones/claves";
import { cuentaVisitas } from "#domain/kpi/tablero/necesidades";
import { contextoDeTarjeta, type PlanDeTarjeta, planDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import type { TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import { aTexto } from "#domain/texto";
import type { DailySalesTotals } from "../local/useDailySalesTotals";
import { type KpiCardOrders, useKpiCardOrders } from "../local/useKpiCardOrders";
import type { OperationalKpiTotalsView } from "../local/useOperationalKpiTotals";
import type { EntornoDeTablero } from "./entorno";

export interface FuentesPropias {
  /** A seller's running counts, on the cards that go by them. */
  contadores: OperationalKpiTotalsView | null;
  /** His visits, where bonuses are paid for visits. */
  visitasDeBonos: OperationalKpiTotalsView | null;
  /** What was sold on each day, for the company's chart of months. */
  ventasPorDia: DailySalesTotals | null;
}

export interface RegistrosDeTarjeta {
  /** Every indicator that the card shows something of. */
  claves: readonly string[];
  plan: PlanDeTarjeta;
  contexto: KpiMetricContext;
  /** The orders that the card reads for itself, where it can. */
  propios: KpiCardOrders;
  listos: boolean;
  fallaronVisitas: boolean;
}

const SIN_INCENTIVOS: readonly never[] = [];

/** What a card measures, and the records from which it does. */
export function useRegistrosDeTarjeta(
  { definicion, tarjeta }: TarjetaDeTablero,
  { hoy, ciclo, usuario, datos, fuente, activo, contexto: deQuien, ambito, enInicio }: EntornoDeTablero,
  { contadores, visitasDeBonos }: FuentesPropias,
  /** The dashboard has the records that all its cards share. */
  listo: boolean,
): RegistrosDeTarjeta {
  const local = fuente.tipo === "local" ? fuente : null;
  const claves = useMemo(() => cardFieldKeys(definicion), [definicion]);
  const plan = useMemo(() => {
    const remuneracionRules = datos.remuneracionRules ?? [];
    return planDeTarjeta(tarjeta, claves, { hoy, ciclo, usuario, remuneracionRules });
  }, [tarjeta, claves, hoy, ciclo, usuario, datos.remuneracionRules]);

  const deBonos = claves.includes("inc_bonos_ganados");
  const incentivos = datos.achievements ?? SIN_INCENTIVOS;
  const enPersona = deQuien === "USER" && ambito === "PERSONAL";
  const propios = useKpiCardOrders(local?.pedidos ?? null, {
    enabled: local !== null && !contadores && (deQuien === "USER" || enInicio),
    active: activo,
    claves,
    ventanas: plan.reto ? [plan.rango, plan.reto] : [plan.rango],
    ciclo: { start: ciclo.startDate, end: ciclo.endDate },
    vendedor: enPersona && usuario ? { id: aTexto(usuario.id), nombre: aTexto(usuario.username) } : null,
    conLineas: deBonos && incentivos.some(({ metricType }) => metricType === "STRATEGY"),
  });
  const conVisitas =
    propios.supported && deBonos && incentivos.some(({ metricType }) => metricType === "VISITS_COUNT");
  const visitas = conVisitas && visitasDeBonos ? visitasDeBonos.visits : datos.visits;
  const visitasListas = visitasDeBonos ? visitasDeBonos.ready : local?.visitas === "ready";
  const listos = (propios.supported ? propios.ready : listo) && (!conVisitas || visitasListas);
  const deVisitas = conVisitas || (!contadores && claves.some(cuentaVisitas));
  const fallaron = visitasDeBonos ? visitasDeBonos.error != null : local?.visitas === "error";

  const { supported, orders, dataP } = propios;
  const contexto = useMemo(
    () =>
      contextoDeTarjeta(plan, ciclo, {
        ...datos,
        ...(supported && { peds: dataP, globalPeds: orders }),
        ...(visitas && { visits: visitas }),
      }),
    [plan, ciclo, datos, supported, dataP, orders, visitas],
  );

  return { claves, plan, contexto, propios, listos, fallaronVisitas: deVisitas && fallaron };
}
