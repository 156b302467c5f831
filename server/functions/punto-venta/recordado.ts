import type { Pedido } from "#domain/pedidos/pedido";
import type { ResultadoPuntoVenta } from "#domain/punto-venta/funciones";
import { comoRegistro, esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import type { Reader } from "../../documents/transaction";

/**
 * Requests are remembered for good, and there are many sales. The order and the products that an answer holds lie in
 * their own places: only their ids are kept beside the request, and whoever asks again gets them from there.
 */
export function loQueSeRecuerda<Respuesta extends object>(respuesta: Respuesta): object {
  const { pedido, productos, ...resto }: Partial<ResultadoPuntoVenta> = respuesta;
  return {
    ...resto,
    ...(pedido && { pedido: { id: pedido.id } }),
    ...(productos && { productos: productos.map(({ id }) => ({ id })) }),
  };
}

/** The answer to a request that was carried out before. */
export async function responderDeNuevo(reader: Reader, recordada: object): Promise<ResultadoPuntoVenta> {
  // What was remembered is what a write of this function had answered.
  const { pedido, productos, ...resto } = recordada as ResultadoPuntoVenta;
  const pedidoId = idDe(pedido);
  const [guardado, movidos] = await Promise.all([
    pedidoId ? reader.get("pedidos", pedidoId) : null,
    productos && reader.getMany("productos", productos.map(idDe)),
  ]);
  return {
    ...resto,
    repetido: true,
    ...(guardado && { pedido: comoRegistro<Pedido>(pedidoId, guardado) }),
    ...(movidos && { productos: [...movidos].map(([id, data]) => ({ id, data })) }),
  };
}

function idDe(registro: unknown): string {
  return esRegistro(registro) ? aTexto(registro.id) : "";
}
