import type { PropsVendedor } from "../../app/modulos";
import { KpiDashboard } from "../../kpi/tablero/KpiDashboard";

type Props = Pick<
  PropsVendedor,
  "selectedClientId" | "clientes" | "catalogo" | "adminUsers" | "localFirstOrders" | "localFirstCardScopeHash"
>;

/** What a client buys, from the orders on the phone: to be read before he is visited. */
export default function KardexDeCliente({ selectedClientId, localFirstCardScopeHash, ...datos }: Props) {
  return (
    <KpiDashboard
      {...datos}
      forcedContextType="CLIENT"
      forcedContextId={selectedClientId}
      localFirstEnabled
      {...(localFirstCardScopeHash !== undefined && { localFirstCardScopeHash })}
      hideHeader
    />
  );
}
