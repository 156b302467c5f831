import { CLIENTE_DE_MOSTRADOR, type Cliente, type CompraDeCliente } from "#domain/clientes/cliente";
import { getNetOrderTotal } from "#domain/dinero";
import { removeField, Timestamp } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { type ComprasDeCliente, comprasDeCliente } from "#domain/ofertas/comprasDeCliente";
import { liberaDinero, vendeAlgo } from "#domain/pedidos/cambios";
import { loQueVende } from "#domain/pedidos/devoluciones";
import { significadoDe } from "#domain/pedidos/estados";
import { comoPedido, type Pedido } from "#domain/pedidos/pedido";
import { aMilisegundos, diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";

/**
 * How often a client has bought and when he did last: offers to win clients back rest on it. What was undone is no
 * purchase, so the one before it is his last again. `antes` is the order as it was stored; null for a new one.
 */
export async function contarCompras(call: Call, antes: Pedido | null, pedido: Pedido): Promise<void> {
  // Whoever buys without a name, over the counter or from the office, is one client for the books only.
  if (pedido.puntoVenta?.mostrador) return;
  const contaba = antes && sigueComprado(antes) ? antes : null;
  const cuenta = sigueComprado(pedido) ? pedido : null;
  const esOtroTotal = contaba && cuenta && valorDeCompra(contaba) !== valorDeCompra(cuenta);
  if (contaba?.clienteId === cuenta?.clienteId && !esOtroTotal) return;
  for (const clienteId of new Set([contaba?.clienteId, cuenta?.clienteId])) {
    if (clienteId === CLIENTE_DE_MOSTRADOR) continue;
    const guardado = clienteId && (await call.get("clientes", clienteId));
    if (!guardado) continue;
    const cliente: Cliente = guardado;
    const cambio = Number(cuenta?.clienteId === clienteId) - Number(contaba?.clienteId === clienteId);
    const { last_order_date, last_order_total, compraPrevia } = cliente;
    // Whoever gets his first order here may have bought before.
    const previa =
      compraPrevia ??
      (compraPrevia === undefined && cambio > 0 ? compraDe(last_order_date, last_order_total) : null);
    const ultima = antes
      ? ((await ultimaCompra(call, clienteId)) ?? previa)
      : { fecha: call.now, total: valorDeCompra(pedido) };
    call.update("clientes", clienteId, {
      numeroFacturas: Math.max(0, aNumero(cliente.numeroFacturas) + cambio),
      last_order_date: ultima ? Timestamp.fromMillis(ultima.fecha) : removeField,
      last_order_total: ultima ? ultima.total : removeField,
      compraPrevia: previa,
    });
  }
}

/** Figures count what was sold and lost, too; an offer asks what its client has bought: nothing that was undone. */
function sigueComprado(pedido: Pedido): boolean {
  const { estado } = pedido;
  if (liberaDinero(estado) || significadoDe(estado)?.venta === "DEVOLUCION") return false;
  return vendeAlgo(pedido);
}

function valorDeCompra(pedido: Pedido): number {
  return getNetOrderTotal(loQueVende(pedido));
}

/** One or none. */
function comoCompra(pedido: Pedido): CompraDeCliente[] {
  const compra = sigueComprado(pedido) && compraDe(pedido.createdAt, valorDeCompra(pedido));
  return compra ? [compra] : [];
}

function compraDe(fecha: unknown, total: unknown): CompraDeCliente | null {
  return fecha ? { fecha: aMilisegundos(fecha), total: aNumero(total) } : null;
}

/** The newest that counts: mostly one of the first few. */
async function ultimaCompra(call: Call, clienteId: string): Promise<CompraDeCliente | null> {
  for (let limit = 5; ; limit *= 10) {
    const pedidos = await call.query({
      collection: "pedidos",
      filters: [{ field: "clienteId", operator: "==", value: clienteId }],
      orderBy: { field: "createdAt", direction: "desc" },
      limit,
    });
    const [compra] = pedidos.flatMap(({ id, data }) => comoCompra(comoPedido(id, data)));
    if (compra) return compra;
    if (pedidos.length < limit) return null;
  }
}

/** What offers may ask of a client's purchases, all of them but the order that they are worked out for. */
export async function comprasParaOfertas(
  call: Call,
  clienteId: string,
  salvo = "",
): Promise<ComprasDeCliente> {
  // All who buy without a name are this client: nobody earns an offer by what the others have bought.
  if (clienteId === CLIENTE_DE_MOSTRADOR) {
    return { compras: [], ticketPromedio: 0, numeroFacturas: 0, ultimaCompra: null };
  }
  const guardados = await call.query({
    collection: "pedidos",
    filters: [{ field: "clienteId", operator: "==", value: clienteId }],
  });
  const pedidos = guardados.map(({ id, data }) => comoPedido(id, data));
  const otros = pedidos.filter(({ id }) => id !== salvo);
  const cliente: Cliente = (await call.get("clientes", clienteId)) ?? {};
  const { numeroFacturas, last_order_date, last_order_total, compraPrevia = null } = cliente;
  const contaba = pedidos.some((pedido) => pedido.id === salvo && sigueComprado(pedido));
  const [ultima] = otros.flatMap(comoCompra).sort((una, otra) => otra.fecha - una.fecha);
  return {
    ...comprasDeCliente(otros, diaEnBogota(call.now)),
    numeroFacturas: Math.max(0, aNumero(numeroFacturas) - Number(contaba)),
    ultimaCompra: contaba ? (ultima ?? compraPrevia) : compraDe(last_order_date, last_order_total),
  };
}
