import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { KardexCliente } from "../../clientes/kardex/KardexCliente";
import { usePedidosDelDispositivo } from "../../data/pedidos";

const useDatos = () =>
  useOficina(
    "clientes",
    "catalogo",
    "adminUsers",
    "localFirstEnabled",
    "selectedClientId",
    "goBackAdmin",
    "handleAdminEditClient",
    "handleAdminViewInvoices",
  );

/** What the chosen client buys; from here every other client can be looked up. */
export default function KardexDeCliente() {
  const props = useDatos();
  const { clientes, catalogo, adminUsers } = props;
  const { localFirstEnabled, selectedClientId, goBackAdmin, handleAdminEditClient } = props;
  const { pedidos } = usePedidosDelDispositivo();
  const { has } = usePermissions();
  return (
    <KardexCliente
      showCloseButton
      onBack={goBackAdmin}
      initialClientId={selectedClientId}
      historicalDataReady={pedidos !== null}
      clientes={clientes}
      catalogo={catalogo}
      adminUsers={adminUsers}
      localFirstOrders={pedidos}
      localFirstEnabled={localFirstEnabled}
      {...(has("pedidos:ver") && { onViewClienteFacturas: props.handleAdminViewInvoices })}
      {...(has("clientes:editar") && { onEditCliente: handleAdminEditClient })}
    />
  );
}
