/*
 * Shows one order to the office, to be composed and saved or only read, while what is being edited
 * lives in the shared office props and not here. Lines and conditions pass from those props
 * through the composition hook to the invoice card, and changes go back through the props'
 * setters. A locked stored order follows its stored copy; an editable one reports its unsaved
 * work, and the back and cancel buttons go through that guard. Saving uses the same lock as
 * reading, so a local flag tells the two apart.
 */
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { sameValue } from "#domain/documents";
import { rotuloDePedido } from "#domain/pedidos/estados";
import { clienteDePedido } from "#domain/pedidos/pedido";
import { aMilisegundos, diaEscrito, horaEscrita } from "#domain/tiempo";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { useTodayKey } from "../../data";
import type { LocalOrder } from "../../data/pedidos";
import { avisarSinNit, imprimirPedido, lineasConEntrega } from "../../pedidos/documentos";
import { YaExistia } from "../../pedidos/enCurso/YaExistia";
import { ofertasDePedido } from "../../pedidos/ofertas";
import { PedidoFacturaCard } from "../../pedidos/tarjeta/PedidoFacturaCard";
import { pagoGuardado } from "../../pedidos/tarjeta/pagoGuardado";
import type { OpcionesGuardado } from "../../pedidos/tarjeta/propiedades";
import { useComposicion } from "../../pedidos/useComposicion";
import { useImagenDeOferta } from "../../pedidos/useImagenDeOferta";
import { usePedidoAlDia } from "../../pedidos/usePedidoAlDia";
import { useVueltas } from "../../pedidos/vueltas/useVueltas";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../../ui/icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../../ui/icons/moduleColors";
import { showWarning } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useUnsavedWork } from "../../ui/unsavedWork";
import type { PreguntasDePantalla } from "../pantallas";
import { AccionesDePedido } from "./AccionesDePedido";
import { Condiciones } from "./Condiciones";

const useDatos = () =>
  useOficina(
    "adminUsers",
    "simulatedUsers",
    "clientes",
    "catalogo",
    "porLlegar",
    "ofertas",
    "empaques",
    "listasDePrecios",
    "formasDePago",
    "appSettings",
    "editingPedidoId",
    "editingPedidoOriginal",
    "editingPedidoClienteId",
    "editingPedidoCreadoPor",
    "ordenActual",
    "visitaComentario",
    "isAdminOrdenLocked",
    "nextFacturaNum",
    "condicionesPedido",
    "pedidoRecuperado",
    "pedidoHallado",
    "elegirClienteDePedido",
    "setEditingPedidoCreadoPor",
    "setOrdenActual",
    "setVisitaComentario",
    "setCondicionesPedido",
    "handleAdminEditPedido",
    "handleAdminSavePedido",
    "handleAdminSaveNewPedido",
    "handleAdminCloseEditor",
    "handleAdminPedidoHallado",
    "handleAdminEditClient",
    "onViewClient",
    "onViewClientKpi",
    "handleOpenClientMap",
  );

