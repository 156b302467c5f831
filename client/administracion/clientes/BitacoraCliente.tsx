/*
 * Joins the chosen client's comments, which useOficina supplies with their handlers, to the orders
 * that usePedidosDelDispositivo gives, and passes both to ClienteComentarios. It keeps no state of
 * its own.
 */
import { useMemo } from "react";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { conNombrePropio } from "../../clientes";
import { ClienteComentarios } from "../../clientes/bitacora/ClienteComentarios";
import { usePedidosDelDispositivo } from "../../data/pedidos";

const useDatos = () =>
  useOficina(
    "selected",
    "selectedClientId",
    "goBackAdmin",
    "onAddComentario",
    "onDeleteComentario",
    "allComentarios",
    "currentUser",
    "adminUsers",
  );

/** What people wrote about the chosen client, and what happened to his orders. */
export default function BitacoraCliente() {
  const props = useDatos();
  // The id and the record arrive separately: selected can be missing while an id is chosen, which
  // is why the name falls back to an empty text below.
  const { selected, selectedClientId, goBackAdmin } = props;
  const { onAddComentario, onDeleteComentario, allComentarios, currentUser, adminUsers } = props;
  // Memoized so that the child gets the same array until adminUsers itself changes.
  const personas = useMemo(() => conNombrePropio(adminUsers), [adminUsers]);
  return (
    <ClienteComentarios
      clientCodigo={selectedClientId}
      clientNombre={selected?.nombre ?? ""}
      onBack={goBackAdmin}
      onAddComentario={onAddComentario}
      onDeleteComentario={onDeleteComentario}
      allComentarios={allComentarios}
      currentUser={currentUser}
      adminUsers={personas}
      localFirstOrders={usePedidosDelDispositivo().pedidos}
      localFirstEnabled
    />
  );
}
