/*
 * Draws the company's sales: three figures for the current month, and below them a dashboard with
 * the indicators marked for this view. Today's key gives the month, the month selects the orders
 * on the device, and estadisticasDelMes works out the figures from those. The dashboard doesn't
 * use these figures; it works from the props that the caller passes through. ventas:ver opens the
 * view as a whole, ventas:ver_detalle the indicators.
 */
import { BarChart3 } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import { formatCop } from "#domain/dinero";
import { mesDe } from "#domain/kpi/calendario/periodos";
import { nombreDeMes } from "#domain/kpi/tablero/textosDeTarjeta";
import { estadisticasDelMes } from "#domain/kpi/tablero/ventasDelMes";
import { usePermissions } from "../../auth";
import { useTodayKey } from "../../data";
import { useLocalOrdersSnapshot, usePedidosDelDispositivo } from "../../data/pedidos";
import { KpiDashboard } from "../../kpi/tablero/KpiDashboard";
import type { KpiDashboardViewProps } from "../../kpi/tablero/propiedades";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../../ui/icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../../ui/icons/moduleColors";
import { Datos } from "../../ui/lists/Datos";
import { ResumenCabecera } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import styles from "./ventas.module.css";

/**
 * Takes the place of the orders until they are read, so that the days left can be worked out
 * already.
 */
const SIN_PEDIDOS: readonly never[] = [];

/** How the company sells: the month in three figures, and the cards of the sales view. */
export function VentasView({
  headerAction,
  ...tablero
}: KpiDashboardViewProps & { headerAction: ReactNode }) {
  const { kpis } = tablero;
  const { pedidos } = usePedidosDelDispositivo();
  const { has } = usePermissions();
  const estrecha = useViewportBelow();
  const hoy = useTodayKey();
  const mes = useMemo(() => mesDe(hoy), [hoy]);
  // The range covers the whole month, not just the days up to today.
  const { orders } = useLocalOrdersSnapshot(pedidos, {
    dateFrom: mes.start,
    dateTo: mes.end,
    headersOnly: true,
  });
  const cifras = useMemo(() => estadisticasDelMes(orders ?? SIN_PEDIDOS, kpis, hoy), [orders, kpis, hoy]);
  // Indicators without the mark stay out, as only true counts. The full list still goes to the
  // dashboard as allKpisForConfig.
  const deVentas = useMemo(() => kpis.filter(({ showInVentasView }) => showInVentasView === true), [kpis]);

  // VendedorKpiModule checks the same permission before it chooses this view; here it holds for
  // any other caller too. It stands after the hooks, whose order must not change between renders.
  if (!has("ventas:ver")) return null;
  const { totalVentas, totalFacturas, diasRestantes } = cifras;
  // Sales and invoices show "…" until the orders are read, so that a zero isn't taken for a
  // result. The days left don't wait for them. The first label is the first word of the month's
  // name: "marzo 2024" would give "marzo".
  const resumen = [
    { etiqueta: nombreDeMes(hoy).split(" ")[0] ?? "", valor: orders ? formatCop(totalVentas) : "…" },
    { etiqueta: "Facturas", valor: orders ? totalFacturas : "…" },
    { etiqueta: "Días restantes", valor: diasRestantes },
  ];
  // The same summary is drawn once, in the header on a wide screen and below it on a narrow one.
  // The text about missing indicators waits until porLlegar.indicadores is false, or a list still
  // on its way would pass for an empty one.
  return (
    <>
      <AdminViewHeader
        title="Ventas"
        subtitle="Análisis y seguimiento de ventas"
        icon={<ModuleIcon name="VENTAS_LIST" size={20} />}
        color={MODULE_ACCENT_COLORS.VENTAS_LIST}
        actions={headerAction}
        controles={!estrecha && <ResumenCabecera elementos={resumen} etiquetaAccesible="Resumen de ventas" />}
      />
      {estrecha && (
        <Datos
          className={styles.resumen}
          etiqueta="Resumen de ventas"
          datos={resumen.map(({ etiqueta, valor }) => [etiqueta, valor])}
        />
      )}
      {has("ventas:ver_detalle") &&
        (deVentas.length === 0 && !tablero.porLlegar.indicadores ? (
          <div className={styles.vacia}>
            <BarChart3 size={28} aria-hidden />
            <h2>Sin indicadores configurados</h2>
            <p>
              No hay KPIs asignados a la Vista Ventas. Ve al constructor de KPIs y activa "Vista Ventas" en
              los indicadores que desees mostrar aquí.
            </p>
          </div>
        ) : (
          <KpiDashboard
            {...tablero}
            kpis={deVentas}
            allKpisForConfig={kpis}
            forcedViewScope="GLOBAL"
            filterMode="VENTAS"
            hideHeader
            hideScopeSwitch
          />
        ))}
    </>
  );
}
