import { normalizarCodigoCupon } from "#domain/fidelizacion/cupones";
import { reducirALoEntregado } from "#domain/pedidos/entregaParcial";
import type { Call } from "../functions/function";
import type { PedidoGuardado } from "./pedidos";

/** An order as the office approves it after a delivery in part. The record of the visit keeps what came back, and why. */
export function aprobarEntregaParcial(call: Call, pedido: PedidoGuardado): PedidoGuardado {
  const aprobado = {
    ...pedido,
    ...reducirALoEntregado(pedido),
    // It was agreed for the whole order.
    pagoAcordado: undefined,
    num_ediciones: (pedido.num_ediciones ?? 0) + 1,
  };
  const cupon = normalizarCodigoCupon(pedido.fidelizacionCupon ?? "");
  if (cupon) {
    const { descuentoFidelizacion: descuentoAplicado = 0 } = aprobado;
    call.update("fidelizacion_cupones", cupon, { descuentoAplicado });
  }
  return aprobado;
}
