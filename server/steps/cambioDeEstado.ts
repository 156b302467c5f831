import { randomUUID } from "node:crypto";
import { nombreALaVista } from "#domain/clientes/cliente";
import { pedidoGestionado } from "#domain/entregas/pedidoRuta";
import { liberaDinero, tieneResultadoDeVisita } from "#domain/pedidos/cambios";
import type { EstadoPedido } from "#domain/pedidos/pedido";
import { aTextoIso } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { retirarAverias } from "./averias";
import { reservarCredito } from "./credito";
import { deshacerEntrega } from "./entregas";
import { exigirPremioSinDar } from "./lineas";
import { SIN_RUTA } from "./manifiestos";
import { guardarPedido, liberarDinero, type PedidoGuardado, retomarPago } from "./pedidos";

/** What the office does to an order by hand, one or several at a time. */

/**
 * Undoes the visit that the order had, and holds or frees its money as the new state asks. `sinPagoAcordado`: the client
 * knows that he pays all of it in money. `yaLoTiene`: he has it since an earlier visit, and owes it whatever his credit is.
 */
export async function ajustarDinero(
  call: Call,
  antes: PedidoGuardado,
  pedido: PedidoGuardado,
  estado: EstadoPedido,
  { sinPagoAcordado = false, yaLoTiene = false } = {},
): Promise<PedidoGuardado> {
  const visitado = tieneResultadoDeVisita(antes.estado);
  const deshecho = visitado ? await deshacerEntrega(call, pedido) : pedido;
  if (liberaDinero(estado)) return liberarDinero(call, deshecho);
  if (visitado) await retirarAverias(call, antes);
  const estabaLibre = liberaDinero(antes.estado);
  if (!visitado && !estabaLibre) return deshecho;
  if (estabaLibre) await exigirPremioSinDar(call, antes);
  const cliente = await call.get("clientes", pedido.clienteId ?? "");
  // He may have got another name since, and he is to be found by it.
  const porEntregar = cliente
    ? { ...deshecho, clienteNombre: nombreALaVista(cliente, pedido.clienteId) }
    : deshecho;
  const conPago = sinPagoAcordado
    ? { ...porEntregar, pagoAcordado: undefined }
    : await retomarPago(call, porEntregar);
  const sinLimite = yaLoTiene || !estabaLibre;
  return { ...conPago, ...(await reservarCredito(call, conPago, { antes, sinLimite })) };
}

/**
 * Puts orders back that their route doesn't carry any more: another one may have them. Nothing else changes for their
 * clients, so their goods stay out of stock and what they hold stays held.
 */
export async function dejarSinRuta(
  call: Call,
  pedidos: readonly PedidoGuardado[],
  detalle: string,
): Promise<void> {
  for (const pedido of pedidos) {
    const suelto = { ...pedido, ...SIN_RUTA };
    if (pedidoGestionado(pedido)) {
      await guardarPedido(call, pedido, suelto);
      continue;
    }
    const ajustado = await ajustarDinero(call, pedido, suelto, "FACTURADO");
    await guardarPedido(call, pedido, { ...ajustado, estado: "FACTURADO" });
    anotarCambioManual(call, pedido, "FACTURADO", detalle);
  }
}

/** The trail of who moved an order, from where to where and why. */
export function anotarCambioManual(
  call: Call,
  pedido: PedidoGuardado,
  estadoNuevo: string,
  detalle: string,
): void {
  const comentario = `Cambio estado manual (${pedido.facturaNum ?? ""}): ${detalle}`;
  anotarEnBitacora(call, pedido, { comentario, estadoNuevo });
}

/** Tells in the client's log what the office did to an order of his. It can't be deleted. */
export function anotarEnBitacora(
  call: Call,
  { id, estado = "", facturaNum = "", clienteId = "", clienteNombre = "" }: PedidoGuardado,
  { comentario, estadoNuevo = estado }: { comentario: string; estadoNuevo?: string },
): void {
  call.create("clientes_comentarios", randomUUID(), {
    clienteCodigo: clienteId,
    clienteNombre,
    usuario: call.actor.nombre,
    usuarioId: call.actor.userId,
    comentario,
    imageUrl: null,
    fecha: aTextoIso(call.now),
    origen: "CAMBIO_ESTADO_MANUAL",
    pedidoId: id,
    facturaNum,
    estadoAnterior: estado,
    estadoNuevo,
  });
}
