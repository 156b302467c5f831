import { sumarPesos } from "#domain/dinero";
import type { Numeracion } from "#domain/pedidos/numeracion";
import type { Pedido } from "#domain/pedidos/pedido";
import type { OpcionesGuardado } from "../../pedidos/tarjeta/propiedades";
import { actualizarPedido, enviarPedido, type OpcionesDeEdicion } from "../../services";
import type { BorradorPedido } from "./borradores";

/** What a seller's order is on its way to the server. */
export function pedidoDe(borrador: BorradorPedido, opciones: OpcionesGuardado): Pedido {
  const { clienteId, clienteNombre, lineas, comentario, pedidoOrigenId } = borrador;
  const { creditoUsar = false, fidelizacionCupon, ...saldo } = opciones;
  const items = lineas.map((linea) => ({ ...linea, qty: linea.unidades }));
  return {
    clienteId,
    clienteNombre,
    items,
    notas: comentario,
    comentario,
    fidelizacionCupon,
    creditoUsar,
    ...saldo,
    total: sumarPesos(items.map(({ subtotal }) => subtotal)),
    ...(pedidoOrigenId && { pedidoOrigenId }),
  };
}

export interface Enviado {
  pedidoId: string;
  numero: string;
  updatedAtMs: number;
  /** An earlier sending had stored it as it was before the last changes. */
  conOtrosDatos: boolean;
}

export async function crearPedido(
  pedido: Pedido,
  { requestId, vendedorId }: { requestId: string; vendedorId: string },
  alNumerar: (numeraciones: Numeracion[]) => void,
): Promise<Enviado> {
  const creado = await enviarPedido(pedido, { requestId, vendedorId }, alNumerar);
  const { pedidoId, numeroFactura, updatedAtMs, conOtrosDatos } = creado;
  return { pedidoId, numero: numeroFactura ?? pedidoId, updatedAtMs, conOtrosDatos };
}

/** Corrects an invoice that is as the person has seen it. */
export async function corregirPedido(
  pedidoId: string,
  pedido: Pedido,
  vista: OpcionesDeEdicion,
  otroEnvio: () => string,
): Promise<void> {
  const { conOtrosDatos, updatedAtMs, num_ediciones } = await actualizarPedido(pedidoId, pedido, vista);
  if (!conOtrosDatos) return;
  // An edit whose answer was lost has been stored: what was changed since goes on top of it.
  await actualizarPedido(pedidoId, pedido, {
    requestId: otroEnvio(),
    expectedUpdatedAtMs: updatedAtMs,
    expectedNumEdiciones: num_ediciones,
  });
}
