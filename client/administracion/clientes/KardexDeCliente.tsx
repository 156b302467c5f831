/*
 * Opens the Kardex on the chosen client, giving it the whole list of clients, the catalogue and
 * the device's orders. The way back is always passed; the ways to the invoices and to editing
 * depend on permissions.
 */
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { KardexCliente } from "../../clientes/kardex/KardexCliente";
import { usePedidosDelDispositivo } from "../../data/pedidos";

const useDatos = () =>
  useOficina(
    "clientes",
    "catalogo",
    "adminUsers",
    "selectedClientId",
    "goBackAdmin",
    "handleAdminEditClient",
    "handleAdminViewInvoices",
  );

/** What the chosen client buys; from here every other client can be looked up. */
export default function KardexDeCliente() {
  const props = useDatos();
  const { clientes, catalogo, adminUsers, selectedClientId, goBackAdmin, handleAdminEditClient } = props;
  const { has } = usePermissions();
  // Spreading false adds nothing, so without the permission the handler's prop is absent
  // altogether rather than present as undefined, a difference that exact optional types and checks
  // for the key can see.
  return (
    <KardexCliente
      showCloseButton
      onBack={goBackAdmin}
      initialClientId={selectedClientId}
      clientes={clientes}
      catalogo={catalogo}
      adminUsers={adminUsers}
      localFirstOrders={usePedidosDelDispositivo().pedidos}
      localFirstEnabled
      {...(has("pedidos:ver") && { onViewClienteFacturas: props.handleAdminViewInvoices })}
      {...(has("clientes:editar") && { onEditCliente: handleAdminEditClient })}
    />
  );
}
