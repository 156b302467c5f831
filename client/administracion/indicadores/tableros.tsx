import { useCallback, useEffect, useMemo } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { tarjetasDeProveedor } from "#domain/kpi/definiciones/proveedor";
import { DE_TABLERO } from "../../app/conexiones/conjuntos";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { consultasPor, useConsultaViva } from "../../data";
import { KpiDashboard } from "../../kpi/tablero/KpiDashboard";
import { saveInicioSummaryCards } from "../../services/kpi";
import { PantallaPorLlegar } from "../../ui/frames/PantallaPorLlegar";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { Inicio } from "../Inicio";
import { Volver } from "../Marco";
import type { PreguntasDePantalla } from "../pantallas";
import { anunciarInicioListo } from "./inicioListo";

/**
 * The office's dashboards. All of them ask the published figures first, and compute from the device's orders what these
 * don't answer: so a question has one answer on every screen.
 */

/** Whoever waits for the first view gets on after this, whatever a card is still waiting for. */
const ESPERA_MS = 8000;

function useComunes() {
  const { currentUser, setKpis, setAdminView, ...datos } = useOficina(
    ...DE_TABLERO,
    "setKpis",
    "currentUser",
    "appSettings",
    "setAdminView",
  );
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
export function TableroDeInicio(preguntas: PreguntasDePantalla) {
  const { kpis, porLlegar } = useOficina("kpis", "porLlegar");
  const siguenSinLlegar = useEsperaVencida(porLlegar.indicadores, 0, ESPERA_MS);
  const sinTarjetas = kpis.length === 0 && (!porLlegar.indicadores || siguenSinLlegar);
  useEffect(() => {
    if (sinTarjetas) anunciarInicioListo();
  }, [sinTarjetas]);
  if (sinTarjetas) return <Inicio {...preguntas} />;
  return kpis.length > 0 ? <FigurasDelDia /> : <PantallaPorLlegar />;
}

function FigurasDelDia() {
  const { setKpis: _sinEditar, ...comunes } = useComunes();
  useEffect(() => {
    const limite = setTimeout(anunciarInicioListo, ESPERA_MS);
    return () => clearTimeout(limite);
  }, []);
  return <KpiDashboard {...comunes} filterMode="INICIO" onInitialReady={anunciarInicioListo} />;
}

/** The company's views, which some may arrange. Others read that of sales. */
export function TableroDeVistas() {
  const { setKpis, ...comunes } = useComunes();
  return <KpiDashboard {...comunes} {...(setKpis ? { setKpis } : { filterMode: "VENTAS" })} />;
}

/** What the company spends with the provider whose name was touched. */
export function TableroDeProveedor() {
  const { selectedClientId: proveedor, goBackAdmin } = useOficina("selectedClientId", "goBackAdmin");
  const { setKpis: _sinEditar, kpis, ...comunes } = useComunes();
  const tarjetas = useMemo(() => tarjetasDeProveedor(kpis), [kpis]);
  const contacto = comunes.clientes.find(({ id }) => id === proveedor);
  const nombre = contacto ? nombreALaVista(contacto) : proveedor;
  const compras = useComprasA(proveedor, nombre);
  return (
    <KpiDashboard
      {...comunes}
      kpis={tarjetas}
      forcedContextType="PROVIDER"
      forcedContextId={proveedor}
      forcedContextName={nombre}
      compras={compras}
      headerScopeAction={<Volver a="Compra" alVolver={goBackAdmin} />}
    />
  );
}

/** What was bought from a provider. Purchases from before providers were contacts only know his name. */
function useComprasA(proveedorId: string, nombre: string) {
  const { data, error } = useConsultaViva([
    ...consultasPor("facturas_compra", "proveedorContactoId", [proveedorId]),
    ...consultasPor("facturas_compra", "proveedor", [nombre]),
  ]);
  return useMemo(() => {
    const porId = new Map(data?.map((compra) => [compra.id, compra.data]));
    const estado = data ? "lista" : error ? "fallo" : "espera";
    return { registros: [...porId.values()], estado } as const;
  }, [data, error]);
}

export function TableroDeGraficos() {
  const { setKpis: _sinEditar, ...comunes } = useComunes();
  return <KpiDashboard {...comunes} filterMode="CHARTS" />;
}
