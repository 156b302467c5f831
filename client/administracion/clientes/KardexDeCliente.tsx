import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { KardexCliente } from "../../clientes/kardex/KardexCliente";

const useDatos = () =>
  useOficina(
    "clientes",
    "catalogo",
    "adminUsers",
    "allPedidos",
    "pedidosFullReady",
    "localFirstOrders",
    "localFirstEnabled",
    "selectedClientId",
    "goBackAdmin",
    "handleAdminEditClient",
    "handleAdminViewInvoices",
  );

/** What the chosen client buys; from here every other client can be looked up. */
export default function KardexDeCliente() {
  const props = useDatos();
  const { clientes, catalogo, adminUsers, allPedidos, pedidosFullReady } = props;
  const { localFirstOrders, localFirstEnabled, selectedClientId, goBackAdmin, handleAdminEditClient } = props;
  const { has } = usePermissions();
  return (
    <KardexCliente
      showCloseButton
      onBack={goBackAdmin}
      initialClientId={selectedClientId}
      historicalDataReady={pedidosFullReady}
      clientes={clientes}
      catalogo={catalogo}
      adminUsers={adminUsers}
      allPedidos={allPedidos}
      localFirstOrders={localFirstOrders}
      localFirstEnabled={localFirstEnabled}
      {...(has("pedidos:ver") && { onViewClienteFacturas: props.handleAdminViewInvoices })}
      {...(has("clientes:editar") && { onEditCliente: handleAdminEditClient })}
    />
  );
}
