import type { PropsVendedor } from "../../app/modulos";
import { ListaDePedidos } from "../../pedidos/lista/ListaDePedidos";
import { abrirPedido } from "./borradores";

type Props = Pick<PropsVendedor, "clientes" | "currentUserId" | "setVendedorCurrentScreen">;

/** The seller's own invoices: to be read, printed or corrected. */
export default function MisPedidos({ clientes, currentUserId, setVendedorCurrentScreen }: Props) {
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
