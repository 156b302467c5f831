/*
 * Shows a seller either his own dashboard or the sales view, with a button that switches between
 * them. The choice is stored per user and read back when the component mounts, but it counts only
 * together with the permission ventas:ver. Both views receive the same data and the same seller as
 * context, and each gets the button for its header.
 */
import { memo, useEffect, useState } from "react";
import { DE_TABLERO } from "../../app/conexiones/conjuntos";
import { useVendedor } from "../../app/conexiones/propsVendedor";
import { usePermissions } from "../../auth";
import { readScopedItem, writeScopedItem } from "../../data";
import { KpiChart } from "../../kpi/graficos/KpiChart";
import { KpiDashboard } from "../../kpi/tablero/KpiDashboard";
import { registerKpiChartModule } from "../../kpi/tarjetas/moduloDeGrafico";
import { BotonAccion } from "../../ui/toolbar";
import { VentasView } from "./VentasView";

// Sellers have charts among their cards: without this each would wait for another file.
registerKpiChartModule(KpiChart);

const useDatos = () =>
  useVendedor(...DE_TABLERO, "currentUserId", "dashboardIdentity", "localFirstCardScopeHash");

type Eleccion = "PERSONAL" | "GLOBAL";

function useEleccion(userId: string) {
  const clave = `vendedor_kpi_scope:${userId}`;
  // A missing or unknown stored value counts as PERSONAL.
  const [eleccion, setEleccion] = useState<Eleccion>(() =>
    readScopedItem(clave, { scopeUser: userId }) === "GLOBAL" ? "GLOBAL" : "PERSONAL",
  );
  // Also runs after the first render, so PERSONAL is stored even if the seller never presses the
  // button.
  useEffect(() => writeScopedItem(clave, eleccion, { scopeUser: userId }), [clave, eleccion, userId]);
  return [eleccion, setEleccion] as const;
}

/** A seller's figures: his own, or for whoever may see them those of the company. */
function VendedorKpiModule() {
  const { dashboardIdentity, ...datos } = useDatos();
  const { currentUserId: userId } = datos;
  const [eleccion, setEleccion] = useEleccion(userId);
  const { has } = usePermissions();
  const puedeVerVentas = has("ventas:ver");
  // The stored choice isn't touched when the permission is missing: GLOBAL stays remembered and
  // takes effect again once the permission is there.
  const enVentas = puedeVerVentas && eleccion === "GLOBAL";
  // Taken from what is on screen, not from the stored choice, so the button leads away from the
  // current view.
  const otra: Eleccion = enVentas ? "PERSONAL" : "GLOBAL";
  const cambio = puedeVerVentas && (
    <BotonAccion
      tono={enVentas ? "azulClaro" : "verdeBrillante"}
      className="kpi-scope-switch-button kpi-inline-scope-action"
      data-target-scope={otra}
      onClick={() => setEleccion(otra)}
    >
      {enVentas ? "Mi Desempeño" : "Ventas"}
    </BotonAccion>
  );
  // Without "as const" the type of "USER" would widen to string.
  const contexto = {
    forcedContextType: "USER",
    forcedContextId: userId,
    forcedContextName: dashboardIdentity.displayName,
  } as const;
  return (
    <div className="kpi-mobile-wrapper vendedor-facturacion-layout">
      {enVentas ? (
        <VentasView {...datos} {...contexto} headerAction={cambio} />
      ) : (
        <KpiDashboard
          {...datos}
          {...contexto}
          forcedViewScope="PERSONAL"
          inlineScopeSwitch
          hideScopeSwitch
          headerScopeAction={cambio}
        />
      )}
    </div>
  );
}

export default memo(VendedorKpiModule);
