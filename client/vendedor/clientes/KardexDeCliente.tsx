import { useVendedor } from "../../app/conexiones/propsVendedor";
import { usePedidosDelDispositivo } from "../../data/pedidos";
import { KpiDashboard } from "../../kpi/tablero/KpiDashboard";

const useDatos = () =>
  useVendedor("selectedClientId", "clientes", "catalogo", "adminUsers", "localFirstCardScopeHash");

/** What a client buys, from the orders on the phone: to be read before he is visited. */
export default function KardexDeCliente() {
  const { selectedClientId, localFirstCardScopeHash, ...datos } = useDatos();
  return (
    <KpiDashboard
      {...datos}
      forcedContextType="CLIENT"
      forcedContextId={selectedClientId}
      localFirstOrders={usePedidosDelDispositivo().pedidos}
      localFirstEnabled
      {...(localFirstCardScopeHash !== undefined && { localFirstCardScopeHash })}
      hideHeader
    />
  );
}
