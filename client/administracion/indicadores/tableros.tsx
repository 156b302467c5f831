import { useCallback, useEffect } from "react";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { KpiDashboardView } from "../../kpi/tablero/KpiDashboardView";
import { saveInicioSummaryCards } from "../../services/kpi";
import { PantallaPorLlegar } from "../../ui/frames/PantallaPorLlegar";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { Inicio } from "../Inicio";
import { anunciarInicioListo } from "./inicioListo";
import type { PROPS_DE_TABLERO } from "./propsDeTablero";

/**
 * The office's dashboards. All of them ask the published figures first, and compute from the device's orders what these
 * don't answer: so a question has one answer on every screen.
 */

type Props = Pick<PropsAdministracion, (typeof PROPS_DE_TABLERO)[number]>;

/** Whoever waits for the first view gets on after this, whatever a card is still waiting for. */
const ESPERA_MS = 8000;

function useComunes({ currentUser, setKpis, setAdminView, ...datos }: Props) {
  const { has } = usePermissions();
  // The arrow of a summary card leads to all of them.
  const onNavigate = useCallback(
    (vista: string) => vista === "KPI_VIEW" && setAdminView("KPI_VIEW"),
    [setAdminView],
  );
  return {
    ...datos,
    currentUserId: currentUser.id,
    setKpis: has("kpi:editar_config") ? setKpis : undefined,
    inicioSummaryAppearance: datos.appSettings.inicioSummaryCards,
    onSaveInicioSummaryAppearance: saveInicioSummaryCards,
    onNavigate,
  };
}

/** How the day stands. A company that has no cards yet begins with its modules. */
export function TableroDeInicio(props: Props) {
  const { kpis, kpisReady } = props;
  const sinTarjetas = kpis.length === 0 && kpisReady;
  useEffect(() => {
    if (sinTarjetas) anunciarInicioListo();
  }, [sinTarjetas]);
  if (sinTarjetas) return <Inicio />;
  return kpis.length > 0 ? <FigurasDelDia {...props} /> : <PantallaPorLlegar />;
}

function FigurasDelDia(props: Props) {
  const { setKpis: _sinEditar, ...comunes } = useComunes(props);
  useEffect(() => {
    const limite = setTimeout(anunciarInicioListo, ESPERA_MS);
    return () => clearTimeout(limite);
  }, []);
  return <KpiDashboardView {...comunes} filterMode="INICIO" onInitialReady={anunciarInicioListo} />;
}

/** The company's views, which some may arrange. Others read that of sales. */
export function TableroDeVistas(props: Props) {
  const { setKpis, ...comunes } = useComunes(props);
  // A new device has no cards for a moment: only if none come does the company have none.
  const hayTarjetas = comunes.kpis.length > 0;
  const siguenSinLlegar = useEsperaVencida(!hayTarjetas, 0, ESPERA_MS);
  return (
    <KpiDashboardView
      {...comunes}
      kpisReady={hayTarjetas || siguenSinLlegar}
      {...(setKpis ? { setKpis } : { filterMode: "VENTAS" })}
    />
  );
}

export function TableroDeGraficos(props: Props) {
  const { setKpis: _sinEditar, ...comunes } = useComunes(props);
  return <KpiDashboardView {...comunes} filterMode="CHARTS" />;
}
