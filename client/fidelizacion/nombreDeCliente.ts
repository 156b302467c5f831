/*
 * Looks a client up by `id`, or by `codigo` where the id is empty, and leaves the wording to
 * `nombreALaVista`, also when none is found.
 */
import { nombreALaVista } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { aTexto } from "#domain/texto";

/** The client's business, else whatever names him. */
export function nombreDeCliente(clientes: readonly ClienteConId[], clienteId: string): string {
  const cliente = clientes.find(({ id, codigo }) => aTexto(id || codigo) === clienteId);
  return nombreALaVista(cliente, clienteId);
}
