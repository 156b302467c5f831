import { type Cliente, seLeVende } from "#domain/clientes/cliente";
import { comoRegistro } from "#domain/registro";
import type { Call } from "../function";

/** A client that the counter may sell to; null where there is none under this code. */
export async function leerClienteDeVenta(
  call: Call,
  clienteId: string,
): Promise<(Cliente & { id: string }) | null> {
  const guardado = clienteId ? await call.get("clientes", clienteId) : null;
  if (!guardado) return null;
  const cliente = comoRegistro<Cliente>(clienteId, guardado);
  return seLeVende(cliente) ? cliente : null;
}
