import { UserRound } from "lucide-react";
import { usePanel } from "../panel/PanelContext";
import { Boton } from "../piezas/Boton";
import { TarjetaVacia } from "../piezas/Tarjeta";

/** The client chosen on an order's card, to be corrected. */
export function PestanaCliente() {
  const { panel } = usePanel();
  return (
    <TarjetaVacia
      icono={<UserRound aria-hidden="true" />}
      titulo="Selecciona un Cliente"
      texto='Toca una tarjeta de pedido en la pestaña "Entrega" para editar los datos del cliente'
    >
      <Boton variante="tinta" onClick={() => panel.despachar({ tipo: "pestanaElegida", pestana: "ENTREGA" })}>
        ← Ir a Entregas
      </Boton>
    </TarjetaVacia>
  );
}
