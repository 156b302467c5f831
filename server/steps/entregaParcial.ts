import { reducirALoEntregado } from "#domain/pedidos/entregaParcial";
import type { Call } from "../functions/function";
import { leerCupon } from "./cupones";
import type { PedidoGuardado } from "./pedidos";

/** An order as the office approves it after a delivery in part. The record of the visit keeps what came back, and why. */
export async function aprobarEntregaParcial(call: Call, pedido: PedidoGuardado): Promise<PedidoGuardado> {
  const aprobado = {
    ...pedido,
    ...reducirALoEntregado(pedido),
    // It was agreed for the whole order.
    pagoAcordado: undefined,
    num_ediciones: (pedido.num_ediciones ?? 0) + 1,
  };
  await anotarDescuento(call, aprobado);
  return aprobado;
}

/** A coupon tells what it took off its order, also when that has come to cost something else. */
export async function anotarDescuento(call: Call, pedido: PedidoGuardado): Promise<void> {
  const cupon = await leerCupon(call, pedido.fidelizacionCupon);
  // Who has given all of it back may have used it on another order.
  if (cupon?.pedidoId !== pedido.id) return;
  const { descuentoFidelizacion: descuentoAplicado = 0 } = pedido;
  call.update("fidelizacion_cupones", cupon.codigo, { descuentoAplicado });
}
