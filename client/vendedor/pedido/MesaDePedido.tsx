/*
 * Holds one order, new or stored, as a draft and shows it on the invoice card. Edits to lines,
 * comment, credit and reward go through cambiar into the draft that useBorrador keeps under the
 * key of the opening; useComposicion and useVueltas work out prices and returns from those lines.
 * Sending goes through useEnvio, which is given revisarAntesDeEnviar and cambioDePrecio as its
 * checks. A stored order opens for reading unless a correction of it was already begun, and
 * returns to reading once sent; a new one closes and leaves for the first screen.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { motivoParaNoEditar } from "#domain/pedidos/cambios";
import { rotuloDePedido } from "#domain/pedidos/estados";
import { faltaPrecio, motivoSinPrecio, soloDevuelve } from "#domain/pedidos/lineas";
import { diaEscrito, horaEscrita } from "#domain/tiempo";
import { impideVenderle, laHizo } from "#domain/visitas/visita";
import { useVendedor } from "../../app/conexiones/propsVendedor";
import { usePermissions } from "../../auth";
import { useTodayKey } from "../../data";
import type { LocalOrder } from "../../data/pedidos";
import { lineasConEntrega, useDocumentoDePedido } from "../../pedidos/documentos";
import { YaExistia } from "../../pedidos/enCurso/YaExistia";
import { ofertasDePedido } from "../../pedidos/ofertas";
import { PedidoFacturaCard } from "../../pedidos/tarjeta/PedidoFacturaCard";
import { pagoGuardado, recompensaDe } from "../../pedidos/tarjeta/pagoGuardado";
import { useComposicion } from "../../pedidos/useComposicion";
import { useImagenDeOferta } from "../../pedidos/useImagenDeOferta";
import { useVueltas } from "../../pedidos/vueltas/useVueltas";
import { newClientRequestId } from "../../services";
import { useHoldSession } from "../../shell/useHoldSession";
import { showWarning } from "../../ui/notifier";
import { mostrarCliente } from "../clientes/useClienteAbierto";
import { type Apertura, abrirPedido, type BorradorPedido, claveDe, usePedidosEnCurso } from "./borradores";
import { NoVenta } from "./NoVenta";
import { noVentas, ofrecerQuitar, useVisitasConPropias } from "./noVentas";
import { useBorrador } from "./useBorrador";
import { useEnvio } from "./useEnvio";

/**
 * PropsMesa is derived from this list, so a name added here becomes a required prop of
 * MesaDePedido and has to pass through PedidoDeVendedor, which calls this hook and spreads the
 * result.
 */
export const useDatosDeMesa = () =>
  useVendedor(
    "currentUserId",
    "clientes",
    "catalogo",
    "porLlegar",
    "ofertas",
    "empaques",
    "empaquesConfig",
    "listasDePrecios",
    "formasDePago",
    "motivosNoVenta",
    "appSettings",
    "adminUsers",
    "allVisitas",
    "onUpsertVisitaLocal",
    "setNumeraciones",
    "setVendedorCurrentScreen",
    "handleOpenClientMap",
    "onViewClientKpi",
  );
export type PropsMesa = ReturnType<typeof useDatosDeMesa>;

const QUIZAS_LLEGO =
  "Este pedido ya se envió y quizá llegó. Pulsa FACTURAR para comprobarlo; si el cliente no lo quiere, pide a la oficina que lo anule.";

interface Props extends PropsMesa {
  apertura: Apertura;
  clienteId: string;
  /** The stored invoice; null for a new order. */
  original: LocalOrder | null;
}

