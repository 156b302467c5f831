/*
 * Checks for each stored client that his account balances, and returns a sentence for each one
 * that doesn't; an empty list means that they all do. Orders, treasury movements, credit balance
 * movements and open invoices are first summed into maps by client id. The last step looks up each
 * client in those maps and compares the two sides. Amounts without a client gather under the empty
 * key.
 */
import { desglosarCobro } from "#domain/entregas/recaudo";
import { agruparPor, sumarPor } from "#domain/kpi/sumas";
import { aNumero } from "#domain/numero";
import { liberaDinero } from "#domain/pedidos/cambios";
import { faltaPorPagar, haLlegado } from "#domain/pedidos/devoluciones";
import type { Pedido } from "#domain/pedidos/pedido";
import { CUENTA_CLIENTES } from "#domain/tesoreria/registros";
import { iguales, type Relacion } from "./libros";

/**
 * The books of each client: what deliveries and counter sales cost him is the money received from him, the credit
 * balances that accounting entered and what he owes, less his credit balance. No worth of what came back gets lost.
 */
export const cuentasDeClientes: Relacion = async (libros) => {
  const pedidos = await libros.todos("pedidos");
  const porId = new Map(pedidos.map((pedido) => [pedido.id, pedido]));
  const documentos = agruparPor(pedidos, ({ pedidoOrigenId = "" }) => pedidoOrigenId);
  const deCliente = ({ clienteId = "" }: { clienteId?: string }) => clienteId;

  const costos = sumarPor(pedidos, deCliente, costoDePedido);
  // Movements name an order, not a client, so the client is found through porId. A credit to
  // CUENTA_CLIENTES adds and a debit takes off: 100 in and 30 back out leave 70.
  const recibido = sumarPor(
    await libros.todos("tesoreria_movimientos"),
    ({ pedidoId }) => porId.get(pedidoId)?.clienteId ?? "",
    ({ cuentaDebe, cuentaHaber, importe }) =>
      (cuentaHaber === CUENTA_CLIENTES ? importe : 0) - (cuentaDebe === CUENTA_CLIENTES ? importe : 0),
  );
  const saldos = await libros.todos("saldos_favor_movimientos");
  const anticipos = saldos.filter(
    ({ tipo, anulado, pedidoId }) => tipo === "ANTICIPO" && !anulado && !pedidoId,
  );
  const acreditado = sumarPor(anticipos, deCliente, ({ delta }) => delta);
  const debe = sumarPor(
    await libros.todos("cartera_facturas"),
    deCliente,
    ({ saldoPendiente }) => saldoPendiente,
  );
  const falta = sumarPor(pedidos, deCliente, (pedido) =>
    faltaPorPagar(pedido, documentos.get(pedido.id) ?? []),
  );
  // costoDePedido gives 0 for a delivery that hasn't arrived, so credit applied to it still counts
  // as his.
  const retenido = sumarPor(pedidos, deCliente, (pedido) =>
    haLlegado(pedido) ? 0 : aNumero(pedido.saldoFavorAplicado),
  );

  return (await libros.todos("clientes")).flatMap(({ id, saldoFavorDisponible }) => {
    const de = (sumas: ReadonlyMap<string, number>) => sumas.get(id) ?? 0;
    const pagado = de(recibido) + de(acreditado) + de(debe) + de(falta);
    const aFavor = aNumero(saldoFavorDisponible) + de(retenido);
    // With 60 received, 50 owed and 10 in his favour, deliveries must have cost 60 + 50 - 10 =
    // 100.
    if (iguales(de(costos), pagado - aFavor)) return [];
    return [
      `Las entregas le costaron ${de(costos)} a ${id}: pagó ${de(recibido)}, le acreditaron ${de(acreditado)}, debe ${de(debe)} y ${de(falta)}, y tiene ${aFavor} a favor.`,
    ];
  });
};

/** Before the credit balance; below zero where more came back than went out. */
function costoDePedido(pedido: Pedido): number {
  if (pedido.puntoVenta) return liberaDinero(pedido.estado) ? 0 : aNumero(pedido.total);
  const { registroEntrega: registro } = pedido;
  if (!registro || !haLlegado(pedido)) return 0;
  // Applied credit is set to 0 because the balance is already weighed in the comparison. A total
  // of 30 with 50 in favour gives -20.
  const { total, aFavor } = desglosarCobro({ ...pedido, saldoFavorAplicado: 0 }, registro.items);
  return total - aFavor;
}