/** The office's order: a new one, or a stored one to be read or put right. */
export default function EditorDePedido({ pantallaDe }: PreguntasDePantalla) {
  const props = useDatos();
  const { has, hasAny } = usePermissions();
  const hoy = useTodayKey();
  const { editingPedidoOriginal: original, editingPedidoId: pedidoId, clientes, catalogo, empaques } = props;
  const { isAdminOrdenLocked: bloqueado, ordenActual, condicionesPedido, editingPedidoClienteId } = props;
  // Null while no client is chosen, and also when the code isn't in the list.
  const cliente = clientes.find(({ codigo }) => codigo === editingPedidoClienteId) ?? null;
  const ofertas = useMemo(() => ofertasDePedido(props.ofertas), [props.ofertas]);
  const nombresDeEmpaques = useMemo(() => empaques.map(({ nombre }) => nombre), [empaques]);
  const { visitaComentario, editingPedidoCreadoPor: vendedorId } = props;
  // All that can be typed on this screen, as one value: it is compared with how the order was
  // opened, and handed to the guard of unsaved work. A field left out here could be changed and
  // lost without a warning.
  const escrito = useMemo(
    () => ({ ordenActual, visitaComentario, condicionesPedido, vendedorId, editingPedidoClienteId }),
    [ordenActual, visitaComentario, condicionesPedido, vendedorId, editingPedidoClienteId],
  );
  // How things stood when the order was opened. The state is replaced during render as soon as
  // another original arrives, and React renders again before it paints, so one order isn't
  // compared with the text of the one before. It goes by the identity of the object and not by its
  // id: a newer copy of the same order starts afresh too.
  const [abierto, setAbierto] = useState({ original, escrito });
  // Opened anew, nothing has been typed yet.
  if (abierto.original !== original) setAbierto({ original, escrito });
  const cambiado = useMemo(() => !sameValue(escrito, abierto.escrito), [escrito, abierto.escrito]);
  // Up while a save started on this screen is running. It keeps soloLectura false although the
  // shared lock is on; otherwise the card would turn into the read-only view, and the order would
  // be followed in the middle of its own save.
  const [guarda, setGuarda] = useState(false);
  /** The client's receivables or points stand in place of his order. */
  const [subvista, setSubvista] = useState(false);
  // The editor is locked for both: to be read only, and while it saves.
  const soloLectura = bloqueado && !guarda;
  // Null switches the following off, so that what others save doesn't replace what is being typed
  // here. A newer copy is opened again with true, which leaves it locked; the edit button passes
  // false.
  useSeguirPedido(
    soloLectura ? original : null,
    (alDia) => props.handleAdminEditPedido(alDia.id, true, alDia),
    () => {
      showWarning(`El pedido ${original?.facturaNum} ya no existe: lo eliminaron.`);
      props.handleAdminCloseEditor();
    },
  );
  // Gets the snapshot only when there is something to lose, and a falsy value otherwise. A
  // recovered draft counts at once: it is its own starting point, so cambiado is still false for
  // it.
  const alSalir = useUnsavedWork(!soloLectura && (cambiado || props.pedidoRecuperado) && escrito);

  // A draft that was found again holds the order as it was being changed, not as it was sold.
  const recuperado = usePedidoAlDia(props.pedidoRecuperado ? pedidoId : null);
  // The order as it is stored, which the composition needs beside the lines being edited. It is
  // looked up by id only for a recovered draft; in other cases the opened original serves.
  const vendido = props.pedidoRecuperado ? recuperado : original;
  // The two functions taken out are called by this screen, one when the client changes and one
  // before a new order is saved. The rest goes whole to the invoice card, so whatever the hook
  // returns reaches it as a prop.
  const { repreciarPara, ponerPreciosDeHoy, ...composicion } = useComposicion({
    clave: vendido?.id ?? "nuevo",
    lineas: ordenActual,
    alCambiar: props.setOrdenActual,
    original: vendido ?? null,
    estado: condicionesPedido.estado,
    fecha: condicionesPedido.fecha,
    listasDePrecios: props.listasDePrecios,
    cliente,
    catalogo,
    ofertas,
    empaques,
  });
  // What the stored order holds of its client's money is nothing to another.
  const propio = original && clienteDePedido(original) === editingPedidoClienteId ? original : null;
  const vueltas = useVueltas({
    cliente,
    pedidoId: pedidoId ?? "",
    origenId: condicionesPedido.pedidoOrigenId ?? "",
    // Where a stored order's returns come from stays as it is.
    origenFijo: Boolean(propio?.pedidoOrigenId),
    lineas: ordenActual,
    catalogo,
    listaPrecios: composicion.currentListaPrecios,
    listasEnOrden: composicion.listasEnOrden,
    // Returned lines bring the order they stem from. Its id goes into the conditions, from where
    // it comes back as origenId on the next render, and the lines are put after those already
    // there.
    alAgregar(nuevas, pedidoOrigenId) {
      props.setCondicionesPedido({ pedidoOrigenId });
      props.setOrdenActual([...ordenActual, ...nuevas]);
    },
  });

  const { imagenDeOferta, handleViewOfferImage } = useImagenDeOferta();

  // Choosing the same client again does nothing, so his lines aren't repriced and the seller isn't
  // put back. For another, his code and the lines repriced for him go up in one call, so that the
  // order isn't left with one client and the prices of another.
  function elegirCliente(codigo: string) {
    if (codigo === editingPedidoClienteId) return;
    const otro = clientes.find((uno) => uno.codigo === codigo) ?? null;
    props.elegirClienteDePedido(codigo, repreciarPara(otro));
    // A new order belongs to who looks after the client, unless somebody names another.
    const suyo = original === null && props.adminUsers.find(({ id }) => id && id === otro?.vendedor_id);
    // Only an explicit false in activo rules a seller out; a missing one counts as active. For a
    // stored order suyo is false, and its seller stays.
    if (suyo && suyo.activo !== false) props.setEditingPedidoCreadoPor(suyo.id ?? "");
  }

  // Takes creditoUsar out of what the card hands over, so that it doesn't reach either of the save
  // calls.
  async function guardar({ creditoUsar: _oficina, ...pago }: OpcionesGuardado): Promise<void> {
    // Only new orders of somebody who may not set prices get here. When ponerPreciosDeHoy answers
    // true nothing is saved this time: the order stays open, and saving takes another press.
    if (!pedidoId && !has("pedidos:editar_precios") && ponerPreciosDeHoy()) return;
    await guardando(() =>
      pedidoId ? props.handleAdminSavePedido(pago) : props.handleAdminSaveNewPedido(pago),
    );
  }

  // Goes around each save of this screen, also the two that start from the dialog about an order
  // that already exists, so that the lock meanwhile isn't taken for read only.
  async function guardando(guardar: () => Promise<void>): Promise<void> {
    setGuarda(true);
    await guardar();
    setGuarda(false);
  }

  // Needs a stored order as well as the lock, which is why the parts shown under it can use
  // original without asking again.
  const leyendo = soloLectura && original !== null;
  // With || an empty number falls through as well: first the stored one, then the next to be
  // given, then the word.
  const numero = original?.facturaNum || props.nextFacturaNum || "PENDIENTE";
  // A date in the conditions wins, even over the stored one. An empty stored date gives way to
  // today, as a missing one does.
  const fecha = condicionesPedido.fecha ?? (original?.fecha || hoy);
  return (
    <div className="global-view-container">
      <AdminViewHeader
        title={original ? `Pedido ${numero}` : "Nuevo pedido"}
        subtitle={
          original
            ? `${original.clienteNombre} · ${original.estado}`
            : "Elige el cliente y agrega los productos"
        }
        icon={<ModuleIcon name="PEDIDOS_LIST" size={22} />}
        color={MODULE_ACCENT_COLORS.PEDIDOS_LIST}
        actions={
          leyendo ? (
            <AccionesDePedido
              pedido={original}
              alVolver={props.handleAdminCloseEditor}
              alImprimir={
                cliente
                  ? () => {
                      const { appSettings: ajustes, formasDePago } = props;
                      void imprimirPedido({ pedido: original, cliente, ajustes, formasDePago });
                      // Only whoever may edit the company's data gets this notice.
                      if (has("ajustes:editar_empresa")) avisarSinNit(ajustes);
                    }
                  : undefined
              }
              alEditar={() => void props.handleAdminEditPedido(original.id, false, original)}
            />
          ) : (
            // With a client the way back is at the foot of his order.
            !cliente && (
              <BotonAccion onClick={() => alSalir(props.handleAdminCloseEditor)}>Volver</BotonAccion>
            )
          )
        }
      />
      {!subvista && (
        <Condiciones
          {...props}
          esNuevo={original === null}
          fecha={fecha}
          bloqueado={bloqueado}
          alElegirCliente={elegirCliente}
        />
      )}
      <PedidoFacturaCard
        {...composicion}
        {...(leyendo && { detalleFinal: lineasConEntrega(original), totalFinal: original.total })}
        catalogo={catalogo}
        porLlegar={props.porLlegar}
        empaques={nombresDeEmpaques}
        empaquesConfig={empaques}
        selected={cliente}
        adminUsers={props.adminUsers}
        isAdminEditMode
        {...(original && { headerEyebrow: rotuloDePedido(original) })}
        isOrdenLocked={soloLectura}
        // The buttons over the order do the same.
        hideAdminFooterActions={leyendo}
        showClientQuickActions
        onClientSubviewChange={setSubvista}
        adminUpdateText={original ? "ACTUALIZAR" : "FACTURAR"}
        canEditPrice={has("pedidos:editar_precios")}
        canEditDiscount={has("pedidos:editar_descuentos")}
        facturaNum={numero}
        fechaFactura={diaEscrito(fecha)}
        horaFactura={horaEscrita(original?.hora ?? "")}
        {...(propio && pagoGuardado(propio))}
        fidelizacionCupon={condicionesPedido.fidelizacionCupon ?? ""}
        fidelizacionRecompensa={condicionesPedido.fidelizacionRecompensa ?? null}
        onRecompensaChange={props.setCondicionesPedido}
        lineActions={vueltas.botones}
        handleViewOfferImage={handleViewOfferImage}
        visitaComentario={visitaComentario}
        setVisitaComentario={props.setVisitaComentario}
        handleGuardarPedido={guardar}
        handleCancelarEdicion={() => alSalir(props.handleAdminCloseEditor)}
        {...(has("clientes:editar") && {
          // Spreading false adds nothing, so without the permission the card gets no such handler
          // at all.
          handleOpenClientEdit: () =>
            alSalir(() => props.handleAdminEditClient(editingPedidoClienteId ?? "")),
        })}
        {...(pantallaDe("CLIENTES_VIEW_ONLY", hasAny) && {
          handleOpenClientView: () => alSalir(() => props.onViewClient(editingPedidoClienteId ?? "")),
        })}
        handleOpenClientMap={props.handleOpenClientMap}
        onViewClientKpi={(codigo) => alSalir(() => props.onViewClientKpi(codigo))}
        showClientKardexAction={has("clientes:ver_kpi")}
      />
      {vueltas.dialogo}
      {imagenDeOferta}
      {props.pedidoHallado && (
        <YaExistia
          numero={props.pedidoHallado.numero}
          enviando={bloqueado}
          alCorregir={() => void guardando(() => props.handleAdminPedidoHallado(true))}
          alCrearOtro={() => void guardando(() => props.handleAdminPedidoHallado(false))}
          alCerrar={() => void props.handleAdminPedidoHallado(null)}
        />
      )}
    </div>
  );
}

