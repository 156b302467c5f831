/*
 * Draws a pending order as a card that can be selected, dragged to another place, opened on the
 * map or delivered. What it shows comes from the order and from small selections of the panel
 * state, and it keeps no state of its own. Selecting and dragging go back as actions dispatched to
 * the panel, while the map and the delivery are started by the functions imported for them.
 * Whoever may not register still gets everything but the delivery button.
 */
import { Clock, MapPin, Package, Phone } from "lucide-react";
import { type DragEvent, type MouseEvent, memo } from "react";
import { getNetOrderTotal } from "#domain/dinero";
import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import { joinClasses } from "../../ui/joinClasses";
import { importe } from "../importe";
import { nombresDeCliente } from "../nombres";
import { clienteDe, cobrosSinFinalizar } from "../panel/estado";
import { abrirMapaCliente } from "../panel/mapa";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { iniciarEntrega } from "../panel/visitas";
import { Boton } from "../piezas/Boton";
import styles from "./tarjetas.module.css";

/** An order still to be delivered. `posicion` counts from 0 among those. */
export const TarjetaPedidoPendiente = memo(function TarjetaPedidoPendiente({
  pedido,
  posicion,
}: {
  pedido: PedidoRuta;
  posicion: number;
}) {
  const { panel, quien } = usePanel();
  const { clienteId, facturaNum, direccion, horarioRecepcion, ciudad, celular } = pedido;
  const cliente = useEstadoPanel((estado) => clienteDe(estado.clientesPorCodigo, clienteId));
  // Selection goes by client and not by order, so two pending orders of the same client are marked
  // together.
  const elegido = useEstadoPanel((estado) => estado.clienteSeleccionado === clienteId);
  // The drag is followed by place and not by order id. The posicion given to each card therefore
  // has to count the same list as the positions sent in the drag actions.
  const arrastrando = useEstadoPanel((estado) => estado.indiceArrastre === posicion);
  // Matches by order id, unlike the selection, so another order of the same client doesn't get the
  // mark for a collection left unfinished.
  const sinFinalizar = useEstadoPanel((estado) =>
    cobrosSinFinalizar(estado).some(({ pedidoEnEntrega: { id } }) => id === pedido.id),
  );
  const { titulo, nombre } = nombresDeCliente(pedido, cliente);

  // The listener sits on the article, so a tap on any plain part of the card selects its client.
  // The heading button has no handler of its own: its click, by pointer or keyboard, bubbles up to
  // here.
  const elegir = (event: MouseEvent<HTMLElement>) => {
    // A tap often lands on an icon or a span inside a button; closest climbs from there to the
    // control that holds it, or gives null on plain ground.
    const tocado = event.target instanceof Element ? event.target.closest("button, a") : null;
    // Only a control marked data-elige goes on to select. Without this check, pressing the phone
    // link, the map or the delivery button would also dispatch a selection.
    if (tocado && !tocado.hasAttribute("data-elige")) return;
    panel.despachar({ tipo: "clienteTocado", clienteId });
  };
  const mover = (event: DragEvent) => {
    // By default a browser refuses a drop on an element; cancelling dragover marks this card as a
    // valid target.
    event.preventDefault();
    // Dragging the third card over the first sends arrastreIniciado with 2, then arrastreMovido
    // with 0. The event repeats while the pointer stays over a card, so the same position can
    // arrive many times.
    panel.despachar({ tipo: "arrastreMovido", posicion });
  };

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the heading is a button and does the same by keyboard
    <article
      className={styles.pendiente}
      data-elegido={elegido}
      data-arrastrando={arrastrando}
      draggable
      onClick={elegir}
      onDragStart={() => panel.despachar({ tipo: "arrastreIniciado", posicion })}
      onDragOver={mover}
      onDragEnd={() => panel.despachar({ tipo: "arrastreTerminado" })}
    >
      <button type="button" className={styles.encabezado} data-elige aria-pressed={elegido}>
        <span className={joinClasses(styles.insignia, styles.numero)}>{posicion + 1}</span>
        <span className={styles.cliente}>
          <span className={styles.titulo}>{titulo}</span>
          {elegido && <span className={styles.punto} />}
          {sinFinalizar && <span className={styles.sinFinalizar}>Sin finalizar</span>}
        </span>
        <span className={styles.factura}>
          {facturaNum || "Sin factura"}
          {nombre && ` · ${nombre}`}
        </span>
        <span className={styles.valor}>
          {importe(Math.max(0, getNetOrderTotal(pedido)))}
          <span className={styles.flecha} aria-hidden="true">
            ›
          </span>
        </span>
      </button>
      <div className={styles.datos}>
        <p>
          <MapPin size={18} aria-hidden="true" />
          <span>
            {direccion} <small>· {ciudad || "Sin ciudad"}</small>
          </span>
        </p>
        <p>
          <Clock size={18} aria-hidden="true" />
          {horarioRecepcion}
        </p>
        {celular !== "Sin celular" && (
          <a href={`tel:${celular}`}>
            <Phone size={18} aria-hidden="true" />
            {celular}
          </a>
        )}
      </div>
      <div className={styles.acciones}>
        <Boton
          className={styles.mapa}
          aria-label={`Ver en el mapa: ${titulo}`}
          onClick={() => abrirMapaCliente(panel, pedido)}
        >
          <MapPin size={20} aria-hidden="true" />
        </Boton>
        {quien.puedeRegistrar && (
          <Boton variante="principal" onClick={() => iniciarEntrega(panel, quien, pedido)}>
            <Package size={20} aria-hidden="true" />
            Entregar
          </Boton>
        )}
      </div>
    </article>
  );
});
