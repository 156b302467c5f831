/*
 * Lists the current user's orders. Opening one stores its pedidoId with abrirPedido and then
 * switches to REGISTRAR_VENTA, whose view reads from that store which order to show.
 */
import { useVendedor } from "../../app/conexiones/propsVendedor";
import { ListaDePedidos } from "../../pedidos/lista/ListaDePedidos";
import { abrirPedido } from "./borradores";

const useDatos = () => useVendedor("clientes", "currentUserId", "setVendedorCurrentScreen");

/** The seller's own invoices: to be read, printed or corrected. */
export default function MisPedidos() {
  const { clientes, currentUserId, setVendedorCurrentScreen } = useDatos();
  return (
    <ListaDePedidos
      clientes={clientes}
      vendedorId={currentUserId}
      alAbrir={({ id }) => {
        abrirPedido({ pedidoId: id });
        setVendedorCurrentScreen("REGISTRAR_VENTA");
      }}
    />
  );
}