/** An order that is only read follows what others do to it. What somebody is changing stays as he has it. */
function useSeguirPedido(
  leido: LocalOrder | null,
  mostrar: (alDia: LocalOrder) => void,
  alEliminarse: () => void,
): void {
  const alDia = usePedidoAlDia(leido?.id ?? null);
  // Strictly later, so that it comes to rest: with 2000 stored and 1000 on screen the newer copy
  // is shown, and once that is the one being read, 2000 against 2000 asks for nothing more.
  const haCambiado = aMilisegundos(alDia?.updatedAt) > aMilisegundos(leido?.updatedAt);
  // An effect event calls the latest callback without being a dependency. The editor passes new
  // functions at each render, and as dependencies they would run the effect each time.
  const mostrarAlDia = useEffectEvent(mostrar);
  useEffect(() => {
    if (alDia && haCambiado) mostrarAlDia(alDia);
  }, [alDia, haCambiado]);
  // Null for a followed order means that it is gone. The first half is needed because following
  // nothing is no deletion, and undefined isn't taken for one either.
  const seElimino = leido !== null && alDia === null;
  const avisar = useEffectEvent(alEliminarse);
  // Depends on the boolean alone, so later renders don't repeat the warning.
  useEffect(() => {
    if (seElimino) avisar();
  }, [seElimino]);
}
