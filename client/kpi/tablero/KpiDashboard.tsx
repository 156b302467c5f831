import { Suspense } from "react";
import type { KardexClienteProps } from "../../clientes/kardex/KardexCliente";
import { lazyView } from "../../shell/lazyView";
import { PantallaPorLlegar } from "../../ui/frames/PantallaPorLlegar";
import { KpiDashboardView } from "./KpiDashboardView";
import type { KpiDashboardViewProps } from "./propiedades";

// Most dashboards are not about one client.
const KardexCliente = lazyView(async () => ({
  default: (await import("../../clientes/kardex/KardexCliente")).KardexCliente,
}));

type DeCliente = Omit<KardexClienteProps, "initialClientId" | "fixedClient" | "showCloseButton"> & {
  forcedContextType: "CLIENT";
  /** Absent: the reader looks for the client. */
  forcedContextId?: string;
};

/** The door to every dashboard: of the company, a seller, a provider, or a client, whose figures stand in his kardex. */
export function KpiDashboard(props: KpiDashboardViewProps | DeCliente) {
  if (props.forcedContextType !== "CLIENT") return <KpiDashboardView {...props} />;
  const { forcedContextType: _cliente, forcedContextId = "", ...kardex } = props;
  return (
    <Suspense fallback={<PantallaPorLlegar />}>
      <KardexCliente
        // Another client has a kardex of his own: nothing of the one before stays.
        key={forcedContextId || "client-kardex"}
        {...kardex}
        initialClientId={forcedContextId}
        fixedClient={forcedContextId !== ""}
      />
    </Suspense>
  );
}
