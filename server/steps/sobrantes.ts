import { importeCobrable } from "#domain/cartera/cobros";
import { restarImporte } from "#domain/cartera/saldoFavor";
import { CLIENTE_DE_MOSTRADOR } from "#domain/clientes/cliente";
import { faltaPorPagar } from "#domain/pedidos/devoluciones";
import { comoPedido, type Pedido } from "#domain/pedidos/pedido";
import { RuleFailure } from "#domain/ruleFailure";
import type { Call } from "../functions/function";
import { cambiarImporte, copiaDeCredito, leerFacturaCredito } from "./credito";
import { documentosDeOrigen } from "./devoluciones";
import { quitarSaldoDeDevolucion, sumarSaldoFavor } from "./saldoFavor";

/**
 * What a return is worth beyond what its order costs. It is booked when the goods have come: first against what the
 * client owes for the invoice that they came from, the rest to his credit balance. The order notes both, so that
 * undoing it takes back exactly that.
 */

type PedidoGuardado = Pedido & { id: string };

/** The next stranger would spend what a stranger leaves behind. */
export function exigirQueSeGaste({ puntoVenta, clienteId }: Pedido, sobra: number): void {
  if (sobra <= 0) return;
  if (puntoVenta?.mostrador) {
    throw new RuleFailure(
      "Lo que se vendió en la caja sin nombre del cliente no deja saldo a favor. Devuélvelo en la caja, o entrega productos por ese valor.",
    );
  }
  if (clienteId === CLIENTE_DE_MOSTRADOR) {
    throw new RuleFailure(
      "Lo que se vendió sin el nombre del cliente no deja saldo a favor. Corrige o anula ese pedido, o entrega productos por ese valor.",
    );
  }
}

export async function abonarSobrante(
  call: Call,
  pedido: PedidoGuardado,
  sobra: number,
): Promise<Pick<Pedido, "sobranteAbonado">> {
  if (sobra <= 0) return {};
  const guardado = pedido.pedidoOrigenId ? await call.get("pedidos", pedido.pedidoOrigenId) : null;
  const origen = guardado && comoPedido(pedido.pedidoOrigenId ?? "", guardado);
  exigirQueSeGaste(origen ?? pedido, sobra);
  const deuda = origen ? await rebajarDeuda(call, origen, sobra) : 0;
  const saldo = restarImporte(sobra, deuda);
  if (saldo > 0) await sumarSaldoFavor(call, pedido, saldo);
  return { sobranteAbonado: { deuda, saldo } };
}

/** Takes back what was booked. Refused when the client has spent it. */
export async function retirarSobrante(
  call: Call,
  { id, pedidoOrigenId = "", sobranteAbonado }: PedidoGuardado,
): Promise<Pick<Pedido, "sobranteAbonado">> {
  if (!sobranteAbonado) return {};
  const { deuda, saldo } = sobranteAbonado;
  if (saldo > 0) await quitarSaldoDeDevolucion(call, id);
  if (deuda > 0) await cambiarDeuda(call, pedidoOrigenId, deuda);
  return { sobranteAbonado: undefined };
}

/** Answers how much of the debt it has made up for. */
async function rebajarDeuda(call: Call, origen: PedidoGuardado, sobra: number): Promise<number> {
  if (origen.creditoUsar !== true) {
    // Nothing is written where the office had delivered for less money than was due: what is missing is worked out.
    return Math.min(sobra, faltaPorPagar(origen, await documentosDeOrigen(call, origen.id)));
  }
  const factura = await leerFacturaCredito(call, origen.id);
  const deuda = factura?.fechaEntrega ? Math.min(sobra, importeCobrable(factura)) : 0;
  if (deuda > 0) await cambiarDeuda(call, origen.id, -deuda);
  return deuda;
}

async function cambiarDeuda(call: Call, pedidoId: string, cambio: number): Promise<void> {
  const factura = await leerFacturaCredito(call, pedidoId);
  if (!factura?.fechaEntrega) return;
  call.update("pedidos", pedidoId, copiaDeCredito(await cambiarImporte(call, factura, cambio)));
}
