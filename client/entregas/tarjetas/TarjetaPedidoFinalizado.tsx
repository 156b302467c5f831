/*
 * Draws one order of the route as a read-only row: its place, titles, invoice, state, net amount
 * and note. The order arrives as a prop and its client is looked up in the panel state; both go
 * into nombresDeCliente to get the titles. The colours of the state are handed to the stylesheet
 * as custom properties on the article, so the rules there can use them without a class for each
 * state.
 */
import { memo } from "react";
import { getNetOrderTotal } from "#domain/dinero";
import { estadoVisibleDePedido, type PedidoRuta } from "#domain/entregas/pedidoRuta";
import { joinClasses } from "../../ui/joinClasses";
import { estadoVisualPedido } from "../estadoVisual";
import { importe } from "../importe";
import { nombresDeCliente } from "../nombres";
import { clienteDe } from "../panel/estado";
import { useEstadoPanel } from "../panel/PanelContext";
import styles from "./tarjetas.module.css";

/** Any order of the route with how it stands; there is nothing to press. `posicion` counts from 0. */
export const TarjetaPedidoFinalizado = memo(function TarjetaPedidoFinalizado({
  pedido,
  posicion,
}: {
  pedido: PedidoRuta;
  posicion: number;
}) {
  const cliente = useEstadoPanel((estado) => clienteDe(estado.clientesPorCodigo, pedido.clienteId));
  const { titulo, nombre } = nombresDeCliente(pedido, cliente);
  const { label, color, background } = estadoVisualPedido(pedido);
  // The observation wins and an empty one falls back to the comment. It shows only once the
  // visible state has left PENDIENTE, so a comment on an untouched order stays hidden here.
  const nota = pedido.novedadObservacion || pedido.comentario;
  return (
    <article className={styles.finalizado} style={{ "--estado-color": color, "--estado-fondo": background }}>
      <span className={joinClasses(styles.insignia, styles.orden)}>{posicion + 1}</span>
      <div>
        <h3>{titulo}</h3>
        {nombre && <span className={styles.factura}>{nombre}</span>}
        <span className={styles.factura}>
          {pedido.facturaNum || "Sin factura"} · {pedido.ciudad || "Sin ciudad"}
        </span>
      </div>
      <div className={styles.lado}>
        <span className={styles.estado} data-colores-fijos>
          {label}
        </span>
        <span className={styles.valor}>{importe(Math.max(0, getNetOrderTotal(pedido)))}</span>
      </div>
      {nota && estadoVisibleDePedido(pedido) !== "PENDIENTE" && <p className={styles.nota}>{nota}</p>}
    </article>
  );
});
