/*
 * Puts the client editor into a tab of the delivery panel. The chosen id lives in the panel's
 * state and the client is looked up there too, while the lists behind the form's choices come in
 * as props. Saving goes through guardarClienteDesdePanel, and closing dispatches an action that
 * the panel answers. With no client chosen, a card leads to the deliveries tab.
 */
import { UserRound } from "lucide-react";
import { Suspense, useMemo } from "react";
import type { PropsEntregador } from "../../app/modulos";
import { vendedoresPosibles } from "../../clientes";
import { lazyView } from "../../shell/lazyView";
import { guardarClienteDesdePanel } from "../panel/cliente";
import { clienteDe } from "../panel/estado";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { Boton } from "../piezas/Boton";
import { TarjetaVacia } from "../piezas/Tarjeta";
import styles from "./pantallas.module.css";

/**
 * ClientesView is a named export, so it is handed on as `default`.
 */
const ClientesView = lazyView(async () => ({
  default: (await import("../../clientes/editor/ClientesView")).ClientesView,
}));

/** The client chosen on an order's card, to be corrected. */
export function PestanaCliente(datos: PropsEntregador) {
  const { panel } = usePanel();
  const clienteId = useEstadoPanel((estado) => estado.clienteSeleccionado);
  const cliente = useEstadoPanel((estado) => clienteDe(estado.clientesPorCodigo, clienteId ?? ""));
  const { clientes, formasDePago, segmentos, rutas, listasDePrecios, canales, adminUsers } = datos;
  const vendedores = useMemo(() => vendedoresPosibles(adminUsers), [adminUsers]);
  // This return stands after the hooks, because React needs them called in the same order with and
  // without a client.
  if (clienteId === null) return <SinCliente />;
  // The key is the client's id: choosing another client mounts a fresh editor, so nothing typed
  // for the one before is carried over to the next.
  return (
    <div className={styles.cliente}>
      <Suspense fallback={null}>
        <ClientesView
          key={clienteId}
          cliente={cliente}
          clientes={clientes}
          formasDePago={formasDePago}
          segmentos={segmentos}
          rutas={rutas}
          listasDePrecios={listasDePrecios}
          canales={canales}
          clientId={clienteId}
          vendedores={vendedores}
          isEditing
          onSave={(corregido) => guardarClienteDesdePanel(corregido, cliente)}
          onClose={() => panel.despachar({ tipo: "clienteSoltado" })}
        />
      </Suspense>
    </div>
  );
}

function SinCliente() {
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
