import { useState } from "react";
import { type SaldoFavorEnFactura, saldoFavorEnFactura } from "#domain/cartera/saldoFavor";

/**
 * How much of the client's credit balance an invoice uses, and the seller's choice about it. The choice belongs to one
 * client and one order: with another of either, what is usual for that one holds again.
 *
 *     const { aplicado, usar, cambiarUso, confirmado } = useSaldoFavorFactura(
 *       clienteId, pedidoId, total, cliente.saldoFavorDisponible, pedido.saldoFavorAplicado,
 *     );
 *
 * An order that isn't saved yet has no id. `restarImporte(total, aplicado)` is what remains to pay.
 */
export function useSaldoFavorFactura(
  clienteId: string,
  pedidoId: string,
  total: number,
  saldoCliente = 0,
  registrado = 0,
): SaldoFavorEnFactura & { cambiarUso: (usar: boolean) => void } {
  const [elegido, setElegido] = useState<{ clave: string; usar: boolean } | null>(null);
  const clave = JSON.stringify([clienteId, pedidoId]);
  const saldo = saldoFavorEnFactura({
    total,
    saldoCliente,
    registrado,
    esNueva: pedidoId === "",
    ...(elegido?.clave === clave && { eleccion: elegido.usar }),
  });
  return {
    ...saldo,
    confirmado: saldo.confirmado && clienteId !== "",
    cambiarUso: (usar) => setElegido({ clave, usar }),
  };
}
