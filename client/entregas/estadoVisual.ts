/*
 * Turns an order into the label and colours it is shown with: `estadoVisibleDePedido` decides the
 * state, and the table here supplies the rest.
 */
import { type EstadoVisible, estadoVisibleDePedido } from "#domain/entregas/pedidoRuta";
import { PALETA_PANEL } from "./paleta";

export interface EstadoVisual {
  label: string;
  color: string;
  background: string;
}

const { ink, muted, soft, lime, limeSoft, limeInk } = PALETA_PANEL;

/**
 * The full `Record` makes the compiler ask for an entry as soon as `EstadoVisible` gains a state.
 */
export const ESTADOS_VISUALES: Readonly<Record<EstadoVisible, EstadoVisual>> = {
  ENTREGADO: { label: "Entregado", color: limeInk, background: lime },
  PARCIAL: { label: "Entrega parcial", color: ink, background: limeSoft },
  REENVIO: { label: "Reenvío", color: ink, background: soft },
  ANULADO: { label: "Anulado", color: "#c63248", background: "#fff0f2" },
  PENDIENTE: { label: "Pendiente", color: muted, background: soft },
};

export function estadoVisualPedido(pedido: Parameters<typeof estadoVisibleDePedido>[0]): EstadoVisual {
  return ESTADOS_VISUALES[estadoVisibleDePedido(pedido)];
}
