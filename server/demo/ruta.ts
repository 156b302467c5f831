import type { Json } from "#domain/documents";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import type { Dia } from "#domain/tiempo";
import type { Empresa } from "./empresa";
import type { PedidoDemo } from "./pedido";

/** Kilometres there and back. */
const DISTANCIAS: Readonly<Record<string, number>> = { Espinal: 104, Cajamarca: 72 };

/** Invoiced orders that no route has taken yet, and those that came back, the oldest first. */
export async function pedidosPorDespachar({ store }: Empresa): Promise<PedidoDemo[]> {
  const guardados = await store.query({
    collection: "pedidos",
    filters: [{ field: "estado", operator: "in", value: ["FACTURADO", "NO ENTREGADO"] }],
    orderBy: { field: "createdAt", direction: "asc" },
  });
  return guardados.map(({ id, data }) => comoRegistro<Pedido>(id, data));
}

/** Routes in town name their zone, the others their town and how far it is. */
export function destinoDe(ciudad: string, pedidos: readonly Pedido[]): { [campo: string]: Json } {
  const kmRuta = DISTANCIAS[ciudad];
  return kmRuta
    ? { tipoDespacho: "VIAJERO", ciudadRuta: ciudad, kmRuta }
    : { tipoDespacho: "URBANO", zona: pedidos[0]?.zona || "Centro" };
}

/** Gives a delivery person a route; answers its id. */
export async function crearRuta(
  empresa: Empresa,
  entregadorId: string,
  ciudad: string,
  pedidos: readonly PedidoDemo[],
  fecha: Dia,
): Promise<string> {
  const respuesta = await empresa.llamar(empresa.usuario("asistente"), "crearManifiestoSeguro", {
    entregadorId,
    fecha,
    ...destinoDe(ciudad, pedidos),
    pedidosIds: pedidos.map(({ id }) => id),
    requestId: empresa.id("ruta"),
  });
  return String(respuesta.manifiestoId);
}

/** As the delivery person does on his panel. */
export async function iniciarRuta(
  empresa: Empresa,
  entregadorId: string,
  manifiestoId: string,
): Promise<void> {
  await empresa.escribirDirecto(entregadorId, {
    type: "update",
    collection: "manifiestos_entrega",
    id: manifiestoId,
    data: { estado: "EN_CURSO" },
  });
}
