import { Refusal } from "../../refusal";
import type { Call } from "../function";

/** A return or exchange may name the order or counter sale that the goods come from: another one of the same client. */
export async function exigirOrigen(
  call: Call,
  pedidoOrigenId: string | undefined,
  { id, clienteId }: { id?: string; clienteId: string },
): Promise<void> {
  if (!pedidoOrigenId) return;
  if (pedidoOrigenId === id) {
    throw new Refusal("invalid-argument", "Un pedido no devuelve su propia mercancía. Cambia sus unidades.");
  }
  const origen = await call.get("pedidos", pedidoOrigenId);
  if (origen?.clienteId === clienteId) return;
  throw new Refusal("not-found", "No se encontró el pedido al que se refiere la devolución.");
}
