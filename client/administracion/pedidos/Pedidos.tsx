/*
 * Lists orders, of the whole company or of a single client, and runs what may be done with them.
 * The view named in the props decides which of the two it is, and with it the header and the
 * list's filter. Permissions decide what each row offers, and orders from the point of sale can be
 * opened but not marked, changed or deleted here. The marked orders, the one whose state is
 * changing and the one being corrected are held here, and each brings up its own panel.
 */
import { Plus, RefreshCcw } from "lucide-react";
import { useState } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { estadosPosibles } from "#domain/pedidos/estados";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import type { LocalOrder } from "../../data/pedidos";
import { ListaDePedidos } from "../../pedidos/lista/ListaDePedidos";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../../ui/icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../../ui/icons/moduleColors";
import { BotonDeFila } from "../../ui/lists/BotonDeFila";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError } from "../../ui/notifier";
import { BotonAccion, Casilla } from "../../ui/toolbar";
import { useOnline } from "../../ui/useOnline";
import { Volver } from "../Marco";
import { CambiarEstado } from "./CambiarEstado";
import { Corregir } from "./Corregir";
import { DescargarVentas } from "./DescargarVentas";
import { PedidosMarcados } from "./PedidosMarcados";
import styles from "./pedidos.module.css";

const useDatos = () =>
  useOficina(
    "clientes",
    "adminView",
    "selectedClientId",
    "handleAdminAddPedido",
    "handleAdminEditPedido",
    "onUpdatePedidoStatus",
    "onDeletePedido",
    "onDeletePedidos",
    "goBackAdmin",
  );

/** The orders of the company: found, opened, moved to another state or deleted. */
export default function Pedidos() {
  const props = useDatos();
  const { has, hasAny } = usePermissions();
  const [porCambiar, setPorCambiar] = useState<LocalOrder | null>(null);
  const [porCorregir, setPorCorregir] = useState<LocalOrder | null>(null);
  const [marcados, setMarcados] = useState<readonly LocalOrder[]>([]);
  // The list is the device's own, and looks as live as ever.
  const sinRed = useOnline() ? "" : " · Sin conexión";
  // Either permission is enough for the rows to get actions; estadosPosibles then tells for each
  // order whether the button to change its state appears.
  const puedeCambiar = hasAny(["pedidos:cambiar_estado", "pedidos:anular"]);
  const puedeEliminar = has("pedidos:eliminar");
  // Empty stands for all clients. It is also the key of the list, so going from one client to
  // another mounts a new list, with nothing of the state the former one held.
  const deCliente = props.adminView === "CLIENTE_FACTURAS" ? props.selectedClientId : "";
  // A client goes by his code or, where that is empty, by his id. Without the check of deCliente,
  // a client with neither could match the empty string.
  const cliente = props.clientes.find(({ id, codigo }) => deCliente && (codigo || id) === deCliente);

  // The order is taken out first in both cases, so marking it twice doesn't enter it twice. With A
  // and B marked, marking A again gives B, A.
  function marcar(pedido: LocalOrder, marcado: boolean) {
    const otros = marcados.filter(({ id }) => id !== pedido.id);
    setMarcados(marcado ? [...otros, pedido] : otros);
  }

  // Failures are caught here because the button doesn't wait for the result: a rejection would go
  // unhandled and nobody would read why the order is still there.
  async function eliminar({ id }: LocalOrder) {
    try {
      await props.onDeletePedido(id);
    } catch (error) {
      showError(mensajeDeError(error));
    }
  }
  return (
    <div className="global-view-container">
      <AdminViewHeader
        {...(cliente
          ? { title: "Facturas", subtitle: `${nombreALaVista(cliente)}${sinRed}` }
          : {
              title: "Pedidos",
              subtitle: `Facturas de la empresa, las más recientes primero${sinRed}`,
              mobileSubtitle: sinRed ? "Sin conexión" : "Las más recientes",
            })}
        icon={<ModuleIcon name="PEDIDOS_LIST" size={22} />}
        color={MODULE_ACCENT_COLORS.PEDIDOS_LIST}
        actions={
          has("pedidos:crear") && (
            <BotonAccion
              principal
              tono="azul"
              icono={<Plus size={15} />}
              onClick={() => void props.handleAdminAddPedido()}
            >
              Nuevo pedido
            </BotonAccion>
          )
        }
      />
      <ListaDePedidos
        key={deCliente}
        clientes={props.clientes}
        clienteId={deCliente}
        revisa={has("pedidos:cambiar_estado")}
        otrasAcciones={
          deCliente ? (
            <Volver a="Volver" alVolver={props.goBackAdmin} />
          ) : (
            has("ventas:exportar") && <DescargarVentas />
          )
        }
        alAbrir={({ id }) => void props.handleAdminEditPedido(id, true)}
        {...(puedeEliminar && {
          // An order from the point of sale gets false in place of a checkbox, which keeps it out
          // of the joint deletion, just as its row has no button to delete it.
          marca: (pedido: LocalOrder) =>
            !pedido.puntoVenta && (
              <Casilla
                etiquetaAccesible={`Marcar ${pedido.facturaNum}`}
                checked={marcados.some(({ id }) => id === pedido.id)}
                onChange={({ target }) => marcar(pedido, target.checked)}
              />
            ),
        })}
        {...((puedeCambiar || puedeEliminar) && {
          // The column is there for whoever may change or delete, and each button then has its own
          // condition. Somebody who may not delete sees an empty cell where the order has no state
          // to go to.
          acciones: (pedido: LocalOrder) =>
            pedido.puntoVenta ? (
              <span className={styles.nota}>Se devuelve en la caja</span>
            ) : (
              <>
                {estadosPosibles(pedido, has).length > 0 && (
                  <BotonDeFila
                    texto="Cambiar estado"
                    nombre={`Cambiar estado de ${pedido.facturaNum}`}
                    icono={<RefreshCcw size={14} />}
                    onClick={() => setPorCambiar(pedido)}
                  />
                )}
                {puedeEliminar && (
                  <BotonDeFila
                    peligro
                    texto="Eliminar"
                    nombre={`Eliminar ${pedido.facturaNum}`}
                    onClick={() => void eliminar(pedido)}
                  />
                )}
              </>
            ),
        })}
      />
      {marcados.length > 0 && (
        <PedidosMarcados
          pedidos={marcados}
          onDeletePedidos={props.onDeletePedidos}
          alTerminar={() => setMarcados([])}
        />
      )}
      {porCambiar && (
        <CambiarEstado
          pedido={porCambiar}
          conCupo={props.clientes.some(
            ({ codigo, creditoConfiguracion }) =>
              codigo === porCambiar.clienteId && creditoConfiguracion?.habilitado === true,
          )}
          alCorregir={(pedido) => {
            // Both changes fall in one event, so React applies them together: the dialog closes as
            // the correction opens, with the order that the dialog hands over.
            setPorCambiar(null);
            setPorCorregir(pedido);
          }}
          onUpdatePedidoStatus={props.onUpdatePedidoStatus}
          alCerrar={() => setPorCambiar(null)}
        />
      )}
      {porCorregir && <Corregir pedido={porCorregir} alCerrar={() => setPorCorregir(null)} />}
    </div>
  );
}
