import { liberaDinero } from "#domain/pedidos/cambios";
import { dejaMenos, devueltoSinVender, haVuelto, vueltasDe } from "#domain/pedidos/devoluciones";
import { loQueVuelve } from "#domain/pedidos/mercancia";
import { comoPedido, type Pedido } from "#domain/pedidos/pedido";
import { RuleFailure } from "#domain/ruleFailure";
import type { Call } from "../functions/function";

/** The documents that refer to an order: its returns and exchanges. */
export async function documentosDeOrigen(call: Call, pedidoId: string): Promise<(Pedido & { id: string })[]> {
  const documentos = await call.query({
    collection: "pedidos",
    filters: [{ field: "pedidoOrigenId", operator: "==", value: pedidoId }],
  });
  return documentos.map(({ id, data }) => comoPedido(id, data));
}

/** Those that have brought goods of an order back. */
export async function devolucionesDe(call: Call, pedidoId: string): Promise<Pedido[]> {
  return (await documentosDeOrigen(call, pedidoId)).filter(haVuelto);
}

const YA_DEVUELTO =
  "Este pedido tiene devoluciones o cambios que no caben en lo que quedaría de él. Anúlalos primero.";
const OTRO_CLIENTE = "Una factura y lo que se devuelve de ella son del mismo cliente.";
const SIN_ORIGEN = "Lo que devuelve este pedido ya no está en la factura de la que viene.";

/**
 * Nothing comes back that wasn't sold. The lines of a return are held against that when they are written; this is for
 * what happens afterwards: the order behind it shrinks or is voided, a void return counts again, or an exchange is
 * undone whose goods have come back since.
 */
export async function exigirQueQuepaLoDevuelto(
  call: Call,
  antes: Pedido & { id: string },
  pedido: Pedido & { id: string },
): Promise<void> {
  if (dejaMenos(antes, pedido)) {
    const documentos = await documentosDeOrigen(call, pedido.id);
    const faltan = devueltoSinVender(pedido, documentos);
    if (faltan > devueltoSinVender(antes, documentos)) throw new RuleFailure(YA_DEVUELTO);
  }
  const { pedidoOrigenId, clienteId } = pedido;
  if (!pedidoOrigenId) return;
  const guardado = await call.get("pedidos", pedidoOrigenId);
  const cuentaDeNuevo = liberaDinero(antes.estado) && !liberaDinero(pedido.estado);
  if (guardado && guardado.clienteId !== clienteId && (cuentaDeNuevo || antes.clienteId !== clienteId)) {
    throw new RuleFailure(OTRO_CLIENTE);
  }
  // Of an order that is gone nothing can come back.
  const origen = comoPedido(pedidoOrigenId, guardado ?? {});
  const otros = (await documentosDeOrigen(call, pedidoOrigenId)).filter(({ id }) => id !== pedido.id);
  // What went wrong before, at somebody's door, must not stand in the way of what makes it no worse.
  const deAntes = antes.pedidoOrigenId ? [...otros, antes] : otros;
  if (devueltoSinVender(origen, [...otros, pedido]) <= devueltoSinVender(origen, deAntes)) return;
  throw new RuleFailure(unidadesQueTrae(pedido) > unidadesQueTrae(antes) ? SIN_ORIGEN : YA_DEVUELTO);
}

/** A void return that counts again brings more, and so does one whose visit is undone that had taken only a part. */
function unidadesQueTrae(pedido: Pedido): number {
  return vueltasDe(pedido)
    .flatMap(({ linea }) => loQueVuelve(linea))
    .reduce((suma, { unidades }) => suma + unidades, 0);
}