/** A seller's order at a client's counter: composed or corrected, kept on his phone, sent when it is whole. */
export function MesaDePedido(props: Props) {
  const { apertura, clienteId, original, clientes, catalogo, empaquesConfig, currentUserId } = props;
  const { has, hasAny } = usePermissions();
  const clave = claveDe(apertura);
  const cliente = clientes.find(({ codigo }) => codigo === clienteId) ?? null;
  // A function and not a value, because editing and cancelling start over with it: each call
  // builds a fresh draft from the stored order, with a new requestId.
  const comoEsta = () => borradorInicial(clienteId, cliente?.nombre_negocio ?? "", original);
  const mesa = useBorrador(clave, comoEsta);
  const { borrador, cambiar } = mesa;
  // A new order is open for editing at once. A stored one is so only when a draft of it already
  // existed, so that a correction left halfway is resumed instead of hidden behind the stored
  // version.
  const [editando, setEditando] = useState(original === null || mesa.empezado);
  const [sinVenta, setSinVenta] = useState(false);
  const hoy = useTodayKey();
  // The phone keeps the order, but the seller would stand before his client with another screen.
  useHoldSession(editando && borrador.lineas.length > 0);

  const ofertas = useMemo(() => ofertasDePedido(props.ofertas), [props.ofertas]);
  // Two functions are taken out before the rest is spread onto the card: repreciarPara isn't used
  // here, since the client of this order is fixed, and ponerPreciosDeHoy serves cambioDePrecio.
  const {
    repreciarPara: _otroCliente,
    ponerPreciosDeHoy,
    ...composicion
  } = useComposicion({
    clave,
    cliente,
    catalogo,
    ofertas,
    original,
    lineas: borrador.lineas,
    cerradoEn: borrador.cerradoEn,
    alCambiar: (lineas) => cambiar({ lineas }),
    listasDePrecios: props.listasDePrecios,
    empaques: empaquesConfig,
  });
  // True for an inactive client with a new order, or with a stored one that holds only returns. It
  // hides the product search and is passed to useVueltas as sinCambios. A stored order with sold
  // lines stays an ordinary order even if its client has since become inactive.
  const noCompra = cliente?.activo === false && (original === null || soloDevuelve(original.items));
  const vueltas = useVueltas({
    cliente,
    sinCambios: noCompra,
    catalogo,
    lineas: borrador.lineas,
    pedidoId: original?.id ?? "",
    origenId: borrador.pedidoOrigenId,
    origenFijo: Boolean(original?.pedidoOrigenId),
    listaPrecios: composicion.currentListaPrecios,
    listasEnOrden: composicion.listasEnOrden,
    // The origin and its lines go in one change, so the draft is never kept with returned lines
    // and no order that they come from.
    alAgregar: (nuevas, pedidoOrigenId) =>
      cambiar({ pedidoOrigenId, lineas: [...borrador.lineas, ...nuevas] }),
  });

  const { imagenDeOferta, handleViewOfferImage } = useImagenDeOferta();

  const visitas = useVisitasConPropias(props.allVisitas, currentUserId);
  const visitasDeHoy = visitas.filter((visita) => visita.fecha === hoy && visita.clienteCodigo === clienteId);
  // One visit of today that impideVenderle accepts is enough to stop the sending, whatever the
  // other visits say; visitado is worked out separately from the same list.
  const hayNoVenta = visitasDeHoy.some((visita) => impideVenderle(visita, currentUserId));
  const visitado = visitasDeHoy.some((visita) => laHizo(visita, currentUserId));
  // A ref and not state: terminar may run long after the render that created it, and must see
  // whether the screen is still mounted at that moment.
  const enPantalla = useRef(false);
  useEffect(() => {
    enPantalla.current = true;
    return () => {
      enPantalla.current = false;
    };
  }, []);
  /** Whoever didn't wait for the answer stays where he is by now. */
  const terminar = () => {
    // Two separate questions. The order is closed only if the store, read now, still has this one
    // open; the screen changes only if this one is still mounted. If the seller has meanwhile
    // opened another client, that order stays open.
    const { abierto } = usePedidosEnCurso.getState();
    if (abierto && claveDe(abierto) === clave) abrirPedido(null);
    if (enPantalla.current) props.setVendedorCurrentScreen("DASHBOARD");
  };
  const envio = useEnvio({
    mesa,
    original,
    vendedorId: currentUserId,
    alNumerar: props.setNumeraciones,
    // A stored order falls back to reading in place; a new one has nothing left to show here.
    alTerminar: () => (original ? setEditando(false) : terminar()),
    revisar: () => revisarAntesDeEnviar(),
    cambioDePrecio,
  });

  /** What has become dearer since the order was begun is shown before it is sold; what was agreed has not. */
  function cambioDePrecio(): boolean {
    // For whoever may edit prices the second half isn't even called, so the prices he typed are
    // not replaced by today's.
    return !has("pedidos:editar_precios") && ponerPreciosDeHoy();
  }

  /** Whether the order can go as it stands. */
  function revisarAntesDeEnviar(): boolean {
    // The order of the checks matters. A no-sale of today and a line without units stop any order;
    // the two price checks at the end are only for a new order that hasn't been sent yet.
    if (hayNoVenta) {
      // Only a no-sale in this phone's own list can be offered for removal; for one known just
      // from the visits there is the warning alone.
      const deAqui = noVentas.lista().find((una) => una.clienteId === clienteId && una.fecha === hoy);
      if (deAqui) ofrecerQuitar(deAqui);
      else showWarning("VENDEDOR_CLIENTE_CON_NO_VENTA");
      return false;
    }
    // Only exactly 0 stops it; a line with other units passes this check.
    const vacia = borrador.lineas.find(({ unidades }) => unidades === 0);
    if (vacia) {
      showWarning(`"${vacia.nombre}" no tiene unidades. Escribe la cantidad o quita la línea.`);
      return false;
    }
    // One that may have arrived is asked for as it was sent, and of a stored one the server knows what was agreed.
    if (borrador.enviado || original !== null) return true;
    // A true answer stops this attempt, so that the seller sees the new prices first and has to
    // press again.
    if (cambioDePrecio()) return false;
    // Without signal nobody else would say so before the client has gone.
    const regalada = borrador.lineas.find(faltaPrecio);
    if (!regalada) return true;
    // The wording depends on whether he could set the price himself.
    const puede = { puedeEditarPrecios: has("pedidos:editar_precios") };
    showWarning(motivoSinPrecio(regalada.nombre ?? regalada.sku, puede));
    return false;
  }

  // The hook is called on every render, as hooks must be; null stands for nothing to print: a new
  // order, a client that isn't in the list, or no permission.
  const documento = useDocumentoDePedido(
    original && cliente && has("pedidos:imprimir")
      ? { pedido: original, cliente, ajustes: props.appSettings, formasDePago: props.formasDePago }
      : null,
  );
  const esSuyo = original === null || original.vendedorId === currentUserId;
  // While reading, the card gets the stored lines and total, spread after those of the composition
  // so that they win. Otherwise a total worked out with today's data could stand in place of the
  // one that was invoiced.
  const leyendo = original !== null && !editando;
  const motivo = original ? motivoParaNoEditar(original) : "";
  return (
    <div className="vendedor-facturacion-layout">
      <PedidoFacturaCard
        {...composicion}
        {...(leyendo && { detalleFinal: lineasConEntrega(original), totalFinal: original.total })}
        catalogo={catalogo}
        empaquesConfig={empaquesConfig}
        empaques={props.empaques}
        porLlegar={props.porLlegar}
        selected={cliente}
        clientOrderIndex={Math.max(
          0,
          clientes.findIndex(({ codigo }) => codigo === clienteId),
        )}
        adminUsers={props.adminUsers}
        isOrdenLocked={leyendo}
        isEditingFactura={original !== null}
        pedidoSaveStatus={envio.estado}
        editDisabledReason={motivoDeVendedor({ motivo, esSuyo, puede: has("pedidos:editar") })}
        canEditPrice={has("pedidos:editar_precios")}
        canEditDiscount={has("pedidos:editar_descuentos")}
        handleOpenClientMap={props.handleOpenClientMap}
        {...(has("clientes:ver_kpi") && {
          showClientKardexAction: true,
          onViewClientKpi: props.onViewClientKpi,
        })}
        {...(hasAny(["clientes:ver", "clientes:ver_detalle"]) && {
          handleOpenClientView: () =>
            mostrarCliente(clienteId, () => props.setVendedorCurrentScreen("CLIENTE")),
        })}
        {...(original && { headerEyebrow: rotuloDePedido(original) })}
        {...(!original && noCompra && { headerEyebrow: "Devolución" })}
        facturaNum={original?.facturaNum ?? "PENDIENTE"}
        fechaFactura={diaEscrito(original?.fecha ?? hoy)}
        horaFactura={horaEscrita(original?.hora ?? "")}
        {...(original && pagoGuardado(original))}
        {...creditoAcordado(original)}
        {...borrador.recompensa}
        onRecompensaChange={(recompensa) => cambiar({ recompensa })}
        creditoUsar={borrador.creditoUsar}
        onCreditoChange={(creditoUsar) => cambiar({ creditoUsar })}
        lineActions={vueltas.botones}
        sinBuscador={noCompra}
        handleViewOfferImage={handleViewOfferImage}
        visitaComentario={leyendo ? original.comentario : borrador.comentario}
        setVisitaComentario={(comentario) => cambiar({ comentario })}
        hasNoVentaToday={hayNoVenta}
        visitaCompletadaHoy={visitado}
        handleGuardarPedido={envio.enviar}
        handleEditarFactura={() => {
          // The draft is built anew from the stored order before the fields open, so a correction
          // starts from what is stored now.
          mesa.reemplazar(comoEsta());
          setEditando(true);
        }}
        handleCancelarEdicion={() => {
          // Cancelling puts the stored order back into the draft; what was typed is lost.
          mesa.reemplazar(comoEsta());
          setEditando(false);
        }}
        {...(original === null && {
          // Once sent, the order may exist at the company, so it can't be turned into a no-sale:
          // the seller gets the warning and the dialog stays closed.
          onNoSaleClick: () => (borrador.enviado ? showWarning(QUIZAS_LLEGO) : setSinVenta(true)),
        })}
        {...documento}
      />
      {vueltas.dialogo}
      {imagenDeOferta}
      {sinVenta && cliente && (
        <NoVenta
          cliente={{ codigo: cliente.codigo, nombre: nombreALaVista(cliente) }}
          motivos={props.motivosNoVenta}
          alCerrar={() => setSinVenta(false)}
          alRegistrar={(visita) => {
            // Without an answer from the server there is no visit to add. The draft is dropped in
            // either case, since the client bought nothing, and before terminar closes the order.
            if (visita) props.onUpsertVisitaLocal(visita);
            mesa.olvidar();
            terminar();
          }}
        />
      )}
      {envio.yaExistia && <YaExistia {...envio.yaExistia} />}
    </div>
  );
}

