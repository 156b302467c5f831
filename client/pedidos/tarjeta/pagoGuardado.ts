/*
 * Maps a stored order to the payment props of the card, with defaults for what the order lacks,
 * and extracts the reward it was saved with.
 */
import { quedaAFavor } from "#domain/pedidos/devoluciones";
import type { Pedido } from "#domain/pedidos/pedido";
import type { RecompensaElegida } from "./propiedades";

/** What a stored order holds of its client's money, as the card shows it. */
export function pagoGuardado(pedido: Pedido & { id: string }) {
  const { id, saldoFavorAplicado = 0, descuentoFidelizacion = 0 } = pedido;
  return {
    saldoFavorPedidoId: id,
    saldoFavorAplicado,
    descuentoFidelizacion,
    recompensaGuardada: recompensaDe(pedido),
    quedaAFavor: quedaAFavor(pedido),
    documentoElectronico: pedido.documentoElectronico ?? null,
  };
}

export function recompensaDe(pedido: Partial<RecompensaElegida> | null): RecompensaElegida {
  // A null order and one without a reward give the same result, so callers needn't check first.
  const { fidelizacionCupon = "", fidelizacionRecompensa = null } = pedido ?? {};
  return { fidelizacionCupon, fidelizacionRecompensa };
}