/**
 * Used for both kinds. Without an original, the id, comment and origin are empty, the lines are an
 * empty list and numEdiciones is 0; with one, they are copied from it. The sending fields start
 * out as never sent: enviado false, porEnviar null and cerradoEn 0.
 */
function borradorInicial(
  clienteId: string,
  clienteNombre: string,
  original: LocalOrder | null,
): BorradorPedido {
  // These defaults also cover a stored order in which a field is undefined.
  const { id = "", items = [], comentario = "", creditoUsar = false } = original ?? {};
  return {
    clienteId,
    clienteNombre: original?.clienteNombre || clienteNombre,
    pedidoId: id,
    lineas: items,
    comentario,
    creditoUsar,
    requestId: newClientRequestId(),
    enviado: false,
    porEnviar: null,
    cerradoEn: 0,
    devuelto: "",
    guardadoEn: 0,
    numEdiciones: original?.num_ediciones ?? 0,
    pedidoOrigenId: original?.pedidoOrigenId ?? "",
    recompensa: recompensaDe(original),
  };
}

/** Of an order that was sold for cash the client's own days count. */
function creditoAcordado(original: LocalOrder | null) {
  // An empty object spreads to nothing, so the card then receives none of the three credit props.
  if (!original?.creditoUsar) return {};
  const { creditoDias = 0, creditoVencimiento = "", creditoSaldoPendiente = 0 } = original;
  return { creditoDias, creditoVencimiento, creditoSaldoPendiente };
}

function motivoDeVendedor({
  motivo,
  esSuyo,
  puede,
}: {
  motivo: string;
  esSuyo: boolean;
  puede: boolean;
}): string {
  // The missing permission comes first, then the foreign order, then the order's own reason.
  // Someone without the permission who looks at another seller's order reads only about the
  // permission; an empty result means that he may edit.
  if (!puede) return "No tienes permiso para editar pedidos.";
  return esSuyo ? motivo : "Solo puedes editar tus propios pedidos.";
}
